#include "runtime/picture/Picture.h"

#include "content/Workshop.h"

#include "runtime/base/Numbers.h"
#include "runtime/base/Text.h"
#include "runtime/display/Clip.h"

namespace Content
{

namespace
{

using Runtime::Picture;
using Runtime::Ref;

/// Returns the clip markup for a picture, whose top-left corner is (0, 0). Behind the element's content goes
/// the icon that it names, filling the picture, or the clip that it names, centred.
std::string ClipMarkup(const Element& element, double width, double height)
{
    using Runtime::Numbers::ToText;
    const auto attribute = [](const std::string& name, const std::string& value) {
        return value.empty() ? "" : " " + name + "=\"" + value + "\"";
    };
    const std::string place = attribute("x", ToText(width / 2)) + attribute("y", ToText(height / 2)) +
                              attribute("tint", element.Text("tint"));
    std::string markup;
    if (element.Has("clip"))
        markup += "<use" + attribute("clip", element.Text("clip")) + place + "/>";
    if (element.Has("icon"))
        markup += "<use" + attribute("icon", element.Text("icon")) +
                  attribute("size", ToText(std::min(width, height))) + place + "/>";
    markup += element.Inner();
    return "<clips><clip name=\"picture\">" + markup + "</clip></clips>";
}

Bytes MakePicture(const Element& element, Workshop& workshop)
{
    element.Expect({"name", "icon", "clip", "tint", "size", "width", "height", "scale", "quality", "art"});
    const double size = element.Number("size", 0);
    const double width = element.Number("width", size), height = element.Number("height", size);
    const double scale = element.Number("scale", 1);
    if (!(width > 0 && height > 0 && scale > 0))
        element.Fail("a picture needs a size, or a width and a height");

    std::vector<Runtime::ClipSource> clips = {workshop.Palette()};
    for (const std::string& art : Runtime::Text::Split(element.Text("art"), " "))
        if (!art.empty())
            clips.push_back(workshop.Clips(workshop.Find(element, art)));
    clips.push_back({element.File(), ClipMarkup(element, width, height)});
    workshop.UsesPictures(clips.back());

    const Ref<Runtime::Clip> drawing =
        Runtime::ClipLibrary::Read(Runtime::PackClips(clips, Icon))->Root().New();
    const Ref<Picture> picture = Runtime::Make<Picture>(width * scale, height * scale);
    const bool is_jpeg = element.Text("name").ends_with(".jpg");
    if (is_jpeg)
        picture->Fill(picture->Bounds(), 0xFFFFFFFF);
    picture->Draw(*drawing, Runtime::Matrix().Scale(scale, scale));
    return is_jpeg ? picture->EncodeJpeg(int(element.Number("quality", 88))) : picture->EncodePng();
}

const Kind PICTURE("picture", ".png", MakePicture);

} // namespace

} // namespace Content
