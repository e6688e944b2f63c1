/*
 * Loads and saves XML documents under a lock on their path and turns failures into errors that
 * name the kind of file and its path.
 */
#include "Core/Project/SideFile.h"

#include "Core/Utils/Xml/XmlHelper.h"
#include "Runtime/Exceptions.h"
#include "Runtime/FileMutex.h"
#include "Runtime/FileSystem.h"

namespace Orvane {

Ref<TXmlDocument> LoadSideFile(TextView path, TextView kind) {
  const TFileMutex mutex(path);
  auto document = Make<TXmlDocument>();
  // This has to stand before the load, since parsing is what drops white space.
  document->PreserveWhiteSpace = true;
  if (document->LoadFile(path)) return document;
  throw Exception(
      Concat({u"Error loading ", kind, u" file (", path, u"): ", document->GetParseError().Reason}));
}

void SaveSideFile(TextView path, TextView kind, const XmlTextWriter& content) {
  const TFileMutex mutex(path);
  try {
    FileSystem::Save(path, content.ToBytes());
  } catch (const Exception& error) {
    throw Exception(Concat({u"Error saving ", kind, u" file : ", path, CrLf, error.Message()}));
  }
}

std::optional<Text> ReadXMLSection(const TXmlNode& element) {
  // An empty section gives an empty text, which a caller can tell from nothing.
  for (const TXmlNode& child : element.Children())
    if (child.Type() == XmlNodeType::CData) return UnEscapeForXML(child.GetText());
  return {};
}

}  // namespace Orvane
