#pragma once

#include "runtime/base/Ref.h"
#include "runtime/data/Xml.h"

namespace Velm::Kivoro
{

/// Tests whether a banner at the bottom of the screen would cover something that the player needs.
class BannerManager : public Runtime::Object
{
public:
    static constexpr int BANNER_HEIGHT = 80;

    BannerManager();

    /// Returns true if this object of a scene with that template leaves room for the banner.
    bool CanShowBanner(int template_number, const Runtime::Xml& object) const;

    const double banner_line; // the banner's top edge
};

} // namespace Velm::Kivoro
