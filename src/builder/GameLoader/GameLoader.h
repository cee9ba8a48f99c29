#pragma once

#include "core/UI/Button.h"
#include "core/UI/Window.h"
#include "framework/GamePlay/TemplateLoader.h"

namespace Velm::Kivoro
{

class AppData;

/// A window that reads the downloaded game of `Data::current_app_bundle` and loads the resources of all its
/// scenes. Its owner polls `state`. The hub opens its branches without it.
class GameLoader : public Window
{
public:
    enum
    {
        STAT_LOADING_APP = 102,
        STAT_LOADED = 103, // every resource has been tried
        STAT_WAIT = 104,   // for the game's document
        STAT_ERROR = 105,  // the folder holds no game
        STAT_CLOSE = 106   // the player has given up
    };

    explicit GameLoader(const Runtime::Symbol& art);

    void Init();
    void LoadGame(); // the current app
    void Update(double dt) override;
    void Reset(); // frees what was loaded
    void Resize();
    void Resized() override { Resize(); }

    Runtime::Ref<AppData> load_app;

protected:
    ~GameLoader() override;

private:
    const Runtime::Ref<TemplateLoader> template_loader;
    const Runtime::Ref<Button> btn_close;
};

} // namespace Velm::Kivoro
