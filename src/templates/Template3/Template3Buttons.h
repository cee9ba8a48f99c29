#pragma once

#include "templates/Template3/Template3BtnBuy.h"

#include <vector>

namespace Velm::Kivoro
{

/// The buttons of the promo screen. Its clip holds every kind in three sizes; it shows the kinds that the
/// promo's terms allow, one above the other, and reports what they do.
class Template3Buttons : public Runtime::Clip
{
public:
    enum // `state`
    {
        STAT_WAITING,
        STAT_PURCHASING, // a button's video is running
        STAT_PURCHASED   // final
    };

    using Clip::Clip;

    void Init(const Template3BtnBuy::Offer& offer);
    void Activate();
    bool CheckTouch(const Runtime::Ref<InputPoint>& touch);
    void Update(double dt);

    int state = STAT_WAITING;
    std::vector<Runtime::Ref<Template3BtnBuy>> active_buttons; // from the top down
};

} // namespace Velm::Kivoro
