#pragma once

#include "runtime/data/Xml.h"

#include <string>

namespace Velm::Kivoro
{

/// What a link on a map scene stands for: a part of the branch, and the scene that opens it.
struct BranchData
{
    explicit BranchData(const Runtime::Xml& object = {});

    void Init(const Runtime::Xml& object); // what is absent stays, the picture aside
    std::string GetXML() const;            // the elements, without one around them

    int branch_id = 0;
    int link_scene_id = 0;
    bool coins_active = false;
    int coins_price = 0;
    bool facebook_active = false;
    int transition = 1; // 0: the scene opens without the fade
    std::string resource_id;
};

} // namespace Velm::Kivoro
