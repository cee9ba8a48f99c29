#include "data/Resources/PictureBudget.h"

#include "data/Resources/ResourceList.h"
#include "data/Resources/SkeletonPackage.h"
#include "framework/Object/DragonBonesObject.h"

#include "runtime/picture/PictureCodec.h"

#include <algorithm>
#include <array>
#include <map>
#include <numeric>
#include <unordered_set>

using namespace Runtime;

namespace Velm::Kivoro
{

namespace
{

/// Up to this size a picture may be on one of the window's buttons, which outlive the scene that listed it.
constexpr uint64_t SMALL = 1 << 20;
/// The memory of a parsed skeleton, as a multiple of its text.
constexpr uint64_t PARSED = 20;

using Claims = std::array<uint64_t, PictureBudget::PURPOSES>;

struct State
{
    std::map<int, Claims> claims; // by resource id
    uint64_t total = 0;           // of the claims
    std::unordered_set<int> used; // by the current scene
    /// The memory of the pictures that scenes have made. Those of a closed branch may still exist, so each
    /// picture holds the sum in which it counts.
    std::shared_ptr<uint64_t> made = std::make_shared<uint64_t>(0);
} state;

class ScenePicture : public Picture
{
public:
    ScenePicture(double width, double height, uint32_t argb)
        : Picture(width, height, argb)
        , bytes(PictureBudget::MemoryFor(Bounds()))
    {
        *sum += bytes;
    }

protected:
    ~ScenePicture() override { *sum -= bytes; }

private:
    const uint64_t bytes;
    const std::shared_ptr<uint64_t> sum = state.made;
};

/// Returns false for a resource of a closed branch, whose load may still complete.
bool IsListed(const Resource& resource)
{
    const auto found = ResourceList::resources_assoc.find(resource.id);
    return found != ResourceList::resources_assoc.end() && found->second.Get() == &resource;
}

uint64_t Sum(const Claims& claims)
{
    return std::accumulate(claims.begin(), claims.end(), uint64_t(0));
}

/// The child's own drawings are never unloaded, as with ageing.
bool CanUnload(const Resource& resource)
{
    return resource.state != Resource::STAT_LOADING && !resource.do_not_age && !resource.new_bitmap_data &&
           !state.used.contains(resource.id);
}

/// Unlike ageing, this drops skeletons and clips too. Large pictures are freed at once, although the scene
/// that is fading out may still show them: otherwise two scenes together could take twice the budget.
void Unload(Resource& resource, uint64_t bytes)
{
    if (bytes > SMALL) {
        for (const Ref<Picture>& sheet : resource.dragon_bones_textures)
            sheet->Free();
        resource.Delete();
    }
    resource.Retire(0);
    resource.dragon_bones_textures.clear();
    resource.dragon_bones_texture = nullptr;
    resource.dragon_bones_object = nullptr;
    resource.movie_clip_class = {};
    resource.swf_base_obj = nullptr;
    state.total -= Sum(std::exchange(state.claims[resource.id], {}));
}

/// Unloads the largest resources first, so that as few as possible have to be loaded again.
bool MakeRoom(uint64_t bytes, const Resource* claimant = nullptr)
{
    const auto fits = [&](uint64_t freed) {
        return state.total + *state.made - freed + bytes <= PictureBudget::limit;
    };
    if (fits(0))
        return true;
    std::vector<std::pair<uint64_t, Ref<Resource>>> unused;
    uint64_t unused_bytes = 0;
    for (const auto& [id, claims] : state.claims) {
        const Ref<Resource>& resource = ResourceList::resources_assoc.at(id);
        if (resource != claimant && CanUnload(*resource))
            unused_bytes += unused.emplace_back(Sum(claims), resource).first;
    }
    if (!fits(unused_bytes))
        return false;
    std::ranges::stable_sort(unused, [](const auto& a, const auto& b) { return a.first > b.first; });
    for (auto next = unused.begin(); !fits(0); ++next)
        Unload(*next->second, next->first);
    return true;
}

} // namespace

uint64_t PictureBudget::MemoryFor(const Bytes& file)
{
    return PictureCodec::MemoryToDecode(file, Picture::MAX_SIDE);
}

uint64_t PictureBudget::MemoryFor(const SkeletonPackage& package)
{
    uint64_t memory = (package.skeleton.size() + package.atlas.size()) * PARSED + MemoryFor(package.sheet);
    for (const Bytes& skin : package.skins)
        memory += MemoryFor(skin);
    return memory;
}

uint64_t PictureBudget::MemoryFor(const Rect& bounds)
{
    const auto side = [](double length) {
        return length > 0 && length <= Picture::MAX_SIDE ? uint64_t(length) : 0;
    };
    return side(bounds.width) * side(bounds.height) * sizeof(uint32_t);
}

bool PictureBudget::Claim(const Resource& resource, Purpose purpose, uint64_t bytes)
{
    if (!IsListed(resource))
        return true;
    Release(resource, purpose);
    if (!MakeRoom(bytes, &resource))
        return false;
    state.claims[resource.id][purpose] = bytes;
    state.total += bytes;
    return true;
}

void PictureBudget::Release(const Resource& resource, Purpose purpose)
{
    if (const auto found = state.claims.find(resource.id); found != state.claims.end() && IsListed(resource))
        state.total -= std::exchange(found->second[purpose], 0);
}

bool PictureBudget::HasRoomFor(const Rect& bounds, int count)
{
    const uint64_t bytes = MemoryFor(bounds) * uint64_t(count);
    return *state.made + bytes <= limit / 2 && MakeRoom(bytes);
}

Ref<Picture> PictureBudget::NewPicture(double width, double height, uint32_t argb)
{
    if (!HasRoomFor({0, 0, width, height}))
        throw Error("it takes too much memory");
    return Make<ScenePicture>(width, height, argb);
}

Ref<Picture> PictureBudget::Copy(const Picture& picture)
{
    const Ref<Picture> copy = NewPicture(picture.Width(), picture.Height());
    copy->Copy(picture, picture.Bounds(), 0, 0);
    return copy;
}

void PictureBudget::BeginScene()
{
    state.used.clear();
}

void PictureBudget::MarkUsed(const Resource& resource)
{
    state.used.insert(resource.id);
}

void PictureBudget::Reset()
{
    state = {};
}

} // namespace Velm::Kivoro
