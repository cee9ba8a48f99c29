/*
 * Paints a stroke as a row of round stamps on a picture and then gives that picture its stored
 * alpha back. Init prepares the copies that this needs; if one fails, view stays null and Paint
 * and Reset do nothing. Paint handles one frame: it converts the tip to pixels of the picture, has
 * DrawBrush set the stamps, and lets RestoreAlpha repair the area they changed.
 */
#include "templates/Template44/Template44PlayLayer.h"

#include "framework/Hints/Hint.h"
#include "framework/Painting/PaintingTool.h"
#include "framework/Painting/StillImage.h"
#include "framework/Painting/Stroke.h"

#include "runtime/picture/Stamps.h"

namespace Velm::Kivoro
{

using namespace Runtime;

namespace
{
constexpr uint32_t FAINT_WHITE = 0x01FFFFFF; // what lies under the picture
constexpr double SOFT_ALPHA = 0.2;           // of one stamp, without "hardEdges"
constexpr double FILM_PERCENT = 60;
} // namespace

Template44PlayLayer::Template44PlayLayer(const Weak<Hint>& hint)
    : hint(hint)
{
    should_draw_into_smart = true;
}

void Template44PlayLayer::Init(const Xml& xml)
{
    PlayObj::Init(xml);
    const bool is_film = settings->IsOn("solidOpacity");
    const double opacity = settings->GetReal("brushOpacity", "value", FILM_PERCENT) / 100;
    brush_alpha = settings->IsOn("hardEdges") ? 1 : SOFT_ALPHA;
    magic.ChooseFirstTarget();
    sound_action = AddSound("erase_sound", SettingData::DEFAULT_SND_ERASE, false);

    const std::string failure = "Template44PlayLayer.GetBitmapData error creating BitmapData: ";
    const StillImage still = StillImage::Of(*this, failure, FAINT_WHITE, is_film ? 2 : 1);
    if (!still.picture)
        return;
    img_alpha = still.Copy(failure);
    // Without a film both names share one picture, which is how Reset tells the cases apart. A
    // film needs its own copy, because its alpha is changed below while img_alpha has to stay as
    // it was.
    kept_alpha = is_film ? still.Copy(failure) : img_alpha;
    if (!img_alpha || !kept_alpha)
        return;
    layer_bitdata = still.picture;
    view = still.ShowOn(*this, is_film);
    has_kept_alpha = !is_film;
    if (is_film) {
        kept_alpha->Transform(kept_alpha->Bounds(), ColorTransform::Alpha(opacity));
    }
}

void Template44PlayLayer::Paint(const Ref<InputPoint>& finger, std::optional<Point> tip, uint32_t rgb,
                                double size)
{
    if (!view)
        return;
    SetColor(rgb);
    layer_state = STAT_NOT_DRAWING;
    // A new finger or a missing tip breaks the stroke, so no line is drawn across the gap.
    if (std::exchange(oldTouch, finger) != finger || !tip) {
        oldPoint.reset();
        return;
    }

    const Point target = view->FromStage(*tip);
    // A radius of 50 at a scale of 0.5 covers 100 pixels of the picture. The scale of a mirrored
    // layer is negative, hence the absolute value.
    const Point radii = {std::abs(size / transf->scale_x), std::abs(size / transf->scale_y)};
    const Rect box = BoundsIn(nullptr);
    const Matrix to_stage = view->MatrixToStage();
    Rect changed;
    const auto stamp = [&](Point at) {
        layer_state = box.Contains(to_stage.Apply(at)) ? STAT_DRAWING : STAT_NOT_DRAWING;
        if (layer_state == STAT_DRAWING)
            changed = changed.Union(DrawBrush(at, radii));
        LoopWhile(layer_state == STAT_DRAWING, sound_action);
    };
    // A move of 10 pixels makes floor(10 / 4) = 2 steps; one of 3 makes none, and the layer then
    // counts as not drawing.
    if (oldPoint)
        StepTowards(*oldPoint, target, STEP, std::floor((target - *oldPoint).Length() / STEP), stamp);
    else
        stamp(oldPoint.emplace(target));
    RestoreAlpha(changed);
}

Rect Template44PlayLayer::DrawBrush(Point at, Point radii)
{
    is_painted = true;
    if (magicColor)
        brush_color = magic.After(brush_color);
    if (const Ref<Hint> idle_hint = hint.Lock())
        idle_hint->ResetTime();
    return Stamps::Paint(*layer_bitdata, at, radii, brush_color, brush_alpha).ToRect();
}

void Template44PlayLayer::RestoreAlpha(Rect changed)
{
    // A film's alpha isn't on the picture at first or after Reset, so the first repair covers all
    // of it and later ones only the changed area.
    if (!std::exchange(has_kept_alpha, true))
        changed = layer_bitdata->Bounds();
    layer_bitdata->CopyChannel(*kept_alpha, changed, int(changed.x), int(changed.y), Picture::Channel::ALPHA,
                               Picture::Channel::ALPHA);
}

void Template44PlayLayer::SetColor(uint32_t rgb)
{
    if (!magicColor)
        brush_color = saved_Color = rgb;
}

void Template44PlayLayer::SetMagic(bool on)
{
    magicColor = on;
    brush_color = on ? MagicColor::Any() : saved_Color;
}

void Template44PlayLayer::Reset()
{
    if (!view)
        return;
    layer_bitdata->Copy(*img_alpha, img_alpha->Bounds(), 0, 0);
    is_painted = false;
    has_kept_alpha = kept_alpha == img_alpha;
}

} // namespace Velm::Kivoro
