#include "content/Plan.h"
#include "content/Workshop.h"

#include "runtime/base/Text.h"
#include "runtime/picture/Picture.h"
#include "runtime/sound/Sound.h"

namespace Content
{

namespace
{

/// Throws if the hub can't read the file, which may hold something else than its name says: many a "cow.png"
/// from the web is a WebP picture.
void Check(const std::string& name, const Bytes& bytes)
{
    const auto ends = [name = Runtime::Text::Lower(name)](auto... endings) {
        return (name.ends_with(endings) || ...);
    };
    if (ends(".png", ".jpg", ".jpeg", ".gif"))
        Runtime::Picture::Decode(bytes);
    else if (ends(".mp3"))
        Runtime::Sound::Read(bytes);
}

/// Copies a file unchanged.
Bytes CopyFile(const Element& element, Workshop& workshop)
{
    element.Expect({"name", "from"});
    const std::string name = element.Text("from", element.Text("name").c_str());
    Bytes bytes = Runtime::Files::Read(workshop.Find(element, name));
    Check(FileName(element), bytes);
    return bytes;
}

const Kind FILE("file", "", CopyFile);

} // namespace

} // namespace Content
