/*
 * Declares a waiting bar whose fill is uncovered by a moving mask.
 */
#pragma once

#include "framework/ObjectKinds/WaitingBar.h"

namespace Velm::Kivoro
{

/// The bar under a growing crop.
class Template49ProgressBar : public WaitingBar
{
public:
    explicit Template49ProgressBar(
        const Runtime::Symbol& art = Runtime::Symbol::Named("Velm.Kivoro.Template49.Template49ProgressBar"));

private:
    void Fill(double share) override;

    const Runtime::Ref<DisplayObject> progress_bar;
    // A child of `progress_bar`, so its X is in that container's coordinates.
    const Runtime::Ref<Runtime::Shape> fill_mask;
};

} // namespace Velm::Kivoro
