/*
 * Opens a window on a display of its own whose server runs without the GLX extension, draws a
 * plain picture larger than the window, and reads one pixel back.
 */
#include "runtime/display/Bitmap.h"
#include "runtime/display/Stage.h"
#include "runtime/picture/Picture.h"

#include <gtest/gtest.h>

// Last, since the window system's header defines many short names.
#include "runtime/web/VirtualDisplay.h"

using namespace Runtime;

TEST(ScreenUnderX11, OpensAlsoWithoutGlx)
{
    constexpr uint32_t GREEN = 0xFF44C177;
    const VirtualDisplay display("-extension GLX");
    Runtime::Screen screen("test", 100, 100, false);
    const Ref<Stage> stage = Make<Stage>();
    stage->Add(Make<Bitmap>(Make<Picture>(1024, 768, GREEN)));
    screen.Draw(*stage);
    EXPECT_EQ(screen.Capture()->Pixel(50, 50), GREEN);
}
