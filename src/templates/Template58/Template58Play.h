#pragma once

#include "framework/Scene/TemplatePlay.h"

namespace Velm::Kivoro
{

/// An award: after a pause it pays coins. It then offers to double them for a video, shows the next button,
/// or just ends. The coins go straight to the counter and give no experience.
class Template58Play : public TemplatePlay
{
public:
    enum LocalState // what follows when the present pause is over
    {
        STAT_NONE,
        STAT_WAITING_FOR_COINS,
        STAT_DOUBLE_COINS_BTN,
        STAT_NEXT_BTN
    };

    using TemplatePlay::TemplatePlay;

    void Init(const Runtime::Ref<TemplateData>& data) override;
    void InitObject(const Runtime::Xml& xml) override;
    Runtime::Ref<PlayObj> CheckTouch(const Runtime::Ref<InputPoint>& touch) override;
    void Update(double dt) override;
    void FreezeEnded() override;
    void PrepareToDisappear() override;
    void KeepWork() override;
    void ReadStatusBarsSettings() override {} // `Init` has read them

    LocalState local_state = STAT_NONE;
    Runtime::Ref<PlayObj> btn_double_coins; // null until it is offered

private:
    void PayAward(); // only once
    void PayCoins();
    void GiveAward();
    void ReadButtons();
    void WaitForVideo();
    void EndSoon();

    Runtime::Xml btn_double_coins_data;
    bool is_paid = false;
    bool awarded = false; // the doubling has been paid
};

} // namespace Velm::Kivoro
