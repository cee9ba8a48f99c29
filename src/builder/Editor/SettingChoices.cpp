/*
 * Builds the lists of options that the builder offers for an object's settings. The basic shape is
 * a pair of parallel lists, titles first and keys second, gathered in `Entries`; some methods join
 * two pairs into four lists. What depends on the object is read from its settings and image during
 * the call, so a list doesn't follow later changes and has to be asked for again.
 */
#include "builder/Editor/SettingChoices.h"

#include "builder/Editor/EditorObj.h"
#include "core/Configuration/Translations.h"
#include "core/Storage/Data.h"
#include "data/AppData/AppData.h"
#include "data/ObjectSubType.h"
#include "framework/Object/DragonBonesObject.h"

#include "runtime/base/Numbers.h"
#include "runtime/base/Text.h"

#include <algorithm>

namespace Velm::Builder
{

using namespace Runtime;
using namespace Kivoro;
using List = SettingDataList;

namespace
{

constexpr int SHOP_SCENE = 1;
constexpr int MORE_APPS_SCENE = 2;
constexpr int LONGEST_WAIT = 120; // seconds before an animation

constexpr std::string_view BLOCKABLE[] = {List::CLICK_ANI, List::TOUCH_START_ANI, List::TOUCH_END_ANI,
                                          "get_status_for_coins", "set_status_amount"};
constexpr std::string_view NO_ACTIONS[] = {
    List::CORRECT_ANI,      List::WRONG_ANI,       List::APPEAR_ANI,           List::DISAPPEAR_ANI,
    List::STATUS_EMPTY_ANI, List::STATUS_FULL_ANI, List::STATUS_NOT_ENOUGH_ANI};

/// Titles and their keys, while they are gathered.
struct Entries
{
    // Both lists grow together: the key at an index belongs to the title at the same index.
    void Add(const std::string& title, const std::string& key)
    {
        lists.Items()[0].Items().push_back(title);
        lists.Items()[1].Items().push_back(key);
    }
    void Add(const SettingData& setting) { Add(setting.title.value_or(""), setting.keyword); }
    Value Sorted()
    {
        SettingChoices::sortSceneList(lists);
        return lists;
    }

    Value lists = Value::NewList({Value::NewList(), Value::NewList()});
};

Value Joined(const Value& first, const Value& second)
{
    // The result is flat: the first pair is at 0 and 1, the second at 2 and 3. Callers pick by
    // these positions.
    return Value::NewList({first[0], first[1], second[0], second[1]});
}

bool IsFurtherRow(const SettingData& setting)
{
    // The lists leave such rows out, or a setting would be offered again for each duplicate.
    return setting.setting_type == SettingData::SETTING_TYPE_DUBLICATED_SETTING;
}

bool IsAnimation(const SettingData& setting)
{
    return setting.type == SettingData::TYPE_ANIMATION && !IsFurtherRow(setting);
}

std::string AsAction(const std::string& title)
{
    return Text::Replace(title, "Animation", "Action");
}

} // namespace

Value SettingChoices::GetSceneList(const std::vector<int>& disabled_templates, bool invert)
{
    Entries scenes;
    if (!invert) {
        scenes.Add("None", "0");
        scenes.Add("Shop IAP", TemplateData::EncodeSceneID(SHOP_SCENE));
        scenes.Add("More Apps", TemplateData::EncodeSceneID(MORE_APPS_SCENE));
    }
    // With template 5 disabled, a scene of template 5 gives true == `invert`, so it is listed only
    // when inverted; a scene of template 6 gives false and is listed only when not. Without a
    // current app, just the entries above remain, if there are any.
    if (Data::current_app)
        for (const Ref<TemplateData>& scene : Data::current_app->templates)
            if ((std::ranges::count(disabled_templates, scene->template_number) > 0) == invert)
                scenes.Add(scene->GetSceneTitle(), TemplateData::EncodeSceneID(scene->scene_id));
    return scenes.Sorted();
}

Value SettingChoices::GetSceneCompleteActionsList(const std::vector<int>& disabled_templates)
{
    Entries actions;
    actions.Add("Hide Object", "hide");
    actions.Add("Show Object", "show");
    actions.Add("Lock Object", "lock");
    actions.Add("Unlock Object", "unlock");
    actions.Add("Hard Hide", "hard_hide");
    actions.Add("Hard Show", "hard_show");
    // The scenes come sorted, but the actions keep the order in which they were added.
    return Joined(GetSceneList(disabled_templates), actions.lists);
}

Value SettingChoices::GetPlatformsList()
{
    Entries platforms;
    for (const char* name : {"all", "android", "ios", "amazon"})
        platforms.Add(name, name);
    return platforms.lists;
}

Value SettingChoices::GetSettingsList() const
{
    Entries settings, touches;
    // Only settings that this object has declared are offered, in the object's order and not the
    // table's.
    for (const Ref<SettingData>& setting : *object.settings)
        if (std::ranges::count(BLOCKABLE, setting->keyword) && !IsFurtherRow(*setting))
            settings.Add(*setting);
    touches.Add("Original Touch", "original_touch");
    touches.Add("Touch From Other Object", "simulated_touch");
    return Joined(settings.lists, touches.lists);
}

Value SettingChoices::GetAnimationList(const Clip* clip) const
{
    // Here the result is no list at all, which differs from a list of empty lists. Code that
    // indexes into it has to check `IsNone` first.
    if ((object.HasClipImage() && !clip) ||
        (object.HasSkeletonImage() && object.obj_subtype == ObjectSubType::TYPE_SMART_OBJECT))
        return {};
    Entries animations;
    for (const Ref<SettingData>& setting : *object.settings)
        if (IsAnimation(*setting))
            animations.Add(*setting);
    if (object.HasSkeletonImage()) {
        animations.Add(Translations::Get("brushing_animation"), List::BRUSHING_ANI);
        if (!object.custom_dragon_bones_ani_b.empty())
            animations.Add(object.custom_dragon_bones_ani_b, List::CUSTOM_DRAGON_BONES_ANI_B);
    }
    return Joined(animations.Sorted(), GetFrameLabelList(clip));
}

Value SettingChoices::GetFrameLabelList(const Clip* clip) const
{
    Entries labels;
    // A clip counts only if the object's image is a clip too; otherwise the names come from the
    // skeleton. With neither, two empty lists come back.
    if (object.HasClipImage() && clip) {
        for (const Clip::Label& label : clip->Labels())
            labels.Add(label.name, label.name);
    } else if (const DragonBonesObject* skeleton = object.Skeleton()) {
        for (const std::string& name : skeleton->AnimationNames())
            labels.Add(name, name);
    }
    return labels.Sorted();
}

Value SettingChoices::GetDragonBonesAnimationsList() const
{
    Entries actions;
    // The key stays that of the animation while its title is reworded: "Click Animation" becomes
    // "Click Action". A title without that word stays as it is.
    for (const Ref<SettingData>& setting : *object.settings)
        if (IsAnimation(*setting) && !std::ranges::count(NO_ACTIONS, setting->keyword))
            actions.Add(AsAction(setting->title.value_or("")), setting->keyword);
    if (!object.custom_dragon_bones_ani.empty())
        actions.Add(object.custom_dragon_bones_ani, List::CUSTOM_DRAGON_BONES_ANI);
    if (object.HasSkeletonImage())
        actions.Add(AsAction(Translations::Get("brushing_animation")), List::BRUSHING_ANI);
    return actions.Sorted();
}

Value SettingChoices::GenerateListAndNumberData() const
{
    const Value animations = GetAnimationList();
    if (animations.IsNone())
        return {};
    // Positions 2 and 3 hold the titles and keys of the frame labels; the object's own animations
    // at 0 and 1 are left out. The third entry is the range from 1 to 120.
    return Value::NewList({animations[2], animations[3], RangeList(1, LONGEST_WAIT)});
}

void SettingChoices::sortSceneList(Value& lists)
{
    if (!lists[0].IsList() || !lists[1].IsList())
        return;
    // Sorts in place, through a `SceneList` that holds titles and keys together so that the pairs
    // survive. Both lists come back as plain text, and lists after the second aren't touched.
    Value::List &titles = lists.Items()[0].Items(), &keys = lists.Items()[1].Items();
    TemplateData::SceneList sorted;
    std::ranges::transform(titles, std::back_inserter(sorted.titles), &Value::Text);
    std::ranges::transform(keys, std::back_inserter(sorted.keys), &Value::Text);
    sorted.SortByTitle();
    titles.assign(sorted.titles.begin(), sorted.titles.end());
    keys.assign(sorted.keys.begin(), sorted.keys.end());
}

Value SettingChoices::RangeList(int least, int most)
{
    // The bounds are stored as text, followed by how the number is displayed, so this isn't a pair
    // of titles and keys.
    return Value::NewList(
        {Numbers::ToText(least), Numbers::ToText(most), SettingData::NUMBER_DISPLAY_TYPE_INT});
}

} // namespace Velm::Builder
