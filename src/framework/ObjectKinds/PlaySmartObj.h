#pragma once

#include "framework/Object/PlayObj.h"

namespace Velm::Kivoro
{

/// The place in a scene where what the child has made is drawn into one picture. That becomes the picture of
/// its resource, which later scenes show like any other. See `SmartObjectGenerator`.
class PlaySmartObj : public PlayObj
{
public:
    using PlayObj::PlayObj;

    void Init(const Runtime::Xml& xml = {}) override;

    std::string id; // by which objects ask to be drawn into it
    bool save_to_device = true;
    double custom_scale = 1; // of the picture

private:
    void ShowBase();
};

} // namespace Velm::Kivoro
