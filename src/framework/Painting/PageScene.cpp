#include "framework/Painting/PageScene.h"

#include "core/Input/InputPoint.h"
#include "framework/Object/ObjectTouch.h"
#include "framework/Scene/SmartObjectGenerator.h"

namespace Velm::Kivoro
{

using namespace Runtime;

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

void PageScene::NoteTouch(const Ref<InputPoint>& touch, bool is_on_control)
{
    press = is_on_control && !HasWork() ? touch : nullptr;
}

bool PageScene::HasWork() const
{
    const bool has_only_pressed = press && press->distance < ObjectTouch::CLICK_DISTANCE;
    return IsPainted() && !has_only_pressed;
}

} // namespace Velm::Kivoro
