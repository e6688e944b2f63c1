/*
 * Declares the filters that users can put on a file set, each with its settings, a line of
 * information and a test. The settings are what gets published; the expanded text, the expression
 * and the expanded date are results of Prepare and are not stored. A changed setting that goes
 * through expansion therefore takes effect with the next Prepare, not at once.
 */
#pragma once

#include "Core/ProjectObjects/FileSets/Filter.h"
#include "Core/ProjectObjects/FileSets/Types.h"
#include "Runtime/RegularExpression.h"

namespace Orvane {

// The base of filters that look for a text. An empty text is in every file.
class TPMFileSetTextFilter : public TPMFileSetFilter {
public:
  static void Describe(ClassBuilder<TPMFileSetTextFilter>& c);

  const Text& GetCompareText() const { return FCompareText; }
  // Leaves the expanded text alone, so tests go on with the former one until Prepare runs.
  void SetCompareText(const Text& text) { FCompareText = text; }
  bool GetCaseSensitive() const { return FCaseSensitive; }
  void SetCaseSensitive(bool caseSensitive) { FCaseSensitive = caseSensitive; }
  bool Prepare(IPMActionInternal* action) override;

protected:
  const Text& GetExpandedText() const { return FExpandedText; }
  // Heeds the case only when CaseSensitive is set.
  bool IsIn(TextView text, TextView part) const;

private:
  // The first is the text as entered, with its references; the second is empty until Prepare fills
  // it, and an empty one matches everything.
  Text FCompareText, FExpandedText;
  bool FCaseSensitive = false;
};

// Raises for a path that can't be read as a file, such as a folder.
class TPMFileSetFilterContains : public TPMFileSetTextFilter {
public:
  static void Describe(ClassBuilder<TPMFileSetFilterContains>& c);
  Text GetFilterInfo() const override { return u"Select files that contain a particular text string"; }
  bool TestMatch(const TFileEntry& file, const Text& folder) const override;
};

// Looks at the folder and the name together, so a text may match across the separator between
// them. The file itself isn't opened.
class TPMFileSetFilterPathContains : public TPMFileSetTextFilter {
public:
  static void Describe(ClassBuilder<TPMFileSetFilterPathContains>& c);
  bool GetIsRegExp() const { return FIsRegExp; }
  void SetIsRegExp(bool isRegExp) { FIsRegExp = isRegExp; }
  Text GetFilterInfo() const override {
    return u"Select files where the path contains a particular text string";
  }
  bool Prepare(IPMActionInternal* action) override;
  bool TestMatch(const TFileEntry& file, const Text& folder) const override;

private:
  bool FIsRegExp = false;
  // Made by Prepare from the expanded text and the case setting; used only when FIsRegExp is set.
  TRegularExpression FExpression;
};

class TPMFileSetFilterAttribs : public TPMFileSetFilter {
public:
  static void Describe(ClassBuilder<TPMFileSetFilterAttribs>& c);
  // Four characters for read-only, system, hidden and archive: "R" must be set, "r" must not, "." is either.
  const Text& GetAttribs() const { return FAttribs; }
  // Replaces the former choice as a whole; letters left out become ".".
  void SetAttribs(const Text& attribs);  // takes the letters in any order
  Text GetFilterInfo() const override { return u"Select files that match certain attributes"; }
  bool TestMatch(const TFileEntry& file, const Text& folder) const override;

private:
  // Either empty, when nothing was ever set, or exactly four characters in the order R, S, H, A.
  Text FAttribs;
};

// Compares one of the file's three dates with a wanted date, in whole seconds. The wanted date is
// the one that Prepare got from the text, or else the fixed one.
class TPMFileSetFilterDate : public TPMFileSetFilter {
public:
  static void Describe(ClassBuilder<TPMFileSetFilterDate>& c);
  TDateTime GetTheDateTime() const { return FTheDateTime; }
  void SetTheDateTime(TDateTime value) { FTheDateTime = value; }
  const Text& GetTheDateTimeAsStr() const { return FTheDateTimeAsStr; }  // goes first, unless it is empty
  void SetTheDateTimeAsStr(const Text& value) { FTheDateTimeAsStr = value; }
  TFilterWhen GetWhen() const { return FWhen; }
  void SetWhen(TFilterWhen when) { FWhen = when; }
  uint32_t GetGranularity() const { return FGranularity; }  // seconds that may lie between the dates
  void SetGranularity(uint32_t seconds) { FGranularity = seconds; }
  TFileDateAttrib GetFileDateAttrib() const { return FFileDateAttrib; }
  // Values other than daCreated and daAccessed select the date of modification.
  void SetFileDateAttrib(TFileDateAttrib attrib) { FFileDateAttrib = attrib; }
  Text GetFilterInfo() const override { return u"Select files that match a certain date/time"; }
  bool Prepare(IPMActionInternal* action) override;
  bool TestMatch(const TFileEntry& file, const Text& folder) const override;

private:
  // The first is the fixed date from the settings; the second belongs to the present refresh and
  // is 0 when the text gave no date.
  TDateTime FTheDateTime, FExpandedDateTime;
  Text FTheDateTimeAsStr;
  TFilterWhen FWhen{};
  uint32_t FGranularity = 0;
  TFileDateAttrib FFileDateAttrib{};
};

// Needs no Prepare, since its settings hold no references.
class TPMFileSetFilterSize : public TPMFileSetFilter {
public:
  static void Describe(ClassBuilder<TPMFileSetFilterSize>& c);
  uint32_t GetSize() const { return FSize; }
  void SetSize(uint32_t size) { FSize = size; }
  TSizeCompare GetCompareBy() const { return FCompareBy; }
  void SetCompareBy(TSizeCompare compare) { FCompareBy = compare; }
  TFileSizeUnits GetUnits() const { return FUnits; }
  void SetUnits(TFileSizeUnits units) { FUnits = units; }
  Text GetFilterInfo() const override { return u"Select files that are of a certain size"; }
  bool TestMatch(const TFileEntry& file, const Text& folder) const override;

private:
  // Counted in FUnits, not in bytes: a change of the unit alone changes which files pass.
  uint32_t FSize = 0;
  TSizeCompare FCompareBy{};
  TFileSizeUnits FUnits{};
};

}  // namespace Orvane
