/*
 * Turns a tap on one of two areas into a choice, reports it to both analytics services and leaves
 * it in `state`; a later `Show` sets `state` back to enabled.
 */
#include "promo/MoreApps/AppMenu/AppMenu.h"

#include "core/Debugging/ErrorLog.h"
#include "core/Storage/Data.h"
#include "promo/MoreApps/Analytics.h"

namespace Velm::Quibbo::MoreApps::AppMenu
{

using namespace Runtime;

namespace
{

const ClipClass<AppMenu> REGISTERED("Velm.Quibbo.MoreApps.AppMenu.AppMenu");

constexpr double LOGO_MARGIN = 12;
constexpr const char* CHOICE_EVENT = "Click on branch";

} // namespace

void AppMenu::Show()
{
    state = STAT_ENABLED;
    ErrorLog::Trace("AppMenu.Show()");
    SetVisible(true);
    Resize();
}

void AppMenu::Resize()
{
    // A wider border moves the logo further left: with a `border_x` of 30 it goes to 12 - 30 =
    // -18.
    RequiredChild("logo1")->SetX(LOGO_MARGIN - Data::border_x);
}

void AppMenu::ShowGamesList()
{
    ErrorLog::Trace("AppMenu.ShowGamesList()");
    TrackHubEvent(CHOICE_EVENT, "Games");
    TrackFlurryEvent(CHOICE_EVENT, {{"branch", "Games"}});
    state = STAT_MODE_GAMES;
}

void AppMenu::ShowVideosList()
{
    ErrorLog::Trace("AppMenu.ShowVideosList()");
    TrackHubEvent(CHOICE_EVENT, "Educational Videos");
    TrackFlurryEvent(CHOICE_EVENT, {{"branch", "Videos"}});
    state = STAT_MODE_VIDEOS;
}

bool AppMenu::CheckTouch(const Ref<InputPoint>& point)
{
    // Videos are tested first, so a point inside both boxes picks the videos. A point outside both
    // returns false and leaves `state` alone.
    if (RequiredChild("map_videos")->HitsBox(point->Position()))
        ShowVideosList();
    else if (RequiredChild("map_games")->HitsBox(point->Position()))
        ShowGamesList();
    else
        return false;
    return true;
}

} // namespace Velm::Quibbo::MoreApps::AppMenu
