#include "framework/CustomStatusBar/GuiStatusBar.h"

#include <algorithm>

using namespace Runtime;

namespace Velm::Kivoro
{

int GuiStatusBar::GetStatusState(const std::string& id)
{
    const auto found = std::find_if(status_bars.begin(), status_bars.end(),
                                    [&](const Ref<PlayStatusBar>& bar) { return bar->id == id; });
    return found == status_bars.end() ? -1 : (*found)->status_state;
}

} // namespace Velm::Kivoro
