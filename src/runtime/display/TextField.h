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

    std::string font = "Open Sans"; // "_sans" is the device's own
    double size = 24;
    uint32_t colour = 0; // 0xRRGGBB
    bool bold = false;
    Align align = Align::LEFT;

    friend bool operator==(const TextFormat&, const TextFormat&) = default;
};

/// Text to show or to type into: in a box, or as large as itself. `Text` gives back exactly what was set.
/// Centred text is in the middle of its box both ways; other text begins at its top.
///
/// A text too large for its box is drawn smaller until it fits, down to half its size; what is still too long
/// ends in "...". Only a field that is typed into or scrolled keeps its size and is cut off at its box.
class TextField : public DisplayObject
{
public:
    explicit TextField(const TextFormat& format = {});

    const std::string& Text() const { return text; }
    void SetText(const std::string& value); // "\n" breaks the line
    void Append(const std::string& more);

    const TextFormat& Format() const { return format; }
    void SetFormat(const TextFormat& value); // of the whole text
    void SetColour(uint32_t rgb);
    using DisplayObject::SetColour;
    /// Colours some characters until the text or its format changes.
    void SetRangeColour(int first, int count, uint32_t rgb);

    /// Sets the box, not the scale. Where the box has no width or height the text gives it.
    void SetWidth(double value) override;
    void SetHeight(double value) override;
    void SetBox(double width, double height);
    void SetWrap(bool value);
    void SetBorder(bool shown, uint32_t rgb = 0);
    void SetBackground(bool shown, uint32_t rgb = 0xFFFFFF);
    uint32_t BackgroundColour() const { return background_colour; }

    double TextWidth() const; // of the text itself, at its full size
    double TextHeight() const;
    /// From now on the box shows the last lines.
    void ScrollToEnd();

    /// An input field takes the focus when it is touched and what is typed while it has it.
    void SetInput(bool value, bool multiline = false);
    bool IsInput() const { return input; }
    void Type(const std::string& characters);
    void DeleteLast();
    Signal<> on_change; // by typing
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
    mutable Ref<Art> art; // none after a change
};

} // namespace Runtime
