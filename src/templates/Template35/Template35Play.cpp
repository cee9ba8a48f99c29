/*
 * Runs a scene of stickers that are unlocked by level and can be moved about. InitObject collects
 * them; Init then applies the level, restores their saved places, sorts them and appends them in
 * that order. Update brings free stickers back within reach, raises a clicked one if the settings
 * ask for it, and ends the scene on the continue button. KeepWork saves the places.
 */
#include "templates/Template35/Template35Play.h"

#include "core/Configuration/Config.h"
#include "core/Storage/SavedData.h"
#include "data/ObjectAlign.h"
#include "data/ObjectTypes.h"
#include "framework/GamePlay/TemplatePlayInitializer.h"
#include "framework/Scene/WithinReach.h"

#include "runtime/base/Numbers.h"

#include <algorithm>
#include <limits>

namespace Velm::Kivoro
{

using namespace Runtime;

namespace
{

const SceneKind<Template35Play> REGISTERED(35);

enum // the items of the list that is saved for a sticker
{
    SAVED_LEVEL,
    SAVED_X,
    SAVED_Y,
    SAVED_CLICKED,
    SAVED_DEPTH,
    SAVED_ITEMS
};

} // namespace

Template35Play::Template35Play(const Symbol& art)
    : TemplatePlay(art)
    , btn_continue(RequiredChild<PlayButton>("btn_continue"))
{
    btn_continue->alignment = ObjectAlign::ALIGN_RIGHT;
}

void Template35Play::Init(const Ref<TemplateData>& data)
{
    TemplatePlay::Init(data);
    const bool gray_scale = settings->IsOn("gray_scale");
    const bool allow_to_move = settings->IsOn("allow_to_move_stickers", true);
    setting_picked_on_top = settings->IsOn("picked_on_top");

    // With levels switched off this is the largest int, so no sticker's `unlock_level` can lie
    // above it.
    const int level = Config::level_up_enabled ? SavedData::level : std::numeric_limits<int>::max();
    for (size_t i = 0; i < stickers.size(); i++) {
        stickers[i]->allow_to_move = allow_to_move;
        stickers[i]->ApplyLevel(level, gray_scale);
        // The number only selects a saved entry; RestorePlace finds the sticker by its level, so
        // entry 0 may belong to any of them. This has to come before the sort, which uses the
        // restored `indx`.
        RestorePlace(SavedData::Get(Key("_ItemPos" + std::to_string(i))));
    }
    // False sorts before true, so locked stickers come first and the unlocked ones after them,
    // each group by `indx`: a locked one with 5 precedes an unlocked one with 2. Equal stickers
    // keep their order.
    if (level != 0)
        std::ranges::stable_sort(
            stickers, {}, [](const auto& sticker) { return std::pair(!sticker->locked, sticker->indx); });
    for (const Ref<Template35PlaySticker>& sticker : stickers) {
        Append(sticker);
        sticker->InitIdleAnimation();
    }
    resumes_work = !stickers.empty();
}

void Template35Play::InitObject(const Xml& xml)
{
    if (xml.Child("type").Text() != ObjectTypes::TYPE_GAMEPLAY_OBJECT)
        return TemplatePlay::InitObject(xml);
    const auto sticker = stickers.emplace_back(Make<Template35PlaySticker>());
    sticker->Init(xml);
    // The new sticker is already in the list, so the third one without an `unlock_level` gets 3.
    if (!xml.Child("unlock_level"))
        sticker->InitLevel(int(stickers.size()));
}

std::string Template35Play::Key(const std::string& ending) const
{
    return "_Scene_id_" + std::to_string(template_data->scene_id) + ending;
}

/// A saved sticker is recognised by its level.
void Template35Play::RestorePlace(const Value& saved)
{
    const auto found = std::ranges::find_if(stickers, [&](const auto& sticker) {
        return saved[int(SAVED_LEVEL)] == Value(sticker->unlock_level);
    });
    // An entry that is too short, or whose level no sticker has, changes nothing. The check must
    // come before the items are read by number below.
    if (saved.Items().size() < SAVED_ITEMS || found == stickers.end())
        return;
    const Value::List& items = saved.Items();
    Template35PlaySticker& sticker = **found;
    sticker.transf->SetPos(items[SAVED_X].Real(sticker.transf->pos_x),
                           items[SAVED_Y].Real(sticker.transf->pos_y));
    sticker.clicked = items[SAVED_CLICKED].Flag();
    sticker.indx = Numbers::ToInt(items[SAVED_DEPTH].Real());
}

void Template35Play::SavePlayProgress()
{
    if (!resumes_work) // the places were never restored
        return;
    SavedData::Set(Key("_ItemLength"), int(stickers.size()));
    for (size_t i = 0; i < stickers.size(); i++) {
        const Template35PlaySticker& sticker = *stickers[i];
        // The position in `obj_cont` is saved as the depth and comes back as `indx`, so the next
        // Init can restore which sticker lies above which.
        SavedData::Set(Key("_ItemPos" + std::to_string(i)),
                       Value::NewList({sticker.unlock_level, sticker.transf->pos_x, sticker.transf->pos_y,
                                       sticker.clicked, obj_cont->IndexOf(&sticker)}));
    }
}

void Template35Play::Update(double dt)
{
    TemplatePlay::Update(dt);
    if (setting_picked_on_top)
        RaiseTouchedSticker();
    // A held sticker is left out, so that the correction doesn't work against the finger.
    for (const Ref<Template35PlaySticker>& sticker : stickers)
        if (!sticker->locked && !sticker->touch && sticker->allow_to_move)
            BringWithinReach(*sticker, *this);
    if (btn_continue->Clicked()) {
        TimeOut();
        Disappear();
    }
}

void Template35Play::RaiseTouchedSticker()
{
    const auto found = std::ranges::find_if(stickers, [](const auto& sticker) {
        return !sticker->locked && sticker->state == PlayObj::STAT_CLICKED;
    });
    if (found == stickers.end())
        return;
    // A copy, because after the rotation `found` points to another sticker.
    const Ref<PlayObj> sticker = *found;
    // Clears the click, so that one tap raises the sticker once and not in every frame.
    sticker->state = PlayObj::STAT_ENABLED;
    // Moves the sticker to the end and keeps the order of the rest: A, B, C with B clicked becomes
    // A, C, B.
    std::rotate(found, found + 1, stickers.end());
    std::erase(objects, sticker);
    Append(sticker);
}

void Template35Play::KeepWork()
{
    SavePlayProgress();
    TemplatePlay::KeepWork();
}

} // namespace Velm::Kivoro
