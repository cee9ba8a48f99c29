/*
 * Moves a worn item from its card to its place on the character. DragAnimation sets the start and
 * the size of a step, Step advances it once a frame, and Land ends the flight. They share time,
 * which counts down to 0 and is -1 at rest. Init must come first, since it records where to land.
 */
#include "templates/Template31/Template31PlayTarget.h"

#include "framework/CategoryPanel/ItemVideoLocks.h"

#include "runtime/loop/Application.h"

namespace Velm::Kivoro
{

using namespace Runtime;

Template31PlayTarget::Template31PlayTarget()
{
    should_draw_into_smart = true;
}

void Template31PlayTarget::Init(const Xml& xml)
{
    PlayObj::Init(xml);
    locked_with_video = settings->GetInt("lock_with_video", "value", 0) > 0 && item_video_locks;
    price_coins = settings->GetInt("price", "value", 0);
    item_sound = AddSound("sound", SettingData::DEFAULT_SND_PLACE, false);
    // Copied before a flight moves transf, which holds only the current position afterwards.
    place = {transf->pos_x, transf->pos_y};
    placed_scale = {transf->scale_x, transf->scale_y};
}

void Template31PlayTarget::DragAnimation(int frames, Point start, Point start_scale)
{
    if (settings->GetValue(SettingDataList::APPEAR_ANI, "keyword", "none") != "none") {
        Land();
        animator->StartByKeyword(SettingDataList::APPEAR_ANI);
        motion.AnimateObject(0);
        return;
    }
    time = frames;
    if (frames > 0) {
        // From x 100 to x 300 in 20 frames, each step is 10.
        step = (place - start) * (1.0 / frames);
        scale_step = (placed_scale - start_scale) * (1.0 / frames);
    }
    transf->SetPos(start.x, start.y);
    transf->SetScale(start_scale.x, start_scale.y);
    Application::Current()->on_frame.Add(this, &Template31PlayTarget::Step);
}

void Template31PlayTarget::FinishFlight()
{
    if (time >= 0)
        Land();
}

void Template31PlayTarget::Step(double)
{
    if (time == 0) {
        Land();
    } else if (time > 0) {
        transf->SetPos(transf->pos_x + step.x, transf->pos_y + step.y);
        transf->SetScale(transf->scale_x + scale_step.x, transf->scale_y + scale_step.y);
        time--;
    }
}

void Template31PlayTarget::Land()
{
    time = -1;
    // Sets the exact values, so rounding errors of the added steps do not remain.
    transf->SetPos(place.x, place.y);
    transf->SetScale(placed_scale.x, placed_scale.y);
    if (item_sound)
        item_sound->Play();
}

} // namespace Velm::Kivoro
