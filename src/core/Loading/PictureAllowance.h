#pragma once

#include "runtime/picture/Picture.h"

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
    /// The picture has been decoded: from now on the claim is for its own size, and lasts as long as it.
    void HandOver(const Runtime::Object& from, const Runtime::Ref<Runtime::Picture>& to);
    bool IsDecoding() const; // true if a claim has not been handed over yet

    uint64_t limit; // bytes

private:
    struct Entry
    {
        Runtime::Weak<Runtime::Object> holder;
        uint64_t bytes = 0;
        bool is_decoded = false;
    };
    std::vector<Entry> claims;
};

} // namespace Velm
