// Drawing a stage on the screen, beside SDL's own renderer for OpenGL ES 2 drawing the same.

#include "runtime/SpriteScene.h"
#include "runtime/display/Bitmap.h"
#include "runtime/display/Stage.h"
#include "runtime/screen/Screen.h"

#include <SDL.h>
#include <SDL_opengles2.h>
#include <benchmark/benchmark.h>

using namespace Runtime;
using namespace SpriteScene;

namespace
{

/// From the stage to the screen's own pixels, so that both draw at the same places.
Matrix FromScreen(const Screen& screen)
{
    // Where a unit square of the stage lands gives both the scale and the offset, and the inverse
    // leads back. If it landed at 5, 0 with a side of 2, the pixel at x = 25 would be (25 - 5) / 2
    // = 10 on the stage.
    const Rect place = screen.ToDevice({0, 0, 1, 1});
    return Matrix{place.width, 0, 0, place.height, place.x, place.y}.Inverted();
}

// Hands the bitmap back so that the caller can place it now or move it in every frame.
Ref<Bitmap> Put(Stage& stage, const Ref<Picture>& picture)
{
    const Ref<Bitmap> bitmap = Make<Bitmap>(picture);
    stage.Add(bitmap);
    return bitmap;
}

void ShowSprites(benchmark::State& state)
{
    Screen screen("", WIDTH, HEIGHT, true);
    const Ref<Stage> stage = Make<Stage>();
    const Matrix from_screen = FromScreen(screen);
    // The left matrix applies first: from the picture to the pixels of the screen, then from these
    // to the stage.
    Put(*stage, Background())->SetMatrix(BackgroundPlace() * from_screen);
    const Ref<Picture> picture = Sprite();
    std::vector<Ref<Bitmap>> sprites;
    // All sixty bitmaps share one picture, as the peer draws its sprites from one texture.
    for (int i = 0; i < SPRITES; i++)
        sprites.push_back(Put(*stage, picture));
    int frame = 0;
    for (auto _ : state) {
        for (int i = 0; i < SPRITES; i++)
            sprites[size_t(i)]->SetMatrix(SpritePlace(i, frame) * from_screen);
        screen.Draw(*stage);
        frame++;
    }
}
// Processor time is taken for the whole process, so threads that a graphics driver starts are
// counted. Real time decides how many iterations are run.
BENCHMARK(ShowSprites)->Unit(benchmark::kMillisecond)->MeasureProcessCPUTime()->UseRealTime();

/// SDL's renderer in a window that is nowhere.
class Peer
{
public:
    Peer()
    {
        // The hints must come before what reads them: the video driver is chosen when the
        // subsystem starts, the render driver when the renderer is made, and the scaling quality
        // when a texture is made. The override priority wins over an environment variable that
        // names another driver.
        SDL_SetHintWithPriority(SDL_HINT_VIDEODRIVER, "offscreen", SDL_HINT_OVERRIDE);
        SDL_SetHint(SDL_HINT_RENDER_DRIVER, "opengles2");
        SDL_SetHint(SDL_HINT_RENDER_SCALE_QUALITY, "linear");
        SDL_InitSubSystem(SDL_INIT_VIDEO);
        window = SDL_CreateWindow("", 0, 0, WIDTH, HEIGHT, SDL_WINDOW_OPENGL);
        renderer = SDL_CreateRenderer(window, -1, SDL_RENDERER_ACCELERATED);
    }
    ~Peer()
    {
        // The renderer goes before its window and takes its textures with it, which is why the
        // benchmarks do not destroy any. SDL counts the users of a subsystem, so quitting it here
        // leaves others that started it untouched.
        SDL_DestroyRenderer(renderer);
        SDL_DestroyWindow(window);
        SDL_QuitSubSystem(SDL_INIT_VIDEO);
    }

    SDL_Texture* NewTexture(const Picture& picture, SDL_BlendMode blending) const
    {
        SDL_Texture* texture = SDL_CreateTexture(renderer, SDL_PIXELFORMAT_ARGB8888, SDL_TEXTUREACCESS_STATIC,
                                                 picture.Width(), picture.Height());
        // The pitch is the length of a row in bytes, at four bytes a pixel.
        SDL_UpdateTexture(texture, nullptr, picture.Data(), picture.Width() * 4);
        SDL_SetTextureBlendMode(texture, blending);
        return texture;
    }
    void Present() const
    {
        SDL_RenderPresent(renderer);
        // Presenting may return before the GPU is done; waiting puts the whole cost of a frame
        // into its own iteration.
        glFinish();
    }

    SDL_Window* window;
    SDL_Renderer* renderer;
};

void ShowSpritesWithSdl(benchmark::State& state)
{
    Peer peer;
    SDL_Texture* background = peer.NewTexture(*Background(), SDL_BLENDMODE_NONE);
    SDL_Texture* sprite = peer.NewTexture(*Sprite(), SDL_BLENDMODE_BLEND);
    int frame = 0;
    for (auto _ : state) {
        // Without rectangles the whole texture is stretched over the whole window. It is opaque
        // and drawn without blending, so it also wipes out the frame before.
        SDL_RenderCopy(peer.renderer, background, nullptr, nullptr);
        for (int i = 0; i < SPRITES; i++) {
            const Matrix place = SpritePlace(i, frame);
            // SDL wants an unturned rectangle and an angle in place of a matrix, and turns about
            // the middle of the rectangle. So the sprite's centre is sent through the matrix and
            // the rectangle laid around it: sprite 0 has its centre at 100, 100 and its rectangle
            // starts at -28, -28.
            const Point centre = place.Apply(Point{SIDE / 2, SIDE / 2});
            const SDL_FRect rect = {float(centre.x - SIDE / 2), float(centre.y - SIDE / 2), SIDE, SIDE};
            SDL_RenderCopyExF(peer.renderer, sprite, nullptr, &rect, ToDegrees(std::atan2(place.b, place.a)),
                              nullptr, SDL_FLIP_NONE);
        }
        peer.Present();
        frame++;
    }
}
BENCHMARK(ShowSpritesWithSdl)->Unit(benchmark::kMillisecond)->MeasureProcessCPUTime()->UseRealTime();

/// A map of many small pictures, each another one.
constexpr int SMALL_PICTURES = 300;

// The widths run from 40 to 59 and the index is added to the colour, so no two pictures are alike
// and each needs pixels of its own.
Ref<Picture> SmallPicture(int index)
{
    return Make<Picture>(40 + index % 20, 40, 0x80402000 + uint32_t(index));
}

// 25 to a row makes twelve rows for 300 pictures. Picture 26 in frame 3 is at 1 * 50 + 3 = 53, 60;
// the shift starts over every ten frames.
Point SmallPlace(int index, int frame)
{
    return {double(index % 25 * 50 + frame % 10), double(index / 25 * 60)};
}

void ShowSmallPictures(benchmark::State& state)
{
    Screen screen("", WIDTH, HEIGHT, true);
    const Ref<Stage> stage = Make<Stage>();
    std::vector<Ref<Bitmap>> bitmaps;
    for (int i = 0; i < SMALL_PICTURES; i++)
        bitmaps.push_back(Put(*stage, SmallPicture(i)));
    int frame = 0;
    for (auto _ : state) {
        // Adds the point of the stage that lies at the screen's first pixel, so the places count
        // from the corner of the screen.
        for (int i = 0; i < SMALL_PICTURES; i++)
            bitmaps[size_t(i)]->SetPosition(SmallPlace(i, frame) + screen.FromDevice({0, 0}));
        screen.Draw(*stage);
        frame++;
    }
}
BENCHMARK(ShowSmallPictures)->Unit(benchmark::kMillisecond)->MeasureProcessCPUTime()->UseRealTime();

void ShowSmallPicturesWithSdl(benchmark::State& state)
{
    Peer peer;
    std::vector<SDL_Texture*> textures;
    for (int i = 0; i < SMALL_PICTURES; i++)
        textures.push_back(peer.NewTexture(*SmallPicture(i), SDL_BLENDMODE_BLEND));
    int frame = 0;
    for (auto _ : state) {
        // The pictures leave gaps between the rows, so the last frame has to be cleared away.
        SDL_RenderClear(peer.renderer);
        for (int i = 0; i < SMALL_PICTURES; i++) {
            const Point place = SmallPlace(i, frame);
            // The width must follow the one in SmallPicture, or the texture would be stretched.
            const SDL_FRect rect = {float(place.x), float(place.y), float(40 + i % 20), 40};
            SDL_RenderCopyF(peer.renderer, textures[size_t(i)], nullptr, &rect);
        }
        peer.Present();
        frame++;
    }
}
BENCHMARK(ShowSmallPicturesWithSdl)->Unit(benchmark::kMillisecond)->MeasureProcessCPUTime()->UseRealTime();

/// Particles of one picture, each turned and tinted in its own way.
constexpr int PARTICLES = 1000;

// The factors scatter the particles and the remainders bring them back in at the other edge: in
// frame 0, particle 20 is at 1940 % 1366 = 574 and 1220 % 768 = 452.
Point ParticlePlace(int index, int frame)
{
    return {double((index * 97 + frame) % WIDTH), double((index * 61 + frame) % HEIGHT)};
}

void ShowParticles(benchmark::State& state)
{
    Screen screen("", WIDTH, HEIGHT, true);
    const Ref<Stage> stage = Make<Stage>();
    const Ref<Picture> picture = Make<Picture>(16, 16, 0xC0FFFFFF);
    std::vector<Ref<Bitmap>> particles;
    for (int i = 0; i < PARTICLES; i++) {
        particles.push_back(Put(*stage, picture));
        // The largest value, 999 * 16411 = 16,394,589, still fits into 24 bits, so every particle
        // gets a colour of its own.
        particles.back()->SetColour(ColorTransform::Tint(uint32_t(i * 16411)));
    }
    const Point corner = screen.FromDevice({0, 0});
    int frame = 0;
    for (auto _ : state) {
        for (int i = 0; i < PARTICLES; i++) {
            particles[size_t(i)]->SetPosition(ParticlePlace(i, frame) + corner);
            // Each particle starts one degree further than the one before it and turns by one
            // degree in every frame.
            particles[size_t(i)]->SetRotation(i + frame);
        }
        screen.Draw(*stage);
        frame++;
    }
}
BENCHMARK(ShowParticles)->Unit(benchmark::kMillisecond)->MeasureProcessCPUTime()->UseRealTime();

void ShowParticlesWithSdl(benchmark::State& state)
{
    Peer peer;
    SDL_Texture* texture = peer.NewTexture(*Make<Picture>(16, 16, 0xC0FFFFFF), SDL_BLENDMODE_BLEND);
    int frame = 0;
    for (auto _ : state) {
        SDL_RenderClear(peer.renderer);
        for (int i = 0; i < PARTICLES; i++) {
            const Point place = ParticlePlace(i, frame);
            const SDL_FRect rect = {float(place.x), float(place.y), 16, 16};
            // Turns the particle about the top left corner of its rectangle; a null pointer would
            // mean its middle.
            const SDL_FPoint corner = {0, 0};
            // The colour belongs to the texture and holds for the copies that follow, so it is set
            // before each one. The casts keep the lowest eight bits: particle 100 gets 100, 700 %
            // 256 = 188 and 1300 % 256 = 20.
            SDL_SetTextureColorMod(texture, uint8_t(i), uint8_t(i * 7), uint8_t(i * 13));
            SDL_RenderCopyExF(peer.renderer, texture, nullptr, &rect, i + frame, &corner, SDL_FLIP_NONE);
        }
        peer.Present();
        frame++;
    }
}
BENCHMARK(ShowParticlesWithSdl)->Unit(benchmark::kMillisecond)->MeasureProcessCPUTime()->UseRealTime();

} // namespace
