#include "runtime/display/Bitmap.h"
#include "runtime/display/Container.h"

#include <gtest/gtest.h>

using namespace Runtime;

namespace
{

constexpr uint32_t RED = 0xFFFF0000, BLUE = 0xFF0000FF;

Ref<Bitmap> Square(double side, uint32_t argb, double x = 0, double y = 0)
{
    const auto square = Make<Bitmap>(Make<Picture>(side, side, argb));
    square->SetPosition(x, y);
    return square;
}

/// What an object that was never on a stage looks like, within 20 x 20.
Ref<Picture> Drawn(const Ref<DisplayObject>& object)
{
    const auto picture = Make<Picture>(20, 20);
    picture->Draw(*object);
    return picture;
}

Rect Covered(const Ref<DisplayObject>& object)
{
    return Drawn(object)->Find(0xFF000000, 0, false);
}

} // namespace

TEST(Paint, OwnPlaceAndLookAreLeftOutThoseOfChildrenAreNot)
{
    const auto root = Make<Container>(), inner = Make<Container>();
    root->SetPosition(500, 500);
    root->SetScale(3);
    root->SetAlpha(0);
    root->SetVisible(false);
    root->Add(inner);
    inner->SetAlpha(0.5);
    inner->Add(Square(4, RED, 2, 2));
    inner->Add(Square(4, BLUE, 6, 2));
    inner->At(1)->SetAlpha(0.5);
    inner->Add(Square(4, BLUE, 2, 2));
    inner->At(2)->SetVisible(false);

    const auto picture = Drawn(root);
    EXPECT_EQ(picture->Find(0xFF000000, 0, false), (Rect{2, 2, 8, 4}));
    EXPECT_NEAR(picture->Pixel(3, 3) >> 24, 128, 1);
    EXPECT_EQ(picture->Pixel(3, 3) & 0xFFFFFF, RED & 0xFFFFFF);
    EXPECT_NEAR(picture->Pixel(7, 3) >> 24, 64, 1);

    inner->SetColour(ColorTransform::Tint(0x123456));
    EXPECT_EQ(Drawn(root)->Pixel(3, 3) & 0xFFFFFF, 0x123456u);
}

TEST(Paint, Masks)
{
    const auto root = Make<Container>(), elsewhere = Make<Container>();
    const auto bar = Square(10, RED);
    const auto mask = Square(4, BLUE, 2, 2);
    root->Add(bar);
    root->Add(mask);
    EXPECT_EQ(Drawn(root)->Pixel(3, 3), BLUE);
    bar->SetMask(mask);
    EXPECT_EQ(Covered(root), (Rect{2, 2, 4, 4}));
    EXPECT_EQ(Drawn(root)->Pixel(3, 3), RED); // the mask itself is not drawn

    // Its own switches don't matter, and each moves alone.
    mask->SetVisible(false);
    mask->SetAlpha(0);
    bar->SetX(3);
    EXPECT_EQ(Covered(root), (Rect{3, 2, 3, 4}));
    mask->SetX(8);
    EXPECT_EQ(Covered(root), (Rect{8, 2, 4, 4}));

    // In another container it lies where that puts it.
    elsewhere->SetPosition(-2, 1);
    root->Add(elsewhere);
    elsewhere->Add(mask);
    EXPECT_EQ(Covered(root), (Rect{6, 3, 4, 4}));

    // As a child of what it masks it moves along.
    const auto window = Make<Container>();
    root->RemoveAll();
    root->Add(window);
    window->Add(Square(10, RED));
    window->Add(mask);
    window->SetMask(mask);
    window->SetX(5);
    EXPECT_EQ(Covered(root), (Rect{13, 2, 2, 4}));

    // One that covers nothing hides everything, until it is taken off.
    const auto nothing = Make<Container>();
    window->SetMask(nothing);
    EXPECT_TRUE(Covered(root).IsEmpty());
    window->SetMask(nullptr);
    EXPECT_EQ(Covered(root), (Rect{5, 0, 10, 10}));

    // One mask may serve several, also within each other.
    window->SetMask(mask);
    window->First()->SetMask(mask);
    EXPECT_EQ(Covered(root), (Rect{13, 2, 2, 4}));
}

TEST(Bitmap, HitByItsSolidPixelsAndGoneWithItsPicture)
{
    const auto picture = Make<Picture>(2, 1);
    picture->SetPixel(0, 0, 0x09FF0000);
    picture->SetPixel(1, 0, 0x0AFF0000);
    const auto root = Make<Container>();
    root->Add(Make<Bitmap>(picture));
    EXPECT_FALSE(root->HitsShape({0.9, 0.5}));
    EXPECT_TRUE(root->HitsShape({1, 0.5}));
    EXPECT_FALSE(root->HitsShape({2, 0.5}));
    EXPECT_EQ(root->Width(), 2);
    picture->Free();
    EXPECT_EQ(root->Width(), 0);
    EXPECT_FALSE(root->HitsShape({1, 0.5}));
    EXPECT_TRUE(Covered(root).IsEmpty());
}
