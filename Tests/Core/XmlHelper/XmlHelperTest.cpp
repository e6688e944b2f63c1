/*
 * Covers the XML helpers: escaping of text and element names, indenting, namespace declarations
 * for XPath, writing of documents and XSLT to HTML. Most tests compare exact text, so line breaks,
 * tabs and blanks in the expectations matter. XmlOf parses the input, while StyleSheet and
 * RootTemplate wrap a fragment into a complete style sheet for the transformation tests.
 */
#include "Core/Utils/Xml/XmlHelper.h"
#include "Runtime/Streams.h"
#include "Support.h"

#include <gmock/gmock.h>

using namespace Orvane;
using testing::HasSubstr;

namespace {

Ref<TXmlDocument> XmlOf(TextView xml) {
  auto document = Make<TXmlDocument>();
  EXPECT_TRUE(document->LoadText(xml));
  return document;
}

Bytes StyleSheet(const Bytes& body) {
  return "<xsl:stylesheet version='1.0' xmlns:xsl='http://www.w3.org/1999/XSL/Transform' "
         "xmlns:e='http://exslt.org/common' extension-element-prefixes='e'>" + body + "</xsl:stylesheet>";
}

// The pattern / matches the document node, so the body runs once whatever the input holds, unless
// it applies templates to / itself.
Bytes RootTemplate(const Bytes& body) {
  return StyleSheet("<xsl:template match='/'>" + body + "</xsl:template>");
}

}  // namespace

TEST(XmlHelper, EscapesAndTakesOneLevelBack) {
  // The first flag adds quotes and apostrophes to what is escaped. An ampersand is escaped even
  // where it already begins an entity, so &amp; becomes &amp;amp;.
  EXPECT_EQ(EscapeForXML(u"<a b=\"'&amp;\">", true, false), u"&lt;a b=&quot;&#39;&amp;amp;&quot;&gt;");
  EXPECT_EQ(EscapeForXML(u"\"<'\x0B", false, false), u"\"&lt;' ");
  // For CDATA nothing is escaped, but brackets before > shrink until no ]]> is left: ]]]]> becomes
  // ]>.
  EXPECT_EQ(EscapeForXML(u"<&]]>]]]]>>", false, true), u"<&]>]>>");
  // The text &amp;lt; must end as &lt; and not as <, so the result of one replacement must not be
  // unescaped again.
  EXPECT_EQ(UnEscapeForXML(u"&amp;amp;&amp;lt;&lt;&quot;&#39;"), u"&amp;&lt;<\"'");
  // Only a lone line feed becomes a CR LF pair; an existing pair and a lone carriage return stay.
  EXPECT_EQ(UnEscapeForXML(u"a\nb\r\nc\rd"), u"a\r\nb\r\nc\rd");
}

TEST(XmlHelper, FormatsInPlaceAndLosesNoText) {
  auto document = XmlOf(u"<a><b><c/>\n<![CDATA[x]]></b><d>text</d><e>so<f/>so</e></a>");
  Text formatted =
      u"<a>\r\n  <b>\r\n    <c/>\r\n    <![CDATA[x]]>\r\n  </b>\r\n  <d>text</d>\r\n  <e>so<f/>so</e>\r\n</a>";
  // The second round shows that formatting is stable: it replaces the old indentation and does not
  // add to it. The mixed content of e stays on one line, since blanks there would be text.
  for (int times = 0; times < 2; times++) {
    PrettyFormatXML(document->Root(), 2);
    EXPECT_EQ(document->Root().Xml(), formatted);
  }
}

TEST(XmlHelper, NamespacesOfTheRootServeSelections) {
  auto document = XmlOf(u"<a xmlns='urn:1&amp;2' b='c' xmlns:x='urn:x'><x:b/></a>");
  // The default namespace gets the prefix d because XPath 1.0 takes a name without a prefix to be
  // in no namespace. The plain attribute b is left out.
  Text declarations = GetNamespacesFromDocumentRootNode(*document, u"d");
  EXPECT_EQ(declarations, u"xmlns:d=\"urn:1&amp;2\" xmlns:x=\"urn:x\" ");
  document->SetSelectionNamespaces(declarations);
  EXPECT_TRUE(document->Node().SelectSingleNode(u"/d:a/x:b"));
  EXPECT_EQ(GetNamespacesFromDocumentRootNode(*Make<TXmlDocument>(), u"d"), u"");
}

TEST(XmlHelper, WritesDocumentsIndented) {
  auto document = XmlOf(u"<a><b/></a>");
  auto stream = Make<TMemoryStream>();
  TXMLHelper::WriteDocumentToStream(document, stream, u"UTF-8", true);
  // The stream starts with the UTF-8 byte order mark, and the indentation is a tab.
  Bytes declaration = "\xEF\xBB\xBF<?xml version=\"1.0\" encoding=\"UTF-8\" standalone=\"yes\"?>";
  EXPECT_EQ(stream->Content(), declaration + "\r\n<a>\r\n\t<b/>\r\n</a>\r\n");
  // A string has no encoding of its own, so the declaration names none.
  EXPECT_THAT(ToUtf8(TXMLHelper::WriteDocumentToString(document)),
              HasSubstr("<?xml version=\"1.0\" standalone=\"yes\"?>"));
  EXPECT_THROW(TXMLHelper::WriteDocumentToStream(document, nullptr, u"", false), Exception);
}

TEST(XmlHelper, AnyTextCanNameAnElement) {
  // A digit cannot start a name, so 2 becomes _x0032_. Text that already looks like an escape has
  // its underscore escaped, or unescaping would turn it into a blank; a_x_ is no escape and stays.
  // The character beyond U+FFFF is written as its two UTF-16 units.
  std::pair<TextView, TextView> cases[] = {
      {u"as.Name-1", u"as.Name-1"},     {u"größe", u"größe"},       {u"2nd", u"_x0032_nd"},
      {u"my var:a", u"my_x0020_var_x003A_a"}, {u"a_x0020_b", u"a_x005F_x0020_b"}, {u"a_x_", u"a_x_"},
      {u"\U0001F600", u"_xD83D__xDE00_"}, {u"", u"_"}};
  for (auto& [name, escaped] : cases) {
    EXPECT_EQ(EscapeXMLName(name), escaped);
    // The empty name is the one case that does not come back, as it shares its result with the
    // name _.
    EXPECT_EQ(UnEscapeXMLName(escaped), name.empty() ? u"_" : name);
    EXPECT_TRUE(Make<TXmlDocument>()->LoadText(Concat({u"<", escaped, u"/>"}))) << ToUtf8(escaped);
  }
}

TEST(XmlHelper, TransformsWithIncludedStyleSheets) {
  TemporaryFolder folder;
  // The blank in the file name checks that %20 in the href is decoded before the file is looked
  // for.
  folder.File(u"part 1.xsl", StyleSheet("<xsl:strip-space elements='*'/><xsl:template match='b'>"
                                        "<p><xsl:value-of select='@n'/></p></xsl:template>"));
  Text styles = folder.File(u"main.xsl", StyleSheet("<xsl:include href='part%201.xsl'/><xsl:template match='/'>"
                                                    "<html><xsl:apply-templates select='//b'/></html>"
                                                    "</xsl:template>"));
  auto document = XmlOf(u"<a> <b n='1&lt;'/> <b n='2'/></a>");
  // Indenting puts whitespace nodes into the document, just what strip-space removes during the
  // transformation. The comparison at the end shows that the caller's document keeps them.
  PrettyFormatXML(document->Root(), 2);
  Text before = document->Root().Xml();
  Text error;
  EXPECT_TRUE(TransformXMLtoHTML(folder.File(u"out.html"), styles, *document, error)) << ToUtf8(error);
  EXPECT_THAT(FileSystem::ReadFile(folder.File(u"out.html")), HasSubstr("<p>1&lt;</p>"));
  EXPECT_EQ(document->Root().Xml(), before);
}

TEST(XmlHelper, TellsWhyATransformationFailed) {
  TemporaryFolder folder;
  Text planted = folder.File(u"planted"), output = folder.File(u"out.html", "old");
  Bytes parsing = "Error parsing xslt file - reason: ", assigning = "Error assigning stylesheet : ",
        transforming = "Error transforming xml : ";
  // The prefix tells the stage that failed: reading the style sheet as XML, compiling it with its
  // includes, or running it. The last two cases are an endless recursion and an attempt to write a
  // second file.
  std::pair<Bytes, Bytes> cases[] = {
      {"<a>\n<b></a>", parsing},
      {"<a/>", assigning},
      {StyleSheet("<xsl:template match='a['/>"), assigning},
      {StyleSheet("<xsl:include href='none.xsl'/>"), assigning},
      {StyleSheet("<xsl:include href='http://localhost:1/a.xsl'/>"), assigning},
      {RootTemplate("<xsl:message terminate='yes'>enough</xsl:message>"), transforming},
      {RootTemplate("<xsl:apply-templates select='/'/>"), transforming},  // for ever
      {RootTemplate("<e:document href='" + ToUtf8(planted) + "'>x</e:document>"), transforming},
  };
  for (auto& [styles, expected] : cases) {
    Text error;
    EXPECT_FALSE(TransformXMLtoHTML(output, folder.File(u"s.xsl", styles), *XmlOf(u"<a/>"), error)) << styles;
    EXPECT_THAT(ToUtf8(error), testing::StartsWith(expected)) << styles;
    // Longer than the prefix, so a reason follows it.
    EXPECT_GT(error.size(), expected.size()) << styles;
  }
  // File without content gives just a path, so this file could only come from the style sheet. The
  // old output must also survive each failure.
  EXPECT_FALSE(FileSystem::FileExists(planted));
  EXPECT_EQ(FileSystem::ReadFile(output), "old");
}
