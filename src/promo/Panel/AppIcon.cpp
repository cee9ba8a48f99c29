/*
 * Shows an app's icon and turns a press on it into a click that lasts until the next `Update`.
 * After `Init`, `Update` asks for the picture until it comes. `CheckTouch` starts a press and
 * `Update` ends it, as a click or, when the finger has moved too far, as nothing. The owner has to
 * read `STAT_CLICKED` before it calls `Update` again.
 */
#include "promo/Panel/AppIcon.h"

#include "promo/Common.h"
#include "telemetry/ServiceIntegrations/StatsTracker.h"

namespace Velm::Kivoro::MoreApps
{

using namespace Runtime;

namespace
{

const ClipClass<AppIcon> REGISTERED("Velm.Kivoro.MoreApps.AppIcon");

constexpr uint32_t TEXT_COLOR_OVER = 0x000000;

} // namespace

AppIcon::AppIcon(const Symbol& art)
    : Clip(art)
    , obj(RequiredChild<Clip>("obj"))
    , t_title(obj->RequiredChild<TextField>("t_title"))
    , default_icon(obj->RequiredChild("default_icon"))
    , text_color_default(t_title->Format().colour)
{
    t_title->SetVisible(false);
    t_title->SetTouchable(false);
    SetHandCursor(true);
}

void AppIcon::Init(const Ref<AppData>& app, bool active)
{
    data = app;
    state = STAT_LOADING;
    t_title->SetText(app->title);
    // A tile can be given another app, and the icon of the previous one must not stay on it.
    if (icon)
        std::exchange(icon, nullptr)->RemoveFromParent();
    default_icon->SetVisible(true);
    ShowIconOnceLoaded();
    if (active && app->icon_testing_active)
        StatsTracker::TrackPromoItemView(app->icon_data->id, app->data_id, StatsTracker::TYPE_ICON);
}

void AppIcon::Show()
{
    if (state == STAT_WAITING)
        return;
    // A press can begin before the picture has come. `Update` does not ask for it during the
    // press, and going back to `STAT_LOADING` resumes that.
    state = icon ? STAT_READY : STAT_LOADING;
    touch = nullptr;
    t_title->SetColour(text_color_default);
}

void AppIcon::ShowIconOnceLoaded()
{
    icon = data->NewIcon();
    if (!icon)
        return;
    state = STAT_READY;
    Promo::FitPicture(*icon, ICON_SIZE, ICON_SIZE);
    // Measured after the fitting: a picture of 128 by 96 goes 64 to the left of the placeholder's
    // origin and 48 above it.
    icon->SetPosition(default_icon->Position() - Point{icon->Width() / 2, icon->Height() / 2});
    obj->Add(icon);
    default_icon->SetVisible(false);
}

bool AppIcon::CheckTouch(const Ref<InputPoint>& point)
{
    if ((state != STAT_READY && state != STAT_LOADING) || !HitsBox(point->Position()))
        return false;
    state = STAT_OVER;
    touch = point;
    t_title->SetColour(TEXT_COLOR_OVER);
    return true;
}

void AppIcon::Update()
{
    if (state == STAT_LOADING)
        ShowIconOnceLoaded();
    else if (state == STAT_OVER && touch->deleted)
        EndTouch();
    else if (state == STAT_CLICKED)
        Show();
}

void AppIcon::EndTouch()
{
    if (touch->distance >= Promo::TAP_DISTANCE)
        return Show();
    state = STAT_CLICKED;
    touch = nullptr;
    Promo::PlayClickSound();
    if (data->icon_testing_active)
        StatsTracker::TrackPromoItemClick(data->icon_data->id, data->data_id, StatsTracker::TYPE_ICON);
}

} // namespace Velm::Kivoro::MoreApps
