#include "content/RestingFingers.h"

#include "data/ObjectTypes.h"
#include "hub/WholeHub.h"

namespace Velm::Kivoro
{

using namespace Runtime;

namespace
{

constexpr int FIRST_FINGER = 100; // the playing hand has lower numbers
constexpr Point CORNER = {60, 700};
constexpr double MARGIN = 15, STEP = 20;

/// Places all over the screen, from the lower corners upwards, where thumbs are when hands hold a tablet.
std::vector<Point> PlacesForThumbs()
{
    std::vector<Point> places;
    for (double y = Stage::HEIGHT - MARGIN; y > 0; y -= STEP)
        for (double x = MARGIN; x < Stage::WIDTH / 2.0; x += STEP)
            places.insert(places.end(), {{x, y}, {Stage::WIDTH - x, y}});
    return places;
}

/// Asks the base class, because a skeleton remembers the touch with which it is asked.
bool IsHit(PlayObj& object, Point at)
{
    return !object.click_through && object.hand.IsShown() &&
           object.ObjectBase::TestTouch(Make<InputPoint>(at)) != PlayObj::TOUCH_NO;
}

/// A picture that does nothing but be there.
bool IsPlain(const PlayObj& object)
{
    return object.type == ObjectTypes::TYPE_IMAGE && object.scene_link == 0 && object.link.empty() &&
           object.hand.objects_links.empty() && !object.click_on_touch_start;
}

} // namespace

void RestingFingers::Rest(Point at)
{
    Runtime::Input::TouchBegin(FIRST_FINGER + int64_t(resting.size()), at);
    resting.push_back(at);
}

void RestingFingers::Lift()
{
    for (size_t i = 0; i < resting.size(); i++)
        Runtime::Input::TouchEnd(FIRST_FINGER + int64_t(i), resting[i]);
    resting.clear();
}

void RestingFingers::RestBefore()
{
    Rest(CORNER);
}

Ref<PlayObj> RestingFingers::TopObjectAt(const TemplatePlay& scene, Point at) const
{
    const Ref<GamePlay> window = hub.hub->game_play->game_play;
    for (const auto& buttons : {window->controls.buttons, scene.buttons})
        for (const Ref<PlayButton>& button : buttons->buttons)
            if (button->HitsBox(at)) // also one that comes later
                return button;
    for (size_t i = scene.objects.size(); i-- > 0;)
        if (IsHit(*scene.objects[i], at))
            return scene.objects[i];
    return nullptr;
}

bool RestingFingers::RestOnNothing(const TemplatePlay& scene)
{
    for (const Point at : PlacesForThumbs()) {
        Ref<DisplayObject> top = hub.test.stage->TopmostAt(at);
        while (top && top != scene.bg_cont.Get() && top != scene.obj_cont.Get())
            top = top->Parent();
        if (top && !TopObjectAt(scene, at)) {
            Rest(at);
            return true;
        }
    }
    return false;
}

bool RestingFingers::RestOnPicture(const TemplatePlay& scene)
{
    for (const bool is_friend : {true, false})
        for (const Point at : PlacesForThumbs()) {
            const Ref<PlayObj> object = TopObjectAt(scene, at);
            if (object && IsPlain(*object) && bool(object->dragon_bones_obj) == is_friend) {
                Rest(at);
                return true;
            }
        }
    return false;
}

} // namespace Velm::Kivoro
