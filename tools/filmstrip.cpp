// Draws the animations of skeleton packages as strips of frames, to look at them side by side:
//
//     build/filmstrip strips.png build/app/characters/*.zip
//     build/filmstrip strips.png bunny.zip kitten.zip play=41_running frames=16 scale=0.6 ground=#8fd14f
//
// `play` may come several times; without it all animations are drawn. `from` and `to` cut a part out of them,
// in seconds.

#include "runtime/base/Numbers.h"
#include "runtime/base/Text.h"
#include "runtime/display/ClipMarkup.h"
#include "runtime/display/TextField.h"
#include "runtime/files/Archive.h"
#include "runtime/skeleton/Armature.h"
#include "runtime/skeleton/Skeleton.h"

#include <algorithm>
#include <cstdio>

using namespace Runtime;

namespace
{

constexpr int TITLE = 18; // pixels
constexpr int GAP = 6;

struct Options
{
    std::vector<std::string> packages, animations;
    int frames = 12;
    double scale = 0.3;
    // The large default means "to the end", because `Play` cuts it to the length of the animation.
    double from = 0, to = 1e9; // seconds
    uint32_t ground = 0xFFAEDFF7;

    void Read(const std::string& argument);
};

// An argument without "=" is the path of a package. A known name with a value out of range falls
// through to the error as well, so "frames=0" is refused just like an unknown option.
void Options::Read(const std::string& argument)
{
    const size_t sign = argument.find('=');
    if (sign == std::string::npos) {
        packages.push_back(argument);
        return;
    }
    const std::string name = argument.substr(0, sign), value = argument.substr(sign + 1);
    const double number = Numbers::WholeReal(value);
    if (name == "play")
        animations.push_back(value);
    else if (name == "ground" && ClipMarkup::ReadColour(value))
        ground = 0xFF000000 | *ClipMarkup::ReadColour(value);
    else if (name == "frames" && number >= 1)
        frames = int(number);
    else if (name == "scale" && number > 0)
        scale = number;
    else if (name == "from" && number >= 0)
        from = number;
    else if (name == "to" && number > 0)
        to = number;
    else
        throw Error("what is " + argument + "?");
}

// Finds the three parts by how their names end, so an archive may put any prefix or folder before
// them. The first entry that matches is used.
Ref<Armature> Build(const std::string& package)
{
    const auto archive = Archive::OpenFile(package);
    const auto read = [&](const char* ending) {
        for (size_t i = 0; i < archive->Entries().size(); i++)
            if (archive->Entries()[i].name.ends_with(ending))
                return archive->Read(int(i));
        throw Error(package + " has no file that ends in " + ending);
    };
    const auto text = [&](const char* ending) {
        const Bytes bytes = read(ending);
        return std::string(bytes.begin(), bytes.end());
    };
    return Make<Skeleton>(text("ske.json"), text("tex.json"), Picture::Decode(read("tex.png")))->Build();
}

/// One animation of some armatures, each in a row of its own. The cells of all are of one size.
class Strip
{
public:
    // Plays the animation once without drawing, only to learn how much room it takes. The loop
    // needs `this->armatures`, because the parameter of the same name has been moved from.
    Strip(std::vector<Ref<Armature>> armatures, std::string name, const Options& options)
        : armatures(std::move(armatures))
        , name(std::move(name))
        , options(options)
    {
        for (const Ref<Armature>& armature : this->armatures)
            Play(*armature, [&](int) { room = room.Union(armature->Bounds()); });
    }

    // With a room 405 wide, a scale of 0.3 and 12 frames, a cell is 121 + 6 = 127 pixels and the
    // strip 1524.
    int Width() const { return (int(room.width * options.scale) + GAP) * options.frames; }
    int Height() const { return RowHeight() * int(armatures.size()) + TITLE; }

    void Draw(Picture& picture, int top) const
    {
        const auto title = Make<TextField>(TextFormat{.size = 13});
        title->SetText(name);
        picture.Draw(*title, Matrix().Translate(4, top));
        const int width = Width() / options.frames;
        for (size_t row = 0; row < armatures.size(); row++)
            Play(*armatures[row], [&](int frame) {
                // Moves the corner of the room to the origin before scaling. The shift is the same
                // in every frame, so an armature that travels is seen to travel within its cells.
                // Half of the gap goes to the left of the frame.
                picture.Draw(*armatures[row],
                             Matrix()
                                 .Translate(-room.x, -room.y)
                                 .Scale(options.scale, options.scale)
                                 .Translate(frame * width + GAP / 2.0, top + TITLE + int(row) * RowHeight()));
            });
    }

private:
    int RowHeight() const { return int(room.height * options.scale) + GAP; }

    // Starts the animation afresh and calls `step` before each advance. The constructor and `Draw`
    // both go through here, so the poses that are drawn are the ones that were measured. The end
    // itself is not shown: 2 seconds in 12 frames give steps of 1/6 s and a last pose at 1.83 s,
    // so a loop does not repeat its first pose.
    template <class Step>
    void Play(Armature& armature, const Step& step) const
    {
        const AnimationData* const animation = armature.Player().Find(name);
        if (!animation)
            throw Error("there is no animation " + name);
        // `duration` counts frames of the animation, so dividing by its rate gives seconds.
        const double end = std::min(options.to, animation->duration / animation->frame_rate);
        armature.Player().Play(name, 1);
        armature.Advance(options.from);
        for (int frame = 0; frame < options.frames; frame++) {
            step(frame);
            armature.Advance((end - options.from) / options.frames);
        }
    }

    const std::vector<Ref<Armature>> armatures;
    const std::string name;
    // Held by reference: the options must outlive the strips, and their frames and scale must not
    // change between measuring and drawing.
    const Options& options;
    // The union of the bounds of all armatures over all frames, which gives every cell of the
    // strip the same size.
    Rect room;
};

} // namespace

int main(int count, char** arguments)
{
    if (count < 3) {
        std::fputs(
            "usage: filmstrip PICTURE PACKAGE... [play=ANIMATION] [frames=12] [scale=0.3] [ground=#aedff7] "
            "[from=0] [to=SECONDS]\n",
            stderr);
        return 2;
    }
    try {
        Options options;
        for (int i = 2; i < count; i++)
            options.Read(arguments[i]);
        std::vector<Ref<Armature>> armatures;
        armatures.reserve(options.packages.size());
        for (const std::string& package : options.packages)
            armatures.push_back(Build(package));
        // The names come from the first package alone. Every other package must have these
        // animations too, or the constructor of `Strip` throws.
        if (options.animations.empty() && !armatures.empty())
            options.animations = armatures[0]->Player().Names();

        // All strips are measured first, since the picture needs its full size before anything is
        // drawn. Width and height start at 1, so the picture has a size even without strips.
        std::vector<Strip> strips;
        int width = 1, height = 1;
        for (const std::string& name : options.animations) {
            strips.emplace_back(armatures, name, options);
            width = std::max(width, strips.back().Width());
            height += strips.back().Height();
        }
        const auto picture = Make<Picture>(width, height, options.ground);
        int top = 0;
        for (const Strip& strip : strips) {
            strip.Draw(*picture, top);
            top += strip.Height();
        }
        // Written last, so an error in any package or animation leaves no new picture behind.
        Files::Write(arguments[1], picture->EncodePng());
    } catch (const Error& error) {
        std::fprintf(stderr, "filmstrip: %s\n", error.Message().c_str());
        return 1;
    }
}
