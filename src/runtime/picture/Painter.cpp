/*
 * The default for painters without their own `DrawShown`, built on `DrawPicture`.
 */
#include "Painter.h"

#include "ShownPicture.h"

namespace Runtime
{

void Painter::DrawShown(ShownPicture& picture, const Matrix& matrix, const ColorTransform& colour)
{
    DrawPicture(*picture.Pixels(), picture.Bounds(), matrix, colour, true);
}

} // namespace Runtime
