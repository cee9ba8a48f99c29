/*
 * Moves the sound, effect and animations of a click into the touch-start slots and empties the
 * click slots, so that the release doesn't play them again.
 */
#include "framework/Object/TouchStartFeedback.h"

#include "framework/Object/PlayObj.h"

namespace Velm::Kivoro
{

void MapClickEffectsToTouchStart(PlayObj& object)
{
    // Without a click sound, an existing touch-start sound stays.
    if (object.click_sound)
        object.touch_start_sound = std::exchange(object.click_sound, nullptr);
    if (object.click_effect) {
        object.touch_start_effect = std::exchange(object.click_effect, nullptr);
        object.touch_start_effect_keyword = std::exchange(object.effect_keyword, "");
    }
    // Copies are made under the new keyword, so the entries in `settings` stay unchanged.
    // Properties that are absent are not added.
    for (const auto& click : object.settings->GetSettingDataVector(SettingDataList::CLICK_ANI)) {
        const auto copy =
            Runtime::Make<SettingData>(SettingDataList::TOUCH_START_ANI,
                                       SettingData::Items{{"keyword", click->GetValue("keyword", "")}});
        for (const std::string_view name : AnimationController::ANIMATION_PROPERTIES)
            if (const OptionalText value = click->GetValue(name))
                copy->AddValue(name, value);
        object.animator->SetAnim(copy);
    }
    object.animator->RemoveByKeyword(SettingDataList::CLICK_ANI);
}

} // namespace Velm::Kivoro
