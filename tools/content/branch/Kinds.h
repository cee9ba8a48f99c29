#pragma once

#include "content/Workshop.h"

#include <optional>

namespace Content
{

/// An attribute of a description that is written to the document under its own name, not as a setting.
struct Field
{
    enum Type
    {
        TEXT, // may refer to files and scenes
        NUMBER,
        FILE,
        SCENE,
        PLACE,  // a coordinate within the enclosing object
        SCALE,  // one number or two; written as two elements, with "_x" and "_y" after the name
        FACTOR, // one number that the hub compares with the object's scale
    };

    std::string name;    // in the description
    std::string written; // in the document
    Type type = TEXT;
    std::optional<std::string> fallback; // the default; without it, a missing field is not written
    bool is_required = false;
    bool is_attribute = false; // in the document; otherwise it is an element
};

/// Says what one element of a description may hold and how it is written: a branch, a scene, a kind of
/// object or an element of plain data.
struct ElementKind
{
    const Field* FindField(const std::string& field) const;
    const ElementKind* FindChild(const std::string& child) const;
    std::string ChildNames() const; // for messages

    std::string name;    // in the description
    std::string written; // in the document
    bool is_object = false;
    std::string type; // this and the next two are for objects only
    int subtype = 0;
    double empty_density = 1; // divides the scale of an object that shows no picture
    std::vector<Field> fields;
    std::vector<ElementKind> children;
};

/// The declarations in all *.kinds.xml files of the framework and the templates (docs/content.md).
class DeclaredKinds
{
public:
    /// Records the files and their folders as inputs in `workshop`.
    explicit DeclaredKinds(Workshop& workshop);

    ElementKind OfBranch() const;
    ElementKind OfScene(int template_number) const;
    bool IsObjectOfAnyScene(const std::string& name) const;

private:
    void ReadFolder(const std::string& folder, Workshop& workshop);
    void AddFile(const Element& file, ElementKind& scene, std::set<std::string>& added) const;
    void AddMembers(const Element& declaration, ElementKind& kind, bool is_within_every_object = false) const;
    ElementKind ReadKind(const Element& declaration, bool is_within_every_object) const;
    std::vector<Element> Shared(const char* section) const;

    std::vector<Element> files;
};

/// Splits a space-separated list into words.
std::vector<std::string> Words(const std::string& list);

} // namespace Content
