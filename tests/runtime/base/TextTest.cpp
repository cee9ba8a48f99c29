/*
 * Pins down how text is split, joined, replaced and trimmed, and how it is percent-encoded in
 * three ways and decoded again. Empty pieces and broken input mark the edges that callers can
 * count on.
 */
#include "runtime/base/Text.h"

#include <gtest/gtest.h>

using namespace Runtime;

TEST(Text, SplitsAndJoins)
{
    using Parts = std::vector<std::string>;
    // Empty pieces are kept, so the three separators in "a;;b;" give four parts, the last of them
    // empty.
    EXPECT_EQ(Text::Split("a;;b;", ";"), (Parts{"a", "", "b", ""}));
    EXPECT_EQ(Text::Split("", ";"), Parts{""});
    EXPECT_EQ(Text::Split("ab", ""), Parts{"ab"});
    EXPECT_EQ(Text::Join({"a", "", "b"}, ", "), "a, , b");
    EXPECT_EQ(Text::Replace("a.b.c", ".", "/"), "a/b/c");
    // Text just put in isn't searched again, or this would never end.
    EXPECT_EQ(Text::Replace("aaa", "a", "aa"), "aaaaaa");
    EXPECT_EQ(Text::Trim(" \r\n a b\t"), "a b");
    EXPECT_EQ(Text::Trim("  "), "");
}

TEST(Text, EncodesForAddresses)
{
    struct Case
    {
        const char *text, *query, *escaped, *address;
    };
    // Decode undoes the query form in each row. The address form leaves a complete %20 alone, but
    // turns the stray % of %2 into %25.
    const Case cases[] = {
        {"a b", "a%20b", "a%20b", "a%20b"},
        {"Ab9-_.!~*'()", "Ab9-_.!~*'()", "Ab9-_.%21%7E*%27%28%29", "Ab9-_.!~*'()"},
        {"@+/&=", "%40%2B%2F%26%3D", "@+/%26%3D", "@+/&="},
        {"é", "%C3%A9", "%E9", "%C3%A9"},
        {"я", "%D1%8F", "%u044F", "%D1%8F"},
        {"🐰", "%F0%9F%90%B0", "%uD83D%uDC30", "%F0%9F%90%B0"},
        {"\xE9!", "%E9!", "%E9%21", "%E9!"}, // no UTF-8: the byte stands for itself
        {"%20%2", "%2520%252", "%2520%252", "%20%252"},
    };
    for (const Case& c : cases) {
        EXPECT_EQ(Text::EncodeQuery(c.text), c.query);
        EXPECT_EQ(Text::Escape(c.text), c.escaped);
        EXPECT_EQ(Text::EncodeAddress(c.text), c.address);
        EXPECT_EQ(Text::Decode(c.query), c.text);
    }
    EXPECT_EQ(Text::Decode("100%, %zz %4"), "100%, %zz %4");
    EXPECT_EQ(Text::EncodeAddress("https://a.b/Config Loaded?x=ü&y=%C3%BC#z"),
              "https://a.b/Config%20Loaded?x=%C3%BC&y=%C3%BC#z");
}
