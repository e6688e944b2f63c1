#pragma once

#include "Forms/PropertyPage.h"

namespace Orvane {

// How a list of files, folders and masks is filled.
struct TPathListOptions {
  bool TakesFiles = true, TakesFolders = true, TakesOthers = true;
  Text FileFilter = u"All files (*.*)|*.*";
  Text OtherProposal = u"*.*";  // what the user may type first
  Text FolderMask = u"*.*";     // is put behind a chosen folder
  // Titles and captions of the dialogs for folders and for other entries, and of their buttons.
  Text FolderTitle = u"Select a folder", FolderCaption = u"Folder...";
  Text OtherTitle = u"Other Filespec", OtherPrompt = u"Filespec:", OtherCaption = u"Other...";
  bool IsCommaText = false;  // the property is one text, with commas between the entries
  // Refuses an entry, or changes it. Folders aren't checked.
  std::function<bool(Text& entry)> Check = {};
};

// A list of paths that stands for a property, with buttons to add, edit and delete entries.
TControl& AddPathList(PageBuilder& p, TextView property, const TPathListOptions& options = {});

}  // namespace Orvane
