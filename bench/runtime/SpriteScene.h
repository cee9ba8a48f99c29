#pragma once

#include "runtime/picture/Picture.h"

#include <algorithm>
#include <cmath>

/// Sixty turning sprites over a scaled background: what every way of drawing is measured with.
namespace SpriteScene
{

constexpr int WIDTH = 1366, HEIGHT = 768, SPRITES = 60, SIDE = 256;

/// A disc with a soft edge on a transparent ground, as most sprites are.
inline Runtime::Ref<Runtime::Picture> Sprite()
{
    const Runtime::Ref<Runtime::Picture> picture = Runtime::Make<Runtime::Picture>(SIDE, SIDE);
    for (int y = 0; y < SIDE; y++)
        for (int x = 0; x < SIDE; x++) {
            const double inside = SIDE / 2 - 4 - std::hypot(x - SIDE / 2, y - SIDE / 2);
            const uint32_t alpha = uint32_t(std::clamp(inside / 3, 0.0, 1.0) * 255);
            if (alpha)
                picture->SetPixel(x, y, alpha << 24 | uint32_t(x) << 16 | uint32_t(y) << 8 | 90);
        }
    return picture;
}

inline Runtime::Ref<Runtime::Picture> Background()
{
    const Runtime::Ref<Runtime::Picture> picture = Runtime::Make<Runtime::Picture>(1500, 900);
    for (int y = 0; y < 900; y++)
        for (int x = 0; x < 1500; x++)
            picture->SetPixel(x, y, 0xFF000000 | uint32_t(x * y));
    return picture;
}

inline Runtime::Matrix BackgroundPlace()
{
    return {WIDTH / 1500.0, 0, 0, HEIGHT / 900.0, 0, 0};
}

inline Runtime::Matrix SpritePlace(int index, int frame)
{
    Runtime::Matrix matrix;
    matrix.Translate(-SIDE / 2, -SIDE / 2).Rotate(index + frame * 0.02);
    return matrix.Translate(100 + index % 10 * 130, 100 + index / 10 * 110);
}

} // namespace SpriteScene
