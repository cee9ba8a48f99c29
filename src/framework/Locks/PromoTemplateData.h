#pragma once

#include "data/AppData/TemplateData.h"

namespace Velm::Kivoro
{

/// The terms of a promo scene: what opens the part of the branch behind it.
class PromoTemplateData : public Runtime::Object
{
public:
    explicit PromoTemplateData(const Runtime::Ref<TemplateData>& scene);

    bool unlock_with_coins = false;
    bool unlock_with_video_ads = false;
    bool locked_with_time = false;
};

} // namespace Velm::Kivoro
