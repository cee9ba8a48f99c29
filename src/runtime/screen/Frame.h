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
    float x, y;        // in screen pixels
    float u, v;        // texture coordinates, 0 to 1
    float multiply[4]; // red, green, blue, alpha; see `Shader::Colouring`
    float add[4];
};

/// How triangles are filled.
struct Brush
{
    Texture* texture = nullptr;
    Shader::Colouring colouring = Shader::PLAIN;
    bool smooth = true;
    bool opaque = false; // nothing below shows through
};

/// Collects everything that one drawing of the stage sends to the GPU. Consecutive triangles with the same
/// brush go out in one draw call. Masks are rendered to textures before anything is drawn to the screen. The
/// content is kept until the next `Begin`, so the same frame can be drawn again.
class Frame
{
public:
    void Begin(int width, int height);

    /// Returns the current clip area.
    const Area& Opening() const { return openings.back().area; }
    /// Adds triangles, three corners each. `touched` is their bounding box, and `fills_it` says that they
    /// cover all of it opaquely. Large ones are left out once the frame has filled the screen a hundred
    /// times.
    void Add(const Brush& brush, const Corner* corners, int count, const Area& touched,
             bool fills_it = false);

    /// Triangles added between these two calls are not shown. They form a mask that clips everything added
    /// until `EndMasked`.
    void BeginMask();
    void EndMask();
    void EndMasked() { openings.pop_back(); }
    bool IsInMask() const { return sketches.size() > 1; }

    bool UsesSheets() const { return !masks.empty(); } // needed for masks that are not plain boxes
    void FreeSheets();                                 // call it before `Begin`

    /// Draws the frame into a framebuffer, whose first row is the bottom one. 0 is the context's own screen.
    void Play(unsigned framebuffer);

private:
    /// Triangles drawn in one call.
    struct Batch
    {
        Brush brush;
        Area clip;
        int mask = -1;
        int first = 0, count = 0;
        int pixels = 0;   // roughly how many pixels it draws
        int x = 0, y = 0; // an offset added to every position

        /// Returns true if `other_pixels` pixels with the brush `other` can join this batch.
        bool Takes(const Brush& other, int other_pixels) const;
    };
    /// The screen, or the shape of a mask, while triangles are added to it.
    struct Sketch
    {
        std::vector<Batch> batches;
        Area touched;
        int depth = 0; // the nesting depth of masks
        bool is_box = true;
    };
    /// A texture on which several masks are rendered side by side.
    struct Sheet
    {
        Target target;
        Shelves room{0, 0};
        int depth = 0; // greater than that of every sheet that it reads; 0 when unused
        std::vector<Batch> batches;
    };
    struct Mask
    {
        Sheet* sheet;
        int x, y; // the offset from screen to sheet coordinates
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
    int64_t filled = 0; // pixels of all triangles so far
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
