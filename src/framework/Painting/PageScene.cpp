#include "framework/Painting/PageScene.h"

#include "core/Input/InputPoint.h"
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
    if (std::ranges::any_of(presses, &Press::HasLeft))
        presses.clear();
}

void PageScene::KeepWork()
{
    TemplatePlay::KeepWork(); // stores a finished page
    if (!IsEnding() && HasWork() && (has_stored_page || !SmartObjectGenerator::HasDrawing(objects)))
        GenerateSmartObj();
}

void PageScene::GenerateSmartObj()
{
    if (!HasWork() && SmartObjectGenerator::HasDrawing(objects))
        return;
    TemplatePlay::GenerateSmartObj();
    has_stored_page = true;
}

void PageScene::NoteTouch(const Ref<InputPoint>& touch, const Ref<DisplayObject>& control)
{
    if (control && !HasWork())
        presses.push_back({touch, control});
    else
        presses.clear();
}

bool PageScene::HasWork() const
{
    return IsPainted() && (presses.empty() || std::ranges::any_of(presses, &Press::HasLeft));
}

} // namespace Velm::Kivoro
