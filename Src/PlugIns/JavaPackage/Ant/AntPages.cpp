/*
 * Lays out the property pages of the Ant action and of the Ant options. The controls that hold a
 * value are tied to a property by the name given to them, so these names have to match the
 * published ones.
 */
#include "Forms/ValueList.h"
#include "PlugIns/JavaPackage/Ant/Ant.h"

namespace Orvane::Java {

void AntPage(PageBuilder& p) {
  p.Name(u"Ant Options");
  p.Section(u"Ant options");
  p.FileEdit(u"BuildFile", u"Select File", u"XML Files (*.xml)|*.xml|All Files (*.*)|*.*").Caption =
      u"Build file :";
  AddValueList(p, u"Properties", u"Properties").Columns[0].Caption = u"Property";
  p.FileEdit(u"PropFile", u"Select File", u"XML Files (*.xml)|*.xml|Text Files (*.txt)|*.txt|All files|*.*")
      .Caption = u"Property file :";
  p.Edit(u"Targets", u"Targets").Hint = u"separate multiple targets with spaces";
  p.Section(u"Warnings");
  p.Check(u"FailOnWarnings", u"Fail if warnings or error messages are detected in log output");
}

void AntLogPage(PageBuilder& p) {
  p.Name(u"Log Options");
  p.Section(u"Log Options");
  // The items stand in the order of TAntLogLevel: Normal is the second item, as llNormal is the
  // second member.
  p.Choice(u"LogLevel", {u"Quiet", u"Normal", u"Verbose"}, u"Logging Level :");
  p.Check(u"EmacsFlag", u"Produce logging information without adornments (emacs option)");
  const TControl& writesLog = p.Check(u"OutputToLog", u"Output to log file:");
  TControl& logFile =
      p.SavedFileEdit(u"LogFile", u"Select File",
                      u"Log Files (*.log)|*.log|Text Files (*.txt)|*.txt|All files (*.*)|*.*", u".log");
  // The file name can be edited only while the check above is ticked. The logger class below
  // depends on its own check in the same way.
  p.EnabledWhile(logFile, writesLog);
  const TControl& hasLogger = p.Check(u"CustomLogger", u"Custom logger class: (-logger)");
  p.EnabledWhile(p.Edit(u"LoggerClass"), hasLogger);
}

void AntOptionsPage(PageBuilder& p) {
  p.Name(u"Apache Ant");
  p.FileEdit(u"AntLocation", u"Select File", u"Apache Ant (ant.bat)|ant.bat;ant").Caption = u"Ant location";
}

}  // namespace Orvane::Java
