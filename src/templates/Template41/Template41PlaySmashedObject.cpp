/*
 * Draws one half of a picture around that half's own middle, places it by the whole object's
 * matrix and lets it fly on under the same gravity. The two halves turn in opposite directions,
 * and the caller removes one when HasFallenOut returns true.
 */
#include "templates/Template41/Template41PlaySmashedObject.h"

#include "core/Storage/Data.h"

#include "runtime/picture/Drawing.h"

#include <algorithm>

namespace Velm::Kivoro
{

using namespace Runtime;

namespace
{
// A finger that moves 30 right and 45 up adds 2 to the sideways speed and 3 to the upward one.
constexpr double BOOST_SHARE = 1.0 / 15;
constexpr double SPIN = 120;         // degrees per second
constexpr double OUT_OF_SIGHT = 1.2; // times its size, below the screen
} // namespace

Template41PlaySmashedObject::Template41PlaySmashedObject(const Template41PlaySmashObject& whole,
                                                         const Ref<Picture>& picture, Piece piece,
                                                         Point boost)
    : piece(piece)
    , flight(whole.flight)
{
    const double width = picture->Width(), height = picture->Height();
    // For a picture 200 wide the left half gets -50, which shifts the picture by -100 + 50 = -50
    // and shows its columns 0 to 100. The right half shows 100 to 200.
    const double offset = piece == PIECE_LEFT ? -width / 4 : width / 4; // from the middle of the whole
    GetDrawing().FillWithPicture({-width / 4, -height / 2, width / 2, height}, picture,
                                 Matrix().Translate(-width / 2 - offset, -height / 2));
    SetScale(whole.ScaleX(), whole.ScaleY());
    SetRotation(whole.Rotation());
    SetPosition(whole.GetMatrix().Apply(Point{offset, 0}));

    // The sideways drift of the whole object is reversed.
    flight.speed = {boost.x * BOOST_SHARE - flight.speed.x, flight.speed.y - boost.y * BOOST_SHARE};
}

void Template41PlaySmashedObject::Update(double dt)
{
    SetPosition(Position() + flight.Step(Y(), dt));
    SetRotation(Rotation() + (piece == PIECE_LEFT ? -SPIN : SPIN) * dt);
}

bool Template41PlaySmashedObject::HasFallenOut() const
{
    return Y() > Data::default_height + OUT_OF_SIGHT * std::max(Width(), Height());
}

} // namespace Velm::Kivoro
