/*
 * Slides the loading screen up into view while the picked character moves to its place on it.
 * SetCharacter must come before Init, which chooses the background by the character's name, and
 * before SetOffset, which records where the character's move begins. UpdateSlideIn then runs until
 * Y is 0 and the state becomes STAT_LOADING.
 */
#include "hub/MapSlideLoaderTemplate/PlayMapSlideLoader.h"

#include "core/Debugging/ErrorLog.h"
#include "core/Storage/Data.h"
#include "hub/AppData/AppDataBumbleglen.h"
#include "hub/Common/MapLook.h"

#include <algorithm>

namespace Velm::Bumbleglen
{

using namespace Runtime;

namespace
{

const ClipClass<PlayMapSlideLoader> REGISTERED("Velm.Bumbleglen.PlayMapSlideLoader");

constexpr double ANIM_START_SCALE = 0.3;
constexpr PlayCharacter::Pose ANIM_END = {{512, 500}, 0.35};

} // namespace

PlayMapSlideLoader::PlayMapSlideLoader(const Symbol& art)
    : Clip(art)
    , bg_cont(RequiredChild<Container>("bg_cont"))
{
    SetVisible(false);
}

void PlayMapSlideLoader::SetCharacter(const Ref<PlayCharacter>& character)
{
    if (Holds(selected_character.Get()))
        Remove(selected_character);
    selected_character = character;
    Add(character);
}

void PlayMapSlideLoader::SetOffset(int dx, double dy)
{
    const Point move = {double(dx), dy};
    SetPosition(Position() + move);
    // The character is a child of this clip and would move along with it. Its corrected position
    // is the starting point for UpdateSlideIn.
    anim_start_pos = selected_character->StayBehind(move);
}

void PlayMapSlideLoader::AddCharacter(const Ref<PlayMainMapCharacter>& character)
{
    Add(character);
    // Shifts the base position and not Y, because the animator's next pose is computed from the
    // base and would replace Y.
    character->start_pos_y -= Data::default_height;
    character->ApplyAnimatorValues();
}

void PlayMapSlideLoader::Init()
{
    if (AppDataBumbleglen::GetTemplate("MapLoader").IsNone())
        ErrorLog::Trace("Main Map template data is null");
    DrawBackground(*bg_cont,
                   AppDataBumbleglen::GetLoaderBackground(selected_character->char_name)["res"].Text());
    state = STAT_SLIDING_IN;
}

void PlayMapSlideLoader::UpdateSlideIn(double distance)
{
    // Stopping at exactly 0 makes the comparison below reliable and keeps the completion from
    // exceeding 1. With a quarter of the height left to go, the completion is 0.75.
    SetY(std::max(Y() - distance, 0.0));
    if (selected_character)
        selected_character->PlaceBetween({anim_start_pos, ANIM_START_SCALE}, ANIM_END,
                                         1 - Y() / Data::default_height);
    if (Y() == 0)
        state = STAT_LOADING;
}

void PlayMapSlideLoader::Destroy()
{
    bg_cont->RemoveAll();
    RemoveAll();
}

} // namespace Velm::Bumbleglen
