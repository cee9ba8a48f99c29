/*
 * Follows the links of a branch: from object to object, from scene to scene, and out to addresses.
 * The two `Find` methods turn ids into references, so the partners must have been built before.
 * `OpenSceneLink` handles a press: it gives the object free again, unlocks it on the spot, or
 * notes the target in the scene and ends it. `RedirectByCompletedScenes` sets a target from saved
 * progress instead, and `OpenLink` lets through a short list of address schemes.
 */
#include "framework/Scene/SceneLinks.h"

#include "ads/Ads/AdLocation.h"
#include "ads/Ads/AdServices.h"
#include "core/Debugging/ErrorLog.h"
#include "core/Storage/Data.h"
#include "core/Storage/SavedData.h"
#include "framework/GamePlay/GamePlay.h"
#include "framework/IAPShop/IAPList.h"
#include "framework/Locks/LockController.h"
#include "framework/Locks/PromoTemplateData.h"
#include "framework/Locks/SceneLockManager.h"
#include "framework/Scene/SceneEnding.h"
#include "framework/Scene/TemplatePlay.h"
#include "framework/WebView/WebViewController.h"
#include "promo/Panel/MoreApps.h"
#include "telemetry/GoogleAnalytics.h"

#include "runtime/base/Numbers.h"
#include "runtime/base/Text.h"
#include "runtime/device/Device.h"

#include <algorithm>

namespace Velm::Kivoro
{

using namespace Runtime;

namespace
{

constexpr std::string_view ADDRESS_SCHEMES[] = {"http", "https", "amzn", "market"};

// Columns of one setting can differ in length, so a missing cell reads as an empty text, like an
// empty one.
std::string TextAt(const std::vector<OptionalText>& column, size_t row)
{
    return row < column.size() ? column[row].value_or("") : "";
}

// Endless animations don't count, or a link on such an object would never open.
bool IsStillAnimating(const PlayObj& object)
{
    const auto runs = [&](const char* field) {
        return SceneEnding::IsWorthWaitingFor(object.animator->GetAnim(field));
    };
    return object.animator && (runs(SettingDataList::APPEAR_ANI) || runs(SettingDataList::CLICK_ANI));
}

// Ends a press that doesn't lead out of the scene: the pending link is dropped, and the object can
// be touched again.
void Release(PlayObj& object)
{
    object.goto_link = false;
    object.can_set_touch = true;
}

} // namespace

// Links between objects

void SceneLinks::FindTouchPartners(PlayObj& object)
{
    ObjectTouch& hand = object.hand;
    // Emptied first, so that a second call doesn't list a partner twice.
    hand.objects_links.clear();
    for (const OptionalText& id : hand.send_touch_to_objects)
        if (const Ref<PlayObj> partner = id ? scene.GetObjectById(*id) : nullptr)
            hand.objects_links.push_back(partner);
    // Unlike the list above, these entries stay when no object has the id, so `object` can be null
    // afterwards.
    for (ObjectTouch::ShowOrHide& link : hand.show_or_hide_on_click_objs)
        link.object = scene.GetObjectById(link.id);
    for (ObjectTouch::WhilePlaying& link : hand.objects_links_with_animation)
        link.object = scene.GetObjectById(link.id);
}

void SceneLinks::FindSkeletonPartners(PlayObj& object)
{
    if (!object.settings)
        return;
    const auto column = [&](const char* item) {
        return object.settings->GetValuesArray("play_dba_for_other_obj", item);
    };
    const auto keywords = column("value_1"), ids = column("value_2"), animations = column("value_3");
    object.motion.play_dba_for_other_obj.clear();
    // The ids set the number of rows. A row without a partner is dropped, while a missing keyword
    // or animation is passed on as an empty text.
    for (size_t row = 0; row < ids.size(); row++)
        if (const Ref<PlayObj> partner = ids[row] ? scene.GetObjectById(*ids[row]) : nullptr)
            object.motion.play_dba_for_other_obj.push_back(
                {TextAt(keywords, row), partner, TextAt(animations, row)});
}

// Links to other scenes

void SceneLinks::OpenSceneLink(PlayObj& object)
{
    if (scene.state == TemplatePlay::STAT_DISAPPEARING) // its way is chosen
        return Release(object);
    if (!IAPList::ads_enabled && GamePlay::GetTemplateID(object.scene_link) == MechanicsData::MOVIE_THEATER)
        return;
    // Whether or not an ad can be shown, the press ends here and the scene goes on.
    if (object.scene_link == PlayObj::LINK_MORE_APPS_ID) {
        if (AdServices::CanShowAd(AdLocation::KEYWORD_CUSTOM_MORE_APPS)) {
            AdServices::ShowAd(AdLocation::KEYWORD_CUSTOM_MORE_APPS);
            MoreApps::MoreApps::ExpandInstance();
        }
        return Release(object);
    }
    if (UnlocksOnTheSpot(object)) {
        object.lock_controller->TryUnlock();
        if (object.lock_controller->IsLocked())
            object.hand.DropTouch(); // or the same tap would try it again
        return Release(object);
    }

    // The target is noted first, but the scene ends only when the object's appear and click
    // animations are over. Until then `goto_link` is left as it is, and the link stays pending.
    LeaveFor(object.scene_link);
    if (IsStillAnimating(object))
        return;
    End();
    object.goto_link = false;
}

void SceneLinks::End()
{
    scene.TimeOut();
    // `TimeOut` can leave the scene waiting for the next step. The target is already chosen, so
    // the scene disappears without that wait.
    if (scene.state == TemplatePlay::STAT_WAITING_NEXT)
        scene.Disappear();
}

bool SceneLinks::UnlocksOnTheSpot(const PlayObj& object) const
{
    if (!object.lock_controller || !object.lock_controller->IsLocked())
        return false;
    if (object.lock_controller->GetLockType() == LockBase::TYPE_LEVEL_LOCK)
        return true; // no promo scene sells a level
    const Ref<TemplateData> linked = scene.template_data->app_data.Lock()->GetTemplateById(object.scene_link);
    // A locked object normally leads to its linked scene. If that is a promo that is not to be
    // shown, there is nothing to visit, and the unlocking has to happen here.
    return linked && linked->IsPromo() && Make<PromoTemplateData>(linked)->do_not_show_promo;
}

void SceneLinks::LeaveFor(int scene_id)
{
    scene.next_scene = scene_id;
    scene.go_to_link = true;
    scene.next_button = false;
}

void SceneLinks::RedirectByCompletedScenes()
{
    constexpr const char* KEYWORD = "redirect_to_scene_if_scene_completed";
    const auto lists = scene.settings->GetValuesArray(KEYWORD, "value");
    const auto targets = scene.settings->GetValuesArray(KEYWORD, "second_value");
    // Each row pairs a list of scenes, separated by semicolons, with one target, and the scene
    // completed last wins across all rows. With "3;5" leading to 8, "7" leading to 9, and stamps
    // of 100, 300 and 200 for scenes 3, 5 and 7, the redirect goes to 8. On equal stamps the
    // earlier one stays, and without a stamp above 0 the redirect is left unchanged.
    int latest = 0;
    for (size_t row = 0; row < lists.size(); row++) {
        for (const std::string& reference : Text::Split(TextAt(lists, row), ";")) {
            const int id = TemplateData::DecodeSceneID(reference);
            if (id == 0)
                continue;
            const int stamp =
                SavedData::GetInt(SceneLockManager::StampKey(SceneLockManager::CompletionKey(id)));
            if (stamp > latest) {
                latest = stamp;
                scene.redirect_to_scene = TemplateData::DecodeSceneID(TextAt(targets, row));
            }
        }
    }
}

// Links to addresses

void SceneLinks::OpenLink(const std::string& link, bool in_web_view)
{
    ErrorLog::Trace("TemplatePlay.OpenLink: " + link);
    const size_t colon = link.find(':');
    // Without a colon, or with nothing before it, there is no scheme to check, so a relative
    // address is dropped here.
    if (colon == 0 || colon == std::string::npos)
        return;
    const std::string scheme = link.substr(0, colon);
    if (scheme == "javascript") // a branch must not run code
        return ErrorLog::Trace("TemplatePlay.OpenLink: the script bridge is not available");
    // The comparison is exact and minds the case: "HTTP" is refused just like "mailto".
    if (std::ranges::count(ADDRESS_SCHEMES, scheme) == 0)
        return ErrorLog::Trace("Unknown scheme! " + scheme);

    // Links that were refused above are not tracked, and without analytics the link opens all the
    // same.
    if (const TemplateData& data = *scene.template_data; Data::app_analytics)
        Data::app_analytics->TrackEvent(
            "click on URL", data.GetSceneTitle() + " (ID: " + Numbers::ToText(data.scene_id) + ")",
            Text::Escape(link));
    const std::string address = Text::EncodeAddress(link);
    if (!in_web_view)
        Device::OpenAddress(address);
    else if (const Ref<GamePlay> window = GamePlay::instance.Lock(); window && window->web_view_controller)
        window->web_view_controller->Show(address);
}

} // namespace Velm::Kivoro
