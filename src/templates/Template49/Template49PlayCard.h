#pragma once

#include "framework/Object/PlayObj.h"
#include "templates/Template49/Template49ProgressBar.h"

namespace Velm::Kivoro
{

/// A crop of the harvest. It grows by the device's clock, also while the game is closed, and its appear
/// animation is held at the share that it has grown. A touch collects it when it is ripe.
class Template49PlayCard : public PlayObj
{
public:
    enum // `state`
    {
        STAT_DISABLED = 4,
        STAT_ENABLED = 5,     // growing
        STAT_COMPLETED = 7,   // ripe
        STAT_DISAPPEARING = 8 // being collected
    };

    /// `item_id` counts the scene's crops from 1.
    Template49PlayCard(int scene_id, int item_id, bool show_progress_bar);

    void Init(const Runtime::Xml& xml = {}) override;
    void SetTouch(const Runtime::Ref<InputPoint>& touch) override;
    void Update(double dt) override;
    bool IsDone() const override { return was_collected; }

    /// Returns how far it has grown, from 0 to 1.
    double Share() const;

    bool add_coins = false;     // it was collected, and the scene has yet to pay for it
    bool was_collected = false; // in this visit
    bool active = true;         // false while the scene disappears: it no longer grows or ripens
    const Runtime::Ref<Template49ProgressBar> progress_bar;

private:
    enum SavedItem
    {
        KEY_START,
        KEY_END,
        KEY_IS_COLLECTED // its next period has not started yet
    };

    std::string Key(SavedItem item) const;
    void InitAnimations();
    void SetStart(); // of a new period, and saves it
    void Ripen();
    void RewindGrowth();
    void ShowGrowth(double share);
    void UpdateBar(double share);

    const std::string key_prefix;
    const bool show_progress_bar;
    const Runtime::Point bar_size;
    double minutes_to_wait = 0;
    double start_time = 0; // whole seconds since 1970
    double end_time = 0;
};

} // namespace Velm::Kivoro
