#pragma once

#include "framework/Scene/TemplatePlay.h"

namespace Velm::Kivoro
{

/// A scene to watch and listen to. It ends by itself after some seconds or when its narration is over, and it
/// can have a button that skips it.
class Template22Play : public TemplatePlay
{
public:
    enum
    {
        STAT_WAIT_FOR_TIMER_END = 100,
        STAT_WAIT_FOR_SOUND_END,           // for all sounds with `end_check`
        STAT_WAIT_FOR_SOUND_END_DEPRICATED // for the intro sound; older documents ask for this
    };

    explicit Template22Play(const Runtime::Symbol& art);

    void Init(const Runtime::Ref<TemplateData>& data) override;
    void PlayIntroSound() override;
    void Update(double dt) override;
    void PrepareToDisappear() override;
    void KeepWork() override;

    const Runtime::Ref<PlayButton> btn_skip;

private:
    void WaitForSounds(double dt);
    bool CheckIfSoundsEnded() const;
    void Skip();
    void SetStatusBars(); // only once

    double timer = 0; // seconds until the end or, while it waits for sounds, until the next button
    bool sound_started = false;
    bool bars_are_set = false;
};

} // namespace Velm::Kivoro
