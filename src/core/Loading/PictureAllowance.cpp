#include "core/Loading/PictureAllowance.h"

#include "runtime/picture/Picture.h"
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

void PictureAllowance::HandOver(const Object& from, const Ref<Object>& to)
{
    for (Entry& claim : claims)
        if (claim.holder == &from)
            claim.holder = to;
}

} // namespace Velm
