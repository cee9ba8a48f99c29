#pragma once

#include "runtime/picture/Area.h"
#include "runtime/screen/Shader.h"
#include "runtime/screen/Shelves.h"
#include "runtime/screen/Textures.h"

#include <memory>
#include <vector>

namespace Runtime
{

/// A corner of a triangle.
struct Corner
{
    float x, y;        // pixels of the screen
    float u, v;        // 0 to 1 of the texture
    float multiply[4]; // red, green, blue, alpha; see `Shader::Colouring`
    float add[4];
};

/// How triangles are filled.
struct Brush
{
    Texture* texture = nullptr;
    Shader::Colouring colouring = Shader::PLAIN;
    bool smooth = true;
    bool opaque = false; // nothing below shines through
};

/// All that one drawing of the stage sends to the GPU. Triangles that follow each other and are filled alike
/// go out in one call; the shapes of masks go to textures of their own before anything reaches the screen. It
/// keeps what it holds until the next `Begin`, so the same picture can be drawn again.
class Frame
{
public:
    void Begin(int width, int height);

    /// Where something added now can be seen.
    const Area& Opening() const { return openings.back().area; }
    /// Three corners for each triangle. `touched` is the area around them; `fills_it` tells that they are
    /// opaque in all of it.
    void Add(const Brush& brush, const Corner* corners, int count, const Area& touched,
             bool fills_it = false);

    /// What is added between these two is no part of the picture: it is where the rest can be seen, until
    /// `EndMasked`.
    void BeginMask();
    void EndMask();
    void EndMasked() { openings.pop_back(); }
    bool IsInMask() const { return sketches.size() > 1; }

    bool UsesSheets() const { return !masks.empty(); } // for masks that are no plain boxes
    void FreeSheets();                                 // before `Begin`

    /// Its first row is the lowest, as on the context's own screen, which is number 0.
    void Play(unsigned framebuffer);

private:
    /// Triangles drawn in one call.
    struct Batch
    {
        Brush brush;
        Area clip;
        int mask = -1;
        int first = 0, count = 0;
        int pixels = 0;   // about how many it draws
        int x = 0, y = 0; // added to every place

        /// True when as many pixels with another brush can be drawn together with these.
        bool Takes(const Brush& other, int other_pixels) const;
    };
    /// The screen, or the shape of a mask, while triangles are added to it.
    struct Sketch
    {
        std::vector<Batch> batches;
        Area touched;
        int depth = 0; // of masks within masks
        bool is_box = true;
    };
    /// Where masks are drawn side by side.
    struct Sheet
    {
        Target target;
        Shelves room{0, 0};
        int depth = 0; // above that of every sheet that it reads; 0 when it is not used
        std::vector<Batch> batches;
    };
    struct Mask
    {
        Sheet* sheet;
        int x, y; // from the screen to the sheet
    };
    struct Narrowed
    {
        Area area;
        int mask = -1;
    };

    static bool IsSoftwareDriver();
    int PlaceMask(Sketch& sketch);
    std::unique_ptr<Sheet> NewSheet() const;
    void Draw(const std::vector<Batch>& batches, bool is_screen);

    int width = 0, height = 0;
    std::vector<Corner> corners;
    std::vector<Sketch> sketches; // the screen first
    std::vector<Narrowed> openings;
    std::vector<Mask> masks;
    std::vector<std::unique_ptr<Sheet>> sheets;
    Shader shader;
    const bool is_software = IsSoftwareDriver();
    unsigned buffer = 0;
};

} // namespace Runtime
