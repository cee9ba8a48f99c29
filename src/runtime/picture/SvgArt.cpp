#include "SvgArt.h"

#include "runtime/base/Numbers.h"
#include "runtime/base/Text.h"

#include <cairo.h>
#include <cmath>
#include <librsvg/rsvg.h>

namespace Runtime
{

namespace
{

// Makes everything opaque, except colours with their own alpha, as in rgba().
const char OPAQUE[] = "* { opacity: 1 !important; fill-opacity: 1 !important; stroke-opacity: 1 !important; "
                      "stop-opacity: 1 !important }";
// A few bytes of markup can hold a picture that takes gigabytes.
const char NO_PICTURES[] = "image, feImage { display: none !important }";
// They don't change what is measured, but would be drawn for it.
const char NO_EFFECTS[] = "* { filter: none !important; mask: none !important; opacity: 1 !important; "
                          "mix-blend-mode: normal !important; isolation: auto !important }";

const char FRAGMENT_TAG[] =
    "<svg xmlns='http://www.w3.org/2000/svg' xmlns:xlink='http://www.w3.org/1999/xlink'";
const size_t TAG_NAME = 4; // letters of "<svg"

// What editors take a millimetre or a point for.
const double PIXELS_PER_INCH = 96;
// What percentages refer to in markup without a size of its own.
const RsvgRectangle STAGE = {0, 0, 1024, 768};
// The default margin of a filter, as a fraction of its object's size.
const double FILTER_REACH = 0.1;

bool Holds(std::string_view text, std::initializer_list<std::string_view> words)
{
    return std::any_of(words.begin(), words.end(), [&](auto word) { return text.find(word) != text.npos; });
}

/// Returns the offset of the first element, skipping comments and declarations.
size_t FindRoot(std::string_view markup)
{
    size_t start = markup.find('<');
    while (start + 1 < markup.size() && (markup[start + 1] == '?' || markup[start + 1] == '!')) {
        const bool is_comment = markup.compare(start, 4, "<!--") == 0;
        start = markup.find('<', is_comment ? markup.find("-->", start) : start + 1);
    }
    return start;
}

/// Takes an attribute out of a start tag.
void Drop(std::string& tag, const std::string& name)
{
    for (size_t start = tag.find(name + "="); start != tag.npos; start = tag.find(name + "=", start + 1)) {
        const size_t value = start + name.size() + 1;
        const size_t end = value < tag.size() ? tag.find(tag[value], value + 1) : tag.npos;
        if (end != tag.npos && std::strchr(" \t\r\n", tag[start - 1]))
            return void(tag.erase(start, end + 1 - start));
    }
}

struct Unref
{
    void operator()(RsvgHandle* handle) const { g_object_unref(handle); }
};

} // namespace

/// The markup, parsed as one SVG document that uses the markup's own coordinates.
class SvgArt::Document
{
public:
    explicit Document(std::string_view markup, std::string_view style = "");

    const Rect& Bounds() const { return bounds; }
    void Render(cairo_t* context) const
    {
        if (handle)
            rsvg_handle_render_document(handle.get(), context, &view, nullptr);
    }

private:
    bool Parse(const std::string& text, const std::string& style);
    bool Measure(bool has_filter);

    std::unique_ptr<RsvgHandle, Unref> handle;
    RsvgRectangle view = STAGE;
    Rect bounds;
    GError* error = nullptr;
};

SvgArt::Document::Document(std::string_view markup, std::string_view style)
{
    const size_t root = FindRoot(markup);
    std::string before, tag = FRAGMENT_TAG, after = ">" + std::string(markup) + "</svg>";
    if (root != markup.npos && markup.compare(root, TAG_NAME, "<svg") == 0) {
        const size_t end = std::min(markup.find('>', root), markup.size());
        before = markup.substr(0, root);
        tag = markup.substr(root, end - root);
        after = markup.substr(end);
    }
    const bool has_view = Holds(tag, {"viewBox"});
    if (has_view) {
        Drop(tag, "width");
        Drop(tag, "height");
    }
    std::string styles(style);
    if (Holds(markup, {"mage"}))
        styles += NO_PICTURES;

    const bool has_effects = Holds(markup, {"filter", "mask", "opacity", "blend", "isolation"});
    bool is_sound = Parse(before + tag + after, styles + (has_effects ? NO_EFFECTS : "")) &&
                    Measure(Holds(markup, {"filter"}));
    if (is_sound && has_view && has_effects)
        is_sound = Parse(before + tag + after, styles);
    // Groups are composited on a surface as large as the view, so the view should fit the art exactly.
    if (is_sound && !has_view && !bounds.IsEmpty() &&
        Holds(markup, {"opacity", "filter", "mask", "clip", "blend"})) {
        view = {bounds.x, bounds.y, bounds.width, bounds.height};
        std::string box = " viewBox='";
        for (const double value : {view.x, view.y, view.width, view.height})
            box += Numbers::ToText(value) + " ";
        is_sound = Parse(before + tag.insert(TAG_NAME, box + "'") + after, styles);
    }
    if (!is_sound) {
        const std::string line = std::string(error->message) + " in " + std::string(markup.substr(0, 80));
        Log("SVG markup can't be shown: " + Text::Replace(line, "\n", " "));
        g_error_free(error);
        handle.reset();
        bounds = {};
    }
}

/// Without a base address nothing outside the markup is ever read.
bool SvgArt::Document::Parse(const std::string& text, const std::string& style)
{
    handle.reset(
        rsvg_handle_new_from_data(reinterpret_cast<const guint8*>(text.data()), text.size(), &error));
    if (handle)
        rsvg_handle_set_dpi(handle.get(), PIXELS_PER_INCH);
    return handle && (style.empty() ||
                      rsvg_handle_set_stylesheet(handle.get(), reinterpret_cast<const guint8*>(style.data()),
                                                 style.size(), &error));
}

bool SvgArt::Document::Measure(bool has_filter)
{
    gboolean has_width, has_height, has_box;
    RsvgLength width, height;
    RsvgRectangle box, ink, logical;
    rsvg_handle_get_intrinsic_dimensions(handle.get(), &has_width, &width, &has_height, &height, &has_box,
                                         &box);
    gdouble pixel_width, pixel_height;
    if (has_box)
        view = box;
    else if (rsvg_handle_get_intrinsic_size_in_pixels(handle.get(), &pixel_width, &pixel_height))
        view = {0, 0, pixel_width, pixel_height};
    if (!rsvg_handle_get_geometry_for_layer(handle.get(), nullptr, &view, &ink, &logical, &error))
        return false;
    const double reach = has_filter ? FILTER_REACH : 0;
    bounds = {ink.x - ink.width * reach, ink.y - ink.height * reach, ink.width * (1 + 2 * reach),
              ink.height * (1 + 2 * reach)};
    if (!std::isfinite(bounds.Left() + bounds.Top() + bounds.Right() + bounds.Bottom()))
        bounds = {};
    return true;
}

// The existing objects by their markup. Each key points into its object.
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
    return Parsed().Bounds();
}

bool SvgArt::IsFlat() const
{
    return markup.starts_with("<rect") && markup.rfind('<') == 0 &&
           !Holds(markup, {"rx", "ry", "stroke", "url", "transform", "style", "filter"});
}

void SvgArt::Render(cairo_t* context, bool coverage)
{
    if (coverage)
        Document(markup, OPAQUE).Render(context);
    else
        Parsed().Render(context);
}

} // namespace Runtime
