/*
 * Turns a skeleton element into an archive of three files: the animation document, the texture
 * atlas and the texture picture. MakeSkeleton resolves the element, builds the rig, gestures and
 * puppet from the rig's description, and draws the parts on a sheet. PlayAll computes the frames
 * of the rig's animations, and AddFilms picks those that go into the document. The sheet is drawn
 * early because the atlas reads positions that Draw sets.
 */
#include "content/skeleton/Document.h"

#include "runtime/base/Text.h"
#include "runtime/data/Json.h"
#include "runtime/display/ClipPacker.h"
#include "runtime/files/Archive.h"

#include <algorithm>

namespace Content::Skeleton
{

namespace
{

using Films = std::map<std::string, Document::Film>;

// Puts the pictures of the rig's parts on one sheet, with clips from the palette and from each
// name in `art`. The result of Add is ignored, so a picture without a clip is simply left off the
// sheet.
Sheet DrawParts(const Element& element, const Rig& rig, double density, Workshop& workshop)
{
    std::vector<Runtime::ClipSource> clips = {workshop.Palette()};
    for (const std::string& art : Runtime::Text::Split(element.Text("art"), " "))
        clips.push_back(workshop.Clips(workshop.Find(element, art)));
    Sheet sheet(Runtime::ClipLibrary::Read(Runtime::PackClips(clips, Icon)), element.Text("look"), density);
    for (const Part& part : rig.Parts())
        for (const std::string& picture : part.pictures)
            sheet.Add(picture);
    return sheet;
}

/// Blends an animation's last frames toward `next`, the first frame of the animation that follows it.
void LeadInto(std::vector<Frame>& frames, const Frame& next, const Rig& rig)
{
    const size_t count = std::min<size_t>(12, frames.size());
    for (size_t i = 0; i < count; i++) {
        Frame& frame = frames[frames.size() - count + i];
        // With 12 frames, the first moves 1/12 of the way and the sixth half of it. The last one
        // moves all the way, so the next animation can start without a jump. A film of 5 frames is
        // blended throughout, in steps of a fifth.
        const double way = double(i + 1) / double(count);
        const auto mix = [way](double& from, double to) { from += (to - from) * way; };
        for (size_t bone = 0; bone < frame.bones.size(); bone++) {
            Placement& now = frame.bones[bone];
            const Placement& then = next.bones[bone];
            // A bone without a parent keeps its own position, so blending doesn't pull the whole
            // figure to where the next animation starts.
            if (rig.Bones()[bone].parent >= 0) {
                mix(now.x, then.x);
                mix(now.y, then.y);
            }
            // Takes the shorter way round: from 3 to -3 radians, the difference of -6 becomes
            // about 0.28, so the bone ends at 3.28, the same direction as -3.
            mix(now.rotation, now.rotation + std::remainder(then.rotation - now.rotation, 2 * Runtime::PI));
            mix(now.scale_x, then.scale_x);
            mix(now.scale_y, then.scale_y);
        }
    }
}

Films PlayAll(const Element& description, const Element& look, const Rig& rig, const Puppet& puppet)
{
    Films films;
    for (const Element& animation : description.Children("animation")) {
        animation.Expect({"name", "frames", "loop", "fade", "mirrors", "into"});
        Document::Film film;
        film.name = animation.Text("name");
        film.fade = animation.Number("fade", 0);
        film.loops = animation.Flag("loop");
        if (animation.Has("mirrors")) {
            // Films are added in the description's order, so only an animation further up can be
            // mirrored. Its loop and fade replace the ones read above, and its frames are copied
            // before any `into` blending.
            const auto other = films.find(animation.Text("mirrors"));
            if (other == films.end())
                animation.Fail("there is no animation " + animation.Text("mirrors") + " above");
            film.frames = Document::Mirror(other->second.frames, rig);
            film.loops = other->second.loops;
            film.fade = other->second.fade;
        } else {
            std::vector<Element> additions;
            for (const Element& addition : look.Children("animation"))
                if (addition.Text("name") == film.name)
                    additions.push_back(addition);
            film.frames = puppet.Play(animation, additions);
        }
        films[film.name] = std::move(film);
    }
    // This needs a second pass, because `into` may name an animation that comes later in the
    // description.
    for (const Element& animation : description.Children("animation"))
        if (animation.Has("into")) {
            const auto next = films.find(animation.Text("into"));
            if (next == films.end())
                animation.Fail("there is no animation " + animation.Text("into"));
            LeadInto(films[animation.Text("name")].frames, next->second.frames.front(), rig);
        }
    for (const Element& addition : look.Children("animation"))
        if (!films.count(addition.Text("name")))
            addition.Fail("the rig has no animation " + addition.Text("name"));
    return films;
}

/// Returns the element itself, or the one with the same name in the description that its `from` names.
Element FigureOf(const Element& element, Workshop& workshop)
{
    if (!element.Has("from"))
        return element;
    element.Expect({"name", "from", "plays"});
    const std::string path = workshop.Find(element, element.Text("from"));
    for (const Element& figure : Element::Read(path, Runtime::Files::ReadText(path)).Children("skeleton"))
        if (figure.Text("name") == element.Text("name"))
            return figure;
    element.Fail(path + " has no skeleton " + element.Text("name"));
}

/// Adds all animations of the rig, or those that `plays` lists under new names: "stand=36_stand_left
/// walk=41_running".
void AddFilms(const Element& element, const Element& description, const Films& films, Document& document)
{
    if (!element.Has("plays")) {
        // Goes through the description rather than `films`, whose map would give alphabetical
        // order.
        for (const Element& animation : description.Children("animation"))
            document.Add(films.at(animation.Text("name")));
        return;
    }
    for (const std::string& pair : Runtime::Text::Split(element.Text("plays"), " ")) {
        const std::vector<std::string> names = Runtime::Text::Split(pair, "=");
        // A pair without "=" is a single piece, both front and back, so the animation keeps its
        // name. The film is copied below, so one animation can be listed under several names.
        const auto found = films.find(names.back());
        if (found == films.end())
            element.Fail("the rig has no animation " + names.back());
        Document::Film film = found->second;
        film.name = names.front();
        document.Add(film);
    }
}

/// Builds a skeleton package: its document, its texture sheet and the sheet's atlas.
Bytes MakeSkeleton(const Element& package, Workshop& workshop)
{
    const Element element = FigureOf(package, workshop);
    element.Expect({"name", "rig", "art", "look", "plays"});
    element.ExpectChildren({"bone", "animation"});
    const std::string path = workshop.Find(element, element.Text("rig"));
    const Element description = Element::Read(path, Runtime::Files::ReadText(path));
    description.Expect({"density"});
    description.ExpectChildren({"bone", "order", "pose", "gesture", "animation"});

    const Rig rig(description, element);
    const Gestures gestures(description, rig);
    const Puppet puppet(rig, gestures);
    Sheet sheet = DrawParts(element, rig, description.Number("density", 1), workshop);
    const Runtime::Ref<Runtime::Picture> picture = sheet.Draw();

    const std::string name = element.Text("name");
    Document document(name, rig, puppet, sheet);
    // Takes `plays` from the package itself, not from the figure that its `from` led to, so
    // packages that share a figure can choose different animations.
    AddFilms(package, description, PlayAll(description, element, rig, puppet), document);

    const auto json = [](const Runtime::Value& value) {
        const std::string text = Runtime::Json::Write(value);
        return Bytes(text.begin(), text.end());
    };
    return Runtime::MakeArchive({{name + "_ske.json", json(document.Write())},
                                 {name + "_tex.json", json(sheet.Atlas(name))},
                                 {name + "_tex.png", picture->EncodePng()}});
}

const Kind SKELETON("skeleton", ".zip", MakeSkeleton);

} // namespace

} // namespace Content::Skeleton
