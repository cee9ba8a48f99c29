#pragma once

#include "core/UI/Window.h"
#include "framework/Intro/GuiLoading.h"

namespace Velm::Quibbo
{

/// The first window. It plays to the label "in" and waits there, showing a loading bar, while the world map
/// loads.
class Intro : public Window
{
public:
    enum
    {
        STAT_LOADING = 101, // waits for the framework's start-up
        STAT_LOADING_APP    // waits for the world map's resources
    };

    explicit Intro(const Runtime::Symbol& art);

    void Update(double dt) override;
    void Close(double timeout = 0) override; // also fills the bar

    double percents_completed = 0; // 0 to 1; NaN while there is nothing to load
    double previous_percents = 0;  // what the bar shows
    const Runtime::Ref<Kivoro::GuiLoading> gui_loading;

private:
    void DataLoaded();
};

} // namespace Velm::Quibbo
