#pragma once

#include "framework/Object/PlayObj.h"
#include "framework/ObjectKinds/EndlessRow.h"

namespace Velm::Kivoro
{

/// A row of copies of its image that drifts across the screen by itself: clouds, waves, a conveyor belt. It
/// shows no animations and takes no touches.
class PlayMovingImage : public PlayObj
{
public:
    using PlayObj::PlayObj;

    void Init(const Runtime::Xml& xml = {}) override;
    /// Once, when `background_width` is set. From then on only the copies are seen.
    void CreateImages(const Runtime::Ref<Container>& container);
    void Update(double dt) override;

    double background_width = 1024;
    double speed = 0;   // pixels a second
    double spacing = 0; // between copies
    int side = 1;       // 1 is right or down, -1 left or up
    std::vector<Runtime::Ref<DisplayObject>> images;

private:
    Runtime::Ref<DisplayObject> NewCopy(Runtime::Point corner) const;
    double Border() const;
    double Length() const; // that it crosses, without the borders

    EndlessRow row;
    double anchor = 0;   // where the first copy is
    double offset = 200; // how far beyond the screen it may go
};

} // namespace Velm::Kivoro
