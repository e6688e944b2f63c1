#include "Runtime/Streams.h"
#include "Runtime/Xml.h"
#include "Support.h"

#include <gmock/gmock.h>

#include <thread>

using namespace Orvane;
using testing::HasSubstr;

namespace {

Ref<TXmlDocument> Parsed(TextView xml, bool preserveWhiteSpace = false) {
  auto document = Make<TXmlDocument>();
  document->PreserveWhiteSpace = preserveWhiteSpace;
  EXPECT_TRUE(document->LoadText(xml)) << ToUtf8(document->GetParseError().Reason);
  return document;
}

Text Repeated(TextView text, int count) {
  Text all;
  while (count-- > 0) all += text;
  return all;
}

}  // namespace

TEST(Xml, FindsItsWayAlsoWhereNothingIs) {
  auto document =
      Parsed(u"<a one='1' x:two='2' xmlns:x='urn:x'><!--c--><b>t&amp;<![CDATA[<u>]]></b><x:b/><b/></a>");
  TXmlNode root = document->Root();
  EXPECT_EQ(root.ChildText(u"b"), u"t&<u>");
  EXPECT_EQ(document->Node().GetText(), u"t&<u>");
  EXPECT_EQ(root.Child(u"x:b").NamespaceUri(), u"urn:x");
  EXPECT_EQ(root.Elements(u"b").size(), 2u);
  EXPECT_EQ(root.Children().size(), 4u);
  EXPECT_EQ(root.GetAttribute(u"x:two"), u"2");
  EXPECT_EQ(root.GetAttribute(u"two", u"none"), u"none");
  EXPECT_EQ(root.GetAttribute(u"xmlns:x"), u"urn:x");
  EXPECT_EQ(root.Attributes()[1].Name(), u"x:two");
  EXPECT_EQ(root.Child(u"none").Child(u"b").ChildText(u"c", u"?"), u"?");
  EXPECT_THROW(root.Child(u"none").SetText(u"x"), Exception);
}

TEST(Xml, ComesBackAsItWasWritten) {
  Text awkward = u"\r\n <&>\"' ]]> \t\r x\r\n\U0001F600\u20AC";
  auto document = Make<TXmlDocument>();
  TXmlNode root = document->CreateRoot(u"a");
  root.SetAttribute(u"v", awkward);
  root.AppendElement(u"t", awkward);
  root.AppendElement(u"c").AppendCData(u"a]]>b]]]]>");
  root.AppendComment(u"a--b---");
  root.AppendElement(u"bad", u"a\x1B\x0B\xFFFFz");
  for (const char16_t* encoding : {u"", u"UTF-8", u"UTF-16", u"windows-1252", u"unknown"}) {
    for (bool rest : {false, true}) {
      auto copy = Make<TXmlDocument>();
      document->Format = {encoding, rest, rest, !rest, rest};
      ASSERT_TRUE(copy->LoadBytes(document->ToBytes())) << ToUtf8(copy->GetParseError().Reason);
      EXPECT_EQ(copy->Root().GetAttribute(u"v"), awkward);
      // Readers turn each line break into LF.
      EXPECT_EQ(copy->Root().ChildText(u"t"), ReplaceAll(awkward, CrLf, u"\n"));
      EXPECT_EQ(copy->Root().ChildText(u"c"), u"a]]>b]]]]>");
      EXPECT_EQ(copy->Root().ChildText(u"bad"), u"a   z");
    }
  }
}

TEST(Xml, IsSavedInTheFormItHad) {
  struct {
    Bytes xml;
  } cases[] = {
      {"<a/>\r\n"},
      {"<?xml version=\"1.0\"?>\r\n<a/>\r\n"},
      {"\xEF\xBB\xBF<?xml version=\"1.0\" encoding=\"UTF-8\" standalone=\"no\"?>\r\n<!--x-->\r\n<a/>\r\n"},
      {"<?xml version=\"1.0\" encoding=\"windows-1252\"?>\r\n<a>\x80</a>\r\n"},
      {TEncoding::Unicode().GetBytes(
          u"\uFEFF<?xml version=\"1.0\" encoding=\"UTF-16\"?>\r\n<a>\u20AC</a>\r\n")},
      {TEncoding::Unicode().GetBytes(u"\uFEFF<a/>\r\n")},
      {"<!DOCTYPE a PUBLIC \"p\" \"http://localhost:1/a.dtd\" [\n<!ELEMENT a ANY>\n]>\r\n<a/>\r\n"},
  };
  for (auto& [xml] : cases) {
    auto document = Make<TXmlDocument>();
    ASSERT_TRUE(document->LoadBytes(xml)) << xml;
    EXPECT_EQ(document->ToBytes(), xml);
  }
}

TEST(Xml, BreaksLinesOnlyWhereNoTextIs) {
  auto document = Parsed(u"<a><b>x</b><c> y<d/></c><e><f/> <f/></e><g xml:space='preserve'> <h/></g></a>");
  document->Format.Indent = true;
  EXPECT_EQ(document->ToText(),
            u"<a>\r\n\t<b>x</b>\r\n\t<c> y<d/></c>\r\n\t<e>\r\n\t\t<f/>\r\n\t\t<f/>\r\n\t</e>\r\n"
            u"\t<g xml:space=\"preserve\"> <h/></g>\r\n</a>\r\n");
}

TEST(Xml, DropsWhiteSpaceOnlyWhenAsked) {
  TextView xml = u"<a> <b> </b>\n x <c> </c></a>";
  EXPECT_EQ(Parsed(xml)->Root().Xml(), u"<a><b/>\n x <c/></a>");
  EXPECT_EQ(Parsed(xml, true)->Root().Xml(), xml);
}

TEST(Xml, HandlesOutliveRemovalReloadingAndTheDocument) {
  TXmlNode removed, replaced, text;
  {
    auto document = Parsed(u"<a><b k='v'>text</b><c/></a>");
    removed = document->Root().Child(u"b");
    replaced = document->Root().Child(u"c");
    text = removed.FirstChild();
    TXmlNode attribute = removed.Attributes()[0];
    removed.RemoveAttribute(u"k");
    EXPECT_EQ(attribute.GetText(), u"v");
    removed.Remove();
    removed.SetText(u"");
    replaced.SetText(u"new");
    replaced.SetText(u"newer");
    EXPECT_EQ(document->Root().Xml(), u"<a><c>newer</c></a>");
    EXPECT_FALSE(document->LoadText(u"<"));
    EXPECT_FALSE(document->Root());
  }
  EXPECT_EQ(text.GetText(), u"text");
  EXPECT_EQ(replaced.Parent().Append(removed).Parent().Xml(), u"<a><c>newer</c><b/></a>");
}

TEST(Xml, NodesMoveAndAreCopiedBetweenDocuments) {
  auto target = Parsed(u"<p xmlns='urn:p'><one/><two/></p>");
  auto source = Parsed(u"<q xmlns:y='urn:y'><y:n y:k='1'><m/></y:n></q>");
  TXmlNode root = target->Root();
  root.Child(u"two").MoveBefore(root.Child(u"one"));
  TXmlNode copy = root.Append(source->Root().Child(u"y:n"));
  EXPECT_EQ(root.Xml(), u"<p xmlns=\"urn:p\"><two/><one/><y:n xmlns:y=\"urn:y\" y:k=\"1\"><m/></y:n></p>");
  EXPECT_EQ(copy.Child(u"m").NamespaceUri(), u"urn:p");  // as a file would say
  EXPECT_EQ(source->Root().Elements().size(), 1u);
  EXPECT_EQ(root.Append(copy.Copy()).Xml(), copy.Xml());
  EXPECT_THROW(copy.Child(u"m").Append(copy), EArgumentException);
  EXPECT_THROW(target->Node().AppendElement(u"second"), EArgumentException);
  EXPECT_THROW(root.AppendElement(u"a b"), EArgumentException);
  EXPECT_THROW(root.AppendElement(u"z:b"), EArgumentException);
  root.SetAttribute(u"xmlns", u"urn:other");
  EXPECT_EQ(root.Child(u"one").NamespaceUri(), u"urn:other");
}

TEST(Xml, SelectsByXPathWithNamespaces) {
  auto document = Parsed(u"<p xmlns='urn:p'><i n='1'/><g><i n='2'/></g></p>");
  EXPECT_FALSE(document->Root().SelectSingleNode(u"//i"));
  document->SetSelectionNamespaces(u"xmlns:d='urn:p' ");
  EXPECT_EQ(document->Node().SelectNodes(u"//d:i").size(), 2u);
  EXPECT_EQ(document->Root().Child(u"g").SelectSingleNode(u"d:i/@n").GetText(), u"2");
  EXPECT_THAT(ToUtf8(ErrorOf([&] { document->Root().SelectNodes(u"//["); })), HasSubstr("Invalid XPath"));
  EXPECT_THROW(document->Root().SelectNodes(u"count(*)"), Exception);
  EXPECT_THROW(document->Root().SelectNodes(u"x:a"), Exception);
  EXPECT_THROW(document->SetSelectionNamespaces(u"d='"), Exception);
}

TEST(Xml, TellsWhereAnErrorIs) {
  auto document = Make<TXmlDocument>();
  ASSERT_FALSE(document->LoadBytes("<a>\n  <b>\xC3\xA9</c>\n</a>"));
  const TXmlError& error = document->GetParseError();
  EXPECT_EQ(error.Line, 2);
  EXPECT_GT(error.Column, 5);
  EXPECT_EQ(error.SourceLine, u"  <b>é</c>");
  EXPECT_THAT(ToUtf8(error.Reason), HasSubstr("mismatch"));
  for (const char* bad : {"", "x", "<a>\xFF</a>", "<a/><b/>", "<x:a/>", "<a>&#1;</a>", "<a"}) {
    EXPECT_FALSE(document->LoadBytes(bad)) << bad;
    EXPECT_FALSE(document->GetParseError().Reason.empty()) << bad;
  }
  EXPECT_FALSE(document->LoadFile(u"/none/such"));
  EXPECT_FALSE(document->GetParseError().Reason.empty());
}

TEST(Xml, FetchesAndExpandsNothing) {
  TemporaryFolder folder;
  Text secret = folder.File(u"secret", "SECRET");
  Text laughs = u"<!ENTITY l0 'ha'>";
  for (int i = 1; i < 30; i++)
    laughs += Concat(
        {u"<!ENTITY l", IntToText(i), u" '", Repeated(Concat({u"&l", IntToText(i - 1), u";"}), 10), u"'>"});
  Text external = Concat({u"<!ENTITY e SYSTEM '", secret, u"'>"});
  Text cases[] = {
      Concat({u"<!DOCTYPE a [", external, u"]><a>&e;</a>"}),
      Concat({u"<!DOCTYPE a [", external, u"]><a b='&e;'/>"}),
      Concat({u"<!DOCTYPE a [", laughs, u"]><a>&l29;</a>"}),
      Concat({u"<!DOCTYPE a [", laughs, u"]><a b='&l29;'/>"}),
      Concat({u"<!DOCTYPE a [", laughs, u"<!ATTLIST a b CDATA '&l29;'>]><a/>"}),
      u"<!DOCTYPE a SYSTEM 'none.dtd'><a>&nbsp;</a>",
      u"<!DOCTYPE a SYSTEM 'none.dtd'><a b='x&nbsp;y'/>",
      Repeated(u"<a>", 10'000),
  };
  for (const Text& xml : cases)
    EXPECT_FALSE(Make<TXmlDocument>()->LoadText(xml)) << ToUtf8(xml).substr(0, 80);
  Text declarations = folder.File(u"dtd", "<!ELEMENT SECRET ANY>");
  Text entity = Concat({u"<!ENTITY % p SYSTEM '", declarations, u"'>"});
  auto document = Parsed(Concat({u"<!DOCTYPE a SYSTEM 'none.dtd' [", entity, u" %p;]><a/>"}));
  EXPECT_THAT(ToUtf8(document->ToText()), testing::Not(HasSubstr("SECRET")));
}

TEST(Xml, TakesLargeTexts) {
  Text large(11'000'000, u'x');
  EXPECT_EQ(Parsed(Concat({u"<a><b>", large, u"</b></a>"}))->Root().ChildText(u"b").size(), large.size());
}

TEST(XmlThreads, ReadOneDocumentSideBySide) {
  auto document = Parsed(u"<a><b n='1'/><b n='2'/></a>");
  std::thread threads[4];
  for (auto& thread : threads)
    thread = std::thread([&] {
      for (int i = 0; i < 200; i++) {
        EXPECT_EQ(document->Root().SelectNodes(u"b/@n").size(), 2u);
        EXPECT_EQ(Parsed(document->ToText())->Root().Xml(), document->Root().Xml());
      }
    });
  for (auto& thread : threads) thread.join();
}
