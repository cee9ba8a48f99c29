/*
 * Ties a scene to the status bars: it copies them in, updates them, and turns a refused tap into
 * an offer in the shared pop-up. The offer goes out through the static fields of
 * `PopupStatusNotEnough`, and the player's answer comes back the same way: `AddStatusAmount` and
 * `FollowLink` look at those fields and clear what they use. Separately, the rows read by
 * `FillStatSetting` let `RestartOnFail` tell whether a lost game restarts the scene.
 */
#include "framework/Scene/StatusOffer.h"

#include "core/Configuration/Config.h"
#include "data/Resources/ResourceList.h"
#include "framework/CustomStatusBar/GuiStatusBar.h"
#include "framework/CustomStatusBar/PopupStatusNotEnough.h"
#include "framework/Object/ObjectRules.h"
#include "framework/Scene/SceneLinks.h"
#include "framework/Scene/TemplatePlay.h"

#include "runtime/base/Numbers.h"

#include <algorithm>

namespace Velm::Kivoro
{

using namespace Runtime;

namespace
{

using PopUp = PopupStatusNotEnough;

constexpr const char* ACTION_RESTART = "Restart On Fail";
constexpr double SECONDS_BETWEEN_OFFERS = 1;

struct Form
{
    std::vector<ObjectRules::Offer> ObjectRules::*offers;
    bool for_coins;
};
constexpr Form FORMS[] = {{&ObjectRules::increase_status_popup, false}, // later forms take precedence
                          {&ObjectRules::increase_status_popup_v2, false},
                          {&ObjectRules::increase_status_popup_with_coins, true},
                          {&ObjectRules::increase_status_popup_with_coins_v2, true}};

Ref<DisplayObject> ImageOf(const Ref<Resource>& resource)
{
    return resource ? resource->GetBitmap() : nullptr;
}

} // namespace

StatusOffer::StatusOffer(TemplatePlay& scene)
    : scene(scene)
{
}

StatusOffer::~StatusOffer() = default;

void StatusOffer::TakeBars()
{
    scene.status_bars.clear();
    if (!Config::custom_status_bar_enabled)
        return;
    for (const Ref<PlayStatusBar>& bar : GuiStatusBar::status_bars) {
        scene.status_bars.push_back(bar);
        bar->ResetClickedState();
    }
}

void StatusOffer::FillStatSetting()
{
    const auto column = [&](const char* item, const char* fallback) {
        return scene.settings->GetValuesArray("restart_on_stat", item, fallback);
    };
    const auto ids = column("status_id", "0"), actions = column("action", "0"),
               values = column("value", "10");
    stat_settings.clear();
    // Row n of the three columns forms one setting. A row whose id is absent or matches no bar is
    // left out. The other columns must be at least as long as `ids`, since `at` throws beyond the
    // end.
    for (size_t row = 0; row < ids.size(); row++)
        if (const Ref<PlayStatusBar> bar = ids[row] ? GuiStatusBar::GetStatusBarByID(*ids[row]) : nullptr)
            stat_settings.push_back(
                {bar, Numbers::Integer(values.at(row).value_or("")), actions.at(row).value_or("")});
}

bool StatusOffer::RestartOnFail() const
{
    // The value has to match exactly: with a setting of 0, a bar at 1 doesn't restart the scene.
    return std::ranges::any_of(stat_settings, [](const StatSetting& setting) {
        return setting.action == ACTION_RESTART && setting.bar->value == setting.value;
    });
}

void StatusOffer::UpdateBars(double dt)
{
    for (size_t i = 0; i < scene.status_bars.size(); i++) {
        const Ref<PlayObj> bar = scene.status_bars[i];
        bar->Update(dt);
        bar->UpdateEffects(dt);
        if (bar->goto_link && bar->scene_link != 0)
            scene.OpenSceneLink(bar);
    }
}

void StatusOffer::CheckObject(const Ref<PlayObj>& object)
{
    // A refusal noted by the object comes first: its bar becomes the object's `status`, and the
    // note is cleared so that it counts once. Otherwise only a click on an object locked by its
    // status opens the pop-up.
    if (object->not_enough_status)
        object->status = std::exchange(object->not_enough_status, nullptr);
    else if (object->state != PlayObj::STAT_CLICKED || !object->status || !object->status_locked)
        return;
    ShowStatusNotEnoughPopup(object->status, object);
    object->status_locked = false;
    // Takes the click back, so the next frame doesn't handle it again.
    object->state = PlayObj::STAT_ENABLED;
}

void StatusOffer::ShowStatusNotEnoughPopup(const Ref<PlayStatusBar>& bar, const Ref<PlayObj>& object)
{
    const ObjectRules& rules = object->rules;
    const Ref<PopUp> pop_up = PopUp::obj.Lock();
    if (!pop_up || pop_up->IsVisible())
        return;
    PopUp::status_id = bar->id;
    PopUp::status_increase = object->status_amount;

    const ObjectRules::Offer* chosen = nullptr;
    bool for_coins = false;
    // The loop has no early exit, so a later form replaces an earlier one. The amount is replaced
    // only if the offer has its own: if the first form gives 5 and the second gives none, the
    // second is chosen and the increase stays 5.
    for (const Form& form : FORMS) {
        const auto offer = std::ranges::find(rules.*form.offers, bar->id, &ObjectRules::Offer::status_id);
        if (offer == (rules.*form.offers).end())
            continue;
        chosen = &*offer;
        for_coins = form.for_coins;
        scene.status_bar_id = bar->id;
        if (offer->amount)
            PopUp::status_increase = object->status_amount = Numbers::Integer(*offer->amount);
    }
    if (!chosen)
        return;

    PopUp::Show(!for_coins);
    if (for_coins)
        pop_up->ShowPrice(Numbers::Integer(chosen->amount.value_or("")));
    else
        pop_up->ShowVideoOffer(ImageOf(bar->icon->img_res));
    pop_up->SetPicture(ImageOf(ResourceList::GetResource(chosen->image)));
    PopUp::link_to_scene = bar->scene_link;
}

void StatusOffer::AddStatusAmount()
{
    const Ref<PopUp> pop_up = PopUp::obj.Lock();
    if (!pop_up || PopUp::status_amount <= 0)
        return;
    // `exchange` empties the fields as it reads them, so a gain is posted once.
    scene.PostReward({0, 0, std::exchange(PopUp::status_id, ""), std::exchange(PopUp::status_amount, 0)},
                     pop_up->btn_watch_ad->ToStage({}));
    PopUp::timer = SECONDS_BETWEEN_OFFERS;
}

void StatusOffer::FollowLink()
{
    if (!std::exchange(PopUp::go_to_link, false))
        return;
    const int link = std::exchange(PopUp::link_to_scene, -1);
    if (link == -1 || link == 0)
        return;
    scene.scene_links.LeaveFor(link);
    scene.scene_links.End();
}

} // namespace Velm::Kivoro
