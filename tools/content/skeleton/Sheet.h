#pragma once

#include "content/Workshop.h"

#include "runtime/base/Value.h"
#include "runtime/display/Clip.h"
#include "runtime/picture/Picture.h"

#include <map>

namespace Content::Skeleton
{

/// Draws clips side by side onto one picture, as small as they will go.
class Sheet
{
public:
    /// `density` is the number of pixels for each unit.
    Sheet(const Runtime::Ref<Runtime::ClipLibrary>& art, const std::string& look, double density);

    /// A clip of the look, "Bunny.Ear", or else one for all, "Ear". False when there is neither.
    bool Add(const std::string& name);
    bool Has(const std::string& name) const { return images.count(name) > 0; }
    /// Where a clip lies around its own origin, in units.
    Runtime::Rect Area(const std::string& name) const { return images.at(name).area; }

    Runtime::Ref<Runtime::Picture> Draw();
    /// Where each picture lies; after `Draw`.
    Runtime::Value Atlas(const std::string& name) const;

private:
    struct Image
    {
        Runtime::Ref<Runtime::Clip> clip;
        Runtime::Rect area;
        int x = 0, y = 0, width = 0, height = 0; // pixels
    };
    int Place(int width); // gives the height

    const Runtime::Ref<Runtime::ClipLibrary> art;
    const std::string look;
    const double density;
    std::map<std::string, Image> images;
    int width = 0, height = 0;
};

} // namespace Content::Skeleton
