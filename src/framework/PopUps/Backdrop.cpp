#include "runtime/display/Bitmap.h"
#include "runtime/display/Clip.h"

namespace Velm::Kivoro
{

using namespace Runtime;

namespace
{

/// Decoration around an object, such as the veil behind a pop-up or the sparks of a coin. It is drawn, but
/// has no bounds and takes no touches.
class Backdrop : public Clip
{
public:
    using Clip::Clip;

protected:
    Rect ContentBounds() const override { return {}; }
};

/// Covers the whole screen, whatever its shape. It stretches one pixel to avoid a screen-sized texture.
template <uint32_t COLOUR>
class Veil : public Backdrop
{
public:
    explicit Veil(const Symbol& art)
        : Backdrop(art)
    {
        const auto shade = Make<Bitmap>(Make<Picture>(1, 1, COLOUR), false);
        shade->SetScale(2 * REACH);
        shade->SetPosition(-REACH, -REACH);
        Add(shade);
    }

private:
    static constexpr double REACH = 3000;
};

const ClipClass<Backdrop> REGISTERED("Velm.Kivoro.Backdrop");
const ClipClass<Veil<0x982D2A5E>> REGISTERED_VEIL("Velm.Kivoro.Veil");
const ClipClass<Veil<0xFFB5E3FA>> REGISTERED_CURTAIN("Velm.Kivoro.Curtain");

} // namespace

} // namespace Velm::Kivoro
