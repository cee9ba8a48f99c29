#pragma once

#include "hub/UIElements/MapSelectionIcon.h"

#include "runtime/display/Container.h"

#include <string>
#include <vector>

namespace Velm::Bumbleglen
{

/// The bar of five faces on a branch map, through which the child goes to another character's map.
class MapSelection : public Runtime::Container
{
public:
    MapSelection(); // hidden

    void Init();
    void SetActiveCharacter(const std::string& character); // its face is highlighted
    void StartWithAnimation();                             // one face after the other
    void StartWithoutAnimation() { SetVisible(true); }

    /// True when the tap asks for another character.
    bool CheckTouch(Runtime::Point point);
    void Update(double dt);

    std::string selected_character; // the one that was asked for last

private:
    struct Choice
    {
        const char* character;
        const char* click_sound;
        Runtime::Ref<MapSelectionIcon> normal, active; // the bar holds one of them
    };
    bool Tap(const Runtime::Ref<MapSelectionIcon>& icon, const char* sound, Runtime::Point point);

    std::vector<Choice> choices; // from the left
};

} // namespace Velm::Bumbleglen
