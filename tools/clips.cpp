// Lists the clips of the application as tab-separated text; clips that are written inside another stand with
// their path. `clips NAME FILE.png` draws the telling frames of one clip.

#include "runtime/base/Text.h"
#include "runtime/device/Device.h"
#include "runtime/display/ClipReader.h"
#include "runtime/display/Timeline.h"
#include "runtime/picture/Picture.h"

#include <algorithm>
#include <cstdio>
#include <map>

using namespace Runtime;

namespace
{

struct Line
{
    std::vector<std::string> children, labels;
};

// The last case needs no test of its own: whatever is neither text, picture nor shape is taken for
// a clip. Buttons are clips too and are told apart only by "Button" somewhere in their class name.
std::string KindOf(const Element& element)
{
    if (std::holds_alternative<Element::Text>(element.content))
        return "text";
    if (std::holds_alternative<Ref<Picture>>(element.content))
        return "bitmap";
    if (std::holds_alternative<Ref<VectorArt>>(element.content))
        return "shape";
    const bool is_button =
        std::get<Element::Clips>(element.content)->class_name.find("Button") != std::string::npos;
    return is_button ? "button" : "clip";
}

// Labels are joined with spaces in the list, so one that contains a space needs quotes to stay
// recognisable as one label.
std::string Quoted(const std::string& label)
{
    return label.find(' ') == std::string::npos ? label : '"' + label + '"';
}

// Adds what a clip holds to `line`, each entry with `path` before it. An unnamed element goes by
// its index: if element 2 is an unnamed clip with a label "on", the line gets the child "(2):clip"
// and the label "(2)/on".
void Collect(const Timeline& clip, const std::string& path, Line& line)
{
    for (const Clip::Label& label : clip.labels)
        line.labels.push_back(path + Quoted(label.name));
    for (const FrameAction& action : clip.actions)
        if (action.stop)
            line.labels.push_back(path + "stop@" + std::to_string(action.frame));
    for (size_t i = 0; i < clip.elements.size(); i++) {
        const Element& element = clip.elements[i];
        const auto* inner = std::get_if<Element::Clips>(&element.content);
        const std::string name = element.name.empty() ? "(" + std::to_string(i) + ")" : element.name;
        // Unnamed texts, bitmaps and shapes are left out. Unnamed clips stay, because the paths of
        // their contents refer to them.
        if (inner || !element.name.empty())
            line.children.push_back(path + name + ":" + KindOf(element));
        // This is the name of the clip itself, not of the element that places it. Only clips
        // without one are entered; the others appear as a child and no deeper.
        if (inner && (*inner)->name.empty())
            Collect(**inner, path + name + "/", line);
    }
}

void List(ClipReader& reader)
{
    std::vector<std::string> names = reader.Names();
    std::sort(names.begin(), names.end());
    std::puts("clip\tchildren\tlabels\tframes");
    for (const std::string& name : names) {
        const auto clip = reader.Find(name);
        Line line;
        Collect(*clip, "", line);
        std::printf("%s\t%s\t%s\t%d\n", name.c_str(), Text::Join(line.children, " ").c_str(),
                    Text::Join(line.labels, " ").c_str(), clip->frames);
    }
}

/// The frames that tell most about a clip, each with what it is, and some between them.
std::map<int, std::string> TellingFrames(const Timeline& clip)
{
    constexpr int BETWEEN = 6;
    std::map<int, std::string> frames;
    // Spreads up to seven frames evenly from the first to the last. With 25 frames these are 1, 5,
    // 9, 13, 17, 21 and 25; with 3 frames several steps fall on the same key and leave 1, 2 and 3.
    for (int i = 0; i <= BETWEEN; i++)
        frames[1 + (clip.frames - 1) * i / BETWEEN] = "";
    // Appending lets a frame keep everything known about it, such as "open stop".
    for (const Clip::Label& label : clip.labels)
        frames[label.frame] += label.name;
    for (const FrameAction& action : clip.actions)
        if (action.stop)
            frames[action.frame] += " stop";
    // This has to come last, so that a frame that jumps away is dropped even if it has a label or
    // was one of the evenly spread ones.
    for (const FrameAction& action : clip.actions)
        if (action.go) // is never seen
            frames.erase(action.frame);
    return frames;
}

constexpr int CELL = 360;
constexpr int MARGIN = 30;
constexpr int COLUMNS = 4;
constexpr uint32_t GROUND = 0xFF9DB8C9;

Ref<Picture> Draw(const Ref<Clip>& clip, const std::map<int, std::string>& frames)
{
    // A first pass finds the room that all the frames need together. One scale and one centre then
    // serve every cell, so that movement between frames shows in the picture.
    Rect room;
    for (const auto& [frame, title] : frames) {
        clip->GoToAndStop(frame);
        room = room.Union(clip->Bounds());
    }
    // Enlarges at most twice. Room of 720 by 180 gives min(2, 0.5, 2) = 0.5. The lower bound of 1
    // avoids a division by zero when nothing has a size.
    const double scale = std::min({2.0, CELL / std::max(1.0, room.width), CELL / std::max(1.0, room.height)});
    // Rounds up, so that the last row may be partly filled: 7 frames take 4 columns and 2 rows.
    const int columns = std::min(COLUMNS, int(frames.size())),
              rows = (int(frames.size()) + columns - 1) / columns;
    auto sheet = Make<Picture>(columns * (CELL + MARGIN), rows * (CELL + MARGIN), GROUND);
    int cell = 0, beat = 1;
    for (const auto& [frame, title] : frames) {
        clip->GoToAndStop(frame);
        // The map is in ascending order, so `beat` only has to move forward. Going from frame 1 to
        // frame 5 takes four advances.
        for (; beat < frame; beat++) // what lies inside plays along
            Clip::AdvanceAll();
        const int column = cell % columns, row = cell / columns;
        const Point corner = {column * double(CELL + MARGIN), row * double(CELL + MARGIN)};
        cell++;
        Matrix matrix;
        // Puts the centre of the room at the origin before scaling, then moves it to the middle of
        // the cell. The second cell begins at x = 390, so its middle is at 585.
        matrix.Translate(-room.Centre().x, -room.Centre().y).Scale(scale, scale);
        matrix.Translate(corner.x + (CELL + MARGIN) / 2.0, corner.y + (CELL + MARGIN) / 2.0);
        sheet->Draw(*clip, matrix);
        const auto text = Make<TextField>(TextFormat{.size = 16});
        text->SetText(std::to_string(frame) + " " + title);
        sheet->Draw(*text, Matrix().Translate(corner.x + 4, corner.y));
    }
    return sheet;
}

} // namespace

int main(int argc, char** argv)
{
    try {
        const Bytes pack = Files::Read(Files::Join(Device::ProgramFolder(), "app/clips.pack"));
        ClipReader reader(pack, ClipReader::Classes::NONE);
        if (argc == 1) {
            List(reader);
            return 0;
        }
        if (argc != 3)
            throw Error("name a clip and the picture to make, or nothing for a list");
        const auto timeline = reader.Find(argv[1]);
        if (!timeline)
            throw Error(std::string("there is no clip ") + argv[1]);
        // The timeline only tells which frames to draw. Drawing needs a live clip that can be
        // moved from frame to frame, hence the second reading of the pack.
        const auto clip = ClipLibrary::Read(pack)->Find(argv[1]).New();
        Files::Write(argv[2], Draw(clip, TellingFrames(*timeline))->EncodePng());
        return 0;
    } catch (const std::exception& error) {
        std::fprintf(stderr, "clips: %s\n", error.what());
        return 1;
    }
}
