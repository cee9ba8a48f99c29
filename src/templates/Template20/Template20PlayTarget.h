#pragma once

#include "framework/ObjectKinds/PlayTarget.h"

namespace Velm::Kivoro
{

class Template20PlayCard;

/// A place for a card. It shows a ring; its image is not shown and only identifies the matching card. It is
/// `used` while a card lies on it, and takes no touches.
class Template20PlayTarget : public PlayTarget
{
public:
    Template20PlayTarget();

    void Init(const Runtime::Xml& xml = {}) override;
    bool IsTargetOf(const Runtime::Ref<PlayObj>& object) override; // true only while it is free

    void Take(const Runtime::Ref<Template20PlayCard>& card);
    void Reactivate();        // frees the target
    int GetSceneLink() const; // returns the scene that its card links to, or 0
    void PlayDragonBonesAnimationForOtherObject(const std::string& keyword) override;

    Runtime::Weak<Template20PlayCard> card; // the last one that landed
    Runtime::Point end_scale{1, 1};         // the scale that a card gets here
    double end_rotation = 0;
    double indicator_size = 1; // scales the ring and the snap distance
    bool hide_target = false;
    bool overrides_idle = false; // a card that lies here gets another idle animation and sound

private:
    void OverrideIdleState();
    void RestoreIdleState();

    std::vector<OptionalText> link_cards;  // ids of cards
    std::vector<OptionalText> link_scenes; // the scene that each of those cards leads to

    /// The card with the overridden idle state, and what was started for it.
    Runtime::Weak<Template20PlayCard> overridden;
    Runtime::Ref<PlaySound> linked_idle_sound;
    Runtime::Weak<PlayObj> linked_play_obj;
    std::string anim_name;
};

} // namespace Velm::Kivoro
