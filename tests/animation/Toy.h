#pragma once

#include "animation/AnimationController/AnimationController.h"
#include "data/TemplateSettings/SettingDataList.h"

#include "runtime/picture/Drawing.h"

/// A test object of 100 x 80, centred on its origin and placed at (300, 200), with an animation controller.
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

    /// Adds an animation built from a setting. Legacy animation names work only if `field` is a known
    /// settings field.
    Runtime::Ref<Velm::Kivoro::ObjectAnimation> Add(const Velm::Kivoro::SettingData::Items& items,
                                                    const std::string& field = "field")
    {
        return animator->SetAnim(Runtime::Make<Velm::Kivoro::SettingData>(field, items));
    }
    using Container::Add;

    const Runtime::Ref<Velm::Kivoro::AnimationController> animator;
};
