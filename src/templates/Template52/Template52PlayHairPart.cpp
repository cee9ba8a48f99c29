/*
 * Turns, mirrors, reshapes and removes one strand, keeping its root as the fixed point. A whole
 * strand is set up from XML by Init, while a cut piece takes over the root, limits and animations
 * of its source in InitAfterSlice; both end in FinishInit. The comb hands its touch over with
 * Brush, and Update then turns the strand step by step while that touch moves fast enough. The
 * dryer sets the angle outright with DryRotate. Position and rotation are separate values in
 * transf, so a turn about the root has to change both.
 */
#include "templates/Template52/Template52PlayHairPart.h"

#include "core/Math/XorRandom.h"
#include "data/ObjectSubType.h"
#include "data/ObjectTypes.h"
#include "framework/Object/ElementNumbers.h"
#include "framework/Scene/SceneEnding.h"

#include "runtime/display/Bitmap.h"

#include <cmath>

namespace Velm::Kivoro
{

using namespace Runtime;
using Keyword = SettingDataList;

namespace
{

constexpr double SHORTEST_CUT = 10;
constexpr double SLOWEST_STROKE = 5; // of the comb, along x or y in one frame
constexpr double LIMIT_MARGIN = 1;   // degrees
constexpr int RIGHT = 0, DOWN = 90, LEFT = 180, UP = 270;

double DegreesOf(Point direction)
{
    // The y axis points down, so angles grow clockwise: (0, 1) gives 90, which is DOWN. The result
    // lies between -180 and 180.
    return ToDegrees(std::atan2(direction.y, direction.x));
}

/// Returns the nearest of the four main directions.
int DirectionOf(Point stroke)
{
    // A stroke with equal parts counts as level: (-6, 6) is LEFT.
    if (std::abs(stroke.y) > std::abs(stroke.x))
        return stroke.y > 0 ? DOWN : UP;
    return stroke.x > 0 ? RIGHT : LEFT;
}

} // namespace

Template52PlayHairPart::Template52PlayHairPart()
{
    type = ObjectTypes::TYPE_GAMEPLAY_OBJECT;
    subtype = ObjectSubType::TYPE_HAIR_PART;
    should_draw_into_smart = true;
    shortest_cut = SHORTEST_CUT;
}

void Template52PlayHairPart::Init(const Xml& xml)
{
    PlayObj::Init(xml);
    settings_xml = xml.Child("settings");
    area_pos = PointIn(xml, "area");
    super_hair_angle = transf->rotation;
    // The resting placement counts, because an appear animation may have begun.
    const Matrix shape = Matrix().Scale(transf->scale_x, transf->scale_y).Rotate(ToRadians(transf->rotation));
    // With the strand at (300, 200), an area of (0, -80), a scale of 2 and no rotation, the root
    // is at (300, 200 - 160) = (300, 40).
    global_pivot_point = Place() + shape.Apply(area_pos);
    FinishInit();
}

void Template52PlayHairPart::InitAfterSlice(const Template52PlayHairPart& source, const Ref<Bitmap>& image,
                                            const HairImages& shaped_images, bool blob_in)
{
    // Taken before any picture moves. An image at (100, 50) whose bounds have their centre at (20,
    // 30) gives (120, 80); the image then goes to (-20, -30) and the piece itself to (120, 80), so
    // nothing shifts on the stage.
    const Point middle = image->Position() + image->Bounds().Centre();
    const auto take = [&](const Ref<Bitmap>& picture) {
        picture->SetPosition(picture->Position() - middle);
        AddAt(picture, 0);
    };
    take(image);
    image_obj = image;
    for (const Ref<Bitmap>& shaped : new_hair_images = shaped_images)
        if (shaped)
            take(shaped);
    ShowImage(image_changed = source.image_changed);

    transf = Make<TouchTransform>(this);
    transf->SetPos(middle.x, middle.y);
    settings = Make<SettingDataList>();
    if ((settings_xml = source.settings_xml)) {
        settings->InitWithXML(settings_xml);
        if (blob_in)
            animator->SetAnimByKeyword(Keyword::APPEAR_ANI, "blob_in");
        InitMovements();
    }
    FinishInit();
    animator->CloneFromByKeyword(source.animator, Keyword::INTERACTIVE_ANI);
    animator->CloneFromByKeyword(source.animator, Keyword::CLICK_ANI);

    handling = source.handling;
    global_pivot_point = source.global_pivot_point;
    area_pos = source.area_pos;
    // The source's turn is already in the pictures, so it moves into init_angle. A source at 30
    // that carried 20 gives a piece that carries 50; without the sum, a second cut would forget
    // the first turn.
    init_angle = source.transf->rotation + source.init_angle;
    super_hair_angle = source.super_hair_angle;
    new_part = true;
    // IsMirrored also looks at fliped_part, so the mirroring is passed on through repeated cuts,
    // whatever the piece's own scale is.
    fliped_part = source.IsMirrored();
    should_draw_into_smart = source.should_draw_into_smart;
    should_draw_into_smart2 = source.should_draw_into_smart2;
}

void Template52PlayHairPart::FinishInit()
{
    TakeSnapshot();
    sound_action = AddSound("cut_sound", SettingData::DEFAULT_SND_SWIPE, false);
    shave_action_sound = AddSound("shave_sound", SettingData::DEFAULT_SND_SWIPE, false);
}

// Turning

int Template52PlayHairPart::GrowthAngle() const
{
    // The root is given relative to the strand's origin, and the strand grows away from it: a root
    // at (0, -80) gives DOWN.
    if (std::abs(area_pos.x) > std::abs(area_pos.y))
        return area_pos.x > 0 ? LEFT : RIGHT;
    return area_pos.y > 0 ? UP : DOWN;
}

void Template52PlayHairPart::SwingTo(double degrees)
{
    // Only the angle changes, so the distance to the root survives repeated turns. The caller has
    // to set the rotation to match.
    const double radius = (Place() - global_pivot_point).Length();
    transf->SetPos(global_pivot_point.x + radius * std::cos(ToRadians(degrees)),
                   global_pivot_point.y + radius * std::sin(ToRadians(degrees)));
}

void Template52PlayHairPart::Brush(const Ref<InputPoint>& comb_touch, bool flip)
{
    if (touch != comb_touch)
        SetTouch(comb_touch);
    brush_enabled = true;
    // Once asked for, flipping stays on: neither a later call without it nor StopBrushing ends it.
    flip_enabled = flip_enabled || flip;
}

void Template52PlayHairPart::StopBrushing()
{
    hand.DropTouch();
    brush_enabled = false;
}

void Template52PlayHairPart::Update(double dt)
{
    PlayObj::Update(dt);
    if (cutted_part || !touch)
        return;
    if (touch->IsUp()) {
        touch_state = STAT_WAITING;
    } else if (brush_enabled && std::max(std::abs(touch->dx), std::abs(touch->dy)) > SLOWEST_STROKE) {
        // The larger part of the stroke has to pass the threshold: (4, 4) does nothing, (6, 0)
        // turns the strand. More speed does not turn it faster, because the step is fixed by
        // brush_strength.
        RotateAroundPoint({touch->dx, touch->dy});
        FlipImage({touch->dx, touch->dy});
        motion.AnimateObject(0);
    }
}

/// The tip follows the stroke. What that means depends on how far the strand has turned already.
bool Template52PlayHairPart::TurnsClockwise(Point stroke) const
{
    const double total = transf->rotation + init_angle;
    // Brings the angle into the range from 0 up to, but not including, 360: -30 becomes 330 and
    // 370 becomes 10.
    const double turned = total + std::ceil(-total / 360) * 360;
    const int side = (DirectionOf(stroke) - GrowthAngle() + 360) % 360; // 0 is along the unturned strand
    // A stroke along the unturned strand takes the shorter way back to 0: from 30 it turns
    // counterclockwise, from 330 clockwise.
    if (side % 180 == 0)
        return (turned <= 180) == (side == 180);
    // If the strand grows down, a stroke to the right is side 270. At a turn of 0 the tip hangs
    // down and goes right counterclockwise; at 180 it points up and goes right clockwise.
    return (turned <= 90 || turned > 270) == (side == 90);
}

void Template52PlayHairPart::RotateAroundPoint(Point stroke)
{
    const bool is_forward = TurnsClockwise(stroke) != IsMirrored();
    const double sign = is_forward ? 1 : -1, step = sign * handling.brush_strength;
    const double from_start = transf->rotation + init_angle + step - super_hair_angle;
    // The step is already counted in, and only a step further out in its own direction is refused,
    // so a strand at its limit can be combed back. With a limit of 180 and steps of 0.5, 178.5 is
    // allowed and 179 is not.
    if (handling.max_rotation != NO_LIMIT && sign * from_start + LIMIT_MARGIN >= handling.max_rotation)
        return;
    SwingTo(DegreesOf(Place() - global_pivot_point) + step);
    transf->SetRotation(transf->rotation + step);
}

/// Mirrors the shown picture about the line from root to tip. The hit mask stays as it is.
void Template52PlayHairPart::FlipImage(Point stroke)
{
    const bool is_level = GrowthAngle() == LEFT || GrowthAngle() == RIGHT;
    const bool should_be_flipped = (is_level ? stroke.y : stroke.x) <= 0;
    // The exchange stands last, so is_flipped changes only if flipping is on and the strand is
    // whole. Further strokes to the same side find it unchanged and do not mirror the picture
    // again.
    if (!flip_enabled || new_part || std::exchange(is_flipped, should_be_flipped) == should_be_flipped)
        return;
    const Ref<DisplayObject> shown =
        image_changed == OWN_IMAGE ? image_obj : Ref<DisplayObject>(new_hair_images[image_changed]);
    if (shown)
        shown->SetMatrix(shown->GetMatrix() * Matrix().Scale(is_level ? 1 : -1, is_level ? -1 : 1));
}

void Template52PlayHairPart::DryRotate(Point dryer)
{
    const double strength = handling.dry_strength;
    // The direction from the dryer through the root, with some jitter: a strength of 25 gives up
    // to 2.5 degrees either way.
    double away = DegreesOf(dryer - global_pivot_point) - 180 - XorRandom::Range(-strength, strength) / 10.0;
    away += std::ceil(away / 360) * 360;

    // The comb's limit compares the rotation as it is, so it matters which full turn it is in.
    const bool is_level = GrowthAngle() == LEFT || GrowthAngle() == RIGHT;
    double rotation = away - init_angle;
    // Takes off the direction in which the picture grows; mirroring swaps left and right. With the
    // dryer right above the root, away is -90 - 180 = -270. An unmirrored strand that grows down
    // takes off 90 and gets -360, which is upright. The last branch gives the same direction one
    // full turn higher.
    if (is_level)
        rotation -= IsMirrored() ? LEFT - GrowthAngle() : GrowthAngle();
    else if (transf->scale_x == 1 || (GrowthAngle() == UP && transf->scale_x <= 0))
        rotation -= GrowthAngle();
    else
        rotation += 360 - GrowthAngle();
    transf->SetRotation(rotation);
    SwingTo(away);
    motion.AnimateObject(0);
}

// Pictures

void Template52PlayHairPart::SetHairPartImage(const Ref<Picture>& picture)
{
    const Ref<Bitmap> image = picture ? Make<Bitmap>(picture) : nullptr;
    // A null is stored too, so that an index here stays the index of its shaper.
    new_hair_images.push_back(image);
    if (!image)
        return;
    image->SetPosition(image->Bounds().Centre() * -1);
    image->SetVisible(false);
    AddAt(image, 0);
}

bool Template52PlayHairPart::ChangeHairPartImage(int index)
{
    // OWN_IMAGE is tested first because at() throws for an index outside the list.
    if (index == image_changed || (index != OWN_IMAGE && !new_hair_images.at(index)))
        return false;
    ShowImage(image_changed = index);
    return true;
}

void Template52PlayHairPart::ShowImage(int index)
{
    if (image_obj)
        image_obj->SetVisible(index == OWN_IMAGE);
    // OWN_IMAGE matches no index, so all the shapers' pictures are then hidden.
    for (int i = 0; i < std::ssize(new_hair_images); i++)
        if (new_hair_images[i])
            new_hair_images[i]->SetVisible(i == index);
}

// Leaving

void Template52PlayHairPart::PlayDisappearAnim()
{
    animator->PauseAll({Keyword::IDLE_ANI, Keyword::DISAPPEAR_ANI});
    // With no disappear movement to start, the strand vanishes at once.
    if (!StartMovements(Keyword::DISAPPEAR_ANI))
        SetVisible(false);
    cutted_part = true;
    should_draw_into_smart = false;
    should_draw_into_smart2.clear();
    touch_state = STAT_CUTED_PART;
}

bool Template52PlayHairPart::IsDisappearIsPlaying() const
{
    return SceneEnding::IsWorthWaitingFor(animator->GetAnim(Keyword::DISAPPEAR_ANI));
}

void Template52PlayHairPart::StopSound()
{
    for (const Ref<PlaySound>& sound : {sound_action, shave_action_sound})
        if (sound)
            sound->Stop();
}

} // namespace Velm::Kivoro
