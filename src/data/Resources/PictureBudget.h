#pragma once

#include "runtime/picture/Picture.h"

namespace Velm::Kivoro
{

class Resource;
struct SkeletonPackage;

/// Limits the memory that the pictures of the open branch take. A small file can hold a huge picture, so a
/// resource claims the memory that the file's header announces before it decodes anything. Scenes make the
/// pictures that they draw into with `NewPicture` and `Copy`.
class PictureBudget
{
public:
    /// What a resource needs memory for. It has one claim for each.
    enum Purpose
    {
        FOR_FILE,    // the pictures in its file
        FOR_STILL,   // the still picture of a skeleton
        FOR_DRAWING, // the saved picture of a smart object
        PURPOSES
    };

    /// The bytes of memory that decoding will take, for a picture file, a package and a still picture.
    static uint64_t MemoryFor(const Runtime::Bytes& file);
    static uint64_t MemoryFor(const SkeletonPackage& package);
    static uint64_t MemoryFor(const Runtime::Rect& bounds);

    /// Replaces the resource's claim for that purpose. Unloads resources that the present scene doesn't use
    /// if that makes enough room, and returns false if it doesn't.
    static bool Claim(const Resource& resource, Purpose purpose, uint64_t bytes);
    static void Release(const Resource& resource, Purpose purpose);

    /// Creates a picture for a scene to draw into. It counts for as long as it exists. Throws like `Picture`,
    /// and if there is no room for it.
    static Runtime::Ref<Runtime::Picture> NewPicture(double width, double height, uint32_t argb = 0);
    static Runtime::Ref<Runtime::Picture> Copy(const Runtime::Picture& picture); // counts in the same way
    /// Returns whether that many new pictures of that size would fit. They may take half of the budget, since
    /// a scene makes them all at once.
    static bool HasRoomFor(const Runtime::Rect& bounds, int count = 1);

    /// Starts a new list of the resources that the present scene uses. They are never unloaded to make room.
    static void BeginScene();
    static void MarkUsed(const Resource& resource);

    static void Reset(); // when the branch closes

    static inline uint64_t limit = 512 << 20; // bytes
};

} // namespace Velm::Kivoro
