#pragma once

#include "Core/Actions/ItemIterator.h"
#include "Forms/PropertyPage.h"

namespace Orvane::Delphi {

// The projects that a group file names, in their order. It is a make file such as
//
//   PROJECTS = Tool.exe Library.bpl
//   #-----------
//   default: $(PROJECTS)
//   Tool.exe: Tool\Tool.dpr
//
// The list may take several lines. A project with a rule is told by the path of its source, any other by its name.
std::vector<Text> ReadProjectGroup(const Text& fileName);

// Runs its children for each project of a group.
class TBPGFileIterator : public TItemIterator {
public:
  static void Describe(ClassBuilder<TBPGFileIterator>& c);

protected:
  bool BeforeFirstIteration() override;
  TValueTraits GetValueTraits() const override { return {.IsLiteral = true}; }

private:
  Text FBPGFile;
};
void ProjectGroupPage(PageBuilder& p);

}  // namespace Orvane::Delphi
