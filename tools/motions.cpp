// Draws how things move: each kind of animation, each preset and each effect as a strip of moments on a small
// stage, to look at them side by side.
//
//     build/motions kinds kinds.png [name ...]
//     build/motions presets presets.png [name ...]
//     build/motions effects effects.png [name ...]

#include "animation/AnimationController/AnimationController.h"
#include "animation/AnimationController/AnimationPresets.h"
#include "animation/Animations/AnimationKind.h"
#include "animation/VisualEffects/ParticleObj.h"
#include "animation/VisualEffects/VisualEffects.h"
#include "core/Input/Input.h"
#include "core/Math/XorRandom.h"
#include "data/TemplateSettings/SettingDataList.h"

#include "runtime/base/Random.h"
#include "runtime/device/Device.h"
#include "runtime/display/TextField.h"
#include "runtime/picture/Drawing.h"
#include "runtime/picture/Picture.h"

#include <cmath>
#include <cstdio>

using namespace Runtime;
using namespace Velm::Kivoro;

namespace
{

constexpr int MOMENTS = 8;
constexpr double SCALE = 0.19; // of the stage
// Rounded down, a cell is 194 by 145 pixels.
constexpr int WIDTH = int(1024 * SCALE), HEIGHT = int(768 * SCALE), TITLE = 20, GAP = 4;
constexpr double BEAT = 1.0 / 60;
constexpr Point MIDDLE = {512, 400};

// The white shape is a circle, a square or a triangle depending on the frame, so that kinds which
// change the frame have something to show. The face makes a rotation visible, which a plain disc
// would not.
const char* const DOLL = R"(
<clips>
    <clip name="Doll">
        <circle r="128" fill="#ff8a3d" stroke="white" stroke-width="12"/>
        <frame at="1"><circle r="46" cy="-10" fill="white"/></frame>
        <frame at="2"><rect x="-46" y="-56" width="92" height="92" fill="white"/></frame>
        <frame at="3"><path d="M-50 30 L0 -60 L50 30 Z" fill="white"/></frame>
        <g><circle cx="-48" cy="-40" r="15" fill="#2d2a5e"/><circle cx="48" cy="-40" r="15" fill="#2d2a5e"/>
           <path d="M-50 48 Q0 100 50 48" stroke="#2d2a5e" stroke-width="14" fill="none" stroke-linecap="round"/></g>
    </clip>
</clips>)";

/// An object that belongs in the middle of the stage and applies its animations as scene objects do.
class Doll : public AnimatedObject
{
public:
    Doll()
        : AnimatedObject(Art())
        , animator(Make<AnimationController>(this))
    {
        // Holds the first frame, so that the doll changes its shape only when an animation makes
        // it do so.
        GoToAndStop(1);
        animator->object_child = this;
        SetPosition(MIDDLE);
    }

    // Carries the values of the controller over to the doll and has to follow each update.
    // Position and scale are offsets: x = 0 is the middle of the stage, and `scaleX` = 0 is the
    // natural width. Alpha and rotation are taken as they are.
    void Apply()
    {
        SetAlpha(animator->alpha);
        SetRotation(animator->rotation);
        SetPosition(MIDDLE + Point{animator->x, animator->y});
        SetScale(1 + animator->scaleX, 1 + animator->scaleY);
    }

    const Ref<AnimationController> animator;

private:
    // Static because it runs for the base class, before any member of the doll exists. The markup
    // is read once and the library is shared by all dolls.
    static Symbol Art()
    {
        const std::string_view markup = DOLL;
        static const auto library = ClipLibrary::Read(Bytes(markup.begin(), markup.end()));
        return library->Root();
    }
};

struct Stage
{
    Stage()
        : scene(Make<Container>())
    {
        Drawing& ground = scene->GetDrawing();
        ground.BeginFill(0xBFE6F5);
        // Fills the whole stage; the second rectangle then covers its lower part, from 540 to 768.
        ground.Rectangle(0, 0, 1024, 768);
        ground.BeginFill(0x9BD8A0);
        ground.Rectangle(0, 540, 1024, 228);
        ground.EndFill();
    }
    const Ref<Container> scene;
};

/// Strips below each other, in as many columns as they need.
class Sheet
{
public:
    // `strips` must be the number of later calls of `Begin`, as the picture does not grow. 40
    // strips take two columns of 32 rows, which is 3208 by 5280 pixels.
    explicit Sheet(size_t strips)
        : picture(Make<Picture>(std::ceil(double(strips) / ROWS) * COLUMN,
                                double(std::min(strips, ROWS)) * (HEIGHT + TITLE), 0xFFFFFFFF))
    {
    }

    void Begin(const std::string& title)
    {
        // Columns fill from top to bottom: strip 35, counted from 0, goes to column 1, row 3.
        const int column = strip / ROWS, row = strip % ROWS;
        corner = {double(column) * COLUMN, double(row) * (HEIGHT + TITLE)};
        strip++;
        const auto text = Make<TextField>(TextFormat{.size = 15});
        text->SetText(title);
        picture->Draw(*text, Matrix().Translate(corner.x, corner.y));
        corner.y += TITLE;
    }
    // Draws the scene as it is now into the next cell and moves on by one, so the caller may
    // change the same scene afterwards.
    void Add(DisplayObject& scene, double zoom = 1)
    {
        const Rect cell = {corner.x, corner.y, WIDTH, HEIGHT};
        // Zooms around the middle of the stage, so that what stands there keeps its place in the
        // cell, and only then shrinks the stage to the size of a cell.
        const Matrix matrix = Matrix()
                                  .Translate(-MIDDLE.x, -MIDDLE.y)
                                  .Scale(zoom, zoom)
                                  .Translate(MIDDLE.x, MIDDLE.y)
                                  .Scale(SCALE, SCALE)
                                  .Translate(cell.x, cell.y);
        // The clip keeps whatever leaves the stage, or is zoomed beyond it, out of the
        // neighbouring cells.
        picture->Draw(scene, {.matrix = matrix, .clip = &cell});
        corner.x += WIDTH + GAP;
    }

    const Ref<Picture> picture;

private:
    static constexpr size_t ROWS = 32;
    // Eight cells of 198 pixels and 20 between columns, 1604 in all.
    static constexpr int COLUMN = MOMENTS * (WIDTH + GAP) + 20;

    size_t strip = 0;
    Point corner;
};

/// How many cycles of an endless run tell what it does.
double EndlessCycles(const std::string& kind)
{
    if (kind == "interact_eyes")
        return 20;
    // One cycle of a random kind would show a single step, so those whose names begin with
    // "random" get eight, as does `change_frame`.
    return kind.find("random") == 0 || kind == "change_frame" ? 8 : 1;
}

/// Plays one run, or a while of an endless one, without the wait before it.
void DrawRun(Sheet& sheet, const std::string& title, ObjectAnimation& animation, Doll& doll)
{
    Stage stage;
    stage.scene->Add(&doll);
    doll.animator->StartAnimation(&animation);
    // Runs off the delay until no more than one beat of it is left. `hide` is spared, since the
    // wait is all that it does.
    while (animation.Keyword() != "hide" && animation.progress.timeout > BEAT)
        doll.animator->Update(BEAT);
    // A `repeat` of 0 stands for an endless run, for which the keyword decides how long to watch.
    const double cycles = animation.repeat > 0 ? animation.repeat : EndlessCycles(animation.Keyword());
    // `hide` is shown for twice its wait, so that the strip has the doll both before and after it
    // vanishes. With the 0.1 s from `Demonstrate` that is 0.2 s, or 12 beats.
    const double cycle = animation.Keyword() == "hide" ? 2 * animation.timeout // it ends when it has waited
                                                       : animation.speed_modifier / animation.speed;
    // A bounce adds the way back, which takes as long as the way there.
    const double seconds = cycle * cycles * (animation.bounce ? 2 : 1);
    char length[32];
    std::snprintf(length, sizeof(length), "   %.2f s", seconds);
    sheet.Begin(title + length);
    // At least 7 beats, so that even a very short run has a beat of its own for each of the 8
    // moments.
    const int beats = std::max(MOMENTS - 1, int(std::lround(seconds / BEAT)));
    for (int beat = 0, shown = 0; beat <= beats; beat++) {
        // The finger goes once around the doll in the course of the strip, at a distance of 300.
        // It is placed before the update, so that the update of the same beat already sees it.
        const double way = 2 * PI * beat / beats; // of the finger, for eyes that follow it
        Velm::Input::mouse_moved = true;
        Velm::Input::mouse_pos = MIDDLE + Point{std::cos(way), std::sin(way)} * 300;
        // The first update lets no time pass, so the first picture shows the very beginning of the
        // run.
        doll.animator->Update(beat == 0 ? 0 : BEAT);
        doll.Apply();
        // Spreads the moments evenly with whole numbers, first and last beat included. For 60
        // beats it picks 0, 9, 18, 26, 35, 43, 52 and 60.
        if (beat * (MOMENTS - 1) >= shown * beats) {
            sheet.Add(*stage.scene);
            shown++;
        }
    }
}

/// What kinds need to be seen, where their defaults move nothing.
void Demonstrate(ObjectAnimation& animation)
{
    const std::string& kind = animation.Keyword();
    if (kind == "smoke")
        animation.amount = 100;
    // Both values are read again in `DrawRun`, which makes the length of the strip from the wait.
    if (kind == "hide") {
        animation.timeout = 0.1;
        animation.start_timeout = true;
    }
    if (kind == "interact_eyes")
        animation.amount = 1500;
    if (kind == "random_fly")
        animation.scale = {2, 2};
    // Comes first because its name begins with "slide" too. The other kinds get a direction only
    // if they have none, so a default that already moves something is kept.
    if (kind == "slide_scene")
        animation.direction = {700, 0};
    else if (animation.direction == Point() &&
             (kind.find("slide") == 0 || kind == "wave" || kind == "random_eyes"))
        animation.direction = {250, -80};
    if (kind == "swing_around")
        animation.anchor = {0, -130};
    // Without a number of repeats `DrawRun` treats these as endless and shows eight cycles, enough
    // to see several frames.
    if (kind == "change_frame" || kind == "random_frame") {
        animation.repeat = 0;
        animation.speed = 5;
    }
}

Ref<Picture> DrawKinds(const std::vector<std::string>& names)
{
    Sheet sheet(names.size());
    for (const std::string& name : names) {
        // A new doll for each name, so that no position, frame or running animation carries over
        // into the next strip.
        const auto doll = Make<Doll>();
        const auto animation = doll->animator->SetAnimByKeyword("demonstration", name);
        if (!animation)
            throw Error("there is no kind " + name);
        Demonstrate(*animation);
        DrawRun(sheet, name, *animation, *doll);
    }
    return sheet.picture;
}

Ref<Picture> DrawPresets(const std::vector<std::string>& names)
{
    Sheet sheet(names.size());
    for (const std::string& name : names) {
        // A set of bits, as a preset may suit several occasions. It is drawn once, as the first
        // that fits of appear and idle, and otherwise as click.
        const int types = AnimationPresets::GetType(name);
        const char* const field = types & AnimationPresets::TYPE_APPEAR ? SettingDataList::APPEAR_ANI
                                  : types & AnimationPresets::TYPE_IDLE ? SettingDataList::IDLE_ANI
                                                                        : SettingDataList::CLICK_ANI;
        const auto doll = Make<Doll>();
        const auto settings = Make<SettingDataList>();
        // The preset goes in as a setting, and `Init` turns it into an animation. That is why the
        // title can name both the preset and the kind behind it.
        settings->Add(Make<SettingData>(field, SettingData::Items{{"keyword", name}}));
        doll->animator->Init(settings);
        const auto animation = doll->animator->GetAnim(field);
        if (!animation)
            throw Error("there is no preset " + name);
        DrawRun(sheet, name + "   (" + field + ": " + animation->Keyword() + ")", *animation, *doll);
    }
    return sheet.picture;
}

/// One-shot effects from their first moment on, continuous ones while they are played in every frame.
Ref<Picture> DrawEffects(const std::vector<std::string>& names)
{
    // Two strips for each name, one plain and one coloured.
    Sheet sheet(names.size() * 2);
    for (const std::string& name : names) {
        for (const char* const colours : {"0", "1"}) {
            Stage stage;
            const auto owner = Make<Clip>();
            const auto layer = Make<VisualEffects>();
            layer->effects_enabled = true;
            owner->SetPosition(MIDDLE);
            owner->Add(layer);
            stage.scene->Add(owner);
            SettingData::Items items = SettingData::GetDefaultsForEffect(name);
            const auto setting = Make<SettingData>("visual_effect", items);
            // Puts the effect exactly on its owner, which stands in the middle. This must come
            // before the lines for snow and rain, which set `anchor_y` again.
            for (const char* const item : {"anchor_x", "anchor_y"})
                setting->SetValue(item, "0");
            if (name == VisualEffects::EFFECT_SNOW || name == VisualEffects::EFFECT_RAIN) {
                // These two fall, so they start from a wide, flat band above the middle.
                setting->SetValue("anchor_y", "-200");
                setting->SetValue("bound_width", "500");
                setting->SetValue("bound_height", "10");
            }
            setting->SetValue("randomise_color", colours);
            const bool is_single =
                std::find(VisualEffects::EFFECTS_MONO.begin(), VisualEffects::EFFECTS_MONO.end(), name) !=
                VisualEffects::EFFECTS_MONO.end();
            // The 8 moments of a single effect span 32 beats, about half a second; those of a
            // continuous one span 192 beats, or 3.2 seconds.
            const int step = is_single ? 4 : 24;
            sheet.Begin(name + (*colours == '1' ? ", coloured" : ""));
            for (int beat = 0; beat < MOMENTS * step; beat++) {
                if (beat == 0 || !is_single)
                    layer->PlayEffect(setting);
                layer->Update(BEAT);
                Clip::AdvanceAll();
                // Takes the last beat of each step, so the first picture of a single effect
                // already has 4 beats of movement in it.
                if (beat % step == step - 1)
                    sheet.Add(*stage.scene, 2);
            }
        }
    }
    return sheet.picture;
}

std::vector<std::string> EffectNames()
{
    std::vector<std::string> names;
    // Leaves out the first and last entries of `EFFECTS_MONO` and the first of `EFFECTS_MULTIPLE`.
    // The choice goes by position, so an entry added at either end changes what is skipped. Names
    // given on the command line do not pass through here.
    for (const auto& list : {std::vector<std::string_view>(VisualEffects::EFFECTS_MONO.begin() + 1,
                                                           VisualEffects::EFFECTS_MONO.end() - 1),
                             std::vector<std::string_view>(VisualEffects::EFFECTS_MULTIPLE.begin() + 1,
                                                           VisualEffects::EFFECTS_MULTIPLE.end())})
        names.insert(names.end(), list.begin(), list.end());
    return names;
}

} // namespace

int main(int argc, char** argv)
{
    try {
        if (argc < 3)
            throw Error("say kinds, presets or effects, and the picture to make");
        ClipLibrary::SetApplication(
            ClipLibrary::ReadOwn(Files::Read(Files::Join(Device::ProgramFolder(), "app/clips.pack"))));
        // Fixed seeds make the same arguments give the same random moves. The strips share these
        // generators, so a name drawn alone can look different from the same name among others.
        Random::Seed(1);
        Velm::XorRandom::SetSeed(1);
        const std::string what = argv[1];
        // The check of `argc` above keeps this range valid. With exactly two arguments it is
        // empty, which stands for all names.
        std::vector<std::string> names(argv + 3, argv + argc);
        const bool all = names.empty();
        Ref<Picture> picture;
        if (what == "kinds") {
            for (const AnimationKind& kind : AnimationKind::ALL)
                if (all)
                    names.push_back(kind.keyword);
            picture = DrawKinds(names);
        } else if (what == "presets") {
            // `~0` has every bit set, so it asks for presets of every type.
            picture = DrawPresets(all ? AnimationPresets::GetKeywordsFor(~0) : names);
        } else if (what == "effects") {
            picture = DrawEffects(all ? EffectNames() : names);
        } else {
            throw Error("there are no pictures of " + what);
        }
        // Reached only when all strips are drawn, so an unknown name leaves no new picture behind.
        Files::Write(argv[2], picture->EncodePng());
        return 0;
    } catch (const std::exception& error) {
        std::fprintf(stderr, "motions: %s\n", error.what());
        return 1;
    }
}
