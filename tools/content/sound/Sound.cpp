#include "content/Workshop.h"
#include "content/sound/Studio.h"

#include "runtime/sound/SoundWriter.h"

namespace Content
{

namespace
{

/// Renders a sound that is written inline, or in a `score` file that several descriptions can share. The
/// `volume` beside a `score` multiplies the one in the file.
Bytes MakeSound(const Element& element, Workshop& workshop)
{
    if (!element.Has("score"))
        return Runtime::EncodeSound(Perform(ReadScore(element)), Runtime::SoundKind::MP3);
    element.Expect({"name", "score", "volume"});
    const std::string path = workshop.Find(element, element.Text("score"));
    Score score = ReadScore(Element::Read(path, Runtime::Files::ReadText(path)));
    score.volume *= element.Number("volume", 1);
    return Runtime::EncodeSound(Perform(score), Runtime::SoundKind::MP3);
}

const Kind SOUND("sound", ".mp3", MakeSound);

} // namespace

} // namespace Content
