/*
 * Shows a row of faces, each with a normal and an active icon at the same place, and turns taps
 * into a choice of character. The constructor creates all icons, Init puts the normal ones on the
 * bar, and SetActiveCharacter swaps one for its active twin. The bar stays hidden until one of the
 * start methods shows it. CheckTouch records the choice in selected_character for the caller to
 * read.
 */
#include "hub/UIElements/MapSelection.h"

#include "hub/Common/PlayCharacter.h"
#include "hub/Resources/SoundManager.h"

namespace Velm::Bumbleglen
{

using namespace Runtime;

namespace
{

// The order here is the order on the bar. Each picture name also needs a twin ending in "_active",
// such as "ui_element_map_kitty_active".
constexpr struct
{
    const char* character;
    const char* picture;
    const char* click_sound;
} FACES[] = {{PlayCharacter::CHAR_KITTEN_RIMA, "ui_element_map_kitty", "Rima-click"},
             {PlayCharacter::CHAR_BUNNY_NIB, "ui_element_map_bunny", "Nib-click"},
             {PlayCharacter::CHAR_PIGLET_KESI, "ui_element_map_piggy", "Kesi-click"},
             {PlayCharacter::CHAR_PUPPY_TOV, "ui_element_map_puppy", "Tov-click"},
             {PlayCharacter::CHAR_PANDA_DABO, "ui_element_map_panda", "Dabo-click"}};

constexpr Point FIRST_PLACE = {60, 70}, SPACING = {100, 0};
constexpr double FADE_IN_SPACING = 0.2; // seconds

} // namespace

MapSelection::MapSelection()
{
    name = "map_selection";
    for (const auto& face : FACES)
        choices.push_back({face.character, face.click_sound, Make<MapSelectionIcon>(face.picture),
                           Make<MapSelectionIcon>(std::string(face.picture) + "_active")});
    SetVisible(false);
}

// The faces land at x = 60, 160, 260, 360 and 460. The active icons get their places too, so that
// a later swap doesn't move a face.
void MapSelection::Init()
{
    Point place = FIRST_PLACE;
    for (const Choice& choice : choices) {
        Add(choice.normal);
        choice.normal->SetPosition(place);
        choice.active->SetPosition(place);
        place = place + SPACING;
    }
}

// Call this after Init, which adds every normal icon and would otherwise put one back beside its
// active twin.
void MapSelection::SetActiveCharacter(const std::string& character)
{
    for (const Choice& choice : choices)
        if (choice.character == character) {
            choice.normal->RemoveFromParent();
            Add(choice.active);
        }
}

void MapSelection::StartWithAnimation()
{
    double delay = 0;
    for (const Choice& choice : choices) {
        // The delays run from 0 to 0.8 seconds. Both icons get the same one, so it doesn't matter
        // which of them is on the bar.
        choice.normal->FadeIn(delay);
        choice.active->FadeIn(delay);
        delay += FADE_IN_SPACING;
    }
    SetVisible(true);
}

bool MapSelection::CheckTouch(Point point)
{
    for (const Choice& choice : choices)
        if (Tap(choice.normal, choice.click_sound, point)) {
            selected_character = choice.character;
            return true;
        }
    // The active face belongs to the current character. It still sounds and moves when tapped, but
    // selects nothing.
    for (const Choice& choice : choices)
        if (Tap(choice.active, choice.click_sound, point))
            break;
    return false;
}

bool MapSelection::Tap(const Ref<MapSelectionIcon>& icon, const char* sound, Point point)
{
    // Both icons of a face cover the same place, so the one that is not on the bar has to be ruled
    // out first.
    if (!Holds(icon.Get()) || !icon->HitsBox(point))
        return false;
    SoundManager::PlayEffect(sound);
    Add(icon); // brings it to the front, so that it swells over its neighbours
    icon->Clicked();
    return true;
}

void MapSelection::Update(double dt)
{
    for (const Choice& choice : choices) {
        choice.normal->Update(dt);
        choice.active->Update(dt);
    }
}

} // namespace Velm::Bumbleglen
