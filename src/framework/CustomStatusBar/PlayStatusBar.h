#pragma once

#include "framework/CustomStatusBar/PlayIcon.h"

#include <optional>

namespace Velm::Kivoro
{

/// One need of the player's character, such as food or sleep: a meter from 0 to 100 that drains over time and
/// rises through play. A map builds it and hands it to `GuiStatusBar`; other code changes it through that
/// class.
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
    static constexpr double drain_status_after = 1;        // seconds between drain steps
    static constexpr double inactive_app_multiplier = 0.5; // drain rate while the player is away

    explicit PlayStatusBar(const Runtime::Symbol& art = Runtime::Symbol::Named("Velm.Kivoro.PlayStatusBar"));

    void Init(const Runtime::Xml& xml = {}) override;
    void InitMovements() override;
    void SetImage(const Runtime::Ref<Resource>& resource) override;
    void Update(double dt) override;
    int TestTouch(const Runtime::Ref<InputPoint>& touch) override;

    void IncreaseStatus(int amount);
    /// Sets the value and, if it has changed, appends it to `history`.
    void SetStatus(int amount);
    /// Returns true if the value is at least `min`. Otherwise plays the "not enough" feedback if
    /// `play_feedback` is true.
    bool AccessAllowed(const std::string& min, bool play_feedback = true);
    bool AccessAllowed(double min, bool play_feedback = true);
    /// Plays the effect, sound and animations of a bar that is too low.
    void StatusNotEnough();
    void StatusFull();
    int GetStatusState() const { return status_state; }

    /// Stores the time at which the player left.
    void Deactivate();
    /// Drains the bar for the time since `Deactivate`.
    void Activate();
    void Reset();
    void ResetClickedState();

    std::string id;
    double value = 50;
    int status_state = STAT_MEDIUM;
    double status_full = 90;       // above this the bar counts as full
    double status_not_enough = 10; // below this it counts as too low
    double status_life = 0;        // seconds that a full bar takes to drain
    bool drain_stat = false;
    bool force_update = false;               // rebuilt whenever its map is entered
    bool status_feedback = false;            // its state has changed; `GuiStatusBar` clears this
    std::optional<std::vector<int>> history; // the values given to `SetStatus`, oldest first
    std::string history_str;

    const Runtime::Ref<PlayIndicator> indicator;
    const Runtime::Ref<PlayIcon> icon;
    Runtime::Xml icon_data; // the element that flying icons are built from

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
