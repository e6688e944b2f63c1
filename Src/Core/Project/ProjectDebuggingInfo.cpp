#include "Core/Project/ProjectDebuggingInfo.h"

#include "Core/Actions/BreakPoint.h"
#include "Core/Project/SideFile.h"
#include "Core/Utils/Xml/XmlHelper.h"
#include "Runtime/FileSystem.h"
#include "Runtime/Numbers.h"
#include "Runtime/Path.h"

namespace Orvane {
namespace {

void ReadBreakPoint(TActionBreakPoint& breakPoint, const TXmlNode& element) {
  breakPoint.SetActionID(element.ChildText(u"actionid"));
  breakPoint.SetEnabled(TryBool(element.ChildText(u"enabled")).value_or(true));
  breakPoint.SetCondition(UnEscapeForXML(element.ChildText(u"condition")));
  breakPoint.SetConditionLang(UnEscapeForXML(element.ChildText(u"language")));
  breakPoint.SetPassCount(uint32_t(TryInt(element.ChildText(u"passcount")).value_or(0)));
}

void WriteBreakPoint(const TActionBreakPoint& breakPoint, XmlTextWriter& xml) {
  xml.Open(u"breakpoint");
  xml.AddText(u"actionid", breakPoint.GetActionID());
  xml.AddText(u"enabled", breakPoint.GetEnabled() ? u"-1" : u"0");
  xml.AddText(u"condition", EscapeValueForXML(breakPoint.GetCondition()));
  xml.AddText(u"language", EscapeValueForXML(breakPoint.GetConditionLang()));
  xml.AddText(u"passcount", UIntToText(breakPoint.GetPassCount()));
  xml.Close(u"breakpoint");
}

}  // namespace

TProjectDebuggingInfo::TProjectDebuggingInfo(TextView projectFileName)
    : FBreakPoints(Make<TActionBreakPointList>()) {
  SetProjectFilename(projectFileName);
}

void TProjectDebuggingInfo::SetProjectFilename(TextView fileName) {
  if (!fileName.empty()) FFileName = Path::ChangeExtension(fileName, u".pmpbrk");
}

void TProjectDebuggingInfo::Load() {
  if (FFileName.empty() || !FileSystem::FileExists(FFileName)) return;
  auto document = LoadSideFile(FFileName, u"project debugging information");
  FBreakPoints->Clear();
  for (const TXmlNode& element : document->Root().Child(u"breakpoints").Elements(u"breakpoint"))
    ReadBreakPoint(*FBreakPoints->AddNewBreakPoint(), element);
  FModified = false;
}

void TProjectDebuggingInfo::Save() {
  if (FFileName.empty()) return;
  XmlTextWriter xml(TEncoding::Utf8(), true);
  xml.Open(u"project");
  xml.Open(u"breakpoints");
  for (int32_t i = 0; i < FBreakPoints->GetCount(); i++) WriteBreakPoint(*FBreakPoints->GetByIndex(i), xml);
  xml.Close(u"breakpoints");
  xml.Close(u"project");
  SaveSideFile(FFileName, u"project debugging info", xml);
  FModified = false;
}

void TProjectDebuggingInfo::SetBreakpoints(const TActionBreakPointList& breakPoints) {
  FModified = true;
  if (&breakPoints == FBreakPoints.Get()) return;
  FBreakPoints->Clear();
  FBreakPoints->AddList(breakPoints);
}

}  // namespace Orvane
