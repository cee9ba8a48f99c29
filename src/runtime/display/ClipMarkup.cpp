#include "runtime/display/ClipMarkup.h"

#include "runtime/base/Numbers.h"
#include "runtime/base/Text.h"

#include <algorithm>
#include <cmath>
#include <utility>

namespace Runtime
{

namespace
{

using Words = std::vector<std::string_view>;

const Words SHAPES = {"g", "svg", "path", "rect", "circle", "ellipse", "line", "defs", "polyline", "polygon"};

/// A shape or icon with one of these attributes becomes a separate child.
const Words OWN = {"name", "hidden", "motion", "from", "to", "scale", "rotation", "skew", "alpha", "tint"};

const Words PAINTS = {"fill", "stroke", "stop-color", "flood-color", "color"};

const Words PICTURES = {"image", "feImage"};

constexpr int ICON_BOX = 32;
const std::string ICON_ID = "icon-";
constexpr size_t MOST_UNFOLDED = 32 << 20; // bytes

bool Holds(const Words& names, std::string_view name)
{
    return std::find(names.begin(), names.end(), name) != names.end();
}

bool IsIcon(const Xml& element)
{
    return element.Name() == "use" && element.HasAttribute("icon");
}

/// Returns the names of a shape's position attributes, which place it when it becomes a separate child.
std::pair<std::string, std::string> PlaceOf(const Xml& shape)
{
    const std::string kind = shape.Name();
    return kind == "circle" || kind == "ellipse" ? std::pair("cx", "cy") : std::pair("x", "y");
}

bool IsOwnChild(const Xml& drawn)
{
    const std::string kind = drawn.Name();
    const bool has_svg_place = Holds({"rect", "svg", "use"}, kind);
    const std::vector<std::string> names = drawn.AttributeNames();
    return drawn.Child("key") || std::any_of(names.begin(), names.end(), [&](const std::string& name) {
               return Holds(OWN, name) || (!has_svg_place && (name == "x" || name == "y")) ||
                      (name == "mask" && !drawn.Attribute(name).starts_with("url("));
           });
}

/// Returns the names that two drawings must not share. A style sheet counts as one, because the classes of
/// different drawings have the same names too.
std::set<std::string> IdsIn(const Xml& element)
{
    std::set<std::string> ids;
    if (element.Name() == "style")
        ids.insert("<style>");
    if (element.HasAttribute("id"))
        ids.insert(element.Attribute("id"));
    for (const Xml& child : element.Children())
        ids.merge(IdsIn(child));
    return ids;
}

/// Gives an id another name, where it is defined and where it is used.
void Rename(Xml element, const std::string& id, const std::string& name)
{
    for (const std::string& attribute : element.AttributeNames()) {
        const std::string value = element.Attribute(attribute);
        if (attribute == "id" ? value == id : attribute.ends_with("href") && value == "#" + id)
            element.SetAttribute(attribute, attribute == "id" ? name : "#" + name);
        else if (value.find("url(") != value.npos)
            element.SetAttribute(attribute, Text::Replace(value, "(#" + id + ")", "(#" + name + ")"));
    }
    for (const Xml& child : element.Children())
        Rename(child, id, name);
}

} // namespace

ClipMarkup::ClipMarkup(IconSource icons)
    : icons(std::move(icons))
{
}

void ClipMarkup::AddPalette(const Xml& file)
{
    for (const Xml& palette : file.Children("palette")) {
        for (const std::string& name : palette.AttributeNames())
            colours[name] = palette.Attribute(name);
        for (const Xml& element : palette.Children()) {
            if (element.Name() == "look")
                looks[element.Attribute("name")] = element;
            else if (element.Name() == "motion")
                AddCopy(element, plain);
            else
                gradients[element.Attribute("id")] = element;
        }
    }
}

void ClipMarkup::AddClips(const Xml& file, const PictureSource& source)
{
    if (file.Name() != "clips")
        throw Error("ClipError", "<" + file.Name() + "> is no clip file");
    pictures = source;
    for (const Xml& element : file.Children()) {
        if (element.Name() == "palette")
            continue;
        try {
            AddCopy(element, plain);
        } catch (const Error& error) {
            throw Error("ClipError", element.Attribute("name") + ": " + error.Message());
        }
    }
}

std::optional<uint32_t> ClipMarkup::ReadColour(const std::string& text)
{
    if (text == "white")
        return 0xFFFFFF;
    if (text == "black")
        return 0;
    if ((text.size() != 4 && text.size() != 7) || text[0] != '#')
        return std::nullopt;
    uint32_t colour = 0;
    for (const char c : std::string_view(text).substr(1)) {
        const int digit = Text::HexDigit(c);
        if (digit < 0)
            return std::nullopt;
        colour = colour << 4 | uint32_t(digit);
        if (text.size() == 4)
            colour = colour << 4 | uint32_t(digit);
    }
    return colour;
}

std::string ClipMarkup::NamedColour(const std::string& text) const
{
    const size_t end = std::min(text.find(' '), text.size());
    const auto colour = colours.find(text.substr(0, end));
    return colour == colours.end() ? text : colour->second + text.substr(end);
}

/// Gives an element the attributes of its look that it doesn't have itself.
void ClipMarkup::ApplyLook(Xml element)
{
    const std::string name = element.Attribute("look");
    if (name.empty())
        return;
    const auto look = looks.find(name);
    if (look == looks.end())
        throw Error("there is no look " + name);
    element.RemoveAttribute("look");
    for (const std::string& attribute : look->second.AttributeNames())
        if (attribute != "name" && !element.HasAttribute(attribute)) {
            const std::string value = look->second.Attribute(attribute);
            Unfold(attribute.size() + value.size());
            element.SetAttribute(attribute, value);
        }
}

/// Counts expanded bytes and throws above a limit, since a small file can refer to a large thing many times.
void ClipMarkup::Unfold(size_t bytes)
{
    unfolded += bytes;
    if (unfolded > MOST_UNFOLDED)
        throw Error("its looks and gradients unfold to too much");
}

// Elements

void ClipMarkup::AddContents(const Xml& from, Xml to)
{
    std::string together;
    std::set<std::string> ids; // that the shapes in it define
    const auto add_shape = [&] {
        if (!together.empty())
            to.Add("shape", WithDefinitions(std::exchange(together, "")));
        ids.clear();
    };
    for (const Xml& element : from.Children()) {
        if (element.Name() == "shape")
            throw Error("there is no element <shape>"); // reserved for the plain form
        ApplyLook(element);
        const bool is_drawn = IsIcon(element) || Holds(SHAPES, element.Name());
        if (is_drawn && !IsOwnChild(element)) {
            // Editors give the same names to the gradients of each drawing, so two drawings stay apart.
            std::set<std::string> own = IdsIn(element);
            if (std::ranges::any_of(own, [&](const std::string& id) { return ids.contains(id); }))
                add_shape();
            ids.merge(own);
            together += Svg(element);
            continue;
        }
        if (element.Name() != "key") // keys belong to the enclosing element
            add_shape();
        if (is_drawn)
            AddShape(element, to);
        else
            AddCopy(element, to);
    }
    add_shape();
}

void ClipMarkup::AddCopy(const Xml& from, Xml& to)
{
    Xml copy = to.Add(from.Name(), from.Text());
    for (const std::string& name : from.AttributeNames()) {
        const std::string value = from.Attribute(name);
        if (name == "colour" || name == "tint") {
            copy.SetAttribute(name, NamedColour(value));
        } else if (name == "picture") {
            if (!pictures)
                throw Error("the picture " + value + " is there only when the file is packed");
            copy.SetAttribute(name, std::to_string(pictures(value)));
        } else {
            copy.SetAttribute(name, value);
        }
    }
    AddContents(from, copy);
}

/// Adds a shape or icon as a separate child.
void ClipMarkup::AddShape(const Xml& drawn, Xml& to)
{
    Xml inner = drawn.Copy();
    Xml shape = to.Add("shape");
    const auto move = [&](const std::string& name, const std::string& as) {
        if (inner.HasAttribute(name))
            shape.SetAttribute(as, as == "tint" ? NamedColour(inner.Attribute(name)) : inner.Attribute(name));
        inner.RemoveAttribute(name);
    };
    for (const std::string& name : inner.AttributeNames())
        if (Holds(OWN, name) || (name == "mask" && !inner.Attribute(name).starts_with("url(")))
            move(name, name);
    if (!inner.HasAttribute("transform")) { // a transform would also apply to the position
        const auto [x, y] = PlaceOf(inner);
        move(x, "x");
        move(y, "y");
    }
    std::vector<Xml> keys = inner.Children("key");
    for (const Xml& key : keys)
        inner.Remove(key);
    shape.SetText(WithDefinitions(Svg(inner)));
    for (const Xml& key : keys)
        AddCopy(key, shape);
}

// SVG

std::string ClipMarkup::Svg(const Xml& drawn)
{
    if (icons) // at run time it would be too slow for a hostile file
        KeepIdsApart(drawn);
    MakePlainSvg(drawn);
    const std::string text = drawn.ToText();
    // Nested, so that it isn't taken for the whole document.
    return drawn.Name() == "svg" ? "<g>" + text + "</g>" : text;
}

/// Renames the ids that occur again. Editors give the same names to the gradients of each drawing, and
/// several drawings may have been pasted into one group.
void ClipMarkup::KeepIdsApart(const Xml& group)
{
    std::map<std::string, std::string> names; // by which the elements from here on know the ids
    for (const Xml& child : group.Children()) {
        KeepIdsApart(child);
        for (const std::string& id : IdsIn(child))
            if (const auto [known, is_new] = names.try_emplace(id, id); !is_new)
                known->second = id + "--" + std::to_string(++renamed);
        for (const auto& [id, name] : names)
            if (name != id)
                Rename(child, id, name);
    }
}

/// Replaces an icon with a reference to its definition, which is put in front of the piece of SVG.
void ClipMarkup::MakePlainIcon(Xml use)
{
    const std::string name = use.Attribute("icon");
    for (const std::string& attribute : use.AttributeNames())
        if (!Holds({"icon", "size", "x", "y", "transform", "opacity"}, attribute))
            throw Error("an icon knows no " + attribute);
    const double size = Numbers::WholeReal(use.Attribute("size"));
    const double x = Numbers::WholeReal(use.Attribute("x")), y = Numbers::WholeReal(use.Attribute("y"));
    if (!(size > 0) || !std::isfinite(size + x + y))
        throw Error("the icon " + name + " needs a size and a place in numbers");
    for (const char* attribute : {"icon", "size", "x", "y"})
        use.RemoveAttribute(attribute);
    use.SetAttribute("href", "#" + (ICON_ID + name));
    use.SetAttribute("transform", use.Attribute("transform") + "translate(" + Numbers::ToText(x - size / 2) +
                                      " " + Numbers::ToText(y - size / 2) + ") scale(" +
                                      Numbers::ToText(size / ICON_BOX) + ")");
}

/// Converts the extensions of clip files to standard SVG, and drops the private data of SVG editors.
void ClipMarkup::MakePlainSvg(Xml element)
{
    ApplyLook(element);
    if (IsIcon(element))
        MakePlainIcon(element);
    for (const std::string& name : element.AttributeNames()) {
        std::string value = element.Attribute(name);
        if (name == "xlink:href")
            element.SetAttribute("href", value);
        if (name.find(':') != std::string::npos) {
            element.RemoveAttribute(name);
            continue;
        }
        if (Holds(PAINTS, name)) {
            if (gradients.count(value))
                value = "url(#" + value + ")";
            else
                value = NamedColour(value);
            element.SetAttribute(name, value);
        }
        if (const size_t link = value.find("url(#"); link != std::string::npos)
            used.insert(value.substr(link + 5, value.find(')', link) - link - 5));
        else if (name == "href" && value.starts_with("#"))
            used.insert(value.substr(1));
    }
    for (const Xml& child : element.Children()) {
        if (icons && Holds(PICTURES, child.Name())) // at run time it is left out
            throw Error(
                "a picture embedded in SVG is never shown; keep it in a file, and write <use picture>");
        if (icons && child.Name() == "use" && (child.HasAttribute("clip") || child.HasAttribute("picture")))
            throw Error("<use> takes only icons inside <" + element.Name() +
                        ">; write <group> for the outer element");
        if (icons && child.Name().starts_with("svg:"))
            throw Error("<" + child.Name() + "> is never drawn; write its name without \"svg:\"");
        if (child.Name().find(':') == std::string::npos)
            MakePlainSvg(child);
        else
            element.Remove(child);
    }
}

/// Puts the gradients and icons that a piece of SVG uses before it.
std::string ClipMarkup::WithDefinitions(const std::string& svg)
{
    std::string definitions;
    std::set<std::string> done;
    while (!used.empty()) { // one definition may refer to another
        const std::string id = *used.begin();
        used.erase(used.begin());
        if (done.insert(id).second)
            definitions += Definition(id);
    }
    Unfold(definitions.size());
    return definitions.empty() ? svg : "<defs>" + definitions + "</defs>" + svg;
}

std::string ClipMarkup::Definition(const std::string& id)
{
    if (const auto gradient = gradients.find(id); gradient != gradients.end()) {
        MakePlainSvg(gradient->second);
        return gradient->second.ToText();
    }
    if (!id.starts_with(ICON_ID))
        return ""; // the SVG defines this id itself
    const std::string name = id.substr(ICON_ID.size());
    if (!icons)
        throw Error("the icon " + name + " is there only when the file is packed");
    const std::string markup = icons(name);
    if (markup.empty())
        throw Error("there is no icon " + name);
    return "<g id=\"" + id + "\">" + markup + "</g>";
}

} // namespace Runtime
