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
    MapSelection(); // starts hidden

    void Init();
    void SetActiveCharacter(const std::string& character); // highlights its face
    void StartWithAnimation();                             // the faces fade in one after another
    void StartWithoutAnimation() { SetVisible(true); }

    /// Returns true if the tap selects another character.
    bool CheckTouch(Runtime::Point point);
    void Update(double dt);

    std::string selected_character; // the last one selected

private:
    struct Choice
    {
        const char* character;
        const char* click_sound;
        Runtime::Ref<MapSelectionIcon> normal, active; // the bar shows one of the two
    };
    bool Tap(const Runtime::Ref<MapSelectionIcon>& icon, const char* sound, Runtime::Point point);

    std::vector<Choice> choices; // from left to right
};

} // namespace Velm::Bumbleglen
