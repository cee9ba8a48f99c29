#pragma once

#include "framework/Object/PlayObj.h"

namespace Velm::Kivoro
{

/// Shows how much of the play time has passed: a strip slides in under a mask.
///
/// The strip and the mask are siblings of the bar, not its children. The element's `progress_area` gives
/// their lower left corner. Unscaled they are 400 x 28, and they fit the built-in art when that corner is 200
/// left of its centre and 14 below.
class PlayProgressBar : public PlayObj
{
public:
    explicit PlayProgressBar(const Runtime::Symbol& art = Runtime::Symbol::Named(SYMBOL));
    static constexpr const char* SYMBOL = "Velm.Kivoro.PlayProgressBar";

    void Init(const Runtime::Xml& xml = {}) override;
    void SetImage(const Runtime::Ref<Resource>& resource) override; // replaces `bar_bg`
    void Update(double dt) override; // also keeps the bar in front of its siblings
    /// Sets how much of the time has passed, from 0 to 100.
    void updateProgress(double percent);

    const Runtime::Ref<DisplayObject> bar_progress;
    const Runtime::Ref<DisplayObject> bar_mask;
    const Runtime::Ref<DisplayObject> bar_bg;

private:
    void MovePartsToContainer();

    double percent_offset = 0;    // pixels per percent
    Runtime::Point bar_start_pos; // the strip's position at 0 percent
};

} // namespace Velm::Kivoro
