#pragma once

#include "runtime/picture/Painter.h"
#include "runtime/picture/Picture.h"
#include "runtime/screen/Frame.h"
#include "runtime/screen/Textures.h"

#include <memory>
#include <unordered_map>

namespace Runtime
{

/// Draws to the screen of the current OpenGL ES context. If a pixel's centre lies exactly on a top or bottom
/// edge, the GPU decides whether it is covered.
///
/// It departs from `Painter` in one point, to save a large picture's full-size texture: if most triangles of
/// a mesh read a halved copy, the others do too.
class ScreenPainter : public Painter
{
public:
    ScreenPainter();
    ~ScreenPainter() override;

    /// Starts a frame. The size is in device pixels, and `scale` is device pixels per design unit.
    void Begin(int width, int height, double scale);
    /// Renders what was drawn since `Begin`. It may be called more than once.
    void Show(unsigned framebuffer);
    void FreeUnused(); // see `Screen::FreeUnused`

    void DrawPicture(Picture& picture, const Rect& part, const Matrix& matrix, const ColorTransform& colour,
                     bool smooth) override;
    void DrawShown(ShownPicture& picture, const Matrix& matrix, const ColorTransform& colour) override;
    void DrawMesh(Picture& picture, const MeshPoint* points, int point_count, const uint16_t* indices,
                  int index_count, const Matrix& matrix, const ColorTransform& colour) override;
    void DrawArt(VectorArt& art, const Matrix& matrix, const ColorTransform& colour) override;

    void PushMask(DisplayObject& mask, const Matrix& matrix) override;
    void PopMask() override;
    bool DrawsCoverage() const override { return frame.IsInMask(); }

private:
    struct Look;
    struct ShownArt
    {
        Weak<VectorArt> art;
        double time = 0; // when it was last drawn
    };

    void ForgetOldArt(double kept); // drops art that has been off the screen for more than `kept` ms
    template <class AnyPicture>
    void DrawPart(AnyPicture& picture, const Rect& part, const Matrix& matrix, const Look& look, bool smooth);
    void CoverBox(const Rect& box, const Matrix& matrix); // for a mask

    std::shared_ptr<Textures> textures;
    Frame frame;
    Ref<Picture> white; // what masks are drawn with
    double scale = 1;
    double time = 0;        // when the current frame began, in milliseconds
    double sheets_time = 0; // when a frame last drew masks on sheets
    int drawings_until_freeing = 0;
    std::unordered_map<const VectorArt*, ShownArt> shown_art;
};

} // namespace Runtime
