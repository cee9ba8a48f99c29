#include "runtime/display/Fonts.h"

#include "runtime/display/TextField.h"
#include "runtime/loop/Background.h"

#include <pango/pangocairo.h>

namespace Runtime::Fonts
{

namespace
{

/// Pango loads a font when it first measures a text in it.
void Load(PangoContext* context, PangoWeight weight)
{
    PangoFontDescription* font = pango_font_description_from_string(TextFormat().font.c_str());
    pango_font_description_set_weight(font, weight);
    PangoLayout* layout = pango_layout_new(context);
    pango_layout_set_font_description(layout, font);
    pango_layout_set_text(layout, "Play 1", -1);
    pango_layout_get_extents(layout, nullptr, nullptr);
    g_object_unref(layout);
    pango_font_description_free(font);
}

PangoContext* NewContext()
{
    PangoFontMap* fonts = pango_cairo_font_map_new(); // the default one belongs to the calling thread
    PangoContext* context = pango_font_map_create_context(fonts);
    g_object_unref(fonts);

    // Letters keep their shapes and places at every scale.
    cairo_font_options_t* options = cairo_font_options_create();
    cairo_font_options_set_antialias(options, CAIRO_ANTIALIAS_GRAY);
    cairo_font_options_set_hint_style(options, CAIRO_HINT_STYLE_NONE);
    cairo_font_options_set_hint_metrics(options, CAIRO_HINT_METRICS_OFF);
    pango_cairo_context_set_font_options(context, options);
    cairo_font_options_destroy(options);
    pango_context_set_round_glyph_positions(context, false);

    Load(context, PANGO_WEIGHT_NORMAL);
    Load(context, PANGO_WEIGHT_BOLD);
    return context;
}

} // namespace

PangoContext* Context()
{
    static PangoContext* const context = NewContext(); // a second thread waits here for the first
    return context;
}

void LoadLater()
{
    Background::Run([] { Context(); }, [] {});
}

} // namespace Runtime::Fonts
