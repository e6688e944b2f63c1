/*
 * Checks that TXmlSource edits an XML file in place, leaving bytes outside the edit as they were.
 * Changed writes a source to a temporary file, applies the edits, saves and returns the bytes,
 * having checked that they still parse. With builds the expected bytes by one replacement in
 * Project, so an unwanted change elsewhere fails the comparison.
 */
#include "Core/Utils/Xml/XmlSource.h"

#include "Support.h"

#include <gmock/gmock.h>

namespace Orvane {

// What people and tools write, and what no writer of trees gives back as it was.
constexpr BytesView Project =
    "\xEF\xBB\xBF<?xml version='1.0'?>\r\n"
    "<!-- <Group> > -->\r\n"
    "<Project  xmlns=\"urn:p\">\r\n"
    "\t<Group When='a &gt; \"b\" > c'>\r\n"
    "\t\t<Empty></Empty>\r\n"
    "\t\t<Closed />\r\n"
    "\t\t<Name>old &#228;</Name>\r\n"
    "\t</Group>\r\n"
    "\t<![CDATA[<Group>]]><Last/>\r\n"
    "</Project>\r\n";

class XmlSource : public testing::Test {
protected:
  Bytes Changed(BytesView source, const std::function<void(TXmlSource&)>& change) {
    const Text file = FFolder.File(u"a.xml", source);
    TXmlSource xml(file);
    change(xml);
    xml.Save();
    TXmlDocument check;
    EXPECT_TRUE(check.LoadFile(file)) << ToUtf8(check.GetParseError().Reason);
    return FileSystem::ReadFile(file);
  }
  // Replaces the first occurrence of old, which must exist in Project. Pass enough context to make
  // it unique, as Group also occurs in the comment and the CDATA section.
  static Bytes With(BytesView old, BytesView by) {
    Bytes source(Project);
    return source.replace(source.find(old), old.size(), by);
  }
  TemporaryFolder FFolder;
};

TEST_F(XmlSource, NothingButTheChangedTextChanges) {
  // An element written as a pair of tags and one that closes itself both have to open up for the
  // text. The new text is escaped and stored as UTF-8, while &#228; elsewhere would stay a
  // reference.
  for (auto& [name, old, now] : std::vector<std::tuple<Text, Bytes, Bytes>>{
           {u"Name", "old &#228;", "\xC3\xBC &lt; 1"},
           {u"Empty", "<Empty></Empty>", "<Empty>\xC3\xBC &lt; 1</Empty>"},
           {u"Closed", "<Closed />", "<Closed>\xC3\xBC &lt; 1</Closed>"}})
    EXPECT_EQ(Changed(Project,
                      [&](TXmlSource& xml) { xml.SetText(xml.Root().Child(u"Group").Child(name), u"ü < 1"); }),
              With(old, now));
}

TEST_F(XmlSource, NewElementsStandAsTheirNeighboursDo) {
  const Bytes changed = Changed(Project, [](TXmlSource& xml) {
    xml.Append(xml.Root().Child(u"Group"), u"New", u"1");
    // The attribute is written in double quotes, so only the double quotes in its value need
    // escaping; the apostrophes stay.
    const TXmlNode group = xml.AppendWithAttribute(xml.Root().Child(u"Group"), u"Inner", u"When", u"'a' != \"\"");
    xml.Append(group, u"A", u"1");
    // Append returns the new node, which can be edited further before Save. B starts empty and
    // gets its text afterwards.
    xml.SetText(xml.Append(group, u"B", u""), u"2");
  });
  EXPECT_EQ(changed, With("\r\n\t</Group>",
                          "\r\n\t\t<New>1</New>\r\n\t\t<Inner When=\"'a' != &quot;&quot;\">\r\n\t\t\t<A>1</A>"
                          "\r\n\t\t\t<B>2</B>\r\n\t\t</Inner>\r\n\t</Group>"));
}

TEST_F(XmlSource, TheFileKeepsItsEncoding) {
  auto change = [](TXmlSource& xml) { xml.SetText(xml.Root(), u"ö€"); };
  // In this single-byte file the new characters are written as numeric references, and the old
  // byte E4 is not touched.
  EXPECT_EQ(Changed("<?xml version=\"1.0\" encoding=\"windows-1252\"?><a b=\"\xE4\">x</a>", change),
            "<?xml version=\"1.0\" encoding=\"windows-1252\"?><a b=\"\xE4\">&#246;&#8364;</a>");
  const TEncoding& utf16 = TEncoding::Unicode();
  auto encoded = [&](TextView text) { return Bytes(utf16.Preamble()) + utf16.GetBytes(text); };
  // UTF-16 can hold both characters, so they are written directly and the byte order mark is kept.
  EXPECT_EQ(Changed(encoded(u"<?xml version=\"1.0\" encoding=\"utf-16\"?><a>x</a>"), change),
            encoded(u"<?xml version=\"1.0\" encoding=\"utf-16\"?><a>ö€</a>"));
}

}  // namespace Orvane
