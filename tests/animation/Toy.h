#pragma once

#include "animation/AnimationController/AnimationController.h"
#include "data/TemplateSettings/SettingDataList.h"

#include "runtime/picture/Drawing.h"

/// An object of 100 x 80 around its own middle that belongs at (300, 200), with a controller.
struct Toy : Velm::Kivoro::AnimatedObject
{
    Toy()
        : animator(Runtime::Make<Velm::Kivoro::AnimationController>(this))
    {
        GetDrawing().BeginFill(0);
        GetDrawing().Rectangle(-50, -40, 100, 80);
        GetDrawing().EndFill();
        SetPosition(300, 200);
    }

    /// An animation as a setting builds it. A field of settings takes old names too, any other only kinds.
    Runtime::Ref<Velm::Kivoro::ObjectAnimation> Add(const Velm::Kivoro::SettingData::Items& items,
                                                    const std::string& field = "field")
    {
        return animator->SetAnim(Runtime::Make<Velm::Kivoro::SettingData>(field, items));
    }
    using Container::Add;

    const Runtime::Ref<Velm::Kivoro::AnimationController> animator;
};
