#pragma once

#include "ArmatureData.h"

#include "runtime/picture/Picture.h"

#include <string_view>

namespace Runtime
{

class Armature;

/// The parsed documents of a skeleton and its atlas. It is plain data, which any thread may read.
struct SkeletonData
{
    static std::shared_ptr<const SkeletonData> Read(std::string_view skeleton_json,
                                                    std::string_view atlas_json);

    Atlas atlas;
    std::vector<ArmatureData> armatures;
    std::string error; // the reason if `armatures` is empty
};

/// A skeleton document and its texture sheet, read once to build any number of armatures. Versions 4 and 5 of
/// the format are supported, without surfaces, paths and blend modes.
///
///     const auto skeleton = Make<Skeleton>(skeleton_json, atlas_json, sheet);
///     const auto bunny = skeleton->Build();
///     SkeletonClock::Add(bunny);
///     bunny->Player().FadeIn("walk");
class Skeleton : public Object
{
public:
    /// If the text is not a valid skeleton, it logs a line and the skeleton has no armatures.
    Skeleton(std::string_view skeleton_json, std::string_view atlas_json, const Ref<Picture>& sheet);
    Skeleton(std::shared_ptr<const SkeletonData> data, const Ref<Picture>& sheet);

    bool IsEmpty() const { return data->armatures.empty(); }
    const std::vector<ArmatureData>& Armatures() const { return data->armatures; }
    const Ref<Picture>& Sheet() const { return sheet; }

    /// Creates an armature at the start of its default animation. "" means the first in the document. An
    /// unknown name gives an empty armature, which shows and plays nothing.
    Ref<Armature> Build(const std::string& name = "");

private:
    std::shared_ptr<const SkeletonData> data;
    Ref<Picture> sheet;
};

} // namespace Runtime
