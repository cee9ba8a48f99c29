/*
 * Checks text fields mostly by drawing them and looking for pixels, since the exact form of the
 * letters is not known here. Shown draws a field into a picture, and Ink and Coloured reduce that
 * to the rectangle around the pixels that count. The expected values are therefore ranges for
 * letters and exact numbers for boxes. Typing is tested by the text that remains and by the number
 * of change events that a Listener counts.
 */
#include "runtime/display/TextField.h"

#include "runtime/picture/Picture.h"

#include <cmath>
#include <gtest/gtest.h>

using namespace Runtime;

namespace
{

using Align = TextFormat::Align;

Ref<Picture> Shown(TextField& field)
{
    // Larger than the boxes used here, so that text running out to the right or below is seen
    // rather than cut off.
    const auto picture = Make<Picture>(600, 300);
    picture->Draw(field);
    return picture;
}

Rect Ink(TextField& field)
{
    // Finds the pixels whose alpha is anything but 0, which includes the faint edges of letters.
    return Shown(field)->Find(0xFF000000, 0, false);
}

Rect Coloured(TextField& field, uint32_t rgb)
{
    // Compares the whole pixel, so edges that are blended with the background do not count.
    return Shown(field)->Find(0xFFFFFFFF, 0xFF000000 | rgb);
}

struct Listener : Object
{
    void Heard() { ++count; }
    int count = 0;
};

} // namespace

TEST(TextField, GivesBackWhatWasSet)
{
    const auto field = Make<TextField>();
    // The text must come back byte for byte: with its line ends, with bytes that are not valid
    // UTF-8, with writing from right to left and with markup, which is plain text here.
    for (const std::string text :
         {"", " 12\r\n", "+200", "\xFF broken \xC3", "\xE2\x80\x8Fשלום", "<b>&amp;"}) {
        field->SetText(text);
        EXPECT_EQ(field->Text(), text);
        EXPECT_TRUE(std::isfinite(field->Width()));
        // Just has to get through drawing; there is nothing to compare.
        Ink(*field);
    }
    field->SetText("a");
    field->Append("b\nc");
    EXPECT_EQ(field->Text(), "ab\nc");
}

TEST(TextField, IsAsLargeAsItsTextOrItsBox)
{
    const auto field = Make<TextField>();
    EXPECT_EQ(field->Width(), 0);
    field->SetText("Coins");
    const double width = field->Width(), height = field->Height();
    EXPECT_EQ(width, field->TextWidth());
    EXPECT_GT(width, 50);
    EXPECT_LT(width, 80);
    field->SetText("Coins\nCoins");
    EXPECT_DOUBLE_EQ(field->Width(), width);
    EXPECT_DOUBLE_EQ(field->Height(), 2 * height);

    field->SetScale(2);
    // Unlike other objects, a text field changes its box and not its scale. At scale 2 a width of
    // 100 makes a box of 50, so the letters keep their size.
    field->SetWidth(100);
    field->SetHeight(300);
    EXPECT_EQ(field->Bounds(), (Rect{0, 0, 50, 150}));
    EXPECT_EQ(field->ScaleX(), 2);
    EXPECT_DOUBLE_EQ(field->TextWidth(), width); // whatever the box
    // NaN and negative sizes leave the box as it was.
    field->SetWidth(std::nan(""));
    field->SetHeight(-5);
    EXPECT_EQ(field->Bounds(), (Rect{0, 0, 50, 150}));

    TextFormat format;
    format.bold = true;
    field->SetFormat(format);
    EXPECT_GT(field->TextWidth(), width);
    format.font = "Open Sans Light";
    format.bold = false;
    format.size = 48;
    field->SetFormat(format);
    EXPECT_GT(field->TextWidth(), 1.8 * width);
    EXPECT_LT(field->TextWidth(), 2 * width);
}

TEST(TextField, StaysAlignedAndInsideItsBox)
{
    // The last two are too long for one line of 200, so the field has to fit them in somehow.
    const std::string texts[] = {"7", "1,234", "a text that is too long",
                                 "one that is far, far, far, far too long"};
    for (const bool wraps : {false, true})
        for (const Align align : {Align::LEFT, Align::CENTER, Align::RIGHT})
            for (const std::string& text : texts) {
                TextFormat format;
                format.align = align;
                const auto field = Make<TextField>(format);
                field->SetBox(200, 80);
                field->SetWrap(wraps);
                field->SetText(text);
                const Rect ink = Ink(*field);
                EXPECT_GE(ink.Left(), 0) << text;
                EXPECT_LE(ink.Right(), 200) << text;
                // Guards against passing with nothing drawn or with letters shrunk out of sight.
                EXPECT_GE(ink.height, 5) << text;
                EXPECT_LE(ink.Bottom(), 85) << text;
                // The distance covers both directions, so centred text must lie near the middle of
                // the height too.
                if (align == Align::CENTER)
                    EXPECT_LT((ink.Centre() - Point{100, 40}).Length(), 5) << text;
                else
                    EXPECT_LT(align == Align::LEFT ? ink.Left() : 200 - ink.Right(), 6) << text;
            }
}

TEST(TextField, ColoursSomeCharacters)
{
    const auto field = Make<TextField>();
    field->SetText("éé coins");
    field->SetRangeColour(0, 2, 0x00FF00);
    const Rect green = Coloured(*field, 0x00FF00), black = Coloured(*field, 0x000000);
    EXPECT_FALSE(green.IsEmpty());
    // The green ink must end before the first black ink, so the colour neither spills into "coins"
    // nor starts late.
    EXPECT_LT(green.Right(), black.Left());
    // A range that reaches past both ends is cut to the text and colours all of it.
    field->SetRangeColour(-5, 1 << 30, 0xFF0000);
    EXPECT_TRUE(Coloured(*field, 0x000000).IsEmpty());
    // New text begins without the colours set for ranges of the old one.
    field->SetText("coins");
    EXPECT_TRUE(Coloured(*field, 0xFF0000).IsEmpty());
}

TEST(TextField, ScrollsToTheLastLines)
{
    const auto field = Make<TextField>();
    field->SetBox(300, 40);
    field->SetWrap(true);
    field->SetText("WWWWWWWWWW\nWWWWWWWWWW\nWWWWWWWWWW");
    field->ScrollToEnd();
    // Looks at what lies from 15 down. Positions count from the top of that part, so a bottom of
    // 25 is the lower edge of the box, 15 + 25 = 40.
    const auto last_line = [&] { return Shown(*field)->Part({0, 15, 600, 285})->Find(0xFF000000, 0, false); };
    EXPECT_GT(last_line().width, 200);
    // The field stays at its end without another ScrollToEnd: the narrow "i" is now all that shows
    // in the lower part.
    field->Append("\ni");
    EXPECT_GT(last_line().width, 0);
    EXPECT_LT(last_line().width, 12);
    EXPECT_LE(last_line().Bottom(), 25);
}

TEST(TextField, IsTypedInto)
{
    const auto field = Make<TextField>();
    const auto listener = Make<Listener>();
    field->on_change.Add(listener.Get(), &Listener::Heard);
    field->Type("x");
    EXPECT_EQ(field->Text(), ""); // not an input field yet
    field->SetInput(true);
    field->SetBox(100, 30);
    // The line break, the tab and the delete character are dropped from a field of one line, which
    // leaves "a".
    field->Type("a\n\t\x7F");
    field->Type("й👍🏽e\xCC\x81"); // a thumb with its skin, a letter with its accent
    // One event for each call of Type, and none for the call that was refused.
    EXPECT_EQ(listener->count, 2);
    // Each step removes what a reader sees as one character, however many code points it has. The
    // fifth finds nothing to delete and sends no event: 2 + 4 = 6.
    for (const char* left : {"aй👍🏽", "aй", "a", "", ""}) {
        field->DeleteLast();
        EXPECT_EQ(field->Text(), left);
    }
    EXPECT_EQ(listener->count, 6);
    // The second argument allows several lines, so the line break is now kept.
    field->SetInput(true, true);
    field->Type("a\nb");
    EXPECT_EQ(field->Text(), "a\nb");

    // The end stays in sight.
    field->SetInput(true);
    field->SetText(std::string(50, 'i') + "W");
    // The text is wider than the box, so the wide W at its end can be this far right only if the
    // beginning has moved out of sight.
    EXPECT_GT(Ink(*field).Right(), 90);
    EXPECT_LE(Ink(*field).Right(), 100);
}
