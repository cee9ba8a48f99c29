#pragma once

#include "hub/Resources/Resource.h"

#include <string>

namespace Velm::Bumbleglen
{

/// A branch on a character's map, and the picture that stands for it.
class PlayIcon : public Runtime::Object
{
public:
    explicit PlayIcon(const Runtime::Value& entry);

    /// Returns true if the branch list knows its branch. Otherwise it logs the reason.
    bool IsValid() const;

    int id = 0; // its index among the map's icons
    std::string name;
    std::string res_name;
    Runtime::Ref<Resource> resource;
    Runtime::Ref<MapPicture> picture; // may be null
    std::string keyword;              // "" if it has no branch
    bool active = false;              // its branch is open
};

} // namespace Velm::Bumbleglen
