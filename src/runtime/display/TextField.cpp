/*
 * Lays out the text of a field with Pango, fits it to the field's box and draws it with cairo. The
 * result is a snapshot that is built when something first needs it; measuring, painting and
 * deleting the last character all read the same one. Setters that change the look drop the
 * snapshot, so several changes in a row cost one layout. Text in an ordinary field shrinks and is
 * then shortened with an ellipsis, while an input field or one scrolled to its end keeps its size
 * and is clipped.
 */
#include "runtime/display/TextField.h"

#include "runtime/display/Fonts.h"
#include "runtime/picture/Painter.h"
#include "runtime/picture/VectorArt.h"

#include <cairo.h>
#include <cmath>
#include <pango/pangocairo.h>

namespace Runtime
{

namespace
{

const double SMALLEST = 0.5; // the smallest scale when text shrinks to fit
const double SHRINK = 0.95;  // the factor of each shrinking step
const double PADDING = 3;    // between a visible box and its text
const double CARET_WIDTH = 2;
const double LARGEST = 100000; // the longest side of a box
/// In bytes. More would take seconds to lay out, and a screen shows a tenth of it.
const size_t LONGEST_TEXT = 20'000;

// Gives back the reference that `pango_layout_new` hands to its caller.
template <class T>
struct Unref
{
    void operator()(T* object) const { g_object_unref(object); }
};

void SetFont(PangoLayout* layout, const TextFormat& format)
{
    const std::string name = format.font == "_sans" ? "Sans" : format.font;
    PangoFontDescription* font = pango_font_description_from_string(name.c_str());
    // An absolute size isn't multiplied by the screen's resolution. The size is held between 1 and
    // 2000, and since the comparison is false for NaN, that becomes 1 too.
    pango_font_description_set_absolute_size(font, (format.size > 1 ? std::min(format.size, 2000.0) : 1) *
                                                       PANGO_SCALE);
    if (format.bold)
        pango_font_description_set_weight(font, PANGO_WEIGHT_BOLD);
    pango_layout_set_font_description(layout, font);
    pango_font_description_free(font);
}

void SetSource(cairo_t* context, uint32_t rgb)
{
    cairo_set_source_rgb(context, (rgb >> 16 & 255) / 255.0, (rgb >> 8 & 255) / 255.0, (rgb & 255) / 255.0);
}

Point Extent(PangoLayout* layout)
{
    PangoRectangle lines;
    pango_layout_get_extents(layout, nullptr, &lines);
    return {lines.width / double(PANGO_SCALE), lines.height / double(PANGO_SCALE)};
}

} // namespace

/// A laid-out snapshot of the field.
class TextField::Art : public VectorArt
{
public:
    explicit Art(const TextField& field);

    const Rect& Box() const { return box; }
    double TextWidth() const { return text_width; }
    double TextHeight() const { return text_height; }
    bool ShowsCaret() const { return shows_caret; }
    /// Returns the byte offset of the last character as a reader sees it (a grapheme cluster).
    size_t LastCharacter() const;

    Rect Bounds() const override;

protected:
    void Render(cairo_t* context, bool coverage) override;
    double Fineness() const override { return 2; }

private:
    void Write(const TextField& field);
    void Place(const TextField& field);
    void SetColours(const std::vector<RangeColour>& ranges);
    // The width is in the layout's own units, before `scale`. It is rounded up, since a line even
    // slightly narrower than its text would wrap or lose its end.
    void SetLineWidth(double width)
    {
        pango_layout_set_width(layout.get(), int(std::ceil(width * PANGO_SCALE)));
    }
    bool Fits(double width, double height) const;
    void FitLines(double width, double height);
    void FitLine(double width);
    void ShowEnd(double width, double height, const TextField& field);
    Rect Caret() const;

    std::unique_ptr<PangoLayout, Unref<PangoLayout>> layout;
    double text_width = 0, text_height = 0;
    Rect box;
    Point origin;     // of the layout in the field
    double scale = 1; // of the layout
    const bool is_cut, shows_caret, has_border, has_background;
    const uint32_t colour, border_colour, background_colour;
    // Must stay declared after `has_border` and `has_background`: members are initialised in the
    // order of declaration, and this one is computed from those two.
    const double padding;
};

TextField::Art::Art(const TextField& field)
    : layout(pango_layout_new(Fonts::Context()))
    , is_cut(field.input || field.at_end)
    , shows_caret(field.focused)
    , has_border(field.border)
    , has_background(field.background)
    , colour(field.format.colour)
    , border_colour(field.border_colour)
    , background_colour(field.background_colour)
    , padding(has_border || has_background ? PADDING : 0)
{
    Write(field);
    Place(field);
}

void TextField::Art::Write(const TextField& field)
{
    SetFont(layout.get(), field.format);
    // Input text is never cut, because `DeleteLast` uses an offset in the laid-out text as an
    // offset in the field's text. Other text keeps its first 20,000 bytes, or its last ones if the
    // field shows its end.
    const size_t length = field.input ? field.text.size() : std::min(field.text.size(), LONGEST_TEXT);
    const char* start = field.text.data() + (field.at_end ? field.text.size() - length : 0);
    // The cut above may fall inside a UTF-8 character. Pango needs valid text, so broken bytes
    // become replacement characters.
    gchar* valid = g_utf8_make_valid(start, gssize(length));
    pango_layout_set_text(layout.get(), valid, -1);
    g_free(valid);
    SetColours(field.ranges);
    // Indexed by the value of `align`, so the order must match that of the enum; `shares` in
    // `ShowEnd` relies on the same order.
    const PangoAlignment alignments[] = {PANGO_ALIGN_LEFT, PANGO_ALIGN_CENTER, PANGO_ALIGN_RIGHT};
    pango_layout_set_alignment(layout.get(), alignments[size_t(field.format.align)]);
    pango_layout_set_wrap(layout.get(), is_cut ? PANGO_WRAP_WORD_CHAR : PANGO_WRAP_WORD);
}

void TextField::Art::Place(const TextField& field)
{
    const double caret = field.input ? CARET_WIDTH : 0;
    // An input field keeps room for the caret after its text: a bordered one 100 wide leaves 100 -
    // 6 - 2 = 92. A box side of 0 gives 0 here, which means that this side follows the text.
    const double width = std::max(0.0, field.box_width - 2 * padding - caret);
    const double height = std::max(0.0, field.box_height - 2 * padding);
    const bool wraps = width > 0 && (field.wrap || field.multiline);
    if (wraps)
        SetLineWidth(width);
    // Measured before any shrinking, so `TextWidth` and `TextHeight` report the text at its full
    // size, though already wrapped.
    const Point size = Extent(layout.get());
    text_width = size.x;
    text_height = size.y;

    origin = {padding, padding};
    if (is_cut)
        ShowEnd(width, height, field);
    else if (wraps)
        FitLines(width, height);
    else if (width > 0)
        FitLine(width);

    const double shown = Extent(layout.get()).y * scale;
    const double natural = wraps ? shown : text_height; // a shrunken line stays vertically centred
    const bool is_centred = height > 0 && field.format.align == TextFormat::Align::CENTER;
    if (!is_cut)
        origin.y += ((is_centred ? height : natural) - shown) / 2;
    box.width = field.box_width > 0 ? field.box_width : text_width + 2 * padding + caret;
    box.height = field.box_height > 0 ? field.box_height : natural + 2 * padding;
}

void TextField::Art::SetColours(const std::vector<RangeColour>& ranges)
{
    if (ranges.empty())
        return;
    const char* text = pango_layout_get_text(layout.get());
    const int length = pango_layout_get_character_count(layout.get());
    PangoAttrList* attributes = pango_attr_list_new();
    for (const RangeColour& range : ranges) {
        // Ranges count characters and may reach past the text, so they are clamped: 5 characters
        // from the 8th offset of a text of 10 end at 10. Clamping the count before adding also
        // avoids an overflow.
        const int first = std::clamp(range.first, 0, length);
        const int end = first + std::clamp(range.count, 0, length - first);
        // Widens 8 bits to the 16 that Pango takes: 255 * 257 = 65535.
        const auto channel = [&](int shift) { return guint16((range.colour >> shift & 255) * 257); };
        PangoAttribute* attribute = pango_attr_foreground_new(channel(16), channel(8), channel(0));
        // Pango wants byte offsets. In "é1" the second character starts at byte 2, as "é" takes
        // two bytes.
        attribute->start_index = guint(g_utf8_offset_to_pointer(text, first) - text);
        attribute->end_index = guint(g_utf8_offset_to_pointer(text, end) - text);
        // Takes ownership of the attribute and replaces the colour where ranges overlap, so the
        // later range wins.
        pango_attr_list_change(attributes, attribute);
    }
    pango_layout_set_attributes(layout.get(), attributes);
    pango_attr_list_unref(attributes);
}

// The descenders of the last line may hang out of the box.
bool TextField::Art::Fits(double width, double height) const
{
    const Point size = Extent(layout.get());
    const double line = size.y / pango_layout_get_line_count(layout.get());
    const double tail = line - pango_layout_get_baseline(layout.get()) / double(PANGO_SCALE);
    return size.x * scale <= width + 0.01 && (height <= 0 || (size.y - tail) * scale <= height + 0.01);
}

void TextField::Art::FitLines(double width, double height)
{
    // The scale can't be computed directly, because smaller letters also wrap differently. The
    // layout gets wider as the scale falls: a box 200 wide is 400 at scale 0.5. From 1 it takes at
    // most 14 steps to reach the smallest scale.
    while (!Fits(width, height) && scale > SMALLEST) {
        scale = std::max(scale * SHRINK, SMALLEST);
        SetLineWidth(width / scale);
    }
    if (Fits(width, height))
        return;
    // At the smallest scale, words that are too long may break anywhere, and if the height is
    // limited, the text ends in an ellipsis on the last line that fits.
    pango_layout_set_wrap(layout.get(), PANGO_WRAP_WORD_CHAR);
    if (height > 0) {
        pango_layout_set_height(layout.get(), int(height / scale * PANGO_SCALE));
        pango_layout_set_ellipsize(layout.get(), PANGO_ELLIPSIZE_END);
    }
}

void TextField::Art::FitLine(double width)
{
    // One line doesn't rewrap, so a single division is enough: a text 150 wide in 120 gets 0.8. A
    // text 400 wide would need 0.3, stops at 0.5 and still takes 200, so it is shortened to a
    // layout width of 120 / 0.5 = 240.
    if (text_width > width + 0.01)
        scale = std::max(width / text_width, SMALLEST);
    if (text_width * scale > width + 0.01) {
        pango_layout_set_ellipsize(layout.get(), PANGO_ELLIPSIZE_END);
        SetLineWidth(width / scale);
    } else {
        SetLineWidth(std::max(width / scale, text_width)); // for the alignment
    }
}

void TextField::Art::ShowEnd(double width, double height, const TextField& field)
{
    // Text that is too high moves up until its last line meets the bottom: 300 in a height of 200
    // starts at -100. Lower text stays at the top.
    if (height > 0)
        origin.y += std::min(0.0, height - text_height);
    // A layout with a width of its own is already aligned by Pango; an unset width reads as -1.
    if (width <= 0 || pango_layout_get_width(layout.get()) >= 0)
        return;
    const double room = width - text_width;
    const double shares[] = {0, 0.5, 1};
    // The line is aligned by hand: 60 in a width of 92, centred, moves right by 16. Input that is
    // too long, say 130, moves left by 38 so that the place of typing stays visible.
    if (room > 0)
        origin.x += room * shares[size_t(field.format.align)];
    else if (field.input)
        origin.x += room;
}

size_t TextField::Art::LastCharacter() const
{
    int count;
    const PangoLogAttr* attributes = pango_layout_get_log_attrs_readonly(layout.get(), &count);
    // There is one more entry than characters, for the position after the text, so the last
    // character is at `count - 2`; empty text gives 0. An "e" followed by a combining accent has
    // three entries, and the loop steps back from the accent to the "e", so both are deleted
    // together.
    int last = std::max(count - 2, 0);
    while (last > 0 && !attributes[last].is_cursor_position)
        --last;
    const char* text = pango_layout_get_text(layout.get());
    return size_t(g_utf8_offset_to_pointer(text, last) - text);
}

Rect TextField::Art::Caret() const
{
    PangoRectangle caret;
    pango_layout_get_cursor_pos(layout.get(), int(std::strlen(pango_layout_get_text(layout.get()))), &caret,
                                nullptr);
    // `scale` is left out, since an input field is clipped rather than shrunk and its scale stays
    // 1.
    return {origin.x + caret.x / double(PANGO_SCALE), origin.y + caret.y / double(PANGO_SCALE), CARET_WIDTH,
            caret.height / double(PANGO_SCALE)};
}

Rect TextField::Art::Bounds() const
{
    // Clipping keeps the letters inside the box. Otherwise the ink counts, as slanted or
    // overhanging letters may reach beyond their lines.
    if (is_cut)
        return box;
    PangoRectangle ink;
    pango_layout_get_extents(layout.get(), &ink, nullptr);
    const double unit = scale / PANGO_SCALE;
    const Rect letters = {origin.x + ink.x * unit, origin.y + ink.y * unit, ink.width * unit,
                          ink.height * unit};
    return has_border || has_background ? letters.Union(box) : letters;
}

void TextField::Art::Render(cairo_t* context, bool)
{
    if (has_background) {
        SetSource(context, background_colour);
        cairo_rectangle(context, 0, 0, box.width, box.height);
        cairo_fill(context);
    }
    if (has_border) {
        SetSource(context, border_colour);
        cairo_set_line_width(context, 1);
        // The half-unit inset keeps the whole 1-unit stroke inside the box, from 0 to 1 at the
        // left edge.
        cairo_rectangle(context, 0.5, 0.5, box.width - 1, box.height - 1);
        cairo_stroke(context);
    }
    // Comes after the background and the border, which lie partly or wholly in the padding and
    // would be cut off.
    if (is_cut) {
        cairo_rectangle(context, padding, padding, box.width - 2 * padding, box.height - 2 * padding);
        cairo_clip(context);
    }
    SetSource(context, colour);
    if (shows_caret) {
        const Rect caret = Caret();
        cairo_rectangle(context, caret.x, caret.y, caret.width, caret.height);
        cairo_fill(context);
    }
    // The caret is drawn before this because its rectangle already includes `origin`. Moving comes
    // before scaling, as `origin` is in the field's units.
    cairo_translate(context, origin.x, origin.y);
    cairo_scale(context, scale, scale);
    pango_cairo_show_layout(context, layout.get());
}

TextField::TextField(const TextFormat& format)
    : format(format)
{
}

TextField::~TextField() = default;

const Ref<TextField::Art>& TextField::GetArt() const
{
    // `Stage::SetFocus` changes `focused` without calling `Changed`, so a snapshot with the wrong
    // caret state is noticed here.
    if (!art || art->ShowsCaret() != focused)
        art = Make<Art>(*this);
    return art;
}

void TextField::Changed()
{
    art = nullptr;
    SizeChanged();
}

void TextField::SetText(const std::string& value)
{
    if (value == text)
        return;
    text = value;
    // Ranges refer to places in the old text. `Append` comes through here too, so adding
    // characters also drops them.
    ranges.clear();
    Changed();
}

void TextField::Append(const std::string& more)
{
    SetText(text + more);
}

void TextField::SetFormat(const TextFormat& value)
{
    // An equal format still has an effect while ranges exist, because it removes their colours.
    if (value == format && ranges.empty())
        return;
    format = value;
    ranges.clear();
    Changed();
}

void TextField::SetColour(uint32_t rgb)
{
    TextFormat changed = format;
    changed.colour = rgb;
    SetFormat(changed);
}

void TextField::SetRangeColour(int first, int count, uint32_t rgb)
{
    const RangeColour range = {first, count, rgb};
    // Only the latest range is compared. An equal but earlier one may have been covered since, and
    // must be added again.
    if (!ranges.empty() && ranges.back() == range)
        return;
    ranges.push_back(range);
    Changed();
}

void TextField::SetWidth(double value)
{
    if (ScaleX() != 0)
        SetBox(value / std::abs(ScaleX()), box_height);
}

void TextField::SetHeight(double value)
{
    if (ScaleY() != 0)
        SetBox(box_width, value / std::abs(ScaleY()));
}

void TextField::SetBox(double width, double height)
{
    // Written as a negated range so that NaN, for which each comparison is false, is refused along
    // with negative and huge sides.
    if (!(width >= 0 && width <= LARGEST && height >= 0 && height <= LARGEST) ||
        (width == box_width && height == box_height))
        return;
    box_width = width;
    box_height = height;
    Changed();
}

void TextField::SetWrap(bool value)
{
    wrap = value;
    Changed();
}

void TextField::SetBorder(bool shown, uint32_t rgb)
{
    border = shown;
    border_colour = rgb;
    Changed();
}

void TextField::SetBackground(bool shown, uint32_t rgb)
{
    background = shown;
    background_colour = rgb;
    Changed();
}

double TextField::TextWidth() const
{
    return GetArt()->TextWidth();
}

double TextField::TextHeight() const
{
    return GetArt()->TextHeight();
}

void TextField::ScrollToEnd()
{
    // Only the change from false to true drops the snapshot, so calling this after each added line
    // costs nothing extra.
    if (!std::exchange(at_end, true))
        Changed();
}

void TextField::SetInput(bool value, bool several_lines)
{
    input = value;
    multiline = value && several_lines;
    Changed();
}

void TextField::Type(const std::string& characters)
{
    std::string typed;
    // The cast keeps the bytes of non-ASCII characters, which are negative where `char` is signed.
    // Control characters are dropped, except for line breaks in a field of several lines.
    std::copy_if(characters.begin(), characters.end(), std::back_inserter(typed),
                 [&](char c) { return uint8_t(c) >= ' ' ? c != 127 : c == '\n' && multiline; });
    if (!input || typed.empty())
        return;
    Append(typed);
    // Raised only for edits through `Type` and `DeleteLast`, after the text has changed; `SetText`
    // on its own doesn't raise it.
    on_change();
}

void TextField::DeleteLast()
{
    if (!input || text.empty())
        return;
    SetText(text.substr(0, GetArt()->LastCharacter()));
    on_change();
}

Rect TextField::ContentBounds() const
{
    // The box and not the ink, so the field's size doesn't depend on how far its letters overhang.
    return GetArt()->Box();
}

void TextField::PaintContent(Painter& painter, const Matrix& matrix, const ColorTransform& colour)
{
    painter.DrawArt(*GetArt(), matrix, colour);
}

bool TextField::ContentHits(Point)
{
    return true;
}

} // namespace Runtime
