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

/// One element of an XML document, passed by value; the document lives as long as anyone holds one of its
/// elements. An absent element reads as empty and knows that it is absent, so reads can be chained.
///
///     xml.Child("size").Child("width").Text()
class Xml
{
public:
    Xml() = default;
    /// The root element. Throws for text that is not well-formed; outside entities are never read and
    /// document types never expanded.
    static Xml Read(std::string_view text);
    /// The same, but absent where `Read` would throw.
    static Xml TryRead(std::string_view text);
    /// A new document of one empty element.
    static Xml New(const std::string& name);

    bool IsAbsent() const { return !node; }
    explicit operator bool() const { return node; }

    std::string Name() const;
    std::string Text() const; // its own text, comments left out; "" when absent
    /// First child element of that name, or an absent one.
    Xml Child(std::string_view name) const;
    /// The only child element of that name; throws unless there is exactly one.
    Xml Only(std::string_view name) const;
    /// All child elements of that name, or all of them, in document order.
    std::vector<Xml> Children(std::string_view name) const;
    std::vector<Xml> Children() const;
    int Count(std::string_view name) const;

    bool HasAttribute(std::string_view name) const;
    std::string Attribute(std::string_view name, std::string_view fallback = "") const;
    std::vector<std::string> AttributeNames() const;

    /// Changing a document. Whoever holds an element sees the change; an element that was taken out stays
    /// readable for those who hold it. Changing an absent element throws.
    void SetText(std::string_view text); // in place of all that it holds
    void SetAttribute(const std::string& name, std::string_view value);
    void RemoveAttribute(const std::string& name);
    Xml Add(const std::string& name, std::string_view text = "");
    void Add(const Xml& element);  // a copy of it with all it holds
    void Remove(const Xml& child); // does nothing for one that is not its child
    Xml Copy() const;              // a document of its own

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
