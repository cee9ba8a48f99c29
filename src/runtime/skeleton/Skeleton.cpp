#include "Skeleton.h"

#include "Armature.h"
#include "ArmatureReader.h"
#include "Fields.h"

#include "runtime/data/Json.h"

#include <mutex>

namespace Runtime
{

namespace
{

constexpr size_t LARGE = 512 << 10; // bytes; half of a friend's document on the world map

void ReadInto(SkeletonData& data, std::string_view skeleton_json, std::string_view atlas_json)
{
    const Value document = Json::Read(skeleton_json);
    const std::vector<Value>& items = document["armature"].Items();
    if (items.empty())
        throw Error("there is no armature in it");
    const std::string& version = Fields::Text(document, "version");
    if (Fields::Flag(document, "isGlobal", version[0] == '2' || version[0] == '3'))
        throw Error("its form is older than version 4");
    data.atlas = Atlas(Json::Read(atlas_json));

    SkeletonSource source(data.atlas);
    if (const double rate = Fields::Real(document, "frameRate"); rate > 0)
        source.frame_rate = rate;
    for (size_t i = 0; i < items.size(); i++)
        source.armatures.emplace(Fields::Text(items[i], "name"), int(i));
    for (const Value& item : items)
        data.armatures.push_back(ArmatureReader(source).Read(item));
}

} // namespace

std::shared_ptr<const SkeletonData> SkeletonData::Read(std::string_view skeleton_json,
                                                       std::string_view atlas_json)
{
    // Parsing takes twenty times the text's size in small blocks. Several large documents at once would
    // exhaust a small device, and leave the heap large and full of holes.
    static std::mutex parsing_large;
    std::unique_lock turn(parsing_large, std::defer_lock);
    if (skeleton_json.size() + atlas_json.size() > LARGE)
        turn.lock();
    const auto data = std::make_shared<SkeletonData>();
    try {
        ReadInto(*data, skeleton_json, atlas_json);
        // The many small tracks were allocated between the pieces of the parsed document, and would keep
        // most of its pages in use. Copies made after it has been freed lie close together.
        for (ArmatureData& armature : data->armatures)
            armature.animations = std::vector<AnimationData>(armature.animations);
    } catch (const Error& error) {
        data->armatures.clear();
        data->error = error.Message();
    }
    return data;
}

Skeleton::Skeleton(std::string_view skeleton_json, std::string_view atlas_json, const Ref<Picture>& sheet)
    : Skeleton(SkeletonData::Read(skeleton_json, atlas_json), sheet)
{
}

Skeleton::Skeleton(std::shared_ptr<const SkeletonData> read, const Ref<Picture>& sheet)
    : data(std::move(read))
    , sheet(sheet)
{
    if (IsEmpty())
        Log("no skeleton: " + data->error);
}

Ref<Armature> Skeleton::Build(const std::string& name)
{
    constexpr int MOST_NESTED = 200;
    static const ArmatureData NONE;
    const std::vector<ArmatureData>& armatures = data->armatures;
    const auto found = std::find_if(armatures.begin(), armatures.end(), [&](const ArmatureData& armature) {
        return name.empty() || armature.name == name;
    });
    int nested = MOST_NESTED;
    auto armature = Make<Armature>(Ref<Skeleton>(this), found == armatures.end() ? NONE : *found, sheet,
                                   Armature::Nesting{0, nested});
    armature->Player().Play(armature->Player().DefaultName());
    return armature;
}

} // namespace Runtime
