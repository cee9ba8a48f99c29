// Draws the animations of a skeleton as strips of frames, to look at them side by side:
//
//     build/filmstrip bunny strips.png [animation ...]
//
// reads bunny_ske.json, bunny_tex.json and bunny_tex.png. Without names it draws all animations.

#include "runtime/display/TextField.h"
#include "runtime/files/Files.h"
#include "runtime/skeleton/Armature.h"
#include "runtime/skeleton/Skeleton.h"

#include <cstdio>

using namespace Runtime;

namespace
{

constexpr int FRAMES = 10;
constexpr int CELL = 150; // pixels
constexpr int TITLE = 20;
constexpr uint32_t PAPER = 0xFFE8F1F5;

/// Plays an animation once, one frame of the strip after the other.
template <class Step>
void Play(Armature& armature, const std::string& name, const Step& step)
{
    const AnimationData& animation = *armature.Player().Find(name);
    armature.Player().Play(name, 1);
    for (int frame = 0; frame < FRAMES; frame++) {
        step(frame);
        armature.Advance(animation.duration / animation.frame_rate / FRAMES);
    }
}

void DrawStrip(Picture& picture, int top, Armature& armature, const std::string& name)
{
    Rect room;
    Play(armature, name, [&](int) { room = room.Union(armature.Bounds()); });
    const double scale = (CELL - 10) / std::max({room.width, room.height, 1.0});
    Play(armature, name, [&](int frame) {
        const Matrix matrix = Matrix()
                                  .Translate(-room.Centre().x, -room.Centre().y)
                                  .Scale(scale, scale)
                                  .Translate(CELL * (frame + 0.5), top + TITLE + CELL / 2);
        picture.Draw(armature, matrix);
    });
    const auto title = Make<TextField>();
    title->SetText(name);
    picture.Draw(*title, Matrix().Translate(4, top));
}

} // namespace

int main(int argc, char** argv)
{
    if (argc < 3) {
        std::fputs("usage: filmstrip PREFIX PICTURE [ANIMATION ...]\n", stderr);
        return 2;
    }
    try {
        const std::string prefix = argv[1];
        const auto sheet = Picture::Decode(Files::Read(prefix + "_tex.png"));
        const auto skeleton = Make<Skeleton>(Files::ReadText(prefix + "_ske.json"),
                                             Files::ReadText(prefix + "_tex.json"), sheet);
        const auto armature = skeleton->Build();
        std::vector<std::string> names(argv + 3, argv + argc);
        if (names.empty())
            names = armature->Player().Names();
        for (const std::string& name : names)
            if (!armature->Player().Find(name))
                throw Error("there is no animation " + name);

        const int height = CELL + TITLE;
        const auto picture = Make<Picture>(CELL * FRAMES, height * std::max(1, int(names.size())), PAPER);
        for (size_t i = 0; i < names.size(); i++)
            DrawStrip(*picture, int(i) * height, *armature, names[i]);
        Files::Write(argv[2], picture->EncodePng());
    } catch (const Error& error) {
        std::fprintf(stderr, "filmstrip: %s\n", error.Message().c_str());
        return 1;
    }
}
