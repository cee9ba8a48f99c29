/*
 * Reads the declarations in the .kinds.xml files of the source folders and assembles from them the
 * kinds that a branch or a scene may contain. The constructor loads and sorts the files; after
 * that OfBranch and OfScene each build a new tree from them. AddFile follows the `with`
 * attributes, while AddMembers and ReadKind call each other to descend into nested declarations.
 * Since Put lets a later declaration replace an earlier one, the order of merging decides which
 * one counts.
 */
#include "content/branch/Kinds.h"

#include "runtime/base/Text.h"

#include <algorithm>
#include <map>

namespace Content
{

namespace Files = Runtime::Files;
namespace Text = Runtime::Text;

namespace
{

// The order matters: ReadFolder takes the first entry as the framework, the only place where kinds
// may be declared for all scenes.
constexpr const char* FOLDERS[] = {"src/framework", "src/templates"};
constexpr const char* ENDING = ".kinds.xml";
constexpr const char* BRANCH = "branch";
constexpr const char* EVERY_OBJECT = "every-object";

const std::map<std::string, Field::Type> FIELD_TYPES = {
    {"text", Field::TEXT},   {"number", Field::NUMBER}, {"file", Field::FILE},    {"scene", Field::SCENE},
    {"place", Field::PLACE}, {"scale", Field::SCALE},   {"factor", Field::FACTOR}};

std::string Required(const Element& declaration, const char* attribute)
{
    // An empty attribute counts as missing.
    if (declaration.Text(attribute).empty())
        declaration.Fail("<" + declaration.Name() + "> needs a " + attribute);
    return declaration.Text(attribute);
}

Field ReadField(const Element& declaration)
{
    declaration.Expect({"name", "as", "is", "default", "required"});
    declaration.ExpectChildren({});
    Field field;
    field.name = Required(declaration, "name");
    field.written = declaration.Text("as", field.name.c_str());
    const auto type = FIELD_TYPES.find(declaration.Text("is", "text"));
    if (type == FIELD_TYPES.end())
        declaration.Fail("a field is text, number, file, scene, place, scale or factor");
    field.type = type->second;
    // Set only if the attribute is there, so that an empty default differs from none: AddFields
    // writes the field for the former and leaves it out for the latter.
    if (declaration.Has("default"))
        field.fallback = declaration.Text("default");
    field.is_required = declaration.Flag("required");
    field.is_attribute = declaration.Name() == "attribute";
    return field;
}

/// A later declaration takes the place of an earlier one with the same name.
template <class Member>
void Put(std::vector<Member>& members, Member member)
{
    // Replacing in place keeps the position of the earlier member, and with it the order in which
    // fields are written.
    const auto earlier = std::ranges::find(members, member.name, &Member::name);
    if (earlier == members.end())
        members.push_back(std::move(member));
    else
        *earlier = std::move(member);
}

bool IsForEveryScene(const Element& file)
{
    return !file.Has("template") && !file.Has("name");
}

/// `name` is the number of a template or the name of a set of kinds.
bool IsCalled(const Element& file, const std::string& name)
{
    // Compares whole words, so template="3 7" answers to 3 and to 7 but not to 37.
    return file.Text("name") == name || std::ranges::count(Words(file.Text("template")), name) > 0;
}

} // namespace

std::vector<std::string> Words(const std::string& list)
{
    std::vector<std::string> words = Text::Split(list, " ");
    // Several spaces in a row leave empty words behind: "a  b" must give two words, not three. A
    // missing attribute gives no words, so loops over its list do nothing.
    std::erase(words, "");
    return words;
}

const Field* ElementKind::FindField(const std::string& field) const
{
    // The pointer leads into this kind's own list, so it is valid only while the kind exists and
    // its fields stay unchanged. FindChild works the same way.
    const auto found = std::ranges::find(fields, field, &Field::name);
    return found == fields.end() ? nullptr : &*found;
}

const ElementKind* ElementKind::FindChild(const std::string& child) const
{
    const auto found = std::ranges::find(children, child, &ElementKind::name);
    return found == children.end() ? nullptr : &*found;
}

std::string ElementKind::ChildNames() const
{
    std::string names;
    for (const ElementKind& child : children)
        names += child.name + ", ";
    // Raw is allowed everywhere without a declaration, and it also closes the list after the last
    // comma.
    return names + "raw";
}

DeclaredKinds::DeclaredKinds(Workshop& workshop)
{
    for (const char* folder : FOLDERS)
        if (Files::Exists(folder))
            ReadFolder(folder, workshop);
    // Sorted by path, so that the result does not depend on the order in which folders are listed;
    // where two files declare the same name, that order decides.
    std::ranges::sort(files, {}, &Element::File);
}

void DeclaredKinds::ReadFolder(const std::string& folder, Workshop& workshop)
{
    workshop.Uses(folder); // so that a new file is noticed
    for (const Files::Entry& entry : Files::List(folder)) {
        const std::string path = Files::Join(folder, entry.name);
        if (entry.is_folder) {
            ReadFolder(path, workshop);
        } else if (path.ends_with(ENDING)) {
            workshop.Uses(path);
            // The reference holds only until the list grows again, so it must not be kept beyond
            // this step.
            const Element& file = files.emplace_back(Element::Read(path, Files::ReadText(path)));
            file.Expect({"template", "name", "with"});
            if (IsForEveryScene(file) && !path.starts_with(FOLDERS[0]))
                file.Fail("these kinds need the number of their template, or a name");
        }
    }
}

ElementKind DeclaredKinds::OfBranch() const
{
    ElementKind branch;
    branch.name = BRANCH;
    for (const Element& section : Shared(BRANCH))
        AddMembers(section, branch);
    return branch;
}

ElementKind DeclaredKinds::OfScene(int template_number) const
{
    ElementKind scene;
    scene.name = "scene";
    // Shared by both passes below. The files for every scene go first, so that those of the
    // template can replace their declarations.
    std::set<std::string> added;
    for (const Element& file : files)
        if (IsForEveryScene(file))
            AddFile(file, scene, added);
    for (const Element& file : files)
        if (IsCalled(file, std::to_string(template_number)))
            AddFile(file, scene, added);
    return scene;
}

bool DeclaredKinds::IsObjectOfAnyScene(const std::string& name) const
{
    // Disregards templates on purpose: an object that belongs to another template must be
    // recognised as well.
    for (const Element& file : files)
        for (const Element& object : file.Children("object"))
            if (object.Text("name") == name)
                return true;
    return false;
}

/// Adds the files in its `with` attribute first, so that its own declarations replace theirs.
void DeclaredKinds::AddFile(const Element& file, ElementKind& scene, std::set<std::string>& added) const
{
    // Marked before its `with` is followed, so files that include each other come to an end, and a
    // file reached twice is added once.
    if (!added.insert(file.File()).second)
        return;
    for (const std::string& name : Words(file.Text("with"))) {
        // A name here can be that of a set or the number of a template, and several files may
        // answer to it; all of them are added.
        const auto is_meant = [&](const Element& other) { return IsCalled(other, name); };
        if (std::ranges::none_of(files, is_meant))
            file.Fail("no file declares the kinds of " + name);
        for (const Element& other : files)
            if (is_meant(other))
                AddFile(other, scene, added);
    }
    AddMembers(file, scene);
}

void DeclaredKinds::AddMembers(const Element& declaration, ElementKind& kind,
                               bool is_within_every_object) const
{
    // Only framework files have these two sections, and Shared fetches them when needed. Anywhere
    // else the same names fail below as unknown.
    const bool has_sections = declaration.Name() == "kinds" && IsForEveryScene(declaration);
    // Covers this declaration alone: the same name twice in one place is a mistake, while in
    // another declaration it is a replacement. Fields and children share the set, so they cannot
    // share a name either.
    std::set<std::string> names;
    for (const Element& member : declaration.Children()) {
        const std::string what = member.Name();
        if (has_sections && (what == BRANCH || what == EVERY_OBJECT))
            continue;
        if (what == "field" || what == "attribute")
            Put(kind.fields, ReadField(member));
        else if (what == "object" || what == "part" || what == "element")
            Put(kind.children, ReadKind(member, is_within_every_object));
        else
            member.Fail("<" + what + "> is not known; there are field, attribute, object, part, element");
        if (!names.insert(member.Text("name")).second)
            member.Fail(member.Text("name") + " is declared twice");
    }
}

ElementKind DeclaredKinds::ReadKind(const Element& declaration, bool is_within_every_object) const
{
    ElementKind kind;
    kind.name = Required(declaration, "name");
    // Objects are written as "object" unless `as` says otherwise, which is what AddScene tests
    // before it gives a depth; parts and elements keep their own name.
    kind.written = declaration.Text("as", declaration.Name() == "object" ? "object" : kind.name.c_str());
    kind.is_object = declaration.Name() != "element";
    if (kind.is_object) {
        declaration.Expect({"name", "as", "type", "subtype", "empty-density"});
        // A part falls back to the type image, whereas an object must state its type.
        kind.type = declaration.Name() == "part" ? declaration.Text("type", "image") //
                                                 : Required(declaration, "type");
        kind.subtype = int(declaration.Number("subtype", 0));
        kind.empty_density = declaration.Number("empty-density", 1);
        // Merged before the kind's own members are added below, so that these can replace what
        // every object has.
        for (const Element& section : Shared(EVERY_OBJECT)) {
            // The flag ends the recursion: a kind declared inside this section would otherwise
            // receive the whole section again, itself included, without end.
            if (!is_within_every_object)
                AddMembers(section, kind, true);
            else // a lock has the fields of every object, but no locks of its own
                for (const Element& field : section.Children("field"))
                    Put(kind.fields, ReadField(field));
        }
    } else {
        declaration.Expect({"name", "as"});
    }
    // The flag is handed down, so kinds nested more deeply within the section are covered too.
    AddMembers(declaration, kind, is_within_every_object);
    return kind;
}

/// The sections of that name in the framework's files.
std::vector<Element> DeclaredKinds::Shared(const char* section) const
{
    std::vector<Element> sections;
    // Follows the sorted order of the files, so a section in a later path can replace members from
    // an earlier one.
    for (const Element& file : files)
        if (IsForEveryScene(file))
            for (const Element& found : file.Children(section))
                sections.push_back(found);
    return sections;
}

} // namespace Content
