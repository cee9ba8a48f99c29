#pragma once

#include "framework/CustomStatusBar/PlayIcon.h"

#include <optional>

namespace Velm::Kivoro
{

/// One thing that the player's character needs, as food or sleep: a meter from 0 to 100 that drains with time
/// and rises with play. A map builds it and hands it to `GuiStatusBar`, through which others change it.
class PlayStatusBar : public PlayObj
{
public:
    using PlayIcon = TemplateBase::CustomStatusBar::PlayIcon;
    using PlayIndicator = TemplateBase::CustomStatusBar::PlayIndicator;

    enum // `status_state`
    {
        STAT_FULL,
        STAT_MEDIUM,
        STAT_NOT_ENOUGH
    };
    static constexpr double status_empty = 0;
    static constexpr double status_full_limit = 100;
    static constexpr double drain_status_after = 1;        // seconds from step to step
    static constexpr double inactive_app_multiplier = 0.5; // time away drains less

    explicit PlayStatusBar(const Runtime::Symbol& art = Runtime::Symbol::Named("Velm.Kivoro.PlayStatusBar"));

    void Init(const Runtime::Xml& xml = {}) override;
    void InitMovements() override;
    void SetImage(const Runtime::Ref<Resource>& resource) override;
    void Update(double dt) override;
    int TestTouch(const Runtime::Ref<InputPoint>& touch) override;

    void IncreaseStatus(int amount);
    void SetStatus(int amount); // and notes it in the history
    /// Whether it holds at least so much.
    bool AccessAllowed(const std::string& min, bool play_feedback = true);
    bool AccessAllowed(double min, bool play_feedback = true);
    void StatusNotEnough(); // the feedback
    void StatusFull();
    int GetStatusState() const { return status_state; }

    void Deactivate(); // the player leaves
    void Activate();   // and is back
    void Reset();
    void ResetClickedState();

    std::string id;
    double value = 50;
    int status_state = STAT_MEDIUM;
    double status_full = 90;       // full above it
    double status_not_enough = 10; // not enough below it
    double status_life = 0;        // seconds in which a full one drains
    bool drain_stat = false;
    bool force_update = false;               // built anew whenever its map is entered
    bool status_feedback = false;            // its state has changed; the container clears it
    std::optional<std::vector<int>> history; // what it was set to, oldest first
    std::string history_str;

    const Runtime::Ref<PlayIndicator> indicator;
    const Runtime::Ref<PlayIcon> icon;
    Runtime::Xml icon_data; // what flying icons are built from

private:
    void ReadSettings(const SettingDataList& list);
    void ReadHistory();
    void DrainStatus(double dt);
    void DrainSince(const std::string& time_key);
    void Drain(double seconds);
    void MoveTo(double new_value);
    void CheckState();
    void SwitchState(int new_state);
    void PlayFeedback(const Runtime::Ref<SettingData>& effect, const Runtime::Ref<VelmSound>& sound,
                      const Runtime::Ref<ObjectAnimation>& animation);

    double drain_timer = 0;
    Runtime::Ref<ObjectAnimation> full_animation;
    Runtime::Ref<ObjectAnimation> empty_animation;
    Runtime::Ref<ObjectAnimation> not_enough_animation;
    Runtime::Ref<SettingData> effect_full;
    Runtime::Ref<SettingData> effect_not_enough;
    Runtime::Ref<VelmSound> sound_full;
    Runtime::Ref<VelmSound> sound_not_enough;
};

} // namespace Velm::Kivoro
