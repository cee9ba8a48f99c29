#pragma once

#include "ArmatureData.h"

#include "runtime/picture/Picture.h"

#include <string_view>

namespace Runtime
{

class Armature;

/// What the documents of a skeleton and its atlas say: plain data, which any thread may read.
struct SkeletonData
{
    static std::shared_ptr<const SkeletonData> Read(std::string_view skeleton_json,
                                                    std::string_view atlas_json);

    Atlas atlas;
    std::vector<ArmatureData> armatures;
    std::string error; // why there are none
};

/// The armatures of a skeleton document and the texture sheet that they are drawn from, read once for any
/// number of armatures. It reads versions 4 and 5 of the form; surfaces, paths and blend modes are left out.
///
///     const auto skeleton = Make<Skeleton>(skeleton_json, atlas_json, sheet);
///     const auto bunny = skeleton->Build();
///     SkeletonClock::Add(bunny);
///     bunny->Player().FadeIn("walk");
class Skeleton : public Object
{
public:
    /// Text that is no skeleton gives one without armatures, and logs a line.
    Skeleton(std::string_view skeleton_json, std::string_view atlas_json, const Ref<Picture>& sheet);
    Skeleton(std::shared_ptr<const SkeletonData> data, const Ref<Picture>& sheet);

    bool IsEmpty() const { return data->armatures.empty(); }
    const std::vector<ArmatureData>& Armatures() const { return data->armatures; }
    const Ref<Picture>& Sheet() const { return sheet; }

    /// A new armature at the start of its default animation; the first of the document for "". Without one of
    /// that name it is empty: it shows nothing and plays nothing.
    Ref<Armature> Build(const std::string& name = "");

private:
    std::shared_ptr<const SkeletonData> data;
    Ref<Picture> sheet;
};

} // namespace Runtime
