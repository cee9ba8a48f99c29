#include "runtime/display/Bitmap.h"
#include "runtime/display/Clip.h"

namespace Velm::Promo
{

using namespace Runtime;

namespace
{

/// One white pixel that the art stretches and tints into a page's background. That spares a texture of the
/// screen's size, and unlike a veil it keeps the pointer from the buttons beneath.
class Sheet : public Clip
{
public:
    explicit Sheet(const Symbol& art)
        : Clip(art)
    {
        Add(Make<Bitmap>(Make<Picture>(1, 1, 0xFFFFFFFF), false));
    }
};

const ClipClass<Sheet> REGISTERED("Velm.Promo.Sheet");

} // namespace

} // namespace Velm::Promo
