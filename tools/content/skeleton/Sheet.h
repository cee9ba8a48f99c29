#pragma once

#include "content/Workshop.h"

#include "runtime/base/Value.h"
#include "runtime/display/Clip.h"
#include "runtime/picture/Picture.h"

#include <map>

namespace Content::Skeleton
{

/// Packs clips onto one picture that is as small as possible.
class Sheet
{
public:
    /// `density` is in pixels per unit.
    Sheet(const Runtime::Ref<Runtime::ClipLibrary>& art, const std::string& look, double density);

    /// Adds the look's own clip, such as "Bunny.Ear", or else the shared one, "Ear". Returns false if neither
    /// exists.
    bool Add(const std::string& name);
    bool Has(const std::string& name) const { return images.count(name) > 0; }
    /// Returns a clip's bounds relative to its origin, in units.
    Runtime::Rect Area(const std::string& name) const { return images.at(name).area; }

    Runtime::Ref<Runtime::Picture> Draw();
    /// Returns the atlas document with each picture's region. Call it after `Draw`.
    Runtime::Value Atlas(const std::string& name) const;

private:
    struct Image
    {
        Runtime::Ref<Runtime::Clip> clip;
        Runtime::Rect area;
        int x = 0, y = 0, width = 0, height = 0; // pixels
    };
    int Place(int width); // returns the height

    const Runtime::Ref<Runtime::ClipLibrary> art;
    const std::string look;
    const double density;
    std::map<std::string, Image> images;
    int width = 0, height = 0;
};

} // namespace Content::Skeleton
