#include "SvgArt.h"

#include <cairo.h>
#include <librsvg/rsvg.h>

namespace Runtime
{

namespace
{

const char OPAQUE[] = "* { opacity: 1 !important; fill-opacity: 1 !important; stroke-opacity: 1 !important; "
                      "stop-opacity: 1 !important }";
// A few bytes of markup can hold a picture that takes gigabytes.
const char NO_PICTURES[] = "image, feImage { display: none !important }";

// What percentages in markup without a size of its own refer to.
const RsvgRectangle STAGE = {0, 0, 1024, 768};

struct Unref
{
    void operator()(RsvgHandle* handle) const { g_object_unref(handle); }
};
using Handle = std::unique_ptr<RsvgHandle, Unref>;

void Apply(RsvgHandle* handle, std::string_view style)
{
    rsvg_handle_set_stylesheet(handle, reinterpret_cast<const guint8*>(style.data()), style.size(), nullptr);
}

/// The first element's start tag when it is an `svg`, else nothing.
std::string_view RootTag(std::string_view markup)
{
    size_t start = markup.find('<');
    while (start != markup.npos && (markup[start + 1] == '?' || markup[start + 1] == '!')) {
        const bool is_comment = markup.compare(start, 4, "<!--") == 0;
        start = markup.find('<', is_comment ? markup.find("-->", start) : start + 1);
    }
    if (start == markup.npos || markup.compare(start, 4, "<svg") != 0)
        return {};
    return markup.substr(start, markup.find('>', start) - start);
}

/// Takes an attribute out of a start tag.
void Drop(std::string& tag, const std::string& name)
{
    for (const char quote : {'"', '\''}) {
        const size_t start = tag.find(" " + name + "=" + quote);
        const size_t end = start == tag.npos ? start : tag.find(quote, start + name.size() + 3);
        if (end != tag.npos)
            tag.erase(start, end + 1 - start);
    }
}

/// One document whose coordinates are those of the markup.
std::string WholeDocument(const std::string& markup)
{
    const std::string_view root = RootTag(markup);
    if (root.empty())
        return "<svg xmlns=\"http://www.w3.org/2000/svg\" xmlns:xlink=\"http://www.w3.org/1999/xlink\">" +
               markup + "</svg>";
    if (root.find("viewBox") == root.npos)
        return markup;
    std::string tag(root);
    Drop(tag, "width");
    Drop(tag, "height");
    return std::string(markup).replace(root.data() - markup.data(), root.size(), tag);
}

} // namespace

struct SvgArt::Document
{
    Handle handle;
    RsvgRectangle view = STAGE;
    Rect bounds;

    explicit Document(const std::string& markup, std::string_view style = "")
    {
        const std::string text = WholeDocument(markup);
        GError* error = nullptr;
        handle.reset(
            rsvg_handle_new_from_data(reinterpret_cast<const guint8*>(text.data()), text.size(), &error));
        RsvgRectangle ink = {}, logical;
        if (handle) {
            // Without a base address nothing outside the markup is ever read.
            std::string styles(style);
            if (markup.find("mage") != markup.npos)
                styles += NO_PICTURES;
            if (!styles.empty())
                Apply(handle.get(), styles);
            FindView();
            if (!rsvg_handle_get_geometry_for_layer(handle.get(), nullptr, &view, &ink, &logical, &error))
                handle.reset();
        }
        if (error) {
            Log("SVG markup can't be read: " + std::string(error->message) + " in " + markup.substr(0, 80));
            g_error_free(error);
        }
        bounds = {ink.x, ink.y, ink.width, ink.height};
    }

    void Render(cairo_t* context) const
    {
        if (handle)
            rsvg_handle_render_document(handle.get(), context, &view, nullptr);
    }

private:
    void FindView()
    {
        gboolean has_width, has_height, has_box;
        RsvgLength width, height;
        RsvgRectangle box;
        rsvg_handle_get_intrinsic_dimensions(handle.get(), &has_width, &width, &has_height, &height, &has_box,
                                             &box);
        gdouble pixel_width, pixel_height;
        if (has_box)
            view = box;
        else if (rsvg_handle_get_intrinsic_size_in_pixels(handle.get(), &pixel_width, &pixel_height))
            view = {0, 0, pixel_width, pixel_height};
    }
};

// By their markup, which each keeps.
std::unordered_map<std::string_view, SvgArt*>& SvgArt::Shared()
{
    static auto& shared = *new std::unordered_map<std::string_view, SvgArt*>;
    return shared;
}

Ref<VectorArt> VectorArt::FromSvg(std::string_view markup)
{
    const auto found = SvgArt::Shared().find(markup);
    return found == SvgArt::Shared().end() ? Make<SvgArt>(markup) : Ref<SvgArt>(found->second);
}

SvgArt::SvgArt(std::string_view text)
    : markup(text)
{
    Shared().emplace(markup, this);
}

SvgArt::~SvgArt()
{
    Shared().erase(markup);
}

const SvgArt::Document& SvgArt::Parsed() const
{
    if (!document)
        document = std::make_unique<Document>(markup);
    return *document;
}

Rect SvgArt::Bounds() const
{
    return Parsed().bounds;
}

void SvgArt::Render(cairo_t* context, bool coverage)
{
    if (coverage)
        Document(markup, OPAQUE).Render(context);
    else
        Parsed().Render(context);
}

} // namespace Runtime
