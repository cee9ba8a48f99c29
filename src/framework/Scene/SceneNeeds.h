#pragma once

#include "framework/Object/PlayObj.h"

namespace Velm::Kivoro
{

class TemplatePlay;

/// Decides what a scene needs to be won: only what the child can see and finish. Scenes ask this when they
/// count what is left. What they pay for or work on must be in sight now, which `hand.IsShown` tells.
///
///     const auto is_left = [&](const auto& card) {
///         return !card->found && SceneNeeds::CanBeTouched(*this, *card);
///     };
///     if (std::ranges::none_of(cards, is_left) && SceneNeeds::CanBeWon(*this))
///         TimeOut();
///
/// An object that is out of sight counts only if it will come by itself or by a tap:
/// - While it waits to appear or is fading in, it counts as seen.
/// - What its rules hide when the scene starts is dropped and never comes. Scenes forget it in `Init`.
/// - What its rules hide during play counts while coins or points are on their way to the counters, which may
///   show it again, and while a tap on another object would show it.
/// - What stands beyond the edges of the screen counts only while an animation moves it, or if the scene
///   scrolls. A document made for wide screens may have such things on a narrow one.
/// - What has a touch (`PlayObj::touch`) counts wherever it is.
/// - What a hide animation has taken away counts while a tap on another object would bring it back.
/// - What has no picture never counts.
/// - The other object doesn't count if it stands beyond the edges too, or if the game is done with it and a
///   tap no longer does anything. It may itself be hidden, as a third one may show it. Whether one does isn't
///   tested, so a scene with objects that only show each other waits until the child leaves it with the exit
///   button.
///
/// The scene's other unfinished objects may earn what shows a hidden one. That needs no rule, because they
/// keep the scene open anyway.
///
/// A locked object counts as long as the child has the coins or the level for it, or can earn them with a
/// video.
namespace SceneNeeds
{

enum Reach
{
    ON_SCREEN,
    BY_SCROLLING // what lies beside the screen can be scrolled into sight
};

/// Returns true if the child can see the object, now or later.
bool CanBeSeen(const TemplatePlay& scene, const PlayObj& object, Reach reach = ON_SCREEN);

/// Returns true if the child can also touch it, or has done so and the scene has yet to handle that. An
/// object with "tap_through" takes only touches that another object passes on.
bool CanBeTouched(const TemplatePlay& scene, const PlayObj& object, Reach reach = ON_SCREEN);

/// Returns false if the child has done nothing yet (`PlayObj::IsDone`) and rules or locks keep a part of the
/// game from her. If nothing is left then, she hasn't won: she can't play yet, and the scene waits.
/// It looks for what she has done among the scene's `objects`, so hide such things and don't delete them.
bool CanBeWon(const TemplatePlay& scene);

/// Returns true for what the child plays with, and false for tools, pictures and counters.
bool IsPlayedWith(const PlayObj& object);

/// Returns true if this place, in stage coordinates, is in sight on the device's screen.
bool IsOnScreen(Runtime::Point place);
/// Returns false if the object stands beyond the edges of the screen and no animation is moving it.
bool IsOnScreen(const PlayObj& object);

/// Returns true if a tool has to pick up this part before it works. `part` and `picked` may be null.
bool IsPartMissing(const TemplatePlay& scene, const Runtime::Ref<PlayObj>& part,
                   const Runtime::Ref<PlayObj>& picked);

/// Takes out what was hidden when the scene started. Call these after `TemplatePlay::Init`.
template <class T>
void ForgetHidden(std::vector<Runtime::Ref<T>>& objects)
{
    std::erase_if(objects, [](const Runtime::Ref<T>& object) { return object->hidden_object; });
}
template <class T>
void ForgetHidden(Runtime::Ref<T>& object)
{
    if (object && object->hidden_object)
        object = nullptr;
}

} // namespace SceneNeeds

} // namespace Velm::Kivoro
