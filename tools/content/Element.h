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

/// An error in a description. The message begins with the file and line.
class DescriptionError : public Runtime::Error
{
public:
    DescriptionError(const std::string& place, const std::string& what)
        : Error(place + ": error: " + what)
    {
    }
};

/// An XML element of a description. Its errors are reported with its file and line.
class Element
{
public:
    /// Parses a file's text and returns the root element. Throws if it is not well-formed XML.
    static Element Read(const std::string& path, std::string_view text);

    std::string Name() const { return node.name(); }
    std::string File() const;
    std::string Place() const; // "content/sounds/content.xml:12"
    bool Has(const char* attribute) const { return node.attribute(attribute); }
    std::string Text(const char* attribute, const char* fallback = "") const;
    double Number(const char* attribute, double fallback) const;
    bool Flag(const char* attribute) const;                              // "yes" or "no"
    std::vector<std::pair<std::string, std::string>> Attributes() const; // as they are written
    void Assume(const char* attribute, const std::string& value); // sets the attribute if it is missing
    std::string Content() const;                                  // its own text
    std::string Markup() const;                                   // the whole element as XML
    std::string Inner() const;                                    // its content as XML
    std::vector<Element> Children(const char* name = nullptr) const;

    /// These throw for any attribute or child that is not listed, since misspelt names are the most common
    /// mistake.
    void Expect(std::initializer_list<std::string_view> attributes) const;
    void ExpectChildren(std::initializer_list<std::string_view> elements) const;

    [[noreturn]] void Fail(const std::string& what) const;
    /// Reports the error at the offset `place` in the element's text.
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
