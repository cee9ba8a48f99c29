#pragma once

#include "core/UI/Window.h"
#include "framework/Intro/GuiLoading.h"

namespace Velm::Quibbo
{

/// The first window. It plays to the label "in" and waits there, with a bar, while the world map loads.
class Intro : public Window
{
public:
    enum
    {
        STAT_LOADING = 101, // waits for the framework's start-up
        STAT_LOADING_APP    // the world map's resources
    };

    explicit Intro(const Runtime::Symbol& art);

    void Update(double dt) override;
    void Close(double timeout = 0) override; // with the bar full

    double percents_completed = 0; // 0 to 1; not a number while there is nothing to load
    double previous_percents = 0;  // what the bar shows
    const Runtime::Ref<Kivoro::GuiLoading> gui_loading;

private:
    void DataLoaded();
};

} // namespace Velm::Quibbo
