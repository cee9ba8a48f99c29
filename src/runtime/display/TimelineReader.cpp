/*
 * Turns the markup of one clip into a `Timeline` that its instances share. `Read` runs the passes
 * in order: the clip's own attributes, its frames with their labels and actions, its elements, and
 * then the links from elements to their masks. An inline clip is read by a new reader inside the
 * current one, while a named clip is looked up through `ClipReader`, which also holds the depth
 * and part counts that nested readers share. Bad markup ends in `Fail`, and the code after such a
 * call relies on it not returning.
 */
#include "runtime/display/TimelineReader.h"

#include "runtime/base/Numbers.h"
#include "runtime/base/Text.h"
#include "runtime/display/ClipMarkup.h"
#include "runtime/display/ClipReader.h"
#include "runtime/picture/Picture.h"

#include <algorithm>
#include <cmath>

namespace Runtime
{

namespace
{

constexpr int LONGEST = 36'000;     // frames: ten minutes
constexpr int DEEPEST = 60;         // the nesting depth of clips
constexpr int LARGEST = 20'000;     // objects in one instance
constexpr int MOST_PARTS = 100'000; // elements and keys of a file, those of shared motions each time
constexpr int MOST_JUMPS = 8;       // in a chain of frames that jump to each other
constexpr double FURTHEST = 1e6;    // the limit for any number in a placing

using Words = std::vector<std::string_view>;

const Words LOOK = {"x", "y", "scale", "rotation", "skew", "alpha", "tint"};
const Words MOTION = {"x", "y", "scale", "rotation", "alpha"};
const Words KEY = {"at", "ease"};
const Words PLACE = {"name", "hidden", "mask", "motion", "from", "to"};
const Words TEXT = {"width", "height", "size", "font", "colour", "align", "bold", "wrap", "input"};

const std::map<std::string, Ease> EASES = {
    {"linear", Ease::LINEAR}, {"hold", Ease::HOLD}, {"in", Ease::IN},         {"out", Ease::OUT},
    {"in-out", Ease::IN_OUT}, {"back", Ease::BACK}, {"bounce", Ease::BOUNCE}, {"elastic", Ease::ELASTIC},
};

/// Looks for a name in a namespace and then in the enclosing ones.
template <class Find>
auto FindOutward(const std::string& name, std::string home, Find&& find)
{
    // With the home "a.b" and the name "c", this tries "a.b.c", then "a.c", and the bare "c" last,
    // so a nearer name hides one further out.
    for (; !home.empty(); home = ClipReader::NamespaceOf(home))
        if (auto found = find(home + "." + name))
            return found;
    return find(name);
}

} // namespace

TimelineReader::TimelineReader(ClipReader& reader, const Xml& xml, const std::string& path,
                               const std::string& home)
    : reader(reader)
    , xml(xml)
    , path(path)
    , home(home)
{
    // Counts the readers that are open at once. The temporary reader in `ReadClip` lives until its
    // `Read` returns, so each level of inline clips adds one, and `Read` compares the total with
    // `DEEPEST`.
    reader.depth++;
}

TimelineReader::~TimelineReader()
{
    reader.depth--;
}

std::shared_ptr<const Timeline> TimelineReader::Read(const std::string& symbol_name)
{
    Count();
    if (reader.depth > DEEPEST)
        Fail("clips are nested too deeply");
    timeline->name = symbol_name;
    timeline->class_name = xml.Attribute("class", symbol_name);
    // A class that the markup names outright is looked for outward from `home`. A miss is logged
    // but not fatal: `maker` stays null, which means a plain `Clip`. When the class is just the
    // symbol's own name, a miss is normal and isn't logged.
    if (reader.classes == ClipReader::Classes::NONE)
        timeline->maker = ClipClasses::FindForData(symbol_name);
    else if (timeline->class_name == symbol_name)
        timeline->maker = ClipClasses::Find(symbol_name);
    else if (!(timeline->maker = FindOutward(timeline->class_name, home, ClipClasses::Find)))
        Log(path + ": there is no class " + timeline->class_name);

    // An inline clip has passed this check in `ReadClip`, where the attributes for its placing are
    // allowed too.
    if (!symbol_name.empty())
        CheckAttributes(xml, {{"name", "class", "frames"}});
    has_length = xml.HasAttribute("frames");
    timeline->frames = has_length ? FrameAt(xml.Attribute("frames")) : 1;
    if (timeline->frames == 0)
        Fail("frames=\"" + xml.Attribute("frames") + "\" is no number");
    // The order matters. `ReadContents` needs the labels and frame starts from `ReadFrames`, a
    // mask may be named before the element it refers to has been read, and `FindChanging` compares
    // with the clip's length, which `Reach` can still raise while elements are read.
    ReadFrames();
    ReadContents(xml, {});
    JoinMasks();
    FindChanging();
    return timeline;
}

void TimelineReader::Count()
{
    if (++reader.parts > MOST_PARTS)
        Fail("the file has more than " + std::to_string(MOST_PARTS) + " elements and keys");
}

// Attributes

void TimelineReader::CheckAttributes(const Xml& element, std::initializer_list<Words> known) const
{
    for (const std::string& name : element.AttributeNames())
        if (std::none_of(known.begin(), known.end(), [&name](const Words& names) {
                return std::find(names.begin(), names.end(), name) != names.end();
            }))
            Fail("<" + element.Name() + "> knows no " + name);
}

double TimelineReader::Number(const Xml& element, const std::string& attribute, double fallback) const
{
    if (!element.HasAttribute(attribute))
        return fallback;
    const std::string text = element.Attribute(attribute);
    const double number = Numbers::WholeReal(text);
    // Written as a negated `<=` so that NaN fails as well; `abs(number) > FURTHEST` would let it
    // through.
    if (text.empty() || !(std::abs(number) <= FURTHEST))
        Fail(attribute + "=\"" + text + "\" is no number");
    return number;
}

bool TimelineReader::Flag(const Xml& element, const std::string& attribute) const
{
    const std::string text = element.Attribute(attribute, "no");
    if (text != "yes" && text != "no")
        Fail(attribute + "=\"" + text + "\" is neither yes nor no");
    return text == "yes";
}

// Frames

void TimelineReader::ReadFrames()
{
    const std::vector<Xml> elements = xml.Children("frame");
    int next = 1;
    for (const Xml& element : elements) {
        CheckAttributes(element, {{"at", "label", "do", "go"}});
        // Without `at`, a frame follows directly on the one before: after at="5" comes 6. A label
        // in `at` must belong to an earlier frame, as later ones aren't known yet.
        const int frame = FrameAt(element, "at", next);
        if (frame < next)
            Fail("frame " + std::to_string(frame) + " stands after frame " + std::to_string(next - 1));
        Reach(frame);
        if (frame > timeline->frames)
            Fail("frame " + std::to_string(frame) + " stands after the last");
        frame_starts.push_back(frame);
        if (const std::string label = element.Attribute("label"); !label.empty()) {
            timeline->labels.push_back({label, frame});
            label_frames.emplace(label, frame);
        }
        next = frame + 1;
    }
    // This waits until the labels are complete, since `go` may name one on a later frame. The
    // starts ascend, so the actions come out in the frame order that `ActionAt` searches by.
    for (size_t i = 0; i < elements.size(); i++)
        ReadActions(elements[i], frame_starts[i]);
    CheckJumps();
}

void TimelineReader::ReadActions(const Xml& element, int frame)
{
    FrameAction action;
    action.frame = frame;
    for (const std::string& word : Text::Split(element.Attribute("do"), " ")) {
        if (word == "stop")
            action.stop = true;
        else if (word == "hide")
            action.hide = true;
        else if (word == "show")
            action.show = true;
        else if (!word.empty())
            Fail("no frame can do \"" + word + "\"");
    }
    action.go = FrameAt(element, "go", 0);
    if (action.stop || action.hide || action.show || action.go)
        timeline->actions.push_back(action);
}

void TimelineReader::CheckJumps() const
{
    // Follows the jumps from each action until a frame has none. A circle would never end by
    // itself, so the ninth jump is taken as proof of one; a straight chain of nine is turned down
    // too.
    for (const FrameAction& start : timeline->actions) {
        const FrameAction* action = &start;
        for (int jumps = 0; action && action->go; action = timeline->ActionAt(action->go))
            if (++jumps > MOST_JUMPS)
                Fail("frame " + std::to_string(start.frame) + " sends the clip round in a circle");
    }
}

/// Extends the clip to `frame`, unless the clip states its own length.
void TimelineReader::Reach(int frame)
{
    if (!has_length)
        timeline->frames = std::max(timeline->frames, frame);
}

/// Parses a frame reference: "12", a label, or "anim_in+8".
int TimelineReader::FrameAt(const std::string& text) const
{
    // Numbers are tried first, so a label such as "12" can't be reached by name. A number outside
    // 1 to `LONGEST`, or with a fraction, fails at once, whereas an unknown label gives 0 and
    // leaves the decision to the caller.
    const double number = text.empty() ? Numbers::NONE : Numbers::WholeReal(text);
    if (!std::isnan(number)) {
        if (!(number >= 1 && number <= LONGEST) || number != std::floor(number))
            Fail("there is no frame " + text);
        return int(number);
    }
    if (const auto label = label_frames.find(text); label != label_frames.end())
        return label->second;
    // Splits at the last sign, so the label may contain a hyphen: "fade-in+8" is 8 frames after
    // "fade-in". The sign stays with the number, which makes "-3" count backwards.
    const size_t sign = text.find_last_of("+-");
    if (sign == std::string::npos || sign == 0 || sign + 1 == text.size())
        return 0;
    const auto label = label_frames.find(std::string_view(text).substr(0, sign));
    const double distance = Numbers::WholeReal(text.substr(sign));
    if (label == label_frames.end() || !(std::abs(distance) < LONGEST))
        return 0;
    const int frame = label->second + int(distance);
    if (frame < 1 || frame > LONGEST)
        Fail("there is no frame " + text);
    return frame;
}

int TimelineReader::FrameAt(const Xml& element, const std::string& attribute, int fallback)
{
    // A fallback is passed on as it is, unchecked and without `Reach`. So 0 can stand for no jump,
    // and an element's default end doesn't lengthen the clip.
    if (!element.HasAttribute(attribute))
        return fallback;
    const std::string text = element.Attribute(attribute);
    const int frame = FrameAt(text);
    if (frame == 0)
        Fail("there is no label " + text);
    Reach(frame);
    return frame;
}

// Keys

Placing TimelineReader::ReadPlacing(const Xml& element, const Placing& rest) const
{
    Placing placing = rest;
    placing[Placing::X] = Number(element, "x", rest[Placing::X]);
    placing[Placing::Y] = Number(element, "y", rest[Placing::Y]);
    placing[Placing::ROTATION] = Number(element, "rotation", rest[Placing::ROTATION]);
    placing[Placing::SKEW] = Number(element, "skew", rest[Placing::SKEW]);
    placing[Placing::ALPHA] = Number(element, "alpha", rest[Placing::ALPHA]);
    if (element.HasAttribute("scale")) { // "2", or "2 1" for x and y
        const std::vector<std::string> scales = Text::Split(element.Attribute("scale"), " ");
        placing[Placing::SCALE_X] = Numbers::WholeReal(scales.front());
        placing[Placing::SCALE_Y] = Numbers::WholeReal(scales.back());
        if (scales.size() > 2 || scales.back().empty() ||
            !(std::abs(placing[Placing::SCALE_X]) <= FURTHEST) ||
            !(std::abs(placing[Placing::SCALE_Y]) <= FURTHEST))
            Fail("scale=\"" + element.Attribute("scale") + "\" is neither one number nor two");
    }
    if (element.HasAttribute("tint")) { // "#ffffff 0.5"
        const std::string text = element.Attribute("tint");
        const std::optional<uint32_t> colour = ClipMarkup::ReadColour(text.substr(0, text.find(' ')));
        const double amount =
            text.find(' ') == std::string::npos ? 1 : Numbers::WholeReal(text.substr(text.find(' ')));
        if (!colour || !(amount >= 0 && amount <= 1))
            Fail("tint=\"" + text + "\" is no colour and amount");
        // The colour is stored already multiplied by the amount: "#ffffff 0.5" gives a tint of 0.5
        // and 127.5 for each channel. Halfway from no tint, `Track::At` then yields 0.25 and
        // 63.75, which is still pure white at a quarter strength.
        placing[Placing::TINT] = amount;
        placing[Placing::RED] = amount * (*colour >> 16);
        placing[Placing::GREEN] = amount * (*colour >> 8 & 255);
        placing[Placing::BLUE] = amount * (*colour & 255);
    }
    return placing;
}

/// A key gives only what differs from `rest`, so an empty key equals `rest`. Unless `all_labels` is set, keys
/// at labels that the clip lacks are skipped.
std::vector<KeyFrame> TimelineReader::ReadKeys(const Xml& parent, const Placing& rest, int first,
                                               bool all_labels)
{
    std::vector<KeyFrame> keys;
    for (const Xml& element : parent.Children("key")) {
        Count();
        CheckAttributes(element, {LOOK, KEY});
        KeyFrame key;
        if (all_labels || !element.HasAttribute("at"))
            key.frame = FrameAt(element, "at", first);
        else if (!(key.frame = FrameAt(element.Attribute("at"))))
            continue;
        // Frames must strictly ascend: `Track::At` searches by them and divides by the distance
        // between two neighbours. A second key without `at` also ends here, as it falls back to
        // `first`.
        if (!keys.empty() && key.frame <= keys.back().frame)
            Fail("the key at frame " + std::to_string(key.frame) + " stands too late");
        const auto ease = EASES.find(element.Attribute("ease", "linear"));
        if (ease == EASES.end())
            Fail("there is no ease " + element.Attribute("ease"));
        key.ease = ease->second;
        key.placing = ReadPlacing(element, rest);
        keys.push_back(key);
        Reach(key.frame);
    }
    if (keys.size() == 1)
        Fail("one key alone moves nothing");
    return keys;
}

/// Reads the motion of a group (inline or shared) or of a single element, and returns its index.
int TimelineReader::ReadMotion(const Xml& element, const Scope& scope, bool is_group)
{
    const std::string name = element.Attribute("motion");
    // Without a motion of its own, an element or group takes over that of the enclosing group.
    // Keys directly in an element don't count here, as they form its own track.
    if (name.empty() && !(is_group && element.Child("key")))
        return scope.motion;
    const auto shared = reader.motions.find(name);
    if (!name.empty() && shared == reader.motions.end())
        Fail("there is no motion " + name);
    const Xml& source = name.empty() ? element : shared->second;
    for (const Xml& key : source.Children("key"))
        CheckAttributes(key, {MOTION, KEY});
    // A key starts from the default placing here, so one with just x="10" leaves the scale at 1
    // and the rotation at 0. A shared motion may name labels that this clip lacks, and those keys
    // are skipped; inline keys must all resolve.
    std::vector<KeyFrame> keys = ReadKeys(source, {}, scope.first, name.empty());
    if (keys.empty())
        Fail("has none of the labels that the motion " + name + " goes by");
    if (scope.motion >= 0)
        Fail("a group moves as one: nothing in it has a motion of its own");
    Motion motion;
    motion.track = Track(std::move(keys));
    motion.has_centre = is_group;
    motion.centre = {Number(element, "x", 0), Number(element, "y", 0)};
    timeline->motions.push_back(std::move(motion));
    return int(timeline->motions.size()) - 1;
}

// Elements

void TimelineReader::ReadContents(const Xml& parent, const Scope& scope)
{
    size_t frame = 0;
    for (const Xml& element : parent.Children()) {
        const std::string kind = element.Name();
        // Only frames directly in the clip have an entry in `frame_starts`, in the same order as
        // here. With starts 1 and 10, elements in the first frame last from 1 to 9 by default, and
        // those in the last one keep the outer end. A frame anywhere deeper goes to `ReadElement`,
        // which fails on it.
        if (kind == "frame" && parent == xml) {
            Scope inner = scope;
            inner.first = frame_starts[frame++];
            if (frame < frame_starts.size())
                inner.last = frame_starts[frame] - 1;
            ReadContents(element, inner);
        } else if (kind == "group") {
            CheckAttributes(element, {{"x", "y", "motion"}});
            Scope inner = scope;
            inner.motion = ReadMotion(element, scope, true);
            ReadContents(element, inner);
        } else if (kind != "key") { // keys belong to the enclosing element
            ReadElement(element, scope);
        }
    }
}

void TimelineReader::ReadElement(const Xml& element, const Scope& scope)
{
    Count();
    Element read;
    read.name = element.Attribute("name");
    read.hidden = Flag(element, "hidden");
    read.first = FrameAt(element, "from", scope.first);
    read.last = FrameAt(element, "to", scope.last);
    if (read.last < read.first)
        Fail(read.name + " leaves before it comes");
    // The element's own attributes are the base for its keys. Without keys they become a single
    // one, since `Track::At` needs at least one to read.
    const Placing rest = ReadPlacing(element, {});
    std::vector<KeyFrame> keys = ReadKeys(element, rest, read.first, true);
    read.track =
        Track(keys.empty() ? std::vector{KeyFrame{read.first, Ease::LINEAR, rest}} : std::move(keys));
    read.motion = ReadMotion(element, scope, false);

    const std::string kind = element.Name();
    int objects = 1;
    if (kind == "clip" || (kind == "use" && element.HasAttribute("clip"))) {
        const Element::Clips clip = kind == "clip" ? ReadClip(element) : ReadSymbol(element);
        // A clip counts with all that is in it, so a symbol of 100 objects used three times adds
        // 300, though its data is shared.
        objects = clip->objects;
        // Symbols that were read before add to the depth without being read again.
        timeline->depth = std::max(timeline->depth, clip->depth + 1);
        if (timeline->depth > DEEPEST)
            Fail("clips are nested too deeply");
        read.content = clip;
    } else if (kind == "use") {
        CheckAttributes(element, {LOOK, PLACE, {"picture"}});
        const Ref<Picture> picture = reader.PictureAt(element.Attribute("picture"));
        if (!picture)
            Fail("there is no picture " + element.Attribute("picture"));
        read.content = picture;
        read.pivot = picture->Bounds().Centre();
    } else if (kind == "shape") {
        CheckAttributes(element, {LOOK, PLACE});
        read.content = VectorArt::FromSvg(element.Text());
    } else if (kind == "text") {
        ReadText(element, read);
    } else {
        Fail("there is no element <" + kind + ">");
    }

    timeline->objects += objects;
    if (timeline->objects > LARGEST)
        Fail("has more than " + std::to_string(LARGEST) + " objects");
    const int index = int(timeline->elements.size());
    if (!read.name.empty()) {
        // A name may be used again as long as the frame ranges don't overlap. `runs` maps the
        // first frame of each range to its last, and as these are disjoint, just the latest one to
        // start by `read.last` can collide. With 1 to 9 and 20 to 29 taken, 10 to 19 fits, but 25
        // to 40 meets 29.
        std::map<int, int>& runs = named.emplace(read.name, Named{index, {}}).first->second.frame_runs;
        const auto next = runs.upper_bound(read.last);
        if (next != runs.begin() && std::prev(next)->second >= read.first)
            Fail("has two elements named " + read.name);
        runs.emplace(read.first, read.last);
    }
    if (element.HasAttribute("mask"))
        masked.emplace_back(index, element.Attribute("mask"));
    timeline->elements.push_back(std::move(read));
}

Element::Clips TimelineReader::ReadClip(const Xml& element)
{
    CheckAttributes(element, {LOOK, PLACE, {"class", "frames"}});
    const std::string name = element.Attribute("name", std::to_string(timeline->elements.size()));
    return TimelineReader(reader, element, path + "/" + name, home).Read("");
}

Element::Clips TimelineReader::ReadSymbol(const Xml& element)
{
    CheckAttributes(element, {LOOK, PLACE, {"clip"}});
    const std::string name = element.Attribute("clip");
    Element::Clips clip =
        FindOutward(name, home, [this](const std::string& full) { return reader.Find(full); });
    if (!clip)
        Fail("there is no clip " + name);
    return clip;
}

void TimelineReader::ReadText(const Xml& element, Element& read)
{
    CheckAttributes(element, {LOOK, PLACE, TEXT});
    auto text = std::make_shared<TextPart>();
    TextFormat& format = text->format;
    format.font = element.Attribute("font", format.font);
    format.size = Number(element, "size", format.size);
    format.bold = Flag(element, "bold");
    if (element.HasAttribute("colour")) {
        const std::optional<uint32_t> colour = ClipMarkup::ReadColour(element.Attribute("colour"));
        if (!colour)
            Fail("there is no colour " + element.Attribute("colour"));
        format.colour = *colour;
    }
    const std::string align = element.Attribute("align", "center");
    if (align != "left" && align != "center" && align != "right")
        Fail("align=\"" + align + "\" is neither left, center nor right");
    format.align = align == "left"     ? TextFormat::Align::LEFT
                   : align == "center" ? TextFormat::Align::CENTER
                                       : TextFormat::Align::RIGHT;

    std::vector<std::string> lines = Text::Split(Text::Trim(element.Text()), "\n");
    for (std::string& line : lines)
        line = Text::Trim(line);
    text->text = Text::Join(lines, "\n");
    constexpr double LINE_HEIGHT = 1.37; // of the font size
    text->width = Number(element, "width", 0);
    // Two lines at size 24 give 1.37 * 24 * 2 = 65.76, so 66. Just the written lines count; extra
    // ones that come from wrapping need a stated height.
    text->height = Number(element, "height", std::ceil(LINE_HEIGHT * format.size * double(lines.size())));
    // `TextField` would take 0 as a box that follows the text, but the pivot below is worked out
    // from the box, so its size has to be known here.
    if (!(text->width > 0 && text->height > 0 && format.size > 0))
        Fail("the text " + read.name + " needs a width");
    text->wrap = Flag(element, "wrap");
    text->input = Flag(element, "input");

    // The position in the markup marks the edge that the text is aligned to, or its middle: a
    // width of 200 gives 0, 100 or 200. Vertically it is the middle of the box.
    read.pivot = {align == "left" ? 0 : align == "center" ? text->width / 2 : text->width, text->height / 2};
    read.content = Element::Text(text);
}

void TimelineReader::JoinMasks()
{
    for (const auto& [index, name] : masked) {
        const auto found = named.find(name);
        if (found == named.end())
            Fail("there is no " + name + " for a mask");
        // A name that several elements share stands for the first of them, whatever frames it
        // covers.
        const int mask = found->second.element;
        if (mask == index)
            Fail(name + " masks itself");
        timeline->elements[index].mask = mask;
        timeline->elements[mask].is_mask = true;
    }
}

void TimelineReader::FindChanging()
{
    for (size_t i = 0; i < timeline->elements.size(); i++) {
        const Element& element = timeline->elements[i];
        // In a clip of 10 frames, an element that ends at 9 is listed, and one that stays
        // throughout without keys or a motion isn't. The frames of a nested clip don't matter
        // here.
        if (element.first > 1 || element.last < timeline->frames || element.track.Moves() ||
            element.motion >= 0)
            timeline->changing.push_back(int(i));
    }
}

} // namespace Runtime
