#pragma once

#include "framework/Object/PlayObj.h"
#include "framework/ObjectKinds/EndlessRow.h"

namespace Velm::Kivoro
{

/// A row of copies of an image that drifts across the screen: clouds, waves, a conveyor belt. The copies show
/// no animations and take no touches.
class PlayMovingImage : public PlayObj
{
public:
    using PlayObj::PlayObj;

    void Init(const Runtime::Xml& xml = {}) override;
    /// Adds the copies to `container` and removes the original image. Call it once, after setting
    /// `background_width`.
    void CreateImages(const Runtime::Ref<Container>& container);
    void Update(double dt) override;

    double background_width = 1024;
    double speed = 0;   // pixels per second
    double spacing = 0; // between copies
    int side = 1;       // 1 is right or down, -1 left or up
    std::vector<Runtime::Ref<DisplayObject>> images;

private:
    Runtime::Ref<DisplayObject> NewCopy(Runtime::Point corner) const;
    double Border() const;
    double Length() const; // the distance to cover, without the screen's borders

    EndlessRow row;
    double anchor = 0;   // where the first copy is
    double offset = 200; // how far the row may extend beyond the screen
};

} // namespace Velm::Kivoro
