#pragma once

#include "framework/Scene/TemplatePlay.h"

namespace Velm::Kivoro
{

/// The video kiosk: its button starts a rewarded video, for which the ad layer pays coins. The scene has no
/// end of its own; the player leaves by a linked object or the exit button.
class Template39Play : public TemplatePlay
{
public:
    enum
    {
        STAT_SHOWING_AD = 100
    };

    explicit Template39Play(const Runtime::Symbol& art);

    void Init(const Runtime::Ref<TemplateData>& data) override;
    void Update(double dt) override;
    void Stop() override;

    const Runtime::Ref<PlayButton> btn_play;
    const Runtime::Ref<VelmSound> collectSound;

private:
    void ShowVideo();
    void VideoEnded();
    void GiveReward();

    Runtime::Ref<SettingData> effect;
    double video_time = 0; // when the video started, in milliseconds of this run
};

} // namespace Velm::Kivoro
