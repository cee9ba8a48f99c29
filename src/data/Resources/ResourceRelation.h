#pragma once

#include "data/Resources/Resource.h"

namespace Velm::Kivoro
{

/// One entry in a scene's list of the resources that it uses.
class ResourceRelation : public Runtime::Object
{
public:
    ResourceRelation() = default;
    explicit ResourceRelation(const Runtime::Xml& element); // reads a `resource` element

    void Used();

    int id = 0;
    Runtime::Ref<Resource> res;
    int use_count = 0; // counted by the builder
    int use_count_old = 0;
    bool changed = false;
};

} // namespace Velm::Kivoro
