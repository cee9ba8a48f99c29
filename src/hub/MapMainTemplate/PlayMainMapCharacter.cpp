/*
 * Moves a character with two slides on one animator, first the rise and then an endless bob, both
 * relative to start_pos_x and start_pos_y. InitWithJSON already starts the rise, and Start only
 * allows Update to change over to the bob.
 */
#include "hub/MapMainTemplate/PlayMainMapCharacter.h"

#include "hub/AppData/MapValues.h"
#include "hub/Common/MapLook.h"

namespace Velm::Bumbleglen
{

using namespace Runtime;

PlayMainMapCharacter::PlayMainMapCharacter()
    : animator(Make<Kivoro::AnimationController>())
    , anim_start(animator->SetAnimByKeyword("ANIM_START", "slide_wavy"))
    , anim_idle(animator->SetAnimByKeyword("ANIM_IDLE", "slide_wavy"))
{
}

void PlayMainMapCharacter::InitWithJSON(const Value& entry)
{
    PlayCharacter::InitWithJSON(entry);
    offset_x = ReadInteger(entry["offset_x"]);
    offset_y = ReadInteger(entry["offset_y"]);
    speed = ReadReal(entry["speed"]);
    AnimFloatBaloon();

    anim_start->speed = speed;
    anim_start->invert = true;
    anim_start->repeat = 1;
    anim_start->amount = 10;
    anim_start->direction = {0, double(offset_y)};
    anim_start->Start(false);
    inner_state = STAT_INNER_DISABLED;
}

void PlayMainMapCharacter::PlayIdleAnim()
{
    anim_idle->speed = 3.5;
    anim_idle->bounce = true;
    anim_idle->repeat = 0;
    anim_idle->amount = 3;
    anim_idle->direction = {0, 40};
    anim_idle->Start(false);
}

void PlayMainMapCharacter::ApplyAnimatorValues()
{
    // Once picked, the character keeps the position that others give it. Writing the animator's
    // pose here would undo their moves on the next frame.
    if (inner_state != STAT_INNER_CLICKED)
        TakePose(*this, *animator, {double(start_pos_x), double(start_pos_y)}, scale_factor);
}

void PlayMainMapCharacter::Update(double dt)
{
    PlayCharacter::Update(dt);
    animator->Update(dt);
    ApplyAnimatorValues();
    // A rise that ends before Start is called isn't lost: the bob then begins with the first
    // update after Start.
    if (inner_state == STAT_INNER_STARTING && anim_start->IsFinished()) {
        inner_state = STAT_INNER_IN_PLACE;
        PlayIdleAnim();
    }
}

} // namespace Velm::Bumbleglen
