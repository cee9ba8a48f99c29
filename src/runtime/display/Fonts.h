#pragma once

typedef struct _PangoContext PangoContext;

namespace Runtime::Fonts
{

/// The context in which all text is laid out; only the main thread may use it. The first call loads the
/// default font, which takes longer than a beat.
PangoContext* Context();

/// Loads the default font on a background thread, so that the first text doesn't have to.
void LoadLater();

} // namespace Runtime::Fonts
