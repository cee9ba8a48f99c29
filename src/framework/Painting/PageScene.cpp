/*
 * Decides when a painted page may overwrite the stored one. `HasWork` tells real painting from
 * paint left by pressing a control, and a saved flag remembers whether the stored page is
 * unfinished or blank. `KeepWork` and `GenerateSmartObj` both consult the two before they store
 * anything.
 */
#include "framework/Painting/PageScene.h"

#include "core/Input/InputPoint.h"
#include "core/Storage/SavedData.h"
#include "framework/Object/ObjectTouch.h"
#include "framework/Scene/SmartObjectGenerator.h"

#include <algorithm>

namespace Velm::Kivoro
{

using namespace Runtime;

bool PageScene::Press::HasLeft() const
{
    return touch->distance >= ObjectTouch::CLICK_DISTANCE && !control->HitsBox(touch->Position());
}

void PageScene::Update(double dt)
{
    TemplatePlay::Update(dt);
    // Clearing the list makes the departure permanent: `HasWork` then depends on the paint alone.
    if (std::ranges::any_of(presses, &Press::HasLeft))
        presses.clear();
}

void PageScene::KeepWork()
{
    TemplatePlay::KeepWork(); // stores a finished page
    const std::string key = UnfinishedKey();
    const bool replaces = HasEnded() || !SmartObjectGenerator::HasDrawing(objects) || SavedData::GetInt(key);
    if (IsEnding() || !HasWork() || !replaces)
        return;
    GenerateSmartObj();
    // This must follow `GenerateSmartObj`, which has just set the flag to 0 because there is work.
    if (state != STAT_FAILED) // after "back" from its photo, the page hangs like a finished one
        SavedData::Set(key, 1);
}

void PageScene::GenerateSmartObj()
{
    if (!HasWork() && SmartObjectGenerator::HasDrawing(objects))
        return;
    // A page without work gets here only if no drawing is stored yet.
    SavedData::Set(UnfinishedKey(), HasWork() ? 0 : 1);
    TemplatePlay::GenerateSmartObj();
}

void PageScene::NoteTouch(const Ref<InputPoint>& touch, const Ref<DisplayObject>& control)
{
    if (control && !HasWork())
        presses.push_back({touch, control});
    else
        presses.clear();
}

std::string PageScene::UnfinishedKey() const
{
    return "_Scene_id_" + std::to_string(template_data->scene_id) + "_UnfinishedPage";
}

bool PageScene::HasWork() const
{
    return IsPainted() && (presses.empty() || std::ranges::any_of(presses, &Press::HasLeft));
}

} // namespace Velm::Kivoro
