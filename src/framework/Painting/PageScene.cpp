#include "framework/Painting/PageScene.h"

#include "framework/Scene/SmartObjectGenerator.h"

namespace Velm::Kivoro
{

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

} // namespace Velm::Kivoro
