#pragma once

#include "framework/Object/PlayObj.h"
#include "templates/Template44/MagicColor.h"

#include "runtime/display/Bitmap.h"

namespace Velm::Kivoro
{

class Hint;

/// A picture that is painted with a round brush. It keeps its own transparency, so no colour spills over its
/// edge. With "solidOpacity" the paint is a translucent film over the picture.
class Template44PlayLayer : public PlayObj
{
public:
    enum // `layer_state`
    {
        STAT_DRAWING = 100, // the last stamp of the last `Paint` landed on it
        STAT_NOT_DRAWING = 101
    };
    static constexpr double STEP = 4; // between two stamps, in pixels of the picture

    /// Every stamp restarts the hint's countdown.
    explicit Template44PlayLayer(const Runtime::Weak<Hint>& hint);

    void Init(const Runtime::Xml& xml = {}) override;
    /// Paints one frame of a stroke, up to the point `tip` of the screen; without one it paints nothing. The
    /// first call with a new touch only begins the stroke. `size` is the brush's radius in the scene.
    void Paint(const Runtime::Ref<InputPoint>& touch, std::optional<Runtime::Point> tip, uint32_t rgb,
               double size);
    /// Sets the plain colour. It is ignored while the brush is magic.
    void SetColor(uint32_t rgb);
    /// Switches to a new magic colour, or back to the plain one.
    void SetMagic(bool on);
    /// Takes all paint off.
    void Reset();

    int layer_state = STAT_NOT_DRAWING;
    bool magicColor = false;
    bool is_painted = false;                      // since it was new or reset
    Runtime::Ref<Runtime::Picture> layer_bitdata; // what is painted on; null without a usable picture
    Runtime::Ref<PlaySound> sound_action;

private:
    /// Returns the pixels that may have changed.
    Runtime::Rect DrawBrush(Runtime::Point at, Runtime::Point radii);
    void RestoreAlpha(Runtime::Rect changed);

    const Runtime::Weak<Hint> hint;
    Runtime::Ref<Runtime::Bitmap> view;
    Runtime::Ref<Runtime::Picture> img_alpha;  // the picture as it was
    Runtime::Ref<Runtime::Picture> kept_alpha; // the same, or its film: the alpha that painting leaves
    bool has_kept_alpha = false;               // `layer_bitdata` has that alpha everywhere
    double brush_alpha = 1;
    uint32_t brush_color = 0;
    uint32_t saved_Color = 0; // the last plain colour
    MagicColor magic;
    std::optional<Runtime::Point> oldPoint; // the last stamp, in pixels of the picture
    Runtime::Ref<InputPoint> oldTouch;
};

} // namespace Velm::Kivoro
