#pragma once

#include "runtime/display/DisplayObject.h"

#include <memory>
#include <string>
#include <vector>

namespace Runtime
{

struct TextFormat
{
    enum class Align
    {
        LEFT,
        CENTER,
        RIGHT
    };

    std::string font = "Open Sans"; // "_sans" is the device's default font
    double size = 24;
    uint32_t colour = 0; // 0xRRGGBB
    bool bold = false;
    Align align = Align::LEFT;

    friend bool operator==(const TextFormat&, const TextFormat&) = default;
};

/// A label or an input field, either with a fixed box or sized to its text. `Text` returns exactly what was
/// set. Centred text is centred in its box both ways; other text starts at the top.
///
/// Text that is too large for its box is drawn smaller until it fits, down to half its size, and after that
/// is cut short with "...". Input fields and scrolled fields keep their text size and are clipped to the box.
class TextField : public DisplayObject
{
public:
    explicit TextField(const TextFormat& format = {});

    const std::string& Text() const { return text; }
    void SetText(const std::string& value); // "\n" breaks the line
    void Append(const std::string& more);

    const TextFormat& Format() const { return format; }
    void SetFormat(const TextFormat& value); // applies to the whole text
    void SetColour(uint32_t rgb);
    using DisplayObject::SetColour;
    /// Colours some characters until the text or its format changes.
    void SetRangeColour(int first, int count, uint32_t rgb);

    /// These set the size of the box, not the scale. A width or height of 0 follows the size of the text.
    void SetWidth(double value) override;
    void SetHeight(double value) override;
    void SetBox(double width, double height);
    void SetWrap(bool value);
    void SetBorder(bool shown, uint32_t rgb = 0);
    void SetBackground(bool shown, uint32_t rgb = 0xFFFFFF);
    uint32_t BackgroundColour() const { return background_colour; }

    double TextWidth() const; // the text itself, before any shrinking to fit
    double TextHeight() const;
    /// From now on the box shows the last lines.
    void ScrollToEnd();

    /// An input field takes the focus when it is touched, and receives typed text while it has the focus.
    void SetInput(bool value, bool multiline = false);
    bool IsInput() const { return input; }
    void Type(const std::string& characters);
    void DeleteLast();
    Signal<> on_change; // raised only by typing
    Signal<> on_focus_in;
    Signal<> on_focus_out;

protected:
    ~TextField() override;
    Rect ContentBounds() const override;
    void PaintContent(Painter& painter, const Matrix& matrix, const ColorTransform& colour) override;
    bool ContentHits(Point point) override;

private:
    friend class Stage;
    class Art;
    struct RangeColour
    {
        int first, count;
        uint32_t colour;

        friend bool operator==(const RangeColour&, const RangeColour&) = default;
    };

    const Ref<Art>& GetArt() const;
    void Changed();

    std::string text;
    TextFormat format;
    std::vector<RangeColour> ranges;
    double box_width = 0, box_height = 0;
    bool wrap = false, at_end = false;
    bool input = false, multiline = false, focused = false;
    bool border = false, background = false;
    uint32_t border_colour = 0, background_colour = 0xFFFFFF;
    mutable Ref<Art> art; // a cache; null after a change
};

} // namespace Runtime
