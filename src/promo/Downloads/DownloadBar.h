#pragma once

#include "runtime/display/Clip.h"

namespace Velm::Quibbo::GameLoader
{

/// A progress bar, with a waiting sign until the first percent has passed.
class DownloadBar : public Runtime::Clip
{
public:
    explicit DownloadBar(const Runtime::Symbol& art);

    void Show(); // empty
    void SetProgress(double percent);
    void Hide() { SetVisible(false); }

private:
    const Runtime::Ref<Runtime::DisplayObject> progress_mask;
    const Runtime::Ref<Runtime::DisplayObject> gui_wait; // optional
    const double bar_width;
};

} // namespace Velm::Quibbo::GameLoader
