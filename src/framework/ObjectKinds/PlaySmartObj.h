#pragma once

#include "framework/Object/PlayObj.h"

namespace Velm::Kivoro
{

/// A smart object: the place in a scene where what the child has made is drawn into a single picture. That
/// picture replaces the picture of the object's resource, so later scenes show it like any other image. See
/// `SmartObjectGenerator`.
class PlaySmartObj : public PlayObj
{
public:
    using PlayObj::PlayObj;

    void Init(const Runtime::Xml& xml = {}) override;

    std::string id; // other objects name this id to be drawn into it
    bool save_to_device = true;
    double custom_scale = 1; // scale of the generated picture

private:
    void ShowBase();
};

} // namespace Velm::Kivoro
