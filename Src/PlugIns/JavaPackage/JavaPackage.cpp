#include "Core/Actions/Packages/PackageExports.h"
#include "PlugIns/JavaPackage/Ant/Ant.h"
#include "PlugIns/JavaPackage/Compilers/CompileJava.h"
#include "PlugIns/JavaPackage/Compilers/JDKOptions.h"

// Designers show categories and actions in this order.
void PMRegister(const Orvane::TPackageLoadContext& context) {
  using namespace Orvane;
  using namespace Orvane::Java;
  constexpr TextView compilers = u"Compilers", tools = u"Build Tools";
  RegisterJavaCompilerSettings();
  DescribeClasses<TJDKInfo>();  // for scripts
  OptionsService()->RegisterOption<TPMJDKOptions>({.Category = Text(compilers), .Icon = u"JAVAICON"});
  OptionsService()->RegisterOption<TPMAntOptions>({.Category = Text(tools), .Icon = u"ANTICON"});
  context.RegisterActions({
      {compilers,
       ActionClass<TPMJavaCompilerAction>,
       u"JAVAICON",
       {Page<JavaCompilerPage>, Page<JavaCustomSettingsPage>}},
      {tools, ActionClass<TAntAction>, u"ANTICON", {Page<AntPage>, Page<AntLogPage>}},
  });
  if (!context.GetIsIDE()) return;
  OptionsService()->RegisterOptionPages(compilers, u"JDK Configuration", {OptionPage<JDKOptionsPage>});
  OptionsService()->RegisterOptionPages(tools, u"Apache Ant", {OptionPage<AntOptionsPage>});
}
