/*
 * Runs one icon of the app list through loading, presses, moves, deletion and hatching from an
 * egg, all in a single `state`. CheckTouch() starts a press and Update() follows it to a tap, a
 * long press or nothing; results such as STAT_CLICKED and STAT_DELETED are left in `state` for the
 * owner to read. Init() must come first, since the rest works on its `data`. The picture may
 * arrive later: Update() places it as soon as the app has one.
 */
#include "promo/MoreApps/AppIcon.h"

#include "core/Debugging/ErrorLog.h"
#include "promo/Common.h"
#include "promo/MoreApps/StatsTracker.h"

#include "runtime/base/Numbers.h"

#include <cmath>

namespace Velm::Quibbo::MoreApps
{

using namespace Runtime;

namespace
{

const ClipClass<AppIconObj> REGISTERED_CONTENT("Velm.Quibbo.MoreApps.AppIconObj");
const ClipClass<AppIcon> REGISTERED("Velm.Quibbo.MoreApps.AppIcon");

constexpr uint32_t TEXT_COLOR_OVER = 0x000000;
constexpr double LONG_PRESS = 1; // seconds
constexpr double BADGE_OVERHANG = 10;
constexpr Point NEW_BADGE_PLACE = {60, -30};

constexpr Point EGG_SHIFT = {10, -20};
constexpr double SHIFT_IN_EGG = -5;
constexpr double SCALE_IN_EGG = 0.7;
// The missing 0.3 of the scale is made up in half of Glide::FRAMES: if that were 20, the growth
// would be 0.03 a frame for 10 frames.
constexpr double GROWTH = (1 - SCALE_IN_EGG) / Glide::FRAMES * 2; // each frame

void Trace(const std::string& line)
{
    ErrorLog::Trace(line, ErrorLog::INFORMATION);
}

} // namespace

AppIconObj::AppIconObj(const Symbol& art)
    : Clip(art)
    , t_title(RequiredChild<TextField>("t_title"))
    , default_icon(RequiredChild("default_icon"))
    , download_icon(RequiredChild("download_icon"))
    , play_video(RequiredChild("play_video"))
    , new_obj(RequiredChild("new_obj"))
    , delete_obj(RequiredChild<Clip>("delete_obj"))
{
    // This is the label that Update() waits for when the badge closes.
    delete_obj->GoToAndStop("out");
    t_title->SetTouchable(false);
    for (const char* part : {"t_title", "download_icon", "play_video", "new_obj", "delete_obj"})
        RequiredChild(part)->SetVisible(false);
}

// The title's colour and the content's place are taken from the art before anything alters them;
// later code goes back to both.
AppIcon::AppIcon(const Symbol& art)
    : Clip(art)
    , obj(RequiredChild<AppIconObj>("obj"))
    , text_color_default(obj->t_title->Format().colour)
    , original_pos(obj->Position())
{
    SetHandCursor(true);
}

void AppIcon::Init(const Ref<AppData>& app, bool active)
{
    state = STAT_LOADING;
    data = app;
    obj->t_title->SetText(app->title);
    // An icon can be given another app, so the old picture goes. A null `picture` also lets
    // Update() place the new one once it has loaded.
    if (picture)
        std::exchange(picture, nullptr)->RemoveFromParent();
    obj->default_icon->SetVisible(true);
    if (app->icon)
        PlacePicture();
    if (active && app->icon_testing_active)
        StatsTracker::TrackPromoItemView(app->icon_id, app->data_id, StatsTracker::TYPE_ICON);
}

void AppIcon::Show()
{
    // These states end by themselves or through other calls; showing the icon again must not cut
    // them short.
    if (state == STAT_WAITING || state == STAT_LOADING || state == STAT_HATCHING)
        return;
    state = STAT_READY;
    obj->t_title->SetColour(text_color_default);
    if (picture)
        ShowBadges();
}

void AppIcon::PlacePicture()
{
    // Only the wait for the picture ends here. A press or a move that is under way keeps its
    // state.
    if (state == STAT_LOADING)
        state = STAT_READY;
    obj->default_icon->SetVisible(false);
    picture = Make<Bitmap>(data->icon);
    // A game's picture keeps its proportions, while a video's is stretched to a fixed size.
    if (data->IsGame()) {
        picture->SetScale(ICON_SIZE / data->icon->Height());
    } else if (data->IsVideo()) {
        picture->SetWidth(VIDEO_WIDTH);
        picture->SetHeight(ICON_SIZE);
    }
    // A wide picture is centred on the square slot: with an ICON_SIZE of 100, one 160 wide starts
    // at -30 and juts out by 30 on both sides.
    picture->SetX(-(picture->Width() - ICON_SIZE) / 2);
    obj->AddAt(picture, obj->IndexOf(obj->download_icon.Get())); // beneath the badges

    const Rect box = picture->BoundsIn(obj.Get());
    // The badge reaches 10 beyond the lower right corner: with the picture's right edge at 100, a
    // badge 30 wide starts at 80 and ends at 110.
    obj->download_icon->SetPosition(box.Right() + BADGE_OVERHANG - obj->download_icon->Width(),
                                    box.Bottom() + BADGE_OVERHANG - obj->download_icon->Height());
    obj->play_video->SetPosition(box.Centre());
    ShowBadges();
}

void AppIcon::ShowBadges()
{
    obj->play_video->SetVisible(data->IsVideo());
    obj->download_icon->SetVisible(!data->downloaded);
    if (data->downloaded)
        obj->new_obj->SetVisible(false);
}

void AppIcon::Move(Point target)
{
    // A hatching icon jumps to its place, because STAT_MOVING would replace the state that drives
    // the hatching. A move that is already under way is not started again.
    if (IsHatching())
        SetPosition(target);
    else if (std::exchange(state, STAT_MOVING) != STAT_MOVING)
        glide.Start(*this, target);
}

// Eggs

void AppIcon::ShowNew(bool is_in_egg)
{
    if (is_in_egg && egg)
        return Trace("AppIcon::ShowNew() Egg is already added");
    if (is_in_egg)
        PutIntoEgg();
    // The badge belongs to the content, so on an icon in an egg it appears only when the shell has
    // cracked.
    obj->new_obj->SetPosition(NEW_BADGE_PLACE);
    obj->new_obj->SetVisible(true);
}

void AppIcon::PutIntoEgg()
{
    egg = Symbol::Named("Velm.Quibbo.MoreApps.EggIcon.EggHatching").New<EggIcon::EggHatching>();
    egg->SetPosition(-egg->Width() / 2 + EGG_SHIFT.x, EGG_SHIFT.y);
    Add(egg);
    Trace("AppIcon::ShowNew() Add Egg");
    in_egg = true;
    // This centres the shrunken icon in the egg: for a default icon 100 wide, x is 10 - 35 - 5 =
    // -30. The y stays as it was, so the way home is sideways only.
    pos_in_egg = {EGG_SHIFT.x - SCALE_IN_EGG / 2 * obj->default_icon->Width() + SHIFT_IN_EGG, original_pos.y};
    obj->SetVisible(false);
    obj->SetScale(SCALE_IN_EGG);
    obj->SetPosition(pos_in_egg);
}

void AppIcon::StartHatching()
{
    state = STAT_HATCHING;
    // Cleared at once, so that a tap after the hatching is an ordinary click.
    in_egg = false;
    egg->Hatch();
    const Point way = original_pos - pos_in_egg;
    Trace("AppIcon::Update() dx = " + Numbers::ToText(std::fabs(way.x) / Glide::FRAMES) +
          " dy = " + Numbers::ToText(std::fabs(way.y) / Glide::FRAMES) + " ds = " + Numbers::ToText(GROWTH));
}

/// The content moves home in step with its growth, so that it is there when the hatching ends.
void AppIcon::UpdateHatching()
{
    // The content shows through the cracked shell but does not grow until the egg has hatched.
    obj->SetVisible(egg->HasCracked());
    if (!egg->HasHatched())
        return;
    // The limit makes the last scale exactly 1, which the test for the end relies on.
    const double scale = std::min(1.0, obj->ScaleX() + GROWTH);
    obj->SetScale(scale);
    // The remaining way shrinks with the missing scale: at 0.7 all of it is left, at 0.85 half, at
    // 1 none.
    obj->SetX(original_pos.x + (pos_in_egg.x - original_pos.x) * (1 - scale) / (1 - SCALE_IN_EGG));
    if (scale == 1)
        state = STAT_HATCHED;
}

// Delete mode

void AppIcon::ShowDelete(bool show)
{
    if (IsHatching())
        return;
    if (state == STAT_MOVING)
        glide.Finish(*this); // or it would stay between two slots
    obj->t_title->SetColour(text_color_default);
    // A downloaded app's badge must first play its way out, so its icon is not ready at once.
    // Others have no badge to close.
    state = show ? STAT_DELETE_MODE : data->downloaded ? STAT_DELETE_ANIM_OUT : STAT_READY;
    if (!data->downloaded)
        return;
    obj->delete_obj->GoToAndPlay(show ? "anim_in" : "anim_out");
    // Undoes the shift that HideDeleteBadge() gave the badge.
    obj->delete_obj->SetPosition(0, 0);
    obj->delete_obj->SetVisible(true);
}

void AppIcon::EndDeleteMode()
{
    HideDeleteBadge();
    // A hatching or moving icon needs its state to finish.
    if (!IsHatching() && state != STAT_MOVING)
        state = STAT_READY;
}

void AppIcon::HideDeleteBadge()
{
    obj->delete_obj->SetPosition(obj->delete_obj->Width(), obj->delete_obj->Height());
    obj->delete_obj->SetVisible(false);
}

void AppIcon::Delete()
{
    EndDeleteMode();
    data->DeleteResources();
}

// Each frame

bool AppIcon::CheckTouch(const Ref<InputPoint>& point)
{
    const bool is_idle = state == STAT_READY || state == STAT_LOADING || state == STAT_DELETE_MODE ||
                         state == STAT_DELETE_ANIM_OUT;
    // The field of a hidden title would reach over the neighbours in a narrow row.
    const DisplayObject& area = obj->t_title->IsVisible() || in_egg ? *this : *obj->default_icon;
    // The badge is tested apart from the icon, since it may lie outside the touch area. While it
    // is closing it cannot be pressed.
    is_on_badge = state != STAT_DELETE_ANIM_OUT && obj->delete_obj->IsVisible() &&
                  obj->delete_obj->HitsBox(point->Position());
    if (!is_idle || (!is_on_badge && !area.HitsBox(point->Position())))
        return false;
    state = STAT_OVER;
    time_out = 0;
    touch = point;
    if (!is_on_badge)
        obj->t_title->SetColour(TEXT_COLOR_OVER);
    return true;
}

void AppIcon::UpdatePress(double dt)
{
    time_out += dt;
    // Read before the touch is let go below; a finger that has moved too far makes neither a tap
    // nor a long press.
    const bool is_still = touch->distance < Promo::TAP_DISTANCE;
    // The finger is still down here. Leaving STAT_OVER means its release is no longer followed, so
    // a long press does not end as a tap as well.
    if (!is_on_badge && data->downloaded && is_still && time_out > LONG_PRESS) {
        Trace("AppIcon. STAT_DELETE_MODE");
        state = STAT_DELETE_MODE;
    } else if (touch->deleted) {
        touch = nullptr;
        // The state for a press that was a scroll. A tap replaces it below, with STAT_DELETED on
        // the badge or with what Tap() chooses.
        state = STAT_READY;
        obj->t_title->SetColour(text_color_default);
        if (is_still && is_on_badge)
            state = STAT_DELETED;
        else if (is_still)
            Tap();
    }
}

void AppIcon::Tap()
{
    // The first tap on an egg only hatches it; opening the app takes another.
    if (in_egg)
        StartHatching();
    else
        state = STAT_CLICKED;
    Promo::PlayClickSound();
    if (data->icon_testing_active)
        StatsTracker::TrackPromoItemClick(data->icon_id, data->data_id, StatsTracker::TYPE_ICON);
}

void AppIcon::Update(double dt)
{
    if (egg)
        egg->Update(dt);
    if (!picture && data && data->icon) // in any state, since a press or a move ends `STAT_LOADING`
        PlacePicture();
    switch (state) {
    case STAT_OVER:
        UpdatePress(dt);
        break;
    // The click has stood since the last update, which gave the owner its chance to see it.
    case STAT_CLICKED:
        state = STAT_READY;
        obj->t_title->SetColour(text_color_default);
        break;
    case STAT_DELETE_ANIM_OUT:
        // The badge is hidden only when its animation has reached the end.
        if (obj->delete_obj->FrameLabel() == "out") {
            state = STAT_DELETE_OUT;
            HideDeleteBadge();
        }
        break;
    case STAT_HATCHING:
        UpdateHatching();
        break;
    case STAT_MOVING:
        // Step() tells when the glide is over, and the icon can be pressed again.
        if (glide.Step(*this))
            state = STAT_READY;
        break;
    }
}

} // namespace Velm::Quibbo::MoreApps
