/*
 * Covers reading, searching, changing and writing XML. An element that isn't there is a value of
 * its own, distinct from an empty one, and lookups on it go on without an error. Elements taken
 * from a document stay usable after they are removed or the document is gone.
 */
#include "runtime/data/Xml.h"

#include <gtest/gtest.h>

using namespace Runtime;

TEST(Xml, TextIsKeptAsWritten)
{
    // Blank text is kept when it is all there is, but the line breaks around a CDATA section are
    // dropped. A \r\n is read as \n, and the text of children doesn't count, so x<b>y</b>z gives
    // xz.
    const std::pair<const char*, const char*> cases[] = {
        {"<a> x </a>", " x "},
        {"<a>  </a>", "  "},
        {"<a>\r\n</a>", "\n"},
        {"<a/>", ""},
        {"<a>one<!-- no --> two</a>", "one two"},
        {"<a>\n<![CDATA[<b> & ]]>\n</a>", "<b> & "},
        {"<a>&lt;&amp;&gt;&quot;&apos;&#65;&#x44F;</a>", "<&>\"'Aя"},
        {"<a>x<b>y</b>z</a>", "xz"},
        {"\xEF\xBB\xBF<?xml version=\"1.0\"?><!-- c -->\n<a>ü</a>\n", "ü"},
    };
    for (const auto& [markup, text] : cases)
        EXPECT_EQ(Xml::Read(markup).Text(), text) << markup;
}

TEST(Xml, AbsentIsNotEmpty)
{
    const Xml xml = Xml::Read("<a x=''><b/><c>1</c><b>2</b></a>");
    EXPECT_FALSE(xml.Child("b").IsAbsent());
    EXPECT_TRUE(xml.Child("no").Child("no").IsAbsent());
    EXPECT_EQ(xml.Child("no").Child("no").Text(), "");
    EXPECT_TRUE(xml.Child("no").Children().empty());
    EXPECT_TRUE(xml.HasAttribute("x"));
    // The fallback is for a missing attribute only; an empty one is returned as it is.
    EXPECT_EQ(xml.Attribute("x", "d"), "");
    EXPECT_EQ(xml.Attribute("y", "d"), "d");
    EXPECT_EQ(xml.Count("b"), 2);
    EXPECT_EQ(xml.Children("b")[1].Text(), "2");
    EXPECT_EQ(xml.Children().size(), 3u);
    EXPECT_EQ(xml.Only("c").Text(), "1");
    EXPECT_THROW(xml.Only("b"), Error);
    EXPECT_THROW(xml.Only("no"), Error);
    EXPECT_THROW(xml.Child("no").SetText("x"), Error);
}

TEST(Xml, RefusesWhatIsNotWellFormed)
{
    // Each tag is closed properly, so it is the depth alone that gets this one refused.
    std::string nested;
    for (int i = 0; i < 100000; i++)
        nested += "<a>";
    for (int i = 0; i < 100000; i++)
        nested += "</a>";
    const std::string cases[] = {
        "",         "   ",         "text",        "{\"a\": 1}", "<a>",          "<a></b>",
        "<a/><b/>", "<a/>garbage", "garbage<a/>", "<a b=c/>",   "<a b='1'</a>", nested};
    for (const std::string& text : cases) {
        EXPECT_THROW(Xml::Read(text), Error) << text.substr(0, 50);
        EXPECT_TRUE(Xml::TryRead(text).IsAbsent());
    }
}

TEST(Xml, DeclaredEntitiesAreNeverExpanded)
{
    const Xml bomb = Xml::Read("<!DOCTYPE a [<!ENTITY x \"ha\"><!ENTITY y \"&x;&x;&x;\">"
                               "<!ENTITY f SYSTEM \"file:///etc/passwd\">]><a b='&f;'>&y;&f;</a>");
    // References to declared entities stay in the text as written, so nothing grows and no file is
    // read.
    EXPECT_EQ(bomb.Text(), "&y;&f;");
    EXPECT_EQ(bomb.Attribute("b"), "&f;");
}

TEST(Xml, WritesWhatReadsBack)
{
    // Written raw, these would not survive: a parser turns tabs and line breaks in attributes into
    // spaces and \r\n in text into \n, and ]]> may not stand in text.
    const std::string hard = " <&>\"' \t\r\n]]> ü ";
    Xml xml = Xml::New("a");
    xml.SetAttribute("x", hard);
    xml.Add("b", hard);
    xml.Add("c");
    const Xml back = Xml::Read(xml.ToText());
    EXPECT_EQ(back.Attribute("x"), hard);
    EXPECT_EQ(back.Child("b").Text(), hard);
    EXPECT_EQ(Xml::Read("<a>\n  <b>1</b>\n  <c x='2'/>\n</a>").ToText(), "<a><b>1</b><c x=\"2\"/></a>");
    EXPECT_EQ(Xml().ToText(), "");
}

TEST(Xml, ElementsOutliveTheirPlace)
{
    Xml held, copy, text_holder;
    {
        Xml xml = Xml::Read("<a><b>1<c>2</c></b><b>3</b><d><e>4</e></d></a>");
        held = xml.Child("b");
        text_holder = xml.Child("d").Child("e");
        copy = xml.Copy();
        xml.Remove(held);
        // held is no longer a child by now, and removing it again changes nothing.
        xml.Remove(held);
        // This drops the child e, which text_holder still keeps with its text.
        xml.Child("d").SetText("new");
        EXPECT_EQ(xml.ToText(), "<a><b>3</b><d>new</d></a>");
        // Add puts in a copy, so the change to held on the next line doesn't reach the document.
        xml.Add(held);
        held.SetText("changed");
        EXPECT_EQ(xml.ToText(), "<a><b>3</b><d>new</d><b>1<c>2</c></b></a>");
    }
    EXPECT_EQ(held.ToText(), "<b>changed</b>");
    EXPECT_EQ(text_holder.Text(), "4");
    EXPECT_EQ(copy.Count("b"), 2);
}

TEST(Xml, RefusesAnOversizedDocument)
{
    EXPECT_TRUE(Xml::TryRead("<a>" + std::string(32 << 20, 'a') + "</a>").IsAbsent());
}
