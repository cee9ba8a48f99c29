#pragma once

#include "framework/Object/PlayObj.h"

namespace Velm::Kivoro
{

/// Shows how much of the play time has passed: a strip slides in under a mask.
///
/// Both lie beside the bar in its container, where the element's `progress_area` puts their lower left
/// corner. Unscaled they are 400 x 28, and fit the bar's own art from 200 left of its middle and 14 below.
class PlayProgressBar : public PlayObj
{
public:
    explicit PlayProgressBar(const Runtime::Symbol& art = Runtime::Symbol::Named(SYMBOL));
    static constexpr const char* SYMBOL = "Velm.Kivoro.PlayProgressBar";

    void Init(const Runtime::Xml& xml = {}) override;
    void SetImage(const Runtime::Ref<Resource>& resource) override; // in place of `bar_bg`
    void Update(double dt) override;                                // stays on top
    void updateProgress(double percent);

    const Runtime::Ref<DisplayObject> bar_progress;
    const Runtime::Ref<DisplayObject> bar_mask;
    const Runtime::Ref<DisplayObject> bar_bg;

private:
    void MovePartsToContainer();

    double percent_offset = 0;    // pixels
    Runtime::Point bar_start_pos; // of the strip
};

} // namespace Velm::Kivoro
