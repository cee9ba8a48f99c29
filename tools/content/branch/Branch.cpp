/*
 * Turns a branch description and its shared files into the XML document that the hub reads.
 * MakeBranch first sorts the elements into lists with TakeParts, then loads the declared kinds,
 * and hands both to Document, whose constructor writes everything: the header first, then one
 * scene after another. Each element's kind decides which of its attributes are fields, which
 * children are nested elements, and what is left to be a setting. Habits lend fields and settings
 * to the elements that name them in `like`. Mistakes are reported through Fail on the element
 * concerned.
 */
#include "content/branch/Branch.h"

#include "content/branch/Keywords.h"
#include "content/branch/Kinds.h"
#include "content/branch/References.h"

#include "runtime/base/Numbers.h"
#include "runtime/base/Text.h"

#include <algorithm>
#include <cmath>
#include <filesystem>

namespace Content
{

namespace
{

namespace Text = Runtime::Text;
using Runtime::Xml;
using Runtime::Numbers::ToText;
using Names = std::set<std::string>;

// Used twice, and both uses must agree: TakeParts assumes it as the scale of pictures, and the
// document states its inverse, 1 / 2 = 0.5, as the global scale.
constexpr int DENSITY = 2;                 // picture pixels per design unit
constexpr const char* RAW = "raw";         // its content is copied into the document
constexpr const char* SETTING = "setting"; // a setting in the document's own form

/// What the numbers of an element are multiplied by.
struct Measure
{
    // `place` applies to fields of type PLACE, `scale` to SCALE and FACTOR. The defaults leave
    // numbers as they are, which suits the branch and its scenes.
    double place = 1;
    double scale = 1;
};

double NumberIn(const Element& place, const Field& field, const std::string& text)
{
    const double number = Runtime::Numbers::WholeReal(text);
    if (!std::isfinite(number))
        place.Fail(field.name + " is no number: \"" + text + "\"");
    return number;
}

// The suffix lets WriteScale make two entries from one field.
void Write(const Field& field, const char* suffix, const std::string& value, Xml xml)
{
    if (field.is_attribute)
        xml.SetAttribute(field.written + suffix, value);
    else
        xml.Add(field.written + suffix, value);
}

void WriteScale(const Element& place, const Field& field, const std::string& text, double factor, Xml xml)
{
    // A single number is both the front and the back, so "2" means 2 for x and y, while "2 3"
    // means x = 2 and y = 3.
    const std::vector<std::string> sides = Text::Split(text, " ");
    const double x = Runtime::Numbers::WholeReal(sides.front()),
                 y = Runtime::Numbers::WholeReal(sides.back());
    // The product tests both sides at once: it is not finite if either side is not, and 0 if
    // either side is 0. With "1 2 3" the front and back would pass, so the count is tested as
    // well.
    if (sides.size() > 2 || !std::isfinite(x * y) || x * y == 0)
        place.Fail(field.name + " is one number or two, and not 0");
    // With a factor of 0.5, "2 3" is written as 1 for x and 1.5 for y.
    Write(field, "_x", ToText(x * factor), xml);
    Write(field, "_y", ToText(y * factor), xml);
}

/// The hub would ignore a setting that was meant as one of the document's own elements.
void CheckKeyword(const Element& place, const std::string& keyword, const ElementKind& kind)
{
    // AddObject writes the type and subtype itself, and AddScene the depth index.
    if (kind.is_object && (keyword == "type" || keyword == "subtype" || keyword == "depth_index"))
        place.Fail(keyword + " is no setting; it follows from the kind and place of the object");
    // Both names of a field are refused, the one used in descriptions and the one in the document.
    // A scale is written as two entries, so those names are refused too.
    for (const Field& field : kind.fields) {
        const bool is_side = field.type == Field::SCALE &&
                             (keyword == field.written + "_x" || keyword == field.written + "_y");
        if (keyword == field.name || keyword == field.written || is_side)
            place.Fail(keyword + " is no setting; write the attribute " + field.name);
    }
    if (!IsReadByCode(keyword))
        place.Fail("the hub knows no setting " + keyword);
}

[[noreturn]] void FailAsUnknown(const Element& child, const ElementKind& around)
{
    child.Fail("<" + child.Name() + "> is not declared for this <" + around.name + ">; it knows " +
               around.ChildNames());
}

/// Writes the document that the hub reads, and checks every name on the way.
class Document
{
public:
    Document(const Element& branch, const BranchParts& parts, const DeclaredKinds& kinds);
    std::string Markup() const
    {
        return "<?xml version=\"1.0\" encoding=\"utf-8\"?>\n" + root.ToText() + "\n";
    }

private:
    void AddScene(const Element& scene, Xml xml);
    bool AddChild(const Element& child, const ElementKind& around, double zoom, Xml xml);
    void AddObject(const Element& object, const ElementKind& kind, double zoom, Xml xml);
    void AddData(const Element& element, const ElementKind& kind, Xml xml);
    void AddCopy(const Element& element, Xml parent);
    void AddFields(const Element& owner, const ElementKind& kind, Measure measure, Xml xml);
    void AddField(const Element& place, const Field& field, Measure measure, Xml xml);
    void AddSettings(const Element& owner, const ElementKind& kind, const Names& built_in,
                     const std::vector<Element>& children, Xml xml);
    Names AddOwnSettings(const Element& source, const std::vector<Element>& children, const ElementKind& kind,
                         const Names& left_out, Xml settings);
    void AddItem(const Element& place, const std::string& name, const std::string& value, Xml setting);
    bool LooksLikeSetting(const Element& child) const;
    std::vector<Element> HabitsOf(const Element& owner) const;
    Element SourceOf(const Element& owner, const std::string& attribute) const;
    double DensityOf(const Element& element, const ElementKind& kind) const;

    // Only a reference, so the kinds must outlive the document; MakeBranch keeps them in a local
    // variable meanwhile.
    const DeclaredKinds& kinds;
    References references;
    std::map<std::string, Element> habits;
    // Xml values are passed by copy, yet what the methods add to them ends up in this tree: they
    // act as handles to its nodes.
    Xml root = Xml::New("data");
};

Document::Document(const Element& branch, const BranchParts& parts, const DeclaredKinds& kinds)
    : kinds(kinds)
    , references(int(branch.Number("id", 0)), parts)
{
    // A missing id counts as 0 and fails below, as does a fraction such as 0.5, which the
    // conversion cuts to 0.
    const int id = int(branch.Number("id", 0));
    if (id <= 0)
        branch.Fail("a branch needs an id above 0");
    // Must come before the first AddFields, which searches the habits. Of two habits with one name
    // the first stays, and as the branch's own elements precede those of shared files, a branch
    // can override a shared habit.
    for (const Element& habit : parts.habits)
        habits.emplace(habit.Text("name"), habit);

    const ElementKind kind = kinds.OfBranch();
    Xml app = root.Add("app_data");
    app.Add("id", ToText(id));
    app.Add("title", branch.Text("title"));
    app.Add("global_assets_scale", ToText(1.0 / DENSITY));
    AddFields(branch, kind, {}, app);
    // Stricter than scenes and objects are: an undeclared element passes only if it is a
    // <setting>, which AddSettings writes below. The short form, with the keyword as the element's
    // name, is refused here.
    for (const Element& child : parts.header)
        if (!AddChild(child, kind, 1, app) && child.Name() != SETTING)
            child.Fail("<" + child.Name() + "> is not known; there are scene, habit, smart, setting, " +
                       kind.ChildNames() + ", " + Kind::Names());
    // The id and title are written above, and TakeParts has used `art` and `with`, so none of them
    // may turn into a setting.
    AddSettings(branch, kind, {"id", "title", "art", "with"}, parts.header, app);
    // Runs after the header has resolved its references and before any scene starts, as each scene
    // ends by writing its own used files.
    references.ShareUsedFiles();
    for (const Element& scene : parts.scenes)
        AddScene(scene, app.Add("template_data"));
}

void Document::AddScene(const Element& scene, Xml xml)
{
    if (!scene.Has("template"))
        scene.Fail("a scene needs the number of its template");
    const int template_number = int(scene.Number("template", 0));
    // A template exists if its source folder does: number 7 needs src/templates/Template7.
    if (!Runtime::Files::Exists("src/templates/Template" + ToText(template_number)))
        scene.Fail("there is no template " + ToText(template_number));
    const ElementKind kind = kinds.OfScene(template_number);
    xml.Add("template", ToText(template_number));
    xml.Add("title", scene.Text("name"));
    xml.Add("scene_id", references.SceneId(scene, scene.Text("name")));
    AddFields(scene, kind, {}, xml);
    // This pass also deals with the children that are neither declared nor raw, which is why the
    // result of AddChild is not examined in the loop below.
    AddSettings(scene, kind, {"name", "template"}, scene.Children(), xml);

    // Children written as "object" are gathered here and numbered from 0 in the order of the
    // description. Other children go directly into the scene and take no number, so they leave no
    // gaps in the depths.
    Xml objects = xml.Add("objects");
    int depth = 0;
    for (const Element& child : scene.Children()) {
        const ElementKind* child_kind = kind.FindChild(child.Name());
        if (child_kind && child_kind->written == "object") {
            Xml object = objects.Add("object");
            AddObject(child, *child_kind, 1, object);
            object.Add("depth_index", ToText(depth++));
        } else {
            AddChild(child, kind, 1, xml);
        }
    }
    // Has to be last: the fields, settings and objects above are what resolves the scene's files.
    references.WriteUsedFiles(xml.Add("resources"));
}

/// Returns false, and adds nothing, for an element that is neither declared nor raw.
bool Document::AddChild(const Element& child, const ElementKind& around, double zoom, Xml xml)
{
    // The <raw> element itself is not written; its children are copied to the place where it
    // stands.
    if (child.Name() == RAW) {
        child.Expect({});
        for (const Element& element : child.Children())
            AddCopy(element, xml);
        return true;
    }
    // An object starts out empty and is filled by AddObject, while a data element carries its own
    // text, with references resolved.
    const ElementKind* kind = around.FindChild(child.Name());
    if (kind && kind->is_object)
        AddObject(child, *kind, zoom, xml.Add(kind->written));
    else if (kind)
        AddData(child, *kind, xml.Add(kind->written, references.Resolve(child, child.Content())));
    return kind != nullptr;
}

/// `zoom` undoes the scale of the enclosing object.
void Document::AddObject(const Element& object, const ElementKind& kind, double zoom, Xml xml)
{
    // A picture with 2 pixels per unit would appear twice as large, so at zoom 1 a scale of 1 is
    // written as 0.5. That would also shrink everything inside, so the children get the density as
    // their zoom: a child at x = 10 is written at 20, which the parent's 0.5 brings back to 10. A
    // child picture of density 2 gets the scale 2 / 2 = 1.
    const double density = DensityOf(object, kind);
    xml.Add("type", kind.type);
    xml.Add("subtype", ToText(kind.subtype));
    AddFields(object, kind, {zoom, zoom / density}, xml);
    AddSettings(object, kind, {}, object.Children(), xml);
    for (const Element& child : object.Children())
        AddChild(child, kind, density, xml);
}

/// An element of plain data has no settings, so everything in it must be declared.
void Document::AddData(const Element& element, const ElementKind& kind, Xml xml)
{
    // Checked before anything is written from the attributes, because AddFields looks only for
    // declared names and would pass over a misspelt one in silence.
    for (const auto& [name, value] : element.Attributes())
        if (!kind.FindField(name))
            element.Fail("<" + kind.name + "> has no field " + name);
    AddFields(element, kind, {1, 1 / DensityOf(element, kind)}, xml);
    for (const Element& child : element.Children())
        if (!AddChild(child, kind, 1, xml))
            FailAsUnknown(child, kind);
}

// Copies names without checking them against any declaration, but passes the text and each
// attribute value through Resolve, so references work at every depth.
void Document::AddCopy(const Element& element, Xml parent)
{
    Xml copy = parent.Add(element.Name(), references.Resolve(element, element.Content()));
    for (const auto& [name, value] : element.Attributes())
        copy.SetAttribute(name, references.Resolve(element, value));
    for (const Element& child : element.Children())
        AddCopy(child, copy);
}

void Document::AddFields(const Element& owner, const ElementKind& kind, Measure measure, Xml xml)
{
    for (const Field& field : kind.fields) {
        // Searched anew for each field, so an object can take one field from itself and another
        // from a habit. The order is the owner, its habits, then the default; a required field
        // fails only if all three are missing.
        const Element source = SourceOf(owner, field.name);
        // The source is passed on instead of the owner, so that a bad value is reported at the
        // element that holds it, which may be a habit.
        if (source.Has(field.name.c_str()) || field.fallback)
            AddField(source, field, measure, xml);
        else if (field.is_required)
            owner.Fail("<" + kind.name + "> needs the attribute " + field.name);
    }
}

void Document::AddField(const Element& place, const Field& field, Measure measure, Xml xml)
{
    // A default for a file or scene is written as it stands, since there is no given name to look
    // up. Defaults of the other types take the same path as given values: text is resolved, and
    // numbers are checked and multiplied.
    const bool is_given = place.Has(field.name.c_str());
    const std::string text = is_given ? place.Text(field.name.c_str()) : field.fallback.value_or("");
    switch (field.type) {
    case Field::TEXT:
        return Write(field, "", references.Resolve(place, text), xml);
    case Field::NUMBER:
        return Write(field, "", ToText(NumberIn(place, field, text)), xml);
    case Field::FILE:
        return Write(field, "", is_given ? "res" + references.FileId(place, text) : text, xml);
    case Field::SCENE:
        return Write(field, "", is_given ? references.SceneId(place, text) : text, xml);
    case Field::PLACE:
        return Write(field, "", ToText(NumberIn(place, field, text) * measure.place), xml);
    case Field::SCALE:
        return WriteScale(place, field, text, measure.scale, xml);
    case Field::FACTOR:
        return Write(field, "", ToText(NumberIn(place, field, text) * measure.scale), xml);
    }
}

/// Writes the owner's settings, then those of its habits whose keywords are still free: of two settings with
/// one keyword the hub would pick one at random. The caller has written the `built_in` attributes.
void Document::AddSettings(const Element& owner, const ElementKind& kind, const Names& built_in,
                           const std::vector<Element>& children, Xml xml)
{
    Xml settings = xml.Add("settings");
    // `like` only names the habits, so it is never a setting of its own.
    Names left_out = built_in;
    left_out.insert("like");
    Names given = AddOwnSettings(owner, children, kind, left_out, settings);
    // Added after the owner's pass, so that it affects only the habits: the name of a habit
    // identifies it and must not become a setting of the owner.
    given.insert("name");
    for (const Element& habit : HabitsOf(owner)) {
        // AddOwnSettings skips raw and declared children because AddChild normally writes them,
        // but nothing calls AddChild for a habit. Without this test they would vanish unnoticed.
        for (const Element& child : habit.Children())
            if (child.Name() == RAW || kind.FindChild(child.Name()))
                child.Fail("a habit holds only settings and fields, no <" + child.Name() + ">");
        // The keywords of this habit are barred from the next ones. With like="a b" and a `speed`
        // in both, the one from a is written, unless the owner has its own.
        given.merge(AddOwnSettings(habit, habit.Children(), kind, given, settings));
    }
}

/// Writes each attribute as a setting with one value, and each child element as a setting with one item per
/// attribute. Returns their keywords.
Names Document::AddOwnSettings(const Element& source, const std::vector<Element>& children,
                               const ElementKind& kind, const Names& left_out, Xml settings)
{
    Names keywords;
    // Opens a setting that holds only its keyword, after checking and noting that keyword; the
    // callers add the items.
    const auto add = [&](const Element& place, const std::string& keyword) {
        CheckKeyword(place, keyword, kind);
        keywords.insert(keyword);
        Xml setting = settings.Add(SETTING);
        setting.SetAttribute("keyword", keyword);
        return setting;
    };
    // Fields are left to AddFields. An attribute speed="3" becomes the keyword speed with an item
    // named value, while a value ending in .mp3 goes into an item named sound_res.
    for (const auto& [keyword, value] : source.Attributes())
        if (!left_out.count(keyword) && !kind.FindField(keyword))
            AddItem(source, value.ends_with(".mp3") ? "sound_res" : "value", value, add(source, keyword));
    for (const Element& child : children) {
        // The long form names its keyword in an attribute, the short form by the element's own
        // name.
        const std::string keyword = child.Name() == SETTING ? child.Text("keyword") : child.Name();
        // Raw and declared children are written by AddChild. A keyword in `left_out` has been
        // written already or has another use.
        if (child.Name() == RAW || kind.FindChild(child.Name()) || left_out.count(keyword))
            continue;
        // The long form is copied whole, so neither its keyword nor its items are compared with
        // the words in the code. That makes it the way to write a setting which the checks would
        // refuse.
        if (child.Name() == SETTING) {
            if (keyword.empty())
                child.Fail("a <setting> needs a keyword");
            keywords.insert(keyword);
            AddCopy(child, settings);
        } else if (LooksLikeSetting(child)) {
            const Xml setting = add(child, keyword);
            for (const auto& [name, value] : child.Attributes())
                AddItem(child, name, value, setting);
        } else {
            FailAsUnknown(child, kind);
        }
    }
    return keywords;
}

void Document::AddItem(const Element& place, const std::string& name, const std::string& value, Xml setting)
{
    if (!IsReadByCode(name))
        place.Fail("the hub reads no " + name + " of a setting");
    Xml item = setting.Add("item");
    item.SetAttribute("name", name);
    item.SetAttribute("value", references.Resolve(place, value));
}

/// Settings are not declared, so only its form distinguishes one from a misspelt or misplaced object.
bool Document::LooksLikeSetting(const Element& child) const
{
    // A setting has attributes, no inner content and no hyphen in its name.
    if (child.Attributes().empty() || !child.Inner().empty() || child.Name().find('-') != std::string::npos)
        return false;
    // These attributes belong to objects, so an element with one of them is taken for a misplaced
    // object even if it also has a value.
    if (child.Has("shows") || child.Has("like") || child.Has("x") || child.Has("y"))
        return false;
    // The first three attributes settle the matter. Without them the name decides: if any template
    // declares an object of that name, the element is probably in the wrong scene. A name accepted
    // here must still pass CheckKeyword.
    return child.Has("value") || child.Has("keyword") || child.Has("sound_res") ||
           !kinds.IsObjectOfAnyScene(child.Name());
}

std::vector<Element> Document::HabitsOf(const Element& owner) const
{
    std::vector<Element> found;
    // The order in `like` is the order of precedence for fields and settings alike. A habit's own
    // `like` is not followed, so habits do not build on each other.
    for (const std::string& name : Words(owner.Text("like"))) {
        const auto habit = habits.find(name);
        if (habit == habits.end())
            owner.Fail("there is no habit " + name);
        found.push_back(habit->second);
    }
    return found;
}

/// Returns the owner, unless it lacks the attribute and one of its habits has it.
Element Document::SourceOf(const Element& owner, const std::string& attribute) const
{
    // The name is exempt, as every owner without one would otherwise take that of its first habit.
    if (!owner.Has(attribute.c_str()) && attribute != "name")
        for (const Element& habit : HabitsOf(owner))
            if (habit.Has(attribute.c_str()))
                return habit;
    return owner;
}

/// At scale 1 a picture is as large as it was described, however many pixels it has.
double Document::DensityOf(const Element& element, const ElementKind& kind) const
{
    // The picture may come from a habit, just as the written field does; the two must agree or the
    // scale would fit another picture. Without a picture the kind's own density counts.
    const Element source = SourceOf(element, "shows");
    return source.Has("shows") ? references.DensityOf(source, source.Text("shows")) : kind.empty_density;
}

void TakeParts(const Element& group, BranchParts& parts)
{
    for (Element element : group.Children()) {
        const std::string name = element.Name();
        // The art is that of the group at hand, so a picture in a shared file follows the shared
        // file's `art` and not that of the branch.
        if (name == "picture") {
            element.Assume("scale", ToText(DENSITY));
            element.Assume("art", group.Text("art"));
        }
        if (name == "scene")
            parts.scenes.push_back(element);
        else if (name == "habit")
            parts.habits.push_back(element);
        else if (name == "smart")
            parts.smart.push_back(element);
        else if (Kind::Find(name) || name == "archive" || name == "folder")
            parts.files.push_back(element);
        else
            parts.header.push_back(element);
    }
    // Follows the group's own elements, which therefore stand first in each list.
    for (const std::string& name : Words(group.Text("with"))) {
        // This workshop is thrown away, and the input noted in it too. MakeBranch records the
        // paths in `shared` with the real one.
        const std::string path = Workshop().Find(group, name);
        // Compares the files on disk rather than the spelling of their paths, so one file reached
        // by two routes is still read once.
        const auto is_same = [&](const std::string& other) {
            return std::filesystem::equivalent(path, other);
        };
        if (std::ranges::any_of(parts.shared, is_same))
            continue;
        // Noted before the file is read, so that two files that name each other in `with` do not
        // recurse for ever.
        parts.shared.push_back(path);
        TakeParts(Element::Read(path, Runtime::Files::ReadText(path)), parts);
    }
}

Bytes MakeBranch(const Element& element, Workshop& workshop)
{
    // The parts and kinds are kept in variables until the markup is done, as the document refers
    // to them while it is built.
    const BranchParts parts(element);
    for (const std::string& path : parts.shared)
        workshop.Uses(path);
    const DeclaredKinds kinds(workshop);
    const std::string markup = Document(element, parts, kinds).Markup();
    return Bytes(markup.begin(), markup.end());
}

const Kind BRANCH("branch", ".xml", MakeBranch);

} // namespace

BranchParts::BranchParts(const Element& branch)
{
    TakeParts(branch, *this);
}

} // namespace Content
