#pragma once

#include "promo/MoreApps/Records.h"
#include "promo/VideoView.h"

namespace Velm::Quibbo
{

/// The view inside the promo video pop-up.
class VideoHolder : public Promo::VideoView
{
public:
    explicit VideoHolder(const Runtime::Symbol& art);

    void LoadVideo(const Runtime::Ref<MoreApps::VideoData>& video);
    void Clear() override;

    Runtime::Ref<MoreApps::VideoData> video_data;

private:
    bool HasReachedEnd(double seconds_left, double dt) override;

    double playing_time = 0; // seconds played with next to nothing left
};

} // namespace Velm::Quibbo
