#pragma once

#include "runtime/data/Xml.h"

#include <string>

namespace Velm::Kivoro
{

/// The data of a link on a map scene: a part of the branch, and the scene that opens it.
struct BranchData
{
    explicit BranchData(const Runtime::Xml& object = {});

    /// Reads an object's element. Fields that it lacks keep their values, except `resource_id`.
    void Init(const Runtime::Xml& object);
    /// Returns the fields as XML elements, without an enclosing element.
    std::string GetXML() const;

    int branch_id = 0;
    int link_scene_id = 0;
    bool coins_active = false;
    int coins_price = 0;
    bool facebook_active = false;
    int transition = 1; // 0: the scene opens without the fade
    std::string resource_id;
};

} // namespace Velm::Kivoro
