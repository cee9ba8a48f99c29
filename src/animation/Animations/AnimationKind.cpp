/*
 * Lists the kinds of animation that can be made by keyword, with their factories, cycle times,
 * affected properties and default settings. `Find` turns a keyword into a row of the table, `New`
 * on that row makes the animation, and `GetDefault` looks up a setting's text in the row's own
 * defaults and then in the common ones. Nothing here applies those defaults to a new animation. An
 * animation keeps a reference to its row, so the table must stay in place as long as animations
 * exist.
 */
#include "animation/Animations/AnimationKind.h"

#include "animation/Animations/Fades.h"
#include "animation/Animations/Frames.h"
#include "animation/Animations/Masks.h"
#include "animation/Animations/Sizes.h"
#include "animation/Animations/Slides.h"
#include "animation/Animations/Turns.h"
#include "animation/Animations/Wanderings.h"

namespace Velm::Kivoro
{

namespace
{

// Gives each class a plain function of the same type, since a constructor can't be stored in
// `make`. The base class keeps a reference to `kind`, not a copy.
template <class T>
Runtime::Ref<ObjectAnimation> Maker(const AnimationKind& kind)
{
    return Runtime::Make<T>(kind);
}

// Short names, so that a row can join flags with `|`. They matter at run time too: without `MASK`,
// `Init` sets up no mask, and without `POSITION`, `AnimatePositionTo` does nothing.
constexpr unsigned ALPHA = ObjectAnimation::ALPHA, POSITION = ObjectAnimation::POSITION,
                   SCALE = ObjectAnimation::SCALE, ROTATION = ObjectAnimation::ROTATION,
                   MASK = ObjectAnimation::MASK, FRAME = ObjectAnimation::FRAME;

using Defaults = std::vector<AnimationKind::Default>;

/// Adds the common defaults, for kinds that list all their parameters themselves.
Defaults Whole(Defaults own)
{
    // Appended, so an entry of the same name in `own` still wins, as `GetDefault` takes the first
    // match.
    own.insert(
        own.end(),
        {{"repeat", "1"}, {"timeout", "0"}, {"invert", "0"}, {"random_timeout", "0"}, {"anchor", "0,0"}});
    return own;
}

} // namespace

// clang-format off
const Defaults AnimationKind::BASE_DEFAULTS = {
    {"preset", "none"}, {"speed", "5"}, {"amount", "50"}, {"repeat", "1"}, {"timeout", "0"}, {"invert", "0"},
    {"random_timeout", "0"}, {"start_timeout", "0"}, {"direction", "0,0"}, {"anchor", "0,0"}, {"bounce", "0"},
    {"scale", "0,0"}};

// A cycle takes the row's number divided by the speed: `scale` has 0.4 and a default speed of 2.0,
// so 0.2 seconds. With `bounce` that is the time for one way, so `jump`, with 2 and 3.0, takes 2/3
// of a second out and as long back. Rows are filled by position, so the columns must keep the
// order of the fields in `AnimationKind`.
const std::vector<AnimationKind> AnimationKind::ALL = {
    {Maker<Animation_slide_curved>,      "slide_curved",      6,        POSITION, {}},
    {Maker<Animation_slide_float>,       "slide_float",       6,        POSITION,
        Whole({{"speed", "1.0"}, {"amount", "30"}, {"direction", "0,0"}, {"bounce", "0"}, {"scale", "1,1"}})},
    {Maker<Animation_slide_masked>,      "slide_masked",      2,        POSITION | MASK,
        {{"speed", "1.0"}, {"amount", "100"}, {"scale", "1,1"}}},
    {Maker<Animation_fade>,              "fade",              1,        ALPHA,
        {{"speed", "1.0"}, {"amount", "100"}, {"scale", "1,1"}}},
    {Maker<Animation_scale>,             "scale",             0.4,      POSITION | SCALE | ALPHA,
        {{"speed", "2.0"}, {"amount", "0"}, {"repeat", "1"}, {"scale", "0.1,0.1"}}},
    {Maker<Animation_rotate>,            "rotate",            2,        POSITION | ROTATION,
        {{"speed", "6.0"}, {"amount", "100"}}},
    {Maker<Animation_jump>,              "jump",              2,        POSITION | SCALE,
        Whole({{"speed", "3.0"}, {"amount", "100"}, {"direction", "0,-100"}, {"bounce", "1"}, {"scale", "1,1"}})},
    {Maker<Animation_bounce>,            "bounce",            2,        POSITION | SCALE,
        Whole({{"speed", "1.0"}, {"amount", "30"}, {"direction", "0,0"}, {"bounce", "0"}, {"scale", "0.5,0.5"}})},
    {Maker<Animation_fill>,              "fill",              6,        MASK,
        {{"speed", "5"}, {"amount", "100"}}},
    {Maker<Animation_change_frame>,      "change_frame",      1,        FRAME,
        {{"amount", "1"}, {"speed", "100"}}},
    {Maker<Animation_random_frame>,      "random_frame",      1,        FRAME,
        {{"amount", "1"}, {"speed", "100"}}},
    {Maker<ObjectAnimation>,             "do_nothing",        1,        0, {}}, // only waits
    {Maker<Animation_smoke>,             "smoke",             2,        POSITION | SCALE | ALPHA,
        {{"speed", "3.0"}, {"amount", "0"}, {"repeat", "1"}, {"scale", "1.5,1.5"}}},
    {Maker<Animation_wave>,              "wave",              6,        POSITION,
        {{"speed", "3.0"}, {"amount", "25"}}},
    {Maker<Animation_interact_eyes>,     "interact_eyes",     0.5,      POSITION,
        {{"speed", "8.0"}, {"amount", "50"}}},
    {Maker<Animation_random_fly>,        "random_fly",        1,        POSITION | ROTATION | SCALE,
        {{"speed", "3.0"}, {"amount", "50"}, {"repeat", "0"}, {"bounce", "0"}, {"invert", "0"}}},
    {Maker<Animation_slide_wavy>,        "slide_wavy",        10,       POSITION, {}},
    {Maker<Animation_slide_scene>,       "slide_scene",       6,        POSITION, {}},
    {Maker<Animation_hide>,              "hide",              100,      ALPHA, {}},
    {Maker<Animation_random_eyes>,       "random_eyes",       1,        POSITION,
        {{"speed", "8.0"}, {"direction", "0,0"}, {"amount", "50"}}},
    {Maker<Animation_blink>,             "blink",             0.5,      ALPHA, {}},
    {Maker<Animation_swing>,             "swing",             2,        POSITION | ROTATION,
        {{"speed", "6.0"}, {"amount", "100"}}},
    {Maker<Animation_swing_around>,      "swing_around",      2,        POSITION | ROTATION,
        {{"speed", "6.0"}, {"amount", "100"}}},
    {Maker<Animation__pulsate>,          "_pulsate",          0.133333, POSITION | SCALE,
        {{"speed", "1.0"}, {"amount", "10"}, {"bounce", "1"}, {"scale", "0.1,0.1"}}},
    {Maker<Animation_slideCycle>,        "slideCycle",        2,        POSITION,
        Whole({{"speed", "1.0"}, {"amount", "30"}, {"direction", "0,0"}, {"bounce", "0"}, {"scale", "1,1"}})},
    {Maker<Animation_swing_around_axis>, "swing_around_axis", 2,        POSITION | ROTATION,
        {{"speed", "6.0"}, {"amount", "100"}}},
};
// clang-format on

const AnimationKind* AnimationKind::Find(std::string_view keyword)
{
    // The match is exact, including case; if two rows shared a keyword, the first would win.
    for (const AnimationKind& kind : ALL)
        if (kind.keyword == keyword)
            return &kind;
    return nullptr;
}

// The base constructor takes only `speed_modifier` and `affect` from the row, so the speed and
// `repeat` are 0 until `Init` gets parameters.
Runtime::Ref<ObjectAnimation> AnimationKind::New() const
{
    return make(*this);
}

std::string_view AnimationKind::GetDefault(std::string_view key) const
{
    // The row's own list comes first: for `fade`, `speed` is "1.0" from its row, while `repeat` is
    // "1" from the common list. The views point to string literals, so they stay valid.
    for (const auto* defaults : {&this->defaults, &BASE_DEFAULTS})
        for (const auto& [name, value] : *defaults)
            if (name == key)
                return value;
    return "";
}

} // namespace Velm::Kivoro
