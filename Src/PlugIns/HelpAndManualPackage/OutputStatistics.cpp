/*
 * Finds figures such as topics, links and file sizes in the mixed output of several help tools.
 * The output is first cut into sections at the banners of the tools, and each section is then
 * searched only with the patterns of its own tool. That keeps apart figures that go by the same
 * name, such as Topics. Text before the first banner gives no statistics.
 */
#include "PlugIns/HelpAndManualPackage/OutputStatistics.h"

#include "Runtime/Numbers.h"
#include "Runtime/RegularExpression.h"

#include <algorithm>
#include <span>

namespace Orvane::HelpAndManual {
namespace {

// Group 1 of each pattern has to be the figure, as StatisticsIn reads no other group.
struct TPattern {
  TextView Pattern, Name;
};
constexpr TPattern HtmlHelp[] = {{u".* (\\d+)\\tTopics", u"Topics"},
                                 {u".* (\\d+)\\tLocal links", u"Local_Links"},
                                 {u".* (\\d+)\\tInternet links", u"Internet_Links"},
                                 {u".* (\\d+)\\tGraphics", u"Graphics"},
                                 {u".* ([\\d,]+) bytes", u"File_Size"}};
constexpr TPattern WinHelp[] = {{u"Topics\\s(\\S+)", u"Topics"},
                                {u"Jumps\\s(\\S+)", u"Local_Links"},
                                {u"Keywords\\s(\\S+)", u"Keywords"},
                                {u"Bitmaps\\s(\\S+)", u"Graphics"},
                                {u"(\\S+)\\sbytes", u"File_Size"},
                                {u"(\\S+)\\snotes, ", u"Notes"},
                                {u"(\\S+)\\swarnings", u"Warnings"}};
constexpr TPattern Indexing[] = {{u"Files indexed: ([\\d,]+) ", u"Files_Indexed"},
                                 {u"Files skipped: ([\\d,]+) ", u"Files_Skipped"},
                                 {u"Files filtered: ([\\d,]+) ", u"Files_Filtered"},
                                 {u"Files downloaded: ([\\d,]+) ", u"Files_Downloaded"},
                                 {u"Unique words found: ([\\d,]+) ", u"Unique_Words"},
                                 {u"Total words found: ([\\d,]+) ", u"Total_Words"},
                                 {u"Avg. unique words per page: ([\\d,]+) ", u"Ave_Unique_Words_Per_Page"},
                                 {u"Avg. words per page: ([\\d,]+) ", u"Ave_Words_Per_Page"},
                                 {u"Errors: ([\\d,]+) ", u"Errors"},
                                 {u"Total bytes scanned/downloaded: ([\\d,]+) ", u"Total_Bytes"}};

// What each of them begins its output with.
const struct {
  TextView Banner;
  std::span<const TPattern> Patterns;
} Tools[] = {
    {u"Microsoft HTML Help Compiler", HtmlHelp},
    {u"Microsoft (R) Help Compiler HCRTF", WinHelp},
    {u"[Compiler Results] Start indexing (offline mode) Indexing completed INDEX SUMMARY", Indexing},
};

// A tool's output goes from the line with its banner to the banner of the next tool.
struct TSection {
  size_t Begin;
  std::span<const TPattern> Patterns;
};
// A tool that ran twice gets two sections, so a name can occur more than once in the result. A
// section begins at the start of the banner's line; on the first line rfind finds nothing, and
// npos + 1 wraps round to 0.
std::vector<TSection> SectionsOf(const Text& output) {
  std::vector<TSection> sections;
  for (auto& [banner, patterns] : Tools)
    for (size_t at = output.find(banner); at != Text::npos; at = output.find(banner, at + 1))
      sections.push_back({output.rfind(u'\n', at) + 1, patterns});
  // Sections were collected tool by tool. They need the order of the text, since each ends where
  // the next begins.
  std::ranges::sort(sections, {}, &TSection::Begin);
  return sections;
}

}  // namespace

std::vector<TStatistic> StatisticsIn(const Text& output) {
  std::vector<TStatistic> found;
  const std::vector<TSection> sections = SectionsOf(output);
  for (size_t i = 0; i < sections.size(); i++) {
    const size_t end = i + 1 < sections.size() ? sections[i + 1].Begin : output.size();
    const Text section = output.substr(sections[i].Begin, end - sections[i].Begin);
    // Only the first match in a section counts, and a pattern without a match adds nothing. Commas
    // are taken out before reading, so "1,234" gives 1234; what can't be read as a 32-bit number
    // gives 0.
    for (auto& [pattern, name] : sections[i].Patterns)
      if (const TMatch match = RegEx::Match(section, pattern, {RegExOption::IgnoreCase}); match.GetSuccess())
        found.push_back({Text(name), TryInt32(ReplaceAll(match.GetGroup(1).GetValue(), u",", {})).value_or(0)});
  }
  return found;
}

// Counts lines, not marks: a line with two marks counts once. The mark has to be written exactly
// so, with a capital W.
int32_t CountWarnings(const Text& output) {
  return int32_t(std::ranges::count_if(SplitLines(output), [](TextView line) {
    return line.find(u"[Warning]") != TextView::npos;
  }));
}

}  // namespace Orvane::HelpAndManual
