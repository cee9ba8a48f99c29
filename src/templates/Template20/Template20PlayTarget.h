#pragma once

#include "framework/ObjectKinds/PlayTarget.h"

namespace Velm::Kivoro
{

class Template20PlayCard;

/// A place for a card. It shows a ring, not its image: that says which card belongs here. It is `used` while
/// a card lies on it, and takes no touches.
class Template20PlayTarget : public PlayTarget
{
public:
    Template20PlayTarget();

    void Init(const Runtime::Xml& xml = {}) override;
    bool IsTargetOf(const Runtime::Ref<PlayObj>& object) override; // while it is free

    void Take(const Runtime::Ref<Template20PlayCard>& card);
    void Reactivate();        // frees it
    int GetSceneLink() const; // where the card that lies here leads; 0 for nowhere
    void PlayDragonBonesAnimationForOtherObject(const std::string& keyword) override;

    Runtime::Weak<Template20PlayCard> card; // the last one that landed
    Runtime::Point end_scale{1, 1};         // what a card takes on here
    double end_rotation = 0;
    double indicator_size = 1; // of the ring, and of its reach
    bool hide_target = false;
    bool overrides_idle = false; // a card that lies here gets another idle animation and sound

private:
    void OverrideIdleState();
    void RestoreIdleState();

    std::vector<OptionalText> link_cards;  // ids of cards
    std::vector<OptionalText> link_scenes; // and where each leads

    Runtime::Weak<Template20PlayCard> overridden; // and what was started for it:
    Runtime::Ref<PlaySound> linked_idle_sound;
    Runtime::Weak<PlayObj> linked_play_obj;
    std::string anim_name;
};

} // namespace Velm::Kivoro
