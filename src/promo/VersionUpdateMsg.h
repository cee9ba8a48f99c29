#pragma once

#include "runtime/display/Clip.h"

namespace Velm
{
class Button;
}

namespace Velm::Quibbo
{

/// Announces a newer version of the hub or of a game. Its owner reads the choice from `state` and hides it.
/// Nothing in the hub shows it.
class VersionUpdateMsg : public Runtime::Clip
{
public:
    enum
    {
        STAT_DISABLE,
        STAT_ENABLE,
        STAT_CLICKED, // for the hub itself, the store has been opened
        STAT_SKIP     // only for a game; otherwise the dialog hides itself
    };
    enum
    {
        TYPE_APP,
        TYPE_GAME
    };

    explicit VersionUpdateMsg(const Runtime::Symbol& art); // starts hidden

    void Init(int type);
    void Show();
    void Hide();
    void Update(double dt);

    int state = STAT_DISABLE;
    int type = TYPE_APP;

protected:
    ~VersionUpdateMsg() override;

private:
    const Runtime::Ref<Runtime::Clip> owl_ani;
    const Runtime::Ref<Button> btn_update;
    const Runtime::Ref<Button> btn_close;
    const Runtime::Ref<Button> btn_skip;
};

} // namespace Velm::Quibbo
