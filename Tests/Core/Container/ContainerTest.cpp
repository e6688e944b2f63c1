#include "Core/Utils/CoreIoC.h"
#include "Core/Utils/Diagnostics.h"
#include "Core/Utils/WizardService.h"

#include "Support.h"

#include <gmock/gmock.h>

#include <barrier>
#include <thread>

using namespace Orvane;

namespace {

struct IClock {
  virtual ~IClock() = default;
  virtual int Time() const = 0;
};

struct TClock : TObject, IClock {
  TClock() { Made++; }
  int Time() const override { return 12; }
  static inline std::atomic<int> Made = 0;
};

struct TAlarm : TObject {
  void AfterConstruction() override { FClock = TCoreIoC::Resolve<IClock>(); }
  void BeforeDestruction() override { FLastTime = TCoreIoC::Resolve<IClock>()->Time(); }
  Ref<IClock> FClock;
  static inline int FLastTime = 0;
};

struct Container : testing::Test {
  ~Container() override { TCoreIoC::ReleaseSingletons(); }
};
using ContainerThreads = Container;

}  // namespace

TEST_F(Container, GivesNewAndSharedObjects) {
  TCoreIoCRegister::RegisterType<IClock, TClock>();
  TCoreIoCRegister::RegisterType<IClock, TClock>(TLifetime::Singleton, u"Shared");
  EXPECT_NE(TCoreIoC::Resolve<IClock>(), TCoreIoC::Resolve<IClock>());
  EXPECT_EQ(TCoreIoC::Resolve<IClock>(u"shared"), TCoreIoC::Resolve<IClock>(u"Shared"));
}

TEST_F(Container, LetsGoOfASharedObject) {
  TCoreIoCRegister::RegisterType<IClock, TClock>(TLifetime::Singleton);
  auto old = TCoreIoC::Resolve<IClock>();
  TCoreIoC::ReleaseInstance<IClock>();
  EXPECT_NE(TCoreIoC::Resolve<IClock>(), old);
  EXPECT_EQ(old->Time(), 12);
}

TEST_F(Container, SaysWhatIsWrong) {
  EXPECT_EQ(ErrorOf<EIoCResolutionException>([] { TCoreIoC::Resolve<IClock>(); }),
            u"No implementation registered for type IClock");
  EXPECT_EQ(ErrorOf<EIoCResolutionException>([] { TCoreIoC::ReleaseInstance<IClock>(); }),
            u"No implementation registered for type IClock");
  TCoreIoCRegister::RegisterType<IClock, TClock>();
  EXPECT_EQ(ErrorOf<EIoCException>([] { TCoreIoCRegister::RegisterType<IClock, TClock>(); }),
            u"An implementation for type IClock with name  is already registered with IoC");
}

TEST_F(Container, ServicesNeedEachOtherFromFirstToLast) {
  TCoreIoCRegister::RegisterType<IClock, TClock>(TLifetime::Singleton);
  TCoreIoCRegister::RegisterType<TAlarm>(TLifetime::Singleton);
  EXPECT_EQ(TCoreIoC::Resolve<TAlarm>()->FClock, TCoreIoC::Resolve<IClock>());
  TCoreIoC::ReleaseSingletons();
  EXPECT_EQ(TAlarm::FLastTime, 12);
  EXPECT_THROW(TCoreIoC::Resolve<IClock>(), EIoCResolutionException);
}

TEST_F(ContainerThreads, MakeASharedObjectOnce) {
  TCoreIoCRegister::RegisterType<IClock, TClock>(TLifetime::Singleton);
  TCoreIoCRegister::RegisterType<TAlarm>(TLifetime::Singleton);
  TClock::Made = 0;
  std::barrier start(8);
  std::vector<std::thread> threads;
  for (int i = 0; i < 8; i++)
    threads.emplace_back([&, i] {
      start.arrive_and_wait();
      if (i % 2) TCoreIoC::Resolve<TAlarm>();
      else TCoreIoC::Resolve<IClock>();
    });
  for (auto& thread : threads) thread.join();
  EXPECT_EQ(TClock::Made, 1);
}

namespace {

struct TDesigner : TObject, IWizardService {
  const ClassInfo* GetActionClass(TextView) override { return nullptr; }
  int InsertActionsInCurrentList(const std::vector<Ref<TObject>>& actions) override {
    return int(actions.size());
  }
  void DefineProjectVariable(TextView name, TextView, TextView value) override {
    Variable = Concat({name, u"=", value});
  }
  void RegisterWizardClass(const TWizardClass& wizard) override { Wizards.push_back(wizard); }
  std::vector<Ref<TObject>> GetActionsOfType(const ClassInfo&) override { return {}; }
  void MarkSelectedProjectAsModified() override { Modified = true; }

  Text Variable;
  std::vector<TWizardClass> Wizards;
  bool Modified = false;
};

struct TVersionWizard : TObject, IWizard {
  void Execute() override {
    TCoreWizardService::DefineProjectVariable(u"Version", u"", u"2");
    TCoreWizardService::MarkSelectedProjectAsModified();
  }
};

}  // namespace

TEST(Wizards, WorkThroughTheDesignerOrNotAtAll) {
  TVersionWizard().Execute();
  EXPECT_EQ(TCoreWizardService::InsertActionsInCurrentList({nullptr}), 0);

  auto designer = Make<TDesigner>();
  TCoreWizardService::SetService(designer);
  TCoreWizardService::RegisterWizardClass<TVersionWizard>(u"Change Version", u"", u"", true);
  designer->Wizards.at(0).Create()->Execute();
  EXPECT_EQ(designer->Variable, u"Version=2");
  EXPECT_TRUE(designer->Modified);
  TCoreWizardService::SetService(nullptr);
}

TEST(Diagnostics, GoToTheLoggerOfTheHost) {
  struct TLogger : TObject, ILogger {
    void Warning(TextView message) override { Last = message; }
    Text Last;
  };
  TDiagnostics::Log().Warning(u"unheard");
  auto logger = Make<TLogger>();
  TDiagnostics::SetLog(logger);
  TDiagnostics::Log().Warning(u"heard");
  TDiagnostics::SetLog(nullptr);
  TDiagnostics::Log().Warning(u"unheard");
  EXPECT_EQ(logger->Last, u"heard");
}
