#pragma once

#include "framework/Scene/TemplatePlay.h"
#include "templates/Template3/Template3Buttons.h"

namespace Velm::Kivoro
{

/// The promo screen, which stands before a locked part of a branch and opens it for videos, coins or waiting.
/// The scene sequence passes over it, so only the navigation arrows and random maps lead here.
class Template3Play : public TemplatePlay
{
public:
    enum
    {
        STAT_PURCHASING = 100,       // a button's video is running
        STAT_PURCHASED_TIMEOUT = 102 // the padlock springs open
    };

    explicit Template3Play(const Runtime::Symbol& art);

    void Init(const Runtime::Ref<TemplateData>& data) override;
    Runtime::Ref<PlayObj> CheckTouch(const Runtime::Ref<InputPoint>& touch) override;
    void Activate() override;
    void Update(double dt) override;

    const Runtime::Ref<Template3Buttons> buy_buttons;

private:
    void FollowButtons();
    void SetPurchased();
    void ShowWaiting(bool shown);
};

} // namespace Velm::Kivoro
