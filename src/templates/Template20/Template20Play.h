#pragma once

#include "framework/Scene/TemplatePlay.h"
#include "framework/Scene/TimeLimit.h"
#include "templates/Template20/Template20PlayCard.h"
#include "templates/Template20/Template20PlayTarget.h"
#include "templates/Template20/Template20PlayTool.h"

namespace Velm::Kivoro
{

/// Drag cards onto their targets, with a finger or a tool. A card released near a matching target snaps onto
/// it; any other slides back to its start. The scene is won when no card is left that has a free target.
class Template20Play : public TemplatePlay
{
public:
    // Values of "snap_action"
    static constexpr const char* ON_SNAP_DEFAULT = "template_20_card_on_snap_default";
    static constexpr const char* ON_SNAP_LINK_TO_SCENE = "template_20_card_on_snap_link_to_scene";
    static constexpr const char* ON_SNAP_OVERRIDE_IDLE = "template_20_card_on_snap_override_idle";

    // Values of "put_on_top", which sets the layer of a card that is picked up
    static constexpr const char* SETTING_DONT_PUT_ON_TOP = "template20_dont_put_on_top";
    static constexpr const char* SETTING_PUT_ON_TOP_OBJECT = "template20_put_top_object";
    static constexpr const char* SETTING_PUT_ON_TOP = "template20_put_top";
    static constexpr const char* SETTING_PUT_AT_TARGET_INDEX = "template20_put_at_target_index";

    explicit Template20Play(const Runtime::Symbol& art);

    void Init(const Runtime::Ref<TemplateData>& data) override;
    void InitObject(const Runtime::Xml& xml) override;
    void RefreshHintActions(const Runtime::Ref<Hint>& hint) override;
    void Update(double dt) override;
    void FreezeEnded() override { EndGame(game_completed); }
    double* GameTime() override { return &time_limit.game_time; }
    void ContinueGame(bool go_on) override;
    void PrepareToDisappear() override;
    void GenerateSmartObj() override;

    // Called by its cards
    bool InEnabledState() const { return state == STAT_ENABLED; }
    void CheckBringToTop(const Runtime::Ref<Template20PlayCard>& card);
    /// Creates a copy of the card, drawn just behind it, and returns the copy.
    Runtime::Ref<Template20PlayCard> SpawnCard(const Runtime::Ref<Template20PlayCard>& card);

    std::vector<Runtime::Ref<Template20PlayCard>> cards;
    std::vector<Runtime::Ref<Template20PlayTarget>> targets;
    std::vector<Runtime::Ref<Template20PlayTool>> tools; // if there is a tool, fingers can't move cards
    TimeLimit time_limit;

    bool go_to_correct = false;           // cards snap to their targets from any distance
    bool decorate_mode = false;           // any card can be put on any target and taken off again
    bool transform_on_click = false;      // a picked-up card takes its target's scale and rotation
    bool correct_on_scene_end = false;    // any card on any target, judged when all are filled
    bool unsnap_objects = false;          // cards can be pulled off their targets
    bool target_accept_multi_obj = false; // the scene is won when every card is placed

private:
    enum PutOnTop
    {
        DONT_PUT_ON_TOP,
        PUT_ON_TOP_OBJECT, // above the cards and targets
        PUT_ON_TOP,        // above everything
        PUT_AT_TARGET
    };

    Runtime::Ref<Template20PlayCard> InitPlayCard(const Runtime::Xml& xml);
    void ReadSettings();
    PutOnTop ReadPutOnTop() const;
    void ShuffleCards();
    void ResolveTargetLinks(Template20PlayCard& card) const;
    int LayerFor(const Template20PlayCard& card) const; // returns -1 if the card stays in its layer
    void SortObjects();
    void PutTargetsOnTop();

    /// Pays for the cards that have been placed, and frees their targets if they can be used again.
    void PayPlacedCards();
    void PayFor(Template20PlayCard& card, Runtime::Point place);
    bool IsSolved() const;
    /// Returns true if the child can still put the card on a target.
    bool CanBePlaced(const Template20PlayCard& card) const;
    bool ReusesTargets() const { return decorate_mode && !complete_when_all_targets_used; }
    /// An arrangement that is judged pays only if it is right, or a wrong move would look like a right one.
    bool PaysAfterJudgement() const { return correct_on_scene_end && !ReusesTargets(); }
    bool HasOwnPlace(const Runtime::Ref<Template20PlayCard>& card) const; // that is free
    /// Returns a card on a wrong target whose own target is free, or null. The hint takes it there first,
    /// since it would lead the card whose place is taken astray too.
    Runtime::Ref<Template20PlayCard> StrayedCard() const;
    bool FollowSceneLink();
    bool CardIsSliding() const;
    void JudgeArrangement();
    void SendPlacedCardsHome();
    void PlayWrongAnimations();
    void EndGame(bool completed);

    std::string snap_type;
    PutOnTop put_on_top = DONT_PUT_ON_TOP;
    bool has_new_layers = false; // `SortObjects` has yet to be called
    bool targets_always_on_top = true;
    bool complete_when_all_targets_used = true;
    bool show_popup_to_continue = false;
    bool was_judged = false;     // the arrangement has been judged since the last continue
    bool game_completed = false; // the verdict, kept while the scene is frozen
};

} // namespace Velm::Kivoro
