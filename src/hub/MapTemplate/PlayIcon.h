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

    /// It names a branch that the branch list knows; if not, the log says why.
    bool IsValid() const;

    int id = 0; // its place among the map's icons
    std::string name;
    std::string res_name;
    Runtime::Ref<Resource> resource;
    Runtime::Ref<MapPicture> picture; // or none
    std::string keyword;              // "" for none
    bool active = false;              // its branch is open
};

} // namespace Velm::Bumbleglen
