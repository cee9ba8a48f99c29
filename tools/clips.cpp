// Lists the clips of the application, or of the clip file that is named, as tab-separated text. Clips that
// are written inside another stand with their path.

#include "runtime/base/Text.h"
#include "runtime/device/Device.h"
#include "runtime/display/ClipReader.h"
#include "runtime/display/Timeline.h"

#include <algorithm>
#include <cstdio>

using namespace Runtime;

namespace
{

struct Line
{
    std::vector<std::string> children, labels;
};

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

std::string Quoted(const std::string& label)
{
    return label.find(' ') == std::string::npos ? label : '"' + label + '"';
}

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
        if (inner || !element.name.empty())
            line.children.push_back(path + name + ":" + KindOf(element));
        if (inner && (*inner)->name.empty())
            Collect(**inner, path + name + "/", line);
    }
}

} // namespace

int main(int argc, char** argv)
{
    try {
        const std::string path = argc > 1 ? argv[1] : Files::Join(Device::ProgramFolder(), "app/clips.pack");
        ClipReader reader(Files::Read(path), ClipReader::Classes::NONE);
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
        return 0;
    } catch (const std::exception& error) {
        std::fprintf(stderr, "clips: %s\n", error.what());
        return 1;
    }
}
