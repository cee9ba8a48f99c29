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

/// How values are interpolated from one key frame to the next.
enum class Ease : uint8_t
{
    LINEAR,
    HOLD, // keeps the old value until the next key
    IN,
    OUT,
    IN_OUT,
    BACK,    // overshoots and comes back
    BOUNCE,  // like a falling ball
    ELASTIC, // like a spring
};
double Eased(Ease ease, double time); // `time` is 0 to 1; the result is exact at both ends

/// An element's transform, alpha and tint, as an array of numbers that can be tweened.
struct Placing
{
    enum Field
    {
        X,
        Y,
        SCALE_X,
        SCALE_Y,
        ROTATION, // in degrees, like all angles here
        SKEW,     // the y axis's rotation minus the x axis's
        ALPHA,
        TINT, // how much of the object's own colour is replaced
        RED,  // the colour that is added in its place, 0 to 255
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
    Ease ease = Ease::LINEAR; // used between the previous key and this one
    Placing placing;
};

/// One or more key frames, in frame order.
class Track
{
public:
    explicit Track(std::vector<KeyFrame> keys = {KeyFrame{}});

    Placing At(int frame) const;
    bool Moves() const { return keys.size() > 1; }
    bool IsTinted() const { return tinted; } // true if any key has a tint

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

/// Something that a clip shows during a range of its frames.
struct Element
{
    std::string name;
    int first = 1, last = INT_MAX;
    Track track;     // its placing, until code sets one
    Point pivot;     // its local point that is put at the track's position
    int motion = -1; // index in `Timeline::motions`, applied on top of `track`
    int mask = -1;   // index of the element that masks it
    bool is_mask = false;
    bool hidden = false;

    using Clips = std::shared_ptr<const Timeline>;
    using Text = std::shared_ptr<const TextPart>;
    std::variant<Clips, Ref<VectorArt>, Ref<Picture>, Text> content;

    bool IsShownAt(int frame) const { return first <= frame && frame <= last; }
};

/// An animation that several elements can share. Its keys are relative to each element's own placing.
struct Motion
{
    Track track;
    bool has_centre = false; // if false, each element rotates and scales about its own origin
    Point centre;
};

struct FrameAction
{
    int frame = 1;
    bool stop = false, hide = false, show = false;
    int go = 0; // the frame to jump to; 0 for no jump
};

/// The data that all instances of a symbol share. It never changes once it has been read.
struct Timeline
{
    std::string name;       // empty for a clip that is defined inline
    std::string class_name; // as written in the art
    int frames = 1;
    std::vector<Clip::Label> labels;  // in frame order, like `actions`
    std::vector<FrameAction> actions; // their jumps never form a cycle
    std::vector<Element> elements;    // from back to front
    std::vector<Motion> motions;
    std::vector<int> changing; // indexes of the elements that differ between frames

    const ClipClasses::Maker* maker = nullptr; // null for a plain `Clip`
    int objects = 1;                           // the most display objects that one instance can have
    int depth = 1;                             // the nesting depth of clips, including this one
    bool absent = false;                       // true for the placeholder of an unknown name

    const FrameAction* ActionAt(int frame) const; // null when it has none
};

} // namespace Runtime
