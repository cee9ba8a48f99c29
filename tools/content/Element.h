#pragma once

#include "runtime/base/Error.h"

#include <initializer_list>
#include <memory>
#include <pugixml.hpp>
#include <string>
#include <string_view>
#include <vector>

namespace Content
{

/// Something wrong in a description; the message begins with its file and line.
class DescriptionError : public Runtime::Error
{
public:
    DescriptionError(const std::string& place, const std::string& what)
        : Error(place + ": error: " + what)
    {
    }
};

/// An element of a description. What is wrong with it is reported with its file and line.
class Element
{
public:
    /// The root element of a file. Throws for text that is no XML.
    static Element Read(const std::string& path, std::string_view text);

    std::string Name() const { return node.name(); }
    std::string File() const;
    std::string Place() const; // "content/sounds/content.xml:12"
    bool Has(const char* attribute) const { return node.attribute(attribute); }
    std::string Text(const char* attribute, const char* fallback = "") const;
    double Number(const char* attribute, double fallback) const;
    bool Flag(const char* attribute) const;                              // "yes" or "no"
    std::vector<std::pair<std::string, std::string>> Attributes() const; // as they are written
    void Assume(const char* attribute, const std::string& value);        // unless it has one
    std::string Content() const;                                         // its own text
    std::string Markup() const;                                          // the whole element
    std::string Inner() const;                                           // everything within it
    std::vector<Element> Children(const char* name = nullptr) const;

    /// Misspelt names are the most common mistake, so every element tells what it understands.
    void Expect(std::initializer_list<std::string_view> attributes) const;
    void ExpectChildren(std::initializer_list<std::string_view> elements) const;

    [[noreturn]] void Fail(const std::string& what) const;
    /// The same for a place in its own text.
    [[noreturn]] void Fail(const std::string& what, size_t place) const;

private:
    struct Source;
    Element(std::shared_ptr<const Source> source, const pugi::xml_node& node)
        : source(std::move(source))
        , node(node)
    {
    }

    std::shared_ptr<const Source> source;
    pugi::xml_node node;
};

} // namespace Content
