#include "content/branch/Branch.h"

#include "content/Plan.h"

#include "runtime/base/Numbers.h"
#include "runtime/base/Text.h"
#include "runtime/data/Xml.h"

#include <map>

namespace Content
{

namespace
{

namespace Text = Runtime::Text;
using Runtime::Xml;
using Runtime::Numbers::ToText;

constexpr int DENSITY = 2;          // pixels of a picture to a unit of the screen
constexpr int IDS_OF_BRANCH = 1000; // scenes and files count on from the branch's id times this

/// An element that stands for an object of a scene, and what the document calls that object.
struct ObjectKind
{
    const char* element;
    const char* type;
    int subtype;
    bool is_part = false; // of the object around it
};

constexpr ObjectKind OBJECT_KINDS[] = {
    {"image", "image", 0},
    {"card", "gameplay_obj", 2},
    {"target", "target", 25},
    {"tool", "tool", 8},
    {"timer", "timer", 62},
    {"progress-bar", "progress_bar", 41},
    {"link", "gameplay_obj", 12},
    {"walker", "player", 59},
    {"collectible", "correct_obj", 65},
    {"foreground", "foreground", 23},
    {"gift", "gift", 49},
    {"status-bar", "status_bar", 55},
    {"indicator", "image", 56, true},
    {"icon", "image", 57, true},
    {"lock_obj", "image", 0, true},
    {"scene_lock_obj", "image", 0, true},
};

/// Attributes that are elements in the document; all others are settings.
const std::map<std::string, std::string> OBJECT_FIELDS = {
    {"x", "pos_x"},       {"y", "pos_y"},       {"rotation", "rotation"},    {"opacity", "opacity"},
    {"area_x", "area_x"}, {"area_y", "area_y"}, {"area_scale", "area_scale"}};

const ObjectKind* ObjectKindOf(const Element& element)
{
    for (const ObjectKind& kind : OBJECT_KINDS)
        if (element.Name() == kind.element)
            return &kind;
    return nullptr;
}

void AddScale(const Element& object, double factor, Xml xml)
{
    const std::vector<std::string> sides = Text::Split(object.Text("scale", "1"), " ");
    const double x = Runtime::Numbers::WholeReal(sides.front()),
                 y = Runtime::Numbers::WholeReal(sides.back());
    if (sides.size() > 2 || !std::isfinite(x * y) || x * y == 0)
        object.Fail("scale is one number or two, and not 0");
    xml.Add("scale_x", ToText(x * factor));
    xml.Add("scale_y", ToText(y * factor));
}

/// Writes the document that the hub reads. Scenes and files get their numbers here, and every name is
/// checked.
class Document
{
public:
    Document(const Element& branch, const BranchParts& parts);
    std::string Markup() const
    {
        return "<?xml version=\"1.0\" encoding=\"utf-8\"?>\n" + root.ToText() + "\n";
    }

private:
    struct File
    {
        int id;
        double density;
    };
    using Names = std::set<std::string>;

    void AddScene(const Element& scene, Xml xml);
    void AddObject(const Element& object, const ObjectKind& kind, Xml xml, double zoom = 1);
    double DensityOf(const Element& object) const;
    void AddSettings(const Element& owner, Names fields, Xml xml);
    Names AddOwnSettings(const Element& owner, const Names& left_out, Xml settings);
    void AddItem(const Element& place, const std::string& name, const std::string& value, Xml setting);
    std::string Value(const Element& place, const std::string& text);
    std::string SceneId(const Element& place, const std::string& name) const;
    const File& FileOf(const Element& place, const std::string& name) const;

    Xml root = Xml::New("data");
    std::map<std::string, File> files;
    std::map<std::string, int> scenes;
    std::map<std::string, Element> habits;
    Names used; // the files of the scene that is being written
};

Document::Document(const Element& branch, const BranchParts& parts)
{
    const int id = int(branch.Number("id", 0));
    if (id <= 0)
        branch.Fail("a branch needs an id above 0");
    for (const Element& file : parts.files) {
        const int number = id * IDS_OF_BRANCH + int(files.size());
        files.emplace(FileName(file), File{number, file.Number("scale", 1)});
    }
    for (const Element& habit : parts.habits)
        habits.emplace(habit.Text("name"), habit);
    for (const Element& scene : parts.scenes) {
        const int number = id * IDS_OF_BRANCH + int(scenes.size());
        if (!scenes.emplace(scene.Text("name"), number).second)
            scene.Fail("there is a scene " + scene.Text("name") + " already");
    }

    Xml app = root.Add("app_data");
    app.Add("id", ToText(id));
    app.Add("title", branch.Text("title"));
    app.Add("global_assets_scale", ToText(1.0 / DENSITY));
    AddSettings(branch, {"id", "title", "art", "with"}, app);
    for (const Element& scene : parts.scenes)
        AddScene(scene, app.Add("template_data"));
}

void Document::AddScene(const Element& scene, Xml xml)
{
    used.clear();
    if (!scene.Has("template"))
        scene.Fail("a scene needs the number of its template");
    xml.Add("template", ToText(scene.Number("template", 0)));
    xml.Add("title", scene.Text("name"));
    xml.Add("scene_id", SceneId(scene, scene.Text("name")));
    if (scene.Has("next"))
        xml.Add("next_scene_id", SceneId(scene, scene.Text("next")));
    if (scene.Has("background"))
        xml.Add("background", Value(scene, scene.Text("background")));
    AddSettings(scene, {"name", "template", "next", "background"}, xml);

    Xml objects = xml.Add("objects");
    int depth = 0;
    for (const Element& child : scene.Children())
        if (const ObjectKind* kind = ObjectKindOf(child)) {
            if (kind->is_part)
                child.Fail("<" + child.Name() + "> belongs into another object");
            Xml object = objects.Add("object");
            AddObject(child, *kind, object);
            object.Add("depth_index", ToText(depth++));
        }

    Xml resources = xml.Add("resources");
    for (const std::string& name : used)
        resources.Add("resource", name).SetAttribute("id", ToText(files.at(name).id));
}

/// `zoom` undoes the scale of the object around it.
void Document::AddObject(const Element& object, const ObjectKind& kind, Xml xml, double zoom)
{
    xml.Add("type", kind.type);
    xml.Add("subtype", ToText(kind.subtype));
    xml.Add("img_id", object.Has("shows") ? Value(object, object.Text("shows")) : "0");
    Names fields = {"shows", "scale", "to"};
    for (const auto& [attribute, name] : OBJECT_FIELDS) {
        fields.insert(attribute);
        const bool is_place = attribute == "x" || attribute == "y";
        if (is_place || object.Has(attribute.c_str()))
            xml.Add(name, ToText(object.Number(attribute.c_str(), 0) * (is_place ? zoom : 1)));
    }
    AddScale(object, zoom / DensityOf(object), xml);
    if (object.Has("to"))
        xml.Add("link_scene_id", SceneId(object, object.Text("to")));
    AddSettings(object, fields, xml);
    for (const Element& child : object.Children())
        if (const ObjectKind* part = ObjectKindOf(child)) {
            if (!part->is_part)
                child.Fail("<" + child.Name() + "> belongs into a <scene>");
            AddObject(child, *part, xml.Add(child.Name()), DensityOf(object));
        }
}

/// At scale 1 a picture is as large as it was described, however many pixels it has. So is a card on a target
/// that names no picture, whose scale the hub takes for that of a vector clip and enlarges for pictures.
double Document::DensityOf(const Element& object) const
{
    if (object.Has("shows"))
        return FileOf(object, object.Text("shows")).density;
    return object.Name() == "target" ? DENSITY * DENSITY : 1;
}

/// Its own settings, then those of its habits that nobody before has given: of two settings with one keyword
/// the hub would draw one by lot.
void Document::AddSettings(const Element& owner, Names fields, Xml xml)
{
    Xml settings = xml.Add("settings");
    fields.insert("like");
    Names given = AddOwnSettings(owner, fields, settings);
    given.insert("name");
    for (const std::string& name : Text::Split(owner.Text("like"), " ")) {
        const auto habit = habits.find(name);
        if (habit != habits.end())
            given.merge(AddOwnSettings(habit->second, given, settings));
        else if (!name.empty())
            owner.Fail("there is no habit " + name);
    }
}

/// An attribute is a setting with one value, an element one with an item for each attribute. Gives their
/// keywords.
Document::Names Document::AddOwnSettings(const Element& owner, const Names& left_out, Xml settings)
{
    Names keywords;
    const auto add = [&](const std::string& keyword) {
        keywords.insert(keyword);
        Xml setting = settings.Add("setting");
        setting.SetAttribute("keyword", keyword);
        return setting;
    };
    for (const auto& [keyword, value] : owner.Attributes())
        if (!left_out.count(keyword))
            AddItem(owner, Text::EndsWith(value, ".mp3") ? "sound_res" : "value", value, add(keyword));
    for (const Element& child : owner.Name() == "branch" ? std::vector<Element>() : owner.Children())
        if (!ObjectKindOf(child) && !left_out.count(child.Name())) {
            const Xml setting = add(child.Name());
            for (const auto& [name, value] : child.Attributes())
                AddItem(child, name, value, setting);
        }
    return keywords;
}

void Document::AddItem(const Element& place, const std::string& name, const std::string& value, Xml setting)
{
    Xml item = setting.Add("item");
    item.SetAttribute("name", name);
    item.SetAttribute("value", Value(place, value));
}

/// "#name" means a scene, and a name with the ending of a file that file.
std::string Document::Value(const Element& place, const std::string& text)
{
    if (Text::StartsWith(text, "#"))
        return "[scene_id:" + SceneId(place, text.substr(1)) + "]";
    for (const char* ending : {".png", ".jpg", ".mp3", ".swf", ".zip"})
        if (Text::EndsWith(text, ending)) {
            const int id = FileOf(place, text).id;
            used.insert(text);
            return "res" + ToText(id);
        }
    return text;
}

std::string Document::SceneId(const Element& place, const std::string& name) const
{
    const auto scene = scenes.find(name);
    if (scene == scenes.end())
        place.Fail("the branch has no scene " + name);
    return ToText(scene->second);
}

const Document::File& Document::FileOf(const Element& place, const std::string& name) const
{
    const auto file = files.find(name);
    if (file == files.end())
        place.Fail("the branch has no file " + name);
    return file->second;
}

void TakeParts(const Element& group, BranchParts& parts)
{
    for (Element element : group.Children()) {
        if (element.Name() == "picture") {
            element.Assume("scale", ToText(DENSITY));
            element.Assume("art", group.Text("art"));
        }
        if (element.Name() == "scene")
            parts.scenes.push_back(element);
        else if (element.Name() == "habit")
            parts.habits.push_back(element);
        else
            parts.files.push_back(element);
    }
}

Bytes MakeBranch(const Element& element, Workshop& workshop)
{
    const BranchParts parts(element);
    if (!parts.shared.empty())
        workshop.Uses(parts.shared);
    const std::string markup = Document(element, parts).Markup();
    return Bytes(markup.begin(), markup.end());
}

const Kind BRANCH("branch", ".xml", MakeBranch);

} // namespace

BranchParts::BranchParts(const Element& branch)
{
    TakeParts(branch, *this);
    if (branch.Has("with")) {
        shared = Workshop().Find(branch, branch.Text("with"));
        TakeParts(Element::Read(shared, Runtime::Files::ReadText(shared)), *this);
    }
}

} // namespace Content
