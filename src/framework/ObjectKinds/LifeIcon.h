#pragma once

#include "framework/Object/PlayObj.h"

namespace Velm::Kivoro
{

/// The icon of one life; see `Lives`. Besides the animations of its settings it has a fade of its own, which
/// lasts a third of a second.
class LifeIcon : public PlayObj
{
public:
    enum DisplayState
    {
        STAT_ENABLED, // shown
        STAT_FADE_IN,
        STAT_FADE_OUT,
        STAT_DISABLED // hidden by `Hide`
    };

    /// `tap_through` is the default for the setting of that name.
    explicit LifeIcon(bool tap_through = true) { click_through = tap_through; }

    void Init(const Runtime::Xml& xml = {}) override;
    void Update(double dt) override;
    /// These start a fade, or reverse the one that is under way.
    void Show();
    void Hide();

    DisplayState display_state = STAT_ENABLED;

private:
    double timeout = 0; // the progress of the fade, from 0 (transparent) to 1 (opaque)
};

} // namespace Velm::Kivoro
