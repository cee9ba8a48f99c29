#pragma once

#include "data/Resources/Resource.h"

namespace Velm::Kivoro
{

/// The picture inside the sticker scene's trash bin.
class Template33Bin : public Runtime::Clip
{
public:
    using Clip::Clip;

    /// Shows the picture at half its size in place of the bin's own art, which stays if there is no picture.
    void AddImage(const Runtime::Ref<Resource>& picture);
    /// Returns the scene's `trash_bin` element as the builder writes it, or "" if the bin has nothing to say.
    std::string GetXML() const;

    Runtime::Ref<Resource> resource;
    Runtime::Ref<Resource> click_sound;
};

} // namespace Velm::Kivoro
