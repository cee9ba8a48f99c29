/*
 * Gives typed access to the XML of a description and turns mistakes in it into errors with a file
 * and line. Read parses a text into a Source, which all elements from that text share, so an
 * element stays usable after the root it came from is gone. The checks and conversions end in
 * Fail, which has Source work out the line from an offset in the text.
 */
#include "content/Element.h"

#include "runtime/base/Numbers.h"

#include <algorithm>
#include <cmath>
#include <sstream>

namespace Content
{

namespace
{

std::string List(std::initializer_list<std::string_view> names)
{
    std::string list;
    for (const std::string_view name : names)
        list += (list.empty() ? "" : ", ") + std::string(name);
    return list.empty() ? "none" : list;
}

} // namespace

// pugixml nodes are mere handles into their document, so each Element holds a share of this. The
// text is kept beside the document because nodes know only their offset, and lines have to be
// counted.
struct Element::Source
{
    std::string path;
    std::string text;
    pugi::xml_document document;

    std::string Place(std::ptrdiff_t offset) const
    {
        const auto end = text.begin() + std::clamp<std::ptrdiff_t>(offset, 0, std::ptrdiff_t(text.size()));
        return path + ":" + std::to_string(1 + std::count(text.begin(), end, '\n'));
    }
};

Element Element::Read(const std::string& path, std::string_view text)
{
    auto source = std::make_shared<Source>();
    source->path = path;
    source->text = text;
    const pugi::xml_parse_result result =
        source->document.load_buffer(source->text.data(), source->text.size());
    if (!result)
        throw DescriptionError(source->Place(result.offset), result.description());
    const pugi::xml_node root = source->document.document_element();
    return Element(std::move(source), root);
}

std::string Element::File() const
{
    return source->path;
}

std::string Element::Place() const
{
    return source->Place(node.offset_debug());
}

std::string Element::Text(const char* attribute, const char* fallback) const
{
    return node.attribute(attribute).as_string(fallback);
}

double Element::Number(const char* attribute, double fallback) const
{
    const std::string text = Text(attribute);
    // An empty attribute counts as a missing one.
    if (text.empty())
        return fallback;
    const double number = Runtime::Numbers::WholeReal(text);
    if (!std::isfinite(number))
        Fail(std::string(attribute) + " is no number: \"" + text + "\"");
    return number;
}

// A missing attribute means no. Other spellings such as "true" or "Yes" are errors.
bool Element::Flag(const char* attribute) const
{
    const std::string text = Text(attribute, "no");
    if (text != "yes" && text != "no")
        Fail(std::string(attribute) + " is neither yes nor no: \"" + text + "\"");
    return text == "yes";
}

std::vector<std::pair<std::string, std::string>> Element::Attributes() const
{
    std::vector<std::pair<std::string, std::string>> attributes;
    for (const pugi::xml_attribute& attribute : node.attributes())
        attributes.emplace_back(attribute.name(), attribute.value());
    return attributes;
}

// Changes the shared document, so other elements for the same node see the value, and Markup and
// the fingerprint made from it include it. An attribute that is present but empty is left as it
// is.
void Element::Assume(const char* attribute, const std::string& value)
{
    if (!Has(attribute))
        node.append_attribute(attribute).set_value(value.c_str());
}

std::string Element::Content() const
{
    return node.text().get();
}

std::string Element::Markup() const
{
    std::ostringstream markup;
    // The raw format adds no indentation or line breaks. Builder fingerprints this text, so
    // printing it differently would make existing items outdated.
    node.print(markup, "", pugi::format_raw);
    return markup.str();
}

std::string Element::Inner() const
{
    std::ostringstream markup;
    for (const pugi::xml_node& child : node.children())
        child.print(markup, "", pugi::format_raw);
    return markup.str();
}

std::vector<Element> Element::Children(const char* name) const
{
    std::vector<Element> children;
    // Text between the elements consists of nodes too and is passed over.
    for (const pugi::xml_node& child : node.children())
        if (child.type() == pugi::node_element && (!name || std::string_view(child.name()) == name))
            children.push_back(Element(source, child));
    return children;
}

void Element::Expect(std::initializer_list<std::string_view> attributes) const
{
    for (const pugi::xml_attribute& attribute : node.attributes())
        if (std::find(attributes.begin(), attributes.end(), attribute.name()) == attributes.end())
            Fail("<" + Name() + "> has no attribute " + attribute.name() + "; it knows " + List(attributes));
}

void Element::ExpectChildren(std::initializer_list<std::string_view> elements) const
{
    for (const Element& child : Children())
        if (std::find(elements.begin(), elements.end(), child.Name()) == elements.end())
            child.Fail("<" + Name() + "> holds no <" + child.Name() + ">; it knows " + List(elements));
}

void Element::Fail(const std::string& what) const
{
    throw DescriptionError(Place(), what);
}

void Element::Fail(const std::string& what, size_t place) const
{
    const std::ptrdiff_t text = node.text().data().offset_debug();
    throw DescriptionError(source->Place(text + std::ptrdiff_t(place)), what);
}

} // namespace Content
