/*
 * Sets up a place for a card, decides which objects fit it, and changes the idle animation and
 * sound while a card lies there. Take and Reactivate switch it between used and free, and
 * IsTargetOf refuses everything while it is used. What OverrideIdleState starts is remembered in
 * the `overridden` card and the linked fields, so that RestoreIdleState, called from Reactivate,
 * can undo exactly that.
 */
#include "templates/Template20/Template20PlayTarget.h"

#include "data/AppData/TemplateData.h"
#include "data/Resources/ResourceList.h"
#include "data/Resources/ResourceUtils.h"
#include "framework/Object/DragonBonesObject.h"
#include "templates/Template20/Template20PlayCard.h"

namespace Velm::Kivoro
{

using namespace Runtime;

namespace
{

constexpr int RING_FRAME = 2;
constexpr double RING_SCALE = 0.5; // it is drawn at twice its size

} // namespace

Template20PlayTarget::Template20PlayTarget()
    : PlayTarget(Symbol::Named("Velm.Kivoro.Template20.Template20PlayTarget"))
{
}

void Template20PlayTarget::Init(const Xml& xml)
{
    PlayTarget::Init(xml);
    img_res = ResourceList::GetResource(related_obj_id);
    indicator_size = settings->GetReal("indicator_size", "value", 1);

    // The loaded scale and rotation are meant for the card that lands, so they must be saved
    // before the ring's scale overwrites the transform. With an `indicator_size` of 2 the ring
    // gets 0.5 * 2 = 1.
    end_scale = {transf->scale_x, transf->scale_y};
    end_rotation = transf->rotation;
    transf->SetScale(RING_SCALE * indicator_size, RING_SCALE * indicator_size);
    GoToAndStop(RING_FRAME);
    InitMovements();
    motion.StopMovements(); // its idle animation is for the card that lands

    object_id = settings->GetValue("obj_id", "value");
    link_cards = settings->GetValuesArray("on_snap_link_to_scene", "second_value");
    link_scenes = settings->GetValuesArray("on_snap_link_to_scene", "value");
}

bool Template20PlayTarget::IsTargetOf(const Ref<PlayObj>& object)
{
    // A card answers for itself through BelongsOn, and other objects are compared by image. The
    // null check has to stay ahead of HasImageOf, which gets the dereferenced object.
    const auto held = object.As<Template20PlayCard>();
    return !used && object && (held ? held->BelongsOn(Ref(this)) : HasImageOf(*object));
}

void Template20PlayTarget::Take(const Ref<Template20PlayCard>& landed)
{
    SetVisible(false);
    used = true;
    card = landed;
}

void Template20PlayTarget::Reactivate()
{
    SetVisible(!hide_target);
    RestoreIdleState();
    used = false;
    card = nullptr;
}

int Template20PlayTarget::GetSceneLink() const
{
    // Both lists come from the same setting, so a row number fits both. Rows without a card id are
    // skipped, and the last match wins: with ids a, b, a, card a gets the scene of the third row.
    int scene_id = 0;
    for (size_t row = 0; card && row < link_cards.size(); row++)
        if (link_cards[row] && link_cards[row] == card.Lock()->object_id)
            scene_id = TemplateData::DecodeSceneID(link_scenes[row].value_or(""));
    return scene_id;
}

void Template20PlayTarget::PlayDragonBonesAnimationForOtherObject(const std::string& keyword)
{
    if (overrides_idle)
        OverrideIdleState();
    else
        PlayObj::PlayDragonBonesAnimationForOtherObject(keyword);
}

void Template20PlayTarget::OverrideIdleState()
{
    const Ref<Template20PlayCard> lying = card.Lock();
    // A second call while a card is overridden does nothing, so the sound isn't added to its list
    // twice.
    if (!lying || overridden)
        return;
    overridden = lying;

    // The setting's name is built from the card's id, such as "7_idle_sound_res" for id 7.
    if (const std::string id = lying->object_id.value_or(""); !id.empty())
        linked_idle_sound = ResourceUtils::GetSoundFromSetting(settings->Get(id + "_idle_sound_res"));
    if (linked_idle_sound) {
        if (lying->idle_sound)
            lying->idle_sound->Stop();
        lying->sounds.push_back(linked_idle_sound);
        linked_idle_sound->Play(true);
    }

    for (const ObjectMotion::Partner& row : motion.play_dba_for_other_obj) {
        const Ref<PlayObj> partner = row.object.Lock();
        if (!partner || partner->object_id != lying->object_id)
            continue;
        if (partner->dragon_bones_obj) {
            anim_name = row.animation;
            partner->dragon_bones_obj->PlayAnimationByKeyword(anim_name);
            linked_play_obj = partner;
        }
        // Only the first live partner with the card's id counts, even if it has no animation to
        // play.
        break;
    }
}

void Template20PlayTarget::RestoreIdleState()
{
    // The exchanges empty the fields as they are read, so calling this again, or with nothing
    // overridden, has no effect.
    const Ref<Template20PlayCard> lying = std::exchange(overridden, nullptr).Lock();
    if (const Ref<PlaySound> sound = std::exchange(linked_idle_sound, nullptr); sound && lying) {
        sound->Stop();
        std::erase(lying->sounds, sound);
        if (lying->idle_sound)
            lying->idle_sound->Play(true);
    }
    if (const Ref<PlayObj> partner = std::exchange(linked_play_obj, nullptr).Lock();
        partner && partner->dragon_bones_obj) {
        partner->dragon_bones_obj->StopAnimation(anim_name);
        partner->PlayObjectIdleAnimation();
    }
}

} // namespace Velm::Kivoro
