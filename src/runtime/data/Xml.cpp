/*
 * Parses XML with pugixml and gives out light handles for reading and editing it. A handle pairs
 * shared ownership of the document with a raw pointer to one node, so copies of it see the same
 * tree. `Read` and `TryRead` both rely on `Load`, which applies the limits and the rules for the
 * root. Reads then go through `Node`, which tolerates absent elements, and edits through
 * `NodeToChange`, which throws for them. Elements that are taken out are moved, not freed, because
 * other handles may still point to them.
 */
#include "runtime/data/Xml.h"

#include <pugixml.hpp>

namespace Runtime
{

namespace
{

constexpr int DEEPEST_LEVEL = 500;         // callers walk documents by recursion
constexpr size_t LONGEST_TEXT = 32u << 20; // the parsed tree can take twenty times as much memory

// White space between elements is dropped, unless it is an element's only content. Text outside the root
// becomes a node of the document, so that it can be rejected. Document types are skipped, so their entities
// are unknown.
constexpr unsigned READ_OPTIONS = pugi::parse_cdata | pugi::parse_escapes | pugi::parse_eol |
                                  pugi::parse_wconv_attribute | pugi::parse_ws_pcdata_single |
                                  pugi::parse_fragment;

bool IsText(const pugi::xml_node& node)
{
    return node.type() == pugi::node_pcdata || node.type() == pugi::node_cdata;
}

// Walks the tree without recursion, so a very deep document can't exhaust the stack while it is
// being measured. Text counts as a level too: `<a><b>x</b></a>` gives 3.
int Depth(const pugi::xml_node& root)
{
    int depth = 1, deepest = 1;
    pugi::xml_node node = root;
    for (;;) {
        if (node.first_child()) {
            node = node.first_child();
            deepest = std::max(deepest, ++depth);
            continue;
        }
        // Climbs to the nearest ancestor that has a next sibling. The test for the root comes
        // first, so the walk never strays to the root's own siblings.
        while (node != root && !node.next_sibling()) {
            node = node.parent();
            depth--;
        }
        if (node == root)
            return deepest;
        node = node.next_sibling();
    }
}

/// Parses the text into `document`. Returns an error message, or "" on success.
std::string Load(pugi::xml_document& document, std::string_view text)
{
    // Tested before parsing, so that no tree is allocated for an oversized text.
    if (text.size() > LONGEST_TEXT)
        return "Too large";
    const pugi::xml_parse_result result = document.load_buffer(text.data(), text.size(), READ_OPTIONS);
    if (!result)
        return std::string(result.description()) + " at byte " + std::to_string(result.offset);
    int elements = 0;
    // The parser accepts several elements at the top level and, with `parse_fragment`, also none.
    // The demand for exactly one is therefore enforced here.
    for (const pugi::xml_node& node : document.children()) {
        if (IsText(node))
            return "Text outside the root element";
        elements += node.type() == pugi::node_element;
    }
    if (elements != 1)
        return elements == 0 ? "No element found" : "More than one root element";
    return Depth(document.document_element()) > DEEPEST_LEVEL ? "Elements nested too deeply" : "";
}

/// Collects markup and escapes carriage returns, which a parser would turn into line feeds.
struct Markup : pugi::xml_writer
{
    // The printer may deliver the markup in several pieces, so each call appends. Looking at
    // single bytes is enough, since a carriage return is never part of a longer UTF-8 sequence.
    void write(const void* data, size_t size) override
    {
        for (const char c : std::string_view(static_cast<const char*>(data), size)) {
            if (c == '\r')
                text += "&#13;";
            else
                text += c;
        }
    }

    std::string text;
};

/// Moves an element out of the tree. It stays in the document, next to the root, so that its handles stay
/// valid.
void SetAside(pugi::xml_document& document, const pugi::xml_node& element)
{
    // A move keeps the node's address. Removing the node would free it and leave the pointers in
    // other handles dangling.
    document.append_move(element);
}

} // namespace

// Only the raw node pointer is kept. The memory behind it belongs to the document, which is why
// every handle that has a node must share the document as well.
Xml::Xml(std::shared_ptr<pugi::xml_document> document, const pugi::xml_node& node)
    : document(std::move(document))
    , node(node.internal_object())
{
}

// For an absent handle this is an empty pugixml node, which has no name, children or attributes.
// The reading methods need no null checks because of that.
pugi::xml_node Xml::Node() const
{
    return pugi::xml_node(node);
}

// pugixml silently ignores changes to an empty node, so an edit would get lost without this check.
pugi::xml_node Xml::NodeToChange() const
{
    if (!node)
        throw Error("an absent XML element cannot be changed");
    return Node();
}

Xml Xml::Read(std::string_view text)
{
    auto document = std::make_shared<pugi::xml_document>();
    const std::string fault = Load(*document, text);
    if (!fault.empty())
        throw Error("the XML document is not well-formed: " + fault);
    // The root can't be absent here, since `Load` reports a document without an element as a
    // fault.
    return Xml(document, document->document_element());
}

Xml Xml::TryRead(std::string_view text)
{
    auto document = std::make_shared<pugi::xml_document>();
    return Load(*document, text).empty() ? Xml(document, document->document_element()) : Xml();
}

Xml Xml::New(const std::string& name)
{
    auto document = std::make_shared<pugi::xml_document>();
    return Xml(document, document->append_child(name.c_str()));
}

std::string Xml::Name() const
{
    return Node().name();
}

// Joins the element's direct text and CDATA children and skips nested elements:
// `<a>x<b>y</b>z</a>` gives "xz".
std::string Xml::Text() const
{
    std::string text;
    for (const pugi::xml_node& child : Node().children())
        if (IsText(child))
            text += child.value();
    return text;
}

Xml Xml::Child(std::string_view name) const
{
    // The names are compared as string views, so `name` need not end with a null character.
    for (const pugi::xml_node& child : Node().children())
        if (child.type() == pugi::node_element && child.name() == name)
            return Xml(document, child);
    return Xml();
}

Xml Xml::Only(std::string_view name) const
{
    // An absent element counts zero children, so this throws for it too, with an empty element
    // name in the message.
    const int count = Count(name);
    if (count != 1)
        throw Error("element <" + Name() + "> has " + std::to_string(count) + " children <" +
                    std::string(name) + ">, not one");
    return Child(name);
}

std::vector<Xml> Xml::Children(std::string_view name) const
{
    std::vector<Xml> found;
    for (const pugi::xml_node& child : Node().children())
        if (child.type() == pugi::node_element && child.name() == name)
            found.push_back(Xml(document, child));
    return found;
}

std::vector<Xml> Xml::Children() const
{
    std::vector<Xml> found;
    for (const pugi::xml_node& child : Node().children())
        if (child.type() == pugi::node_element)
            found.push_back(Xml(document, child));
    return found;
}

int Xml::Count(std::string_view name) const
{
    int count = 0;
    for (const pugi::xml_node& child : Node().children())
        count += child.type() == pugi::node_element && child.name() == name;
    return count;
}

bool Xml::HasAttribute(std::string_view name) const
{
    for (const pugi::xml_attribute& attribute : Node().attributes())
        if (attribute.name() == name)
            return true;
    return false;
}

// The fallback is for a missing attribute only. One that is present but empty gives "".
std::string Xml::Attribute(std::string_view name, std::string_view fallback) const
{
    for (const pugi::xml_attribute& attribute : Node().attributes())
        if (attribute.name() == name)
            return attribute.value();
    return std::string(fallback);
}

std::vector<std::string> Xml::AttributeNames() const
{
    std::vector<std::string> names;
    for (const pugi::xml_attribute& attribute : Node().attributes())
        names.push_back(attribute.name());
    return names;
}

void Xml::SetText(std::string_view text)
{
    pugi::xml_node changed = NodeToChange();
    // Both branches take the first child out of the element, which is what ends the loop. Child
    // elements are set aside for the sake of their handles; text has no handles and can be freed.
    while (pugi::xml_node child = changed.first_child()) {
        if (child.type() == pugi::node_element)
            SetAside(*document, child);
        else
            changed.remove_child(child);
    }
    // Empty text leaves the element without any child, rather than with an empty text node.
    if (!text.empty())
        changed.append_child(pugi::node_pcdata).set_value(std::string(text).c_str());
}

void Xml::SetAttribute(const std::string& name, std::string_view value)
{
    pugi::xml_node changed = NodeToChange();
    pugi::xml_attribute attribute = changed.attribute(name.c_str());
    // `append_attribute` doesn't look for an existing name, so calling it unconditionally would
    // produce duplicates.
    if (!attribute)
        attribute = changed.append_attribute(name.c_str());
    attribute.set_value(std::string(value).c_str());
}

void Xml::RemoveAttribute(const std::string& name)
{
    NodeToChange().remove_attribute(name.c_str());
}

Xml Xml::Add(const std::string& name, std::string_view text)
{
    Xml added(document, NodeToChange().append_child(name.c_str()));
    added.SetText(text);
    return added;
}

void Xml::Add(const Xml& element)
{
    // Adding an absent element does nothing, even if this element is absent too, because
    // `NodeToChange` is then never reached. Handles to `element` keep pointing to the original,
    // not to the copy.
    if (element)
        NodeToChange().append_copy(element.Node());
}

void Xml::Remove(const Xml& child)
{
    // A removed element has the document as its parent, so removing it a second time has no
    // effect.
    if (child && child.Node().parent() == NodeToChange())
        SetAside(*document, child.Node());
}

Xml Xml::Copy() const
{
    if (!node)
        return Xml();
    // The copy gets its own document, so neither tree sees the other's edits or keeps the other
    // alive.
    auto copy = std::make_shared<pugi::xml_document>();
    return Xml(copy, copy->append_copy(Node()));
}

std::string Xml::ToText() const
{
    Markup markup;
    // Prints from this node down, so elements that were set aside in the document don't show up in
    // the root's markup.
    Node().print(markup, "", pugi::format_raw, pugi::encoding_utf8);
    // A member of a local variable isn't moved implicitly on return, hence the explicit move.
    return std::move(markup.text);
}

} // namespace Runtime
