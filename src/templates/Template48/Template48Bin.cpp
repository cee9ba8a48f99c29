/*
 * Handles the trash button and the waste bin, and keeps the bin's element so that new bins can be
 * built from it. InitBin has to run before Show can do anything. A temporary bin goes from Show
 * through StartHiding to Update, which removes it after its animation.
 */
#include "templates/Template48/Template48Bin.h"

#include "framework/Scene/SceneEnding.h"
#include "templates/Template48/Template48Play.h"

#include <algorithm>

namespace Velm::Kivoro
{

using namespace Runtime;

Template48Bin::Template48Bin(Template48Play& scene)
    : btn_clear(scene.RequiredChild<BtnRecyclebinPlay>("btn_clear"))
    , scene(scene)
{
}

void Template48Bin::InitBin(const Xml& xml)
{
    wasted_food_xml = xml;
    // The bin must be built to learn its kind. A temporary one is silenced and dropped again, and
    // only a fixed one joins the scene here.
    const auto bin = Make<Template48PlayClient>();
    bin->Init(xml);
    if (bin->show_trash_bin_on_food_drag)
        bin->StopSounds();
    else
        scene.Append(wasted_food = bin);
}

void Template48Bin::InitButton(bool is_used)
{
    btn_clear->RemoveFromParent();
    btn_clear->SetVisible(is_used);
    // Places the button just below the topmost object; the maximum keeps the index at 0 when the
    // container is empty.
    if (is_used)
        scene.obj_cont->AddAt(btn_clear, std::max(scene.obj_cont->Count() - 1, 0));
}

bool Template48Bin::IsButtonHit(const InputPoint& touch) const
{
    return btn_clear->IsVisible() && btn_clear->ObjHitTest(touch, true);
}

bool Template48Bin::DropOnButton(const PlayObj& item)
{
    if (!btn_clear->IsVisible() || !item.HitsBox(btn_clear->ToStage({})))
        return false;
    btn_clear->PlayWastedFoodSoundAndEff();
    return true;
}

bool Template48Bin::DropInBin(const PlayObj& item)
{
    if (!wasted_food || !item.HitsBox(*wasted_food))
        return false;
    wasted_food->PlayFoodDrop();
    return true;
}

void Template48Bin::Show()
{
    const Foods items = scene.stack.Items();
    if (IsFixed() || !wasted_food_xml || items.empty())
        return;
    // A bin that is still disappearing is replaced by a fresh one.
    Remove();
    wasted_food = scene.AddObject<Template48PlayClient>(wasted_food_xml);
    scene.obj_cont->AddAt(wasted_food, scene.obj_cont->IndexOf(items.front().Get()));
}

void Template48Bin::StartHiding()
{
    // The exchange sets the flag and returns its old value, so repeated calls don't restart the
    // animation.
    if (wasted_food && !IsFixed() && !std::exchange(wasted_food->disappearing, true))
        wasted_food->StartMovements(SettingDataList::DISAPPEAR_ANI);
}

void Template48Bin::Update()
{
    if (wasted_food && wasted_food->disappearing &&
        SceneEnding::IsOver(*wasted_food, SettingDataList::DISAPPEAR_ANI))
        Remove();
}

void Template48Bin::Remove()
{
    if (!wasted_food)
        return;
    std::erase(wasted_food->sounds, wasted_food->on_food_drop.sound); // it plays to its end
    scene.RemoveObject(std::exchange(wasted_food, nullptr));
}

} // namespace Velm::Kivoro
