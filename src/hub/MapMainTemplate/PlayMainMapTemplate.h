#pragma once

#include "hub/MapMainTemplate/PlayMainMapCharacter.h"
#include "hub/MapMainTemplate/PlayMainMapCloud.h"

#include "runtime/display/Clip.h"

#include <vector>

namespace Velm::Bumbleglen
{

/// The first screen: five friends under their balloons among the clouds. A tap picks one and pops its
/// balloons.
class PlayMainMapTemplate : public Runtime::Clip
{
public:
    enum
    {
        STAT_DISABLED,
        STAT_ENABLED,
        STAT_WAITING_FOR_ANIM, // the balloons are popping
        STAT_CHANGE_SCENE
    };

    explicit PlayMainMapTemplate(const Runtime::Symbol& art);

    void Init();
    void Start();
    bool CheckTouch(Runtime::Point point); // returns true if the tap picks a character
    void Update(double dt);
    void UpdateSlideOut(double distance) { SetY(Y() - distance); }
    void Destroy(); // destroys everything except the picked character

    int state = STAT_DISABLED;
    Runtime::Ref<PlayMainMapCharacter> selected_character;
    std::vector<Runtime::Ref<PlayMainMapCharacter>> characters;
    std::vector<Runtime::Ref<PlayMainMapCloud>> clouds;

private:
    void Pick(const Runtime::Ref<PlayMainMapCharacter>& character);
    void PopCompleted();
    void UpdateIntroSound(double dt);

    const Runtime::Ref<Runtime::Container> characters_cont, bg_cont, clouds_cont;
    bool played_intro_sound = false;
    double intro_sound_timeout = 0; // seconds since all characters reached their places
};

} // namespace Velm::Bumbleglen
