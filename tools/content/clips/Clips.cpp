#include "content/Workshop.h"

#include "runtime/base/Text.h"

namespace Content
{

namespace
{

namespace Files = Runtime::Files;

/// Adds all clip files in a folder and its subfolders.
void AddFolder(const std::string& folder, std::vector<Runtime::ClipSource>& clips, Workshop& workshop)
{
    workshop.Uses(folder); // so that a new file is noticed
    for (const Files::Entry& entry : Files::List(folder)) {
        const std::string path = Files::Join(folder, entry.name);
        if (entry.is_folder)
            AddFolder(path, clips, workshop);
        else if (entry.name.ends_with(".clips.xml"))
            clips.push_back(workshop.Clips(path));
    }
}

/// Packs one clip file, or all those in a folder, together with the palette and the files in `art`. Pictures
/// are looked for next to the files that show them.
Bytes MakeClips(const Element& element, Workshop& workshop)
{
    element.Expect({"name", "from", "art"});
    std::vector<Runtime::ClipSource> clips = {workshop.Palette()};
    for (const std::string& art : Runtime::Text::Split(element.Text("art"), " "))
        if (!art.empty())
            clips.push_back(workshop.Clips(workshop.Find(element, art)));
    const std::string from = workshop.Find(element, element.Text("from"));
    if (Files::IsFolder(from))
        AddFolder(from, clips, workshop);
    else
        clips.push_back(workshop.Clips(from));
    return Runtime::PackClips(clips, Icon);
}

const Kind CLIPS("clips", ".swf", MakeClips);

} // namespace

} // namespace Content
