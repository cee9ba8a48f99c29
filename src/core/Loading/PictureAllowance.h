#pragma once

#include "runtime/files/Files.h"

namespace Velm
{

/// Limits the memory that the pictures of several `ImageLoader`s take together. A small file can hold a huge
/// picture, so a loader claims what the file's header announces before it decodes anything.
class PictureAllowance
{
public:
    explicit PictureAllowance(uint64_t limit)
        : limit(limit)
    {
    }

    /// Claims the memory for a picture file for as long as `holder` lives. Returns false if there is not
    /// enough left.
    bool Claim(const Runtime::Bytes& file, const Runtime::Ref<Runtime::Object>& holder);
    /// From now on the claim lasts as long as `to`.
    void HandOver(const Runtime::Object& from, const Runtime::Ref<Runtime::Object>& to);

    uint64_t limit; // bytes

private:
    struct Entry
    {
        Runtime::Weak<Runtime::Object> holder;
        uint64_t bytes = 0;
    };
    std::vector<Entry> claims;
};

} // namespace Velm
