/*
 * Paints a hidden picture into view, or rubs out a shown one, with stamps along the path of each
 * finger. `InitBitmaps` bakes the picture into `base_data`, which strokes leave alone, and puts
 * `drawn_data` on view in its place. Strokes then bring pixels over from the first to the second,
 * or clear them, while `Update` samples both to estimate how much shows and sets `erased` past a
 * threshold. A first call of `FillAll` from outside starts the final fill, which `Update` carries
 * on. Strokes, samples and fills use both pictures unchecked, so `InitBitmaps` has to come first.
 */
#include "templates/Template40/Template40PlayLayer.h"

#include "core/Debugging/ErrorLog.h"
#include "data/Resources/PictureBudget.h"
#include "framework/Object/ObjectLook.h"
#include "framework/Painting/StillImage.h"
#include "framework/Painting/Stroke.h"

#include "runtime/base/Numbers.h"
#include "runtime/base/Random.h"
#include "runtime/picture/Stamps.h"

namespace Velm::Kivoro
{

using namespace Runtime;

namespace
{

// The widest soft edge, as a share of the brush's diameter. Half of it lies on each side.
constexpr double PAINT_BAND = 0.35, ERASE_BAND = 0.245;

constexpr int SAMPLES = 3; // in a frame
// If all samples show fully, the estimate goes from 0 to 0.1, 0.19 and so on, and passes 0.95 in
// the 29th frame that counts.
constexpr double SAMPLE_WEIGHT = 0.1;
constexpr double PAINTED_SHARE = 0.95, ERASED_SHARE = 0.05;
constexpr int FILL_STEP = 64, FILL_PAUSE = 5; // of the multiplier; frames

Area Square(Point corner, double side)
{
    return Area::Cut(Rect{corner.x, corner.y, side, side});
}

void Breadcrumb(const char* step)
{
    ErrorLog::Trace(step, ErrorLog::BREADCRUMB);
}

} // namespace

Template40PlayLayer::Template40PlayLayer()
{
    should_draw_into_smart = true;
}

// Building

void Template40PlayLayer::Init(const Xml& xml)
{
    PlayObj::Init(xml);
    tool_relation_id = Numbers::LeadingInteger(settings->GetValue("tool_relation", "value", "0"));
    show_on_start = settings->IsOn("show_on_start");
    reward = Reward::Of(*this);
    draw_effect = settings->Get("draw_visual_effect");
    sound_draw.sound = AddSound("erase_sound", SettingData::DEFAULT_SND_ERASE);
    sound_erase.sound = AddSound("layer_erase_sound", SettingData::DEFAULT_SND_ERASE);
    interaction_duration_until_reward = settings->GetReal("interaction_to_reward", "value", -1);
}

// Scales and turns about the layer's origin before moving: at scale 2, rotation 90 and position
// (100, 50), the point (10, 0) becomes (20, 0), (0, 20) and finally (100, 70).
Matrix Template40PlayLayer::ImageToScene() const
{
    return Matrix(image_obj->GetMatrix())
        .Scale(transf->scale_x, transf->scale_y)
        .Rotate(ToRadians(transf->rotation))
        .Translate(transf->pos_x, transf->pos_y);
}

Rect Template40PlayLayer::RestingBounds() const
{
    return image_obj ? ImageToScene().Apply(image_obj->Bounds()) : Rect{};
}

void Template40PlayLayer::DrawInto(Picture& target, const Matrix& from_scene, const Rect* clip)
{
    target.Draw(*image_obj, {.matrix = ImageToScene() * from_scene, .clip = clip});
}

bool Template40PlayLayer::InitBitmaps()
{
    constexpr double ROUNDING = 1e-6; // a quarter turn must not cost a row of pixels
    // Measured before the scale and rotation are reset below, since it is computed from them.
    const Rect box = RestingBounds();
    bool has_room = true;
    try {
        if (!PictureBudget::HasRoomFor(box, 2))
            throw Error("it takes too much memory");
        base_data = PictureBudget::NewPicture(box.width + ROUNDING, box.height + ROUNDING);
        drawn_data = PictureBudget::NewPicture(base_data->Width(), base_data->Height());
        // Moves the corner of the box to pixel (0, 0): with the box at (300, 200), the scene's
        // point (310, 205) lands on pixel (10, 5).
        DrawInto(*base_data, Matrix().Translate(-box.x, -box.y));
        if (show_on_start)
            drawn_data->Copy(*base_data, base_data->Bounds(), 0, 0);
    } catch (const Error& error) {
        ErrorLog::Trace("Template40PlayLayer.InitBitmaps: " + error.Message());
        // Strokes and samples still need pictures to work on, so both become the same single
        // pixel.
        base_data = drawn_data = Make<Picture>(1, 1);
        has_room = false;
    }

    // The layer keeps its position, so the view takes up the difference: a box at (350, 260) in a
    // layer at (400, 300) puts it at (-50, -40).
    view = StillImage{drawn_data, {box.x - transf->pos_x, box.y - transf->pos_y}}.ShowOn(*this);
    // The picture has whole pixels and the box may not, so the view is stretched to fit.
    // `StampCorner` goes back through the view's matrix and so allows for this.
    view->SetWidth(box.width);
    view->SetHeight(box.height);
    transf->SetScale(1, 1);
    transf->SetRotation(0);
    motion.ApplyAnimatorValues();
    return has_room;
}

// Strokes

bool Template40PlayLayer::DrawLine(int finger, Point to, const Brush& brush)
{
    // Has to be asked before `Stroke`, which enters the finger in `last_pos`.
    const bool continues = last_pos.contains(finger);
    if (Stroke(finger, to, brush, &Template40PlayLayer::DrawPoint) == 0)
        return false;
    was_painted = was_painted || continues;
    sound_draw.Ask();
    return true;
}

bool Template40PlayLayer::EraseLine(int finger, Point to, const Brush& brush)
{
    if (Stroke(finger, to, brush, &Template40PlayLayer::ErasePoint) == 0)
        return false;
    sound_erase.Ask();
    return true;
}

void Template40PlayLayer::EndDraw()
{
    // Without this, the next touch with the same id would draw a line from where the last one
    // ended.
    last_pos.clear();
    sound_draw.Cancel();
}

bool Template40PlayLayer::IsPainted() const
{
    if (!drawn_data) // a single canvas has taken its place
        return false;
    if (!show_on_start)
        return drawn_data->Find(0xFF000000, 0, false).width > 0;
    const uint32_t *whole = base_data->Data(), *shown = drawn_data->Data();
    // The first pixel is cleared by any stamp, also beside the picture.
    return !std::equal(whole + 1, whole + size_t(base_data->Width()) * base_data->Height(), shown + 1);
}

int Template40PlayLayer::Stroke(int finger, Point to, Brush brush, Stamp stamp)
{
    brush.smoothness = std::clamp(brush.smoothness, 0.0, 100.0);
    int count = 0;
    const auto stamp_at = [&](Point at) { count += (this->*stamp)(at, brush); };
    const auto [stroke, is_new] = last_pos.try_emplace(finger, to);
    Point& last = stroke->second;
    // After a move of 50, ceil(50 / 17) - 1 = 2 stamps follow, at 17 and 34. The remaining 16 are
    // added to the next move.
    if (is_new)
        stamp_at(to);
    else // a whole step is left over for the next frame
        StepTowards(last, to, DRAW_DIST, std::ceil((to - last).Length() / DRAW_DIST) - 1, stamp_at);
    // `IsPainted` leaves this pixel out of its comparison, and must do so as long as it is cleared
    // here.
    if (count > 0 && drawn_data->Pixel(0, 0) != 0)
        drawn_data->SetPixel(0, 0, 0);
    return count;
}

Point Template40PlayLayer::StampCorner(Point at, double size) const
{
    // The view may have left the layer, so this doesn't ask it.
    const Point centre = view->GetMatrix().Inverted().Apply(FromStage(at));
    return {std::trunc(centre.x - size / 2), std::trunc(centre.y - size / 2)};
}

bool Template40PlayLayer::DrawPoint(Point at, const Brush& brush)
{
    const double half = brush.size / 2;
    const Point corner = StampCorner(at, brush.size);
    // Being a negated range test, this also turns away coordinates that are not numbers. With a
    // brush of 100 and a picture 300 wide, x may run from -50 to 350; a corner beyond 300 changes
    // no pixel but still counts as a stamp.
    if (!(corner.x >= -half && corner.x <= drawn_data->Width() + half && corner.y >= -half &&
          corner.y <= drawn_data->Height() + half))
        return false;
    const Area box = Square(corner, brush.size);
    // The disc's last value is the soft edge on one side of its rim: a brush of 100 with a
    // smoothness of 50 gives 0.35 * 50 * 50 / 100 = 8.75.
    if (brush.optimise)
        drawn_data->Copy(*base_data, box.ToRect(), box.x, box.y);
    else
        Stamps::Reveal(*drawn_data, *base_data,
                       {box, corner + Point{half, half}, half, PAINT_BAND * half * brush.smoothness / 100});
    return true;
}

bool Template40PlayLayer::ErasePoint(Point at, const Brush& brush)
{
    const double half = brush.size / 2;
    const Point corner = StampCorner(at, brush.size);
    if (!(corner.x >= -brush.size && corner.x <= drawn_data->Width() + half && corner.y >= -half &&
          corner.y <= drawn_data->Height() + half))
        return false;
    if (brush.optimise) {
        drawn_data->Fill(Square(corner + Point{1, 1}, brush.size - 2).ToRect(), 0);
        return true;
    }
    // A soft eraser is smaller than its brush, by as many percent as its band is wide.
    const double band = ERASE_BAND * brush.size * brush.smoothness / 100;
    // At a size and smoothness of 100, the band is 24.5 and the radius shrinks from 50 to 37.75.
    const double radius = half * (1 - band / 100);
    Stamps::Clear(*drawn_data,
                  {Square(corner, 2 * radius), corner + Point{radius, radius}, radius, band / 2});
    return true;
}

// Completion

void Template40PlayLayer::CalcArea()
{
    const double width = Width(), height = Height();
    double sum = 0;
    int count = 0;
    uint32_t whole = 0;
    for (int i = 0; i < SAMPLES; i++) {
        const int x = Area::Cut(Random::Next() * width), y = Area::Cut(Random::Next() * height);
        // Transparent places of the picture say nothing about progress and are skipped. Elsewhere
        // the share is relative: an alpha of 50 where the whole picture has 200 adds 0.25.
        if ((whole = base_data->Pixel(x, y) >> 24)) {
            sum += double(drawn_data->Pixel(x, y) >> 24) / whole;
            count++;
        }
    }
    if (whole == 0) // the last sample decides whether this frame counts
        return;
    // `count` is at least 1 here, because the last sample was counted. An estimate of 0.5 and a
    // sample mean of 0.8 give 0.45 + 0.08 = 0.53.
    area_left = (1 - SAMPLE_WEIGHT) * area_left + SAMPLE_WEIGHT * sum / count;
    // Once set, this stays set, even if later samples bring the estimate back over the threshold.
    erased = erased || (show_on_start ? area_left < ERASED_SHARE : area_left > PAINTED_SHARE);
}

void Template40PlayLayer::FillAll()
{
    // An erased layer has nothing to fill in, so it completes in a single call. Before it is
    // erased, the call does nothing.
    if (show_on_start) {
        if (erased) {
            look.RemoveImage();
            local_state = STAT_COMPLETED;
        }
        return;
    }
    skipFill = FILL_PAUSE;
    // The merges use the weights 0, 64, 128 and 192, and the fifth call finds 256 and completes
    // the layer. With six updates from one call to the next, that takes 24 updates.
    if (mergeMultiplier >= 255) {
        local_state = STAT_COMPLETED;
        return;
    }
    local_state = STAT_FILLING;
    drawn_data->Merge(*base_data, base_data->Bounds(), 0, 0, 255, 255, 255, mergeMultiplier);
    mergeMultiplier += FILL_STEP;
}

// Every frame

void Template40PlayLayer::Update(double dt)
{
    Breadcrumb("Template40PlayLayer:Update.1");
    // The pause only counts down while filling, because the state is tested first.
    if (local_state == STAT_FILLING && skipFill-- == 0)
        FillAll();
    // Time is not carried over from one touch to the next.
    if (touch && touch->IsUp())
        interaction_reward_timer = 0;
    PlayObj::Update(dt);

    Breadcrumb("Template40PlayLayer:Update.2");
    UpdateContinuousReward(dt);
    if (auto_complete)
        CalcArea();

    Breadcrumb("Template40PlayLayer:Update.3");
    if (erased)
        LoopWhile(false, sound_draw.sound);
    else
        sound_draw.Update(dt);
    if (sound_draw.sound && !erased)
        Breadcrumb("Template40PlayLayer:Update.4");
    sound_erase.Update(dt);
}

void Template40PlayLayer::UpdateContinuousReward(double dt)
{
    // The exchange comes first so that the flag is cleared in every update, whether or not time is
    // paid for.
    if (!std::exchange(was_painted, false) || !IsContinuouslyRewarded())
        return;
    interaction_reward_timer += dt;
    // With a duration of 2 and updates of 0.5 seconds, the fifth painted update asks for the
    // payment, at 2.5. The surplus is dropped.
    if (interaction_reward_timer > interaction_duration_until_reward) {
        interaction_should_be_rewarded = true;
        interaction_reward_timer = 0;
    }
}

void Template40PlayLayer::UpdateEffects(double dt)
{
    effects_state = area_left == 0 ? EFFECTS_INVISIBLE : EFFECTS_VISIBLE;
    obj_effects->Update(dt);
    if (effects_state == EFFECTS_VISIBLE)
        PlayIdleEffect();
}

int Template40PlayLayer::TestTouch(const Ref<InputPoint>& point)
{
    if (IsContinuouslyRewarded()) // it has to see the finger lift
        touch = point;
    return PlayObj::TestTouch(point);
}

} // namespace Velm::Kivoro
