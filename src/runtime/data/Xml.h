#pragma once

#include "runtime/base/Error.h"

#include <memory>
#include <string>
#include <string_view>
#include <vector>

namespace pugi
{
class xml_document;
class xml_node;
struct xml_node_struct;
} // namespace pugi

namespace Runtime
{

/// A handle to one element of an XML document, passed by value. The document lives as long as any handle to
/// one of its elements. A missing element is an "absent" handle that reads as empty, so reads can be chained:
///
///     xml.Child("size").Child("width").Text()
class Xml
{
public:
    Xml() = default;
    /// Parses a document and returns its root element. Throws if the text is not well-formed. External
    /// entities are never read and document types are never expanded.
    static Xml Read(std::string_view text);
    /// Like `Read`, but returns an absent element instead of throwing.
    static Xml TryRead(std::string_view text);
    /// Creates a document with one empty element.
    static Xml New(const std::string& name);

    bool IsAbsent() const { return !node; }
    explicit operator bool() const { return node; }

    std::string Name() const;
    std::string Text() const; // its own text, comments left out; "" when absent
    /// Returns the first child element with that name, or an absent element.
    Xml Child(std::string_view name) const;
    /// Returns the only child element with that name. Throws unless there is exactly one.
    Xml Only(std::string_view name) const;
    /// Returns the child elements, all or only those with that name, in document order.
    std::vector<Xml> Children(std::string_view name) const;
    std::vector<Xml> Children() const;
    int Count(std::string_view name) const;

    bool HasAttribute(std::string_view name) const;
    std::string Attribute(std::string_view name, std::string_view fallback = "") const;
    std::vector<std::string> AttributeNames() const;

    /// Editing. Every handle to an element sees the change, and a removed element stays readable through
    /// existing handles. Editing an absent element throws.
    void SetText(std::string_view text); // replaces all of its content
    void SetAttribute(const std::string& name, std::string_view value);
    void RemoveAttribute(const std::string& name);
    Xml Add(const std::string& name, std::string_view text = "");
    void Add(const Xml& element);  // appends a deep copy
    void Remove(const Xml& child); // does nothing if it isn't a child of this element
    Xml Copy() const;              // a deep copy in a new document

    std::string ToText() const; // as markup, without added white space

    friend bool operator==(const Xml& a, const Xml& b) { return a.node == b.node; }

private:
    Xml(std::shared_ptr<pugi::xml_document> document, const pugi::xml_node& node);
    pugi::xml_node Node() const;
    pugi::xml_node NodeToChange() const;

    std::shared_ptr<pugi::xml_document> document;
    pugi::xml_node_struct* node = nullptr;
};

} // namespace Runtime
