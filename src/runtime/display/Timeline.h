#pragma once

#include "runtime/display/Clip.h"
#include "runtime/display/TextField.h"
#include "runtime/picture/VectorArt.h"

#include <array>
#include <climits>
#include <memory>
#include <string>
#include <variant>
#include <vector>

namespace Runtime
{

/// The way from one key to the next.
enum class Ease : uint8_t
{
    LINEAR,
    HOLD, // stands until the next key
    IN,
    OUT,
    IN_OUT,
    BACK,    // a little too far and back
    BOUNCE,  // as a ball that falls
    ELASTIC, // as on a spring
};
double Eased(Ease ease, double time); // 0 to 1; exact at both ends

/// Where something stands and how it looks, as a list of numbers that can be tweened.
struct Placing
{
    enum Field
    {
        X,
        Y,
        SCALE_X,
        SCALE_Y,
        ROTATION, // degrees, as all angles here
        SKEW,     // the vertical axis's turn beyond the horizontal one's
        ALPHA,
        TINT, // how much of the object's own colour is gone
        RED,  // what stands in its place, 0 to 255
        GREEN,
        BLUE,
        FIELDS
    };
    std::array<double, FIELDS> values = {0, 0, 1, 1, 0, 0, 1, 0, 0, 0, 0};

    double operator[](Field field) const { return values[field]; }
    double& operator[](Field field) { return values[field]; }
    friend bool operator==(const Placing& a, const Placing& b) { return a.values == b.values; }
};

struct KeyFrame
{
    int frame = 1;
    Ease ease = Ease::LINEAR; // on the way to this key
    Placing placing;
};

/// Keys in the order of their frames; at least one.
class Track
{
public:
    explicit Track(std::vector<KeyFrame> keys = {KeyFrame{}});

    Placing At(int frame) const;
    bool Moves() const { return keys.size() > 1; }
    bool IsTinted() const { return tinted; } // on any key

private:
    std::vector<KeyFrame> keys;
    bool tinted;
};

struct TextPart
{
    TextFormat format;
    std::string text;
    double width = 0, height = 0;
    bool wrap = false;
    bool input = false;

    Ref<TextField> New() const;
};

/// Something that a clip shows during a run of its frames.
struct Element
{
    std::string name;
    int first = 1, last = INT_MAX;
    Track track;     // its own place, until code writes it
    Point pivot;     // the point of it that stands there
    int motion = -1; // of the timeline, laid over its own place
    int mask = -1;   // the element that masks it
    bool is_mask = false;
    bool hidden = false;

    using Clips = std::shared_ptr<const Timeline>;
    using Text = std::shared_ptr<const TextPart>;
    std::variant<Clips, Ref<VectorArt>, Ref<Picture>, Text> content;

    bool IsShownAt(int frame) const { return first <= frame && frame <= last; }
};

/// Keys that are relative to where the elements stand that share them.
struct Motion
{
    Track track;
    bool has_centre = false; // else each element moves about its own origin
    Point centre;
};

struct FrameAction
{
    int frame = 1;
    bool stop = false, hide = false, show = false;
    int go = 0; // the frame to go on at
};

/// All that a symbol's instances share. Never changed once it is read.
struct Timeline
{
    std::string name;       // empty for a clip that is written where it stands
    std::string class_name; // as the art has it
    int frames = 1;
    std::vector<Clip::Label> labels;  // in the order of their frames, as the actions are
    std::vector<FrameAction> actions; // none goes round in a circle
    std::vector<Element> elements;    // from the lowest up
    std::vector<Motion> motions;
    std::vector<int> changing; // the elements that are not the same on every frame

    const ClipClasses::Maker* maker = nullptr; // none: a plain clip
    int objects = 1;                           // at most, in one instance
    int depth = 1;                             // of clips within clips, itself included
    bool absent = false;                       // only a name

    const FrameAction* ActionAt(int frame) const; // null when it has none
};

} // namespace Runtime
