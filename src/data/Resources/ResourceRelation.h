#pragma once

#include "data/Resources/Resource.h"

namespace Velm::Kivoro
{

/// One resource that a scene lists.
class ResourceRelation : public Runtime::Object
{
public:
    ResourceRelation() = default;
    explicit ResourceRelation(const Runtime::Xml& element); // a `resource` element

    void Used();

    int id = 0;
    Runtime::Ref<Resource> res;
    int use_count = 0; // in the builder
    int use_count_old = 0;
    bool changed = false;
};

} // namespace Velm::Kivoro
