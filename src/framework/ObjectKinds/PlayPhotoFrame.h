#pragma once

#include "framework/Object/PlayObj.h"

namespace Velm::Kivoro
{

/// Marks the part of a scene that a photo shows. It is invisible.
class PlayPhotoFrame : public PlayObj
{
public:
    explicit PlayPhotoFrame(const Runtime::Symbol& art = {})
        : PlayObj(art)
    {
        SetVisible(false);
    }

    void Init(const Runtime::Xml& xml = {}) override
    {
        PlayObj::Init(xml);
        show_frame = settings->IsOn("show_photo_frame");
    }

    bool show_frame = false; // the scene should show it while the photo is taken
};

} // namespace Velm::Kivoro
