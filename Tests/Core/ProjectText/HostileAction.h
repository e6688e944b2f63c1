#pragma once

#include "SampleProject.h"

#include <gtest/gtest.h>

#include <random>

// Random trees of actions whose texts look like anything but text.
namespace SampleProject {

// Text that looks like syntax of one of the formats.
inline Text HostileText(std::mt19937& random) {
  static const Text pieces[] = {
      u"end", u"endscript", u"beginscript", u"Begin", u"project", u"\"", u"\\", u"+", u"=", u">", u" ", u"\t",
      u"\r\n", u"\r\n", u"\n", u"\r", u"]]>", u"&lt;", u"é", u"\u6F22\u5B57", u"\U0001F600",
      Text(1, char16_t(0xD800)), Text(1, u'\0'), u"\uFEFF", u"\v", u"a"};
  Text text;
  while (random() % 5) text += pieces[random() % std::size(pieces)];
  return text;
}

inline Ref<TSampleAction> HostileAction(std::mt19937& random, int depth) {
  auto action = Make<TSampleAction>();
  for (Text* text : {&action->FDescription, &action->FSource}) *text = HostileText(random);
  for (Text* text : {&action->FPassword, &action->FToken}) *text = FromUtf8(ToUtf8(HostileText(random)));
  static_cast<Text&>(action->FScript) = HostileText(random);
  for (int i = int(random() % 4); i > 0; i--) action->FArguments.Add(HostileText(random));
  action->FCount = int32_t(random());
  action->FRatio = random() / 8.0;
  action->FEnabled = random() % 2;
  action->FOptions = TPMLogExportOptions::FromBits(random() % (1 << 14));
  for (int i = depth > 0 ? int(random() % 3) : 0; i > 0; i--)
    action->AddChildObject(HostileAction(random, depth - 1));
  return action;
}

// `kept` is what the format keeps of a text, and `keptSecret` of an encrypted one. A script may also lose the
// blanks around it.
template <class Kept, class KeptSecret = std::identity>
void ExpectSame(const TSampleAction& before, const TSampleAction& after, Kept kept,
                KeptSecret keptSecret = {}) {
  EXPECT_EQ(after.FDescription, kept(before.FDescription));
  EXPECT_EQ(after.FSource, kept(before.FSource));
  EXPECT_EQ(after.FArguments.GetText(), kept(before.FArguments.GetText()));
  EXPECT_EQ(after.FPassword, keptSecret(before.FPassword));
  EXPECT_EQ(after.FToken, keptSecret(before.FToken));
  EXPECT_EQ(after.FCount, before.FCount);
  EXPECT_EQ(after.FRatio, before.FRatio);
  EXPECT_EQ(after.FEnabled, before.FEnabled);
  EXPECT_EQ(after.FOptions, before.FOptions);
  EXPECT_EQ(Trim(after.FScript), Trim(kept(Trim(before.FScript))));
  ASSERT_EQ(after.FChildren.size(), before.FChildren.size());
  for (size_t i = 0; i < after.FChildren.size(); i++)
    ExpectSame(*Cast<TSampleAction>(before.FChildren[i]), *Cast<TSampleAction>(after.FChildren[i]), kept,
               keptSecret);
}

}  // namespace SampleProject
