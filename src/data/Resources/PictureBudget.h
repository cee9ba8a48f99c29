#pragma once

#include "runtime/base/Geometry.h"
#include "runtime/files/Files.h"

namespace Velm::Kivoro
{

class Resource;
struct SkeletonPackage;

/// Limits the memory that the decoded pictures of the open branch take. A small file can hold a huge picture,
/// so a resource claims the memory that the file's header announces before it decodes anything.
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

    /// The bytes of memory that decoding will take, for a picture or clip file, a package and a still
    /// picture.
    static uint64_t MemoryFor(const Runtime::Bytes& file);
    static uint64_t MemoryFor(const SkeletonPackage& package);
    static uint64_t MemoryFor(const Runtime::Rect& bounds);

    /// Replaces the resource's claim for that purpose. Unloads resources that the present scene doesn't use
    /// if that makes enough room, and returns false if it doesn't.
    static bool Claim(const Resource& resource, Purpose purpose, uint64_t bytes);
    static void Release(const Resource& resource, Purpose purpose);

    /// Starts a new list of the resources that the present scene uses. They are never unloaded to make room.
    static void BeginScene();
    static void MarkUsed(const Resource& resource);

    static void Reset(); // when the branch closes

    static inline uint64_t limit = 512 << 20; // bytes
};

} // namespace Velm::Kivoro
