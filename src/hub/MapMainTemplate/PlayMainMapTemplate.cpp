/*
 * Runs the first screen from its template data to the moment when a friend has been picked. Init
 * builds the characters, background and clouds, Start lets the characters settle and enables taps,
 * and Update moves everything. A tap leads through Pick to the pop animation, whose callback
 * PopCompleted sets STAT_CHANGE_SCENE. The picked character outlives Destroy, because the next
 * screen goes on using it.
 */
#include "hub/MapMainTemplate/PlayMainMapTemplate.h"

#include "core/Debugging/ErrorLog.h"
#include "hub/AppData/AppDataBumbleglen.h"
#include "hub/Common/MapLook.h"
#include "hub/Resources/SoundManager.h"

#include "runtime/skeleton/Armature.h"

#include <algorithm>

namespace Velm::Bumbleglen
{

using namespace Runtime;

namespace
{

const ClipClass<PlayMainMapTemplate> REGISTERED("Velm.Bumbleglen.PlayMainMapTemplate");

constexpr double INTRO_SOUND_DELAY = 0.2; // seconds
constexpr int WIND_LOOPS = 10;
constexpr double POP_FALL = 200; // the figure's drop below its origin when the pop ends
// Each friend is this many seconds further into the floating animation than the one before, so that they
// don't wave and laugh in step.
constexpr double FLOAT_HEAD_START = 2;

} // namespace

PlayMainMapTemplate::PlayMainMapTemplate(const Symbol& art)
    : Clip(art)
    , characters_cont(RequiredChild<Container>("characters_cont"))
    , bg_cont(RequiredChild<Container>("bg_cont"))
    , clouds_cont(RequiredChild<Container>("clouds_cont"))
{
}

void PlayMainMapTemplate::Init()
{
    const Value data = AppDataBumbleglen::GetTemplate("MainMap");
    if (data.IsNone()) {
        ErrorLog::Trace("Main Map template data is null");
        return;
    }
    for (const Value& entry : data["characters"].Items()) {
        const auto character = characters.emplace_back(Make<PlayMainMapCharacter>());
        character->InitWithJSON(entry);
        // The new character is already in the list, hence the minus one: the first advances by 0
        // seconds and the third by 4.
        if (character->armature)
            character->armature->Advance(FLOAT_HEAD_START * double(characters.size() - 1));
        character->Update(0); // moves it to where its rise begins
        characters_cont->Add(character);
    }
    DrawBackground(*bg_cont, data["background"][0]["res"].Text());
    for (const Value& entry : data["clouds"].Items())
        clouds_cont->Add(clouds.emplace_back(Make<PlayMainMapCloud>(entry)));
}

void PlayMainMapTemplate::Start()
{
    for (const auto& character : characters)
        character->Start();
    for (const char* whistle : {"SlideWhistle1", "SlideWhistle2", "SlideWhistle3"})
        SoundManager::PlayEffect(whistle);
    SoundManager::PlaySoundtrack("Soundtrack_Two_Wooden_Buttons", true);
    state = STAT_ENABLED;
}

bool PlayMainMapTemplate::CheckTouch(Point point)
{
    // Pick leaves STAT_ENABLED, so a second tap can't choose another friend while the balloons
    // pop.
    if (state != STAT_ENABLED)
        return false;
    for (const auto& character : characters)
        if (character->HitsBox(point)) {
            Pick(character);
            return true;
        }
    return false;
}

void PlayMainMapTemplate::Pick(const Ref<PlayMainMapCharacter>& character)
{
    // Comes first, because it stops the idle animation from overwriting the drop that PopCompleted
    // adds to the position.
    character->Clicked();
    SoundManager::PlayEffect("Balloon-crack-pop");
    SoundManager::PlayEffect("Falling-down");
    SoundManager::PlayEffect("wind-light-blowing", WIND_LOOPS);
    selected_character = character;
    state = STAT_WAITING_FOR_ANIM;
    AppDataBumbleglen::PrepareMap(character->char_name, true);
    // Must stay last. If the figure is missing, PopCompleted runs inside this call; it needs
    // selected_character, and its STAT_CHANGE_SCENE must not be overwritten by the state set
    // above.
    character->AnimPopBaloon({this, &PlayMainMapTemplate::PopCompleted});
}

void PlayMainMapTemplate::PopCompleted()
{
    selected_character->AnimLoading();
    // Carries the fall over from the animation to the character itself: one at y = 300 goes on at
    // 500.
    selected_character->SetY(selected_character->Y() + POP_FALL);
    state = STAT_CHANGE_SCENE;
}

void PlayMainMapTemplate::Update(double dt)
{
    for (const auto& character : characters)
        character->Update(dt);
    for (const auto& cloud : clouds)
        cloud->Update(dt);
    if (!played_intro_sound)
        UpdateIntroSound(dt);
}

void PlayMainMapTemplate::UpdateIntroSound(double dt)
{
    const auto is_in_place = [](const Ref<PlayMainMapCharacter>& character) {
        return character->inner_state == PlayMainMapCharacter::STAT_INNER_IN_PLACE;
    };
    // A friend that is picked while rising never gets to STAT_INNER_IN_PLACE, so the spoken prompt
    // is then left out.
    if (!std::all_of(characters.begin(), characters.end(), is_in_place))
        return;
    intro_sound_timeout += dt;
    if (intro_sound_timeout >= INTRO_SOUND_DELAY) {
        SoundManager::PlayEffect("vo-girl-choose-your-character");
        played_intro_sound = true;
    }
}

void PlayMainMapTemplate::Destroy()
{
    // With nothing picked, selected_character is null and every character is destroyed.
    for (const auto& character : characters)
        if (character != selected_character)
            character->Destroy();
    characters.clear();
    clouds.clear();
    for (const auto& layer : {characters_cont, bg_cont, clouds_cont})
        layer->RemoveAll();
    RemoveAll();
}

} // namespace Velm::Bumbleglen
