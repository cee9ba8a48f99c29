/*
 * Treats the icons as a stack: the first `lives_left` of them are the lives still held, and those
 * after them are lost. `Lose` and `WinBack` move this border by one and animate the icon that it
 * passes.
 */
#include "framework/Scene/Lives.h"

#include "framework/Scene/TemplatePlay.h"

namespace Velm::Kivoro
{

using namespace Runtime;
using Keyword = SettingDataList;

Ref<LifeIcon> Lives::AddOnTop(TemplatePlay& scene, const Xml& xml)
{
    auto icon = scene.AddObject<LifeIcon>(xml, true);
    scene.Add(icon);
    Add(icon);
    return icon;
}

Ref<LifeIcon> Lives::AddFading(TemplatePlay& scene, const Xml& xml)
{
    auto icon = scene.AddObject<LifeIcon>(xml, false);
    icon->motion.HasAnim(Keyword::APPEAR_ANI, "fade_in");
    icon->motion.HasAnim(Keyword::DISAPPEAR_ANI, "fade_out");
    Add(icon);
    return icon;
}

void Lives::Add(const Ref<LifeIcon>& icon)
{
    // Add all icons before the first loss. A later one goes to the end, and the raised count would
    // then take a lost icon for a held life.
    icons.push_back(icon);
    lives_left++;
    live_resource = icon->img_res ? icon->img_res->id : -1;
}

bool Lives::Lose(Exit exit)
{
    if (lives_left == 0)
        return false;
    // With three lives held, this takes `icons[2]` and leaves two. `WinBack` would pick the same
    // icon again.
    LifeIcon& icon = *icons[--lives_left];
    AnimationController& animator = *icon.animator;
    if (exit == STOP_AND_ANIMATE) {
        animator.StopAll();
        animator.LockAnimActive(Keyword::DISAPPEAR_ANI, false);
    }
    // A disappear animation that is already playing counts as well and isn't started anew. If none
    // can be started, the icon is hidden instead.
    const bool is_animated = exit != HIDE_AT_ONCE && (animator.FieldIsPlaying(Keyword::DISAPPEAR_ANI) ||
                                                      animator.StartByKeyword(Keyword::DISAPPEAR_ANI));
    if (!is_animated)
        icon.SetVisible(false);
    return true;
}

void Lives::WinBack()
{
    if (!IsOneMissing())
        return;
    LifeIcon& icon = *icons[lives_left++];
    icon.animator->ForceStopAll(); // a disappear animation is locked, and would keep the icon out of sight
    icon.animator->LockAnimActive(Keyword::APPEAR_ANI, false);
    icon.StartMovements(Keyword::APPEAR_ANI);
    icon.motion.AnimateObject(0);
    icon.Show();
    icon.SetVisible(true);
}

void Lives::Update(double dt)
{
    for (const Ref<LifeIcon>& icon : icons)
        icon->Update(dt);
}

} // namespace Velm::Kivoro
