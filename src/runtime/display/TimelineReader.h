#pragma once

#include "runtime/data/Xml.h"
#include "runtime/display/Timeline.h"

#include <map>

namespace Runtime
{

class ClipReader;

/// Reads one clip, either a symbol or a clip defined inline in another.
class TimelineReader
{
public:
    /// `path` names the clip in error messages. `home` is the namespace in which its names are looked up.
    TimelineReader(ClipReader& reader, const Xml& xml, const std::string& path, const std::string& home);
    ~TimelineReader();

    std::shared_ptr<const Timeline> Read(const std::string& symbol_name);

private:
    /// What an element inherits from the markup around it: a range of frames, and the motion of its group.
    struct Scope
    {
        int first = 1, last = INT_MAX;
        int motion = -1;
    };

    [[noreturn]] void Fail(const std::string& what) const { throw Error("ClipError", path + ": " + what); }
    using Words = std::vector<std::string_view>;
    void Count(); // counts one more element or key; throws if there are too many
    void CheckAttributes(const Xml& element, std::initializer_list<Words> known) const;
    double Number(const Xml& element, const std::string& attribute, double fallback) const;
    bool Flag(const Xml& element, const std::string& attribute) const;

    void ReadFrames();
    void ReadActions(const Xml& element, int frame);
    void CheckJumps() const;
    void Reach(int frame);
    int FrameAt(const std::string& text) const; // 0 for an unknown label
    int FrameAt(const Xml& element, const std::string& attribute, int fallback);

    void ReadContents(const Xml& parent, const Scope& scope);
    void ReadElement(const Xml& element, const Scope& scope);
    Element::Clips ReadClip(const Xml& element);
    Element::Clips ReadSymbol(const Xml& element);
    void ReadText(const Xml& element, Element& read);
    void JoinMasks();
    void FindChanging();

    Placing ReadPlacing(const Xml& element, const Placing& rest) const;
    std::vector<KeyFrame> ReadKeys(const Xml& parent, const Placing& rest, int first, bool all_labels);
    int ReadMotion(const Xml& element, const Scope& scope, bool is_group);

    ClipReader& reader;
    const Xml xml;
    const std::string path;
    const std::string home;

    std::shared_ptr<Timeline> timeline = std::make_shared<Timeline>();
    bool has_length = false;
    std::map<std::string, int, std::less<>> label_frames;
    std::vector<int> frame_starts; // the first frame of each <frame> element
    struct Named
    {
        int element;                   // the first element with that name
        std::map<int, int> frame_runs; // the frame ranges of all such elements; they never overlap
    };
    std::map<std::string, Named, std::less<>> named;
    std::vector<std::pair<int, std::string>> masked; // elements and the names of their masks
};

} // namespace Runtime
