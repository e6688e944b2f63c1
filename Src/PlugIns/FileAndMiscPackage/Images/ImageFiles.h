#pragma once

#include "Core/Actions/Action.h"
#include "Forms/PropertyPage.h"

#include <unordered_set>

namespace Orvane {
struct ImageFunctions;
}

namespace Orvane::Files {

enum class TInputImage { SingleImage, UseFileSet };
inline void Describe(EnumBuilder<TInputImage>& e) { e.Members(u"SingleImage UseFileSet"); }
enum class TOutputLocation { EditInputImages, ToNewDir, ToNewFilename };
inline void Describe(EnumBuilder<TOutputLocation>& e) { e.Members(u"EditInputImages ToNewDir ToNewFilename"); }

// The base of actions that change one image, or all of a file set: in their place, or elsewhere.
class TImageFilesAction : public TPMAction {
public:
  static void Describe(ClassBuilder<TImageFilesAction>& c);
  bool Execute() override;

protected:
  // Changes one image. An error fails the action.
  virtual void Process(const TExpanded& input, const TExpanded& output) = 0;
  virtual bool LogsFileSets() const { return true; }
  static const ImageFunctions& Images();
  // Fails where the output of one would destroy another one of the set.
  void CheckOutput(const TExpanded& input, const TExpanded& output);

  TInputImage FInputImage = TInputImage::SingleImage;
  Text FInputFilename, FInputFileset;
  TOutputLocation FOutputLocation = TOutputLocation::EditInputImages;
  bool FOutputPreserveDirs = false, FFailIfFileExistsInDir = false;

private:
  bool ProcessFileSet(const TExpanded& target);
  void ProcessFile(const TExpanded& input, const Text& base, const TExpanded& target);
  TExpanded GetOutput(const TExpanded& input, const Text& base, const TExpanded& target) const;

  Text FOutputDir, FOutputFilename;
  std::unordered_set<Text> FTaken;  // absolute paths: of the images in the set, and of those that were made
};

// The parts of their pages that both have.
void AddImageSource(PageBuilder& p, TextView filter);
void AddImageOutput(PageBuilder& p, TextView editCaption, TextView fileCaption, TextView filter);

}  // namespace Orvane::Files
