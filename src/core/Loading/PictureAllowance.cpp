/*
 * Keeps a list of memory claims, each tied to a weak reference, so a claim ends by itself when its
 * holder dies. An attempt claims the cost of decoding first, and `HandOver` then moves that entry
 * to the finished picture.
 */
#include "core/Loading/PictureAllowance.h"

#include "runtime/picture/PictureCodec.h"

namespace Velm
{

using namespace Runtime;

bool PictureAllowance::Claim(const Bytes& file, const Ref<Object>& holder)
{
    std::erase_if(claims, [](const Entry& claim) { return !claim.holder; });
    const uint64_t bytes = PictureCodec::MemoryToDecode(file, Picture::MAX_SIDE);
    uint64_t total = bytes;
    for (const Entry& claim : claims)
        total += claim.bytes;
    if (total > limit)
        return false;
    claims.push_back({holder, bytes});
    return true;
}

void PictureAllowance::HandOver(const Object& from, const Ref<Picture>& to)
{
    // A picture of 1000 x 500 pixels now counts 1000 * 500 * 4 = 2,000,000 bytes; the cast makes
    // the product 64 bits wide.
    for (Entry& claim : claims)
        if (claim.holder == &from)
            claim = {to, uint64_t(to->Width()) * to->Height() * sizeof(uint32_t), true};
}

bool PictureAllowance::IsDecoding() const
{
    return std::ranges::any_of(claims, [](const Entry& claim) { return claim.holder && !claim.is_decoded; });
}

} // namespace Velm
