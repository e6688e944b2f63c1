#include "Core/Project/ProjectSupport.h"
#include "Core/Variables/TargetParamValues.h"

using namespace Orvane;

namespace {
struct Parameters : ProjectTest {};
}  // namespace

TEST_F(Parameters, TheTypeOfTheVariableFollowsThatOfTheParameter) {
  using enum TTargetParamType;
  using enum TVariableType;
  auto parameter = Make<TTargetParameter>();
  EXPECT_EQ(parameter->GetVariableType(), btString);
  for (auto [paramType, type] : {std::pair(paInteger, btInteger), std::pair(paFloat, btDouble),
                                 std::pair(paBoolean, btBoolean), std::pair(paDateTime, btDateTime),
                                 std::pair(paString, btString)}) {
    parameter->SetParamType(paramType);
    EXPECT_EQ(parameter->GetVariableType(), type);
  }
}

TEST_F(Parameters, OnlyParametersAreReadAndTheyComeBackAsTheyWere) {
  auto project = Load(uR"(project
begin
  target
  begin
    name = Build
    target.args
    begin
      variable
      begin
        name = Stray
      end
      target.arg
      begin
        name = Level
        defaultvalue = 6
        displayorder = 2
        paramtype = paInteger
        returnvalueto = Result
      end
    end
  end
end)");
  auto parameters = project->GetActionLists()->GetListByName(u"Build")->GetParameters();
  EXPECT_EQ(parameters->GetCount(), 1);
  EXPECT_EQ(parameters->GetParentNamespace(), project->GetVariables());
  EXPECT_NE(Save(project).find(uR"(
        target.arg
        begin
          defaultvalue = 6
          displayorder = 2
          name = Level
          paramtype = paInteger
          returnvalueto = Result
        end)"), Text::npos);

  auto level = parameters->GetParamByName(u"LEVEL");
  level->SetVariableScope(TVariableScope::vtProject);
  EXPECT_EQ(level->GetVariableScope(), TVariableScope::vtParameters);
  auto copy = Cast<TTargetParametersCollection>(parameters->ThreadSafeClone());
  copy->GetParamByName(u"Level")->SetAsVariant(9);
  EXPECT_EQ(level->GetAsVariant(), Variant(int64_t(0)));
  EXPECT_EQ(copy->GetParamByName(u"Level")->GetReturnValueToVariable(), u"Result");
  EXPECT_EQ(copy->GetParentNamespace(), nullptr);
}

TEST_F(Parameters, ListsShareTheirValues) {
  auto source = Make<TTargetParamValueList>(), target = Make<TTargetParamValueList>();
  source->AddParamValue(u"Config", u"Debug");
  target->AddParamValue(u"Old", u"1");
  target->Apply(*source);
  source->GetParameterValueItem(0)->SetValue(u"Release");
  EXPECT_EQ(target->GetCount(), 1);
  EXPECT_EQ(target->GetParameterValueItem(0)->GetValue(), u"Release");
  EXPECT_EQ(target->IndexOfName(u"config"), -1);
  EXPECT_EQ(target->IndexOfName(u"Config"), 0);
}
