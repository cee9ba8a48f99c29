#pragma once

#include "runtime/display/Clip.h"

namespace Velm::Kivoro
{

/// The bar under a growing crop. When it is full it plays its timeline and hides.
class Template49ProgressBar : public Runtime::Clip
{
public:
    enum // `state`
    {
        STAT_STARTING,
        STAT_WAITING, // it shows the growth
        STAT_COMPLETED,
        STAT_ANIM_OUT
    };

    explicit Template49ProgressBar(
        const Runtime::Symbol& art = Runtime::Symbol::Named("Velm.Kivoro.Template49.Template49ProgressBar"));

    void Reset();
    /// Takes a share from 0 to 1. It has an effect only in `STAT_WAITING`.
    void SetProgress(double share);
    void Update();

    int state = STAT_STARTING;
    bool completed = false; // it has left

private:
    void ShowShare(double share);

    const Runtime::Ref<DisplayObject> progress_bar;
    const Runtime::Ref<Runtime::Shape> fill_mask;
};

} // namespace Velm::Kivoro
