#pragma once

#include "framework/Object/PlayObj.h"

namespace Velm
{
class TextObj;
}

namespace Velm::Kivoro
{

class BtnLockedWithVideo;

/// A card in one of the two columns of a `CategoryScene`. It shows a picture, a price tag and a selection
/// mark, and tells a tap from a drag: after a tap its state is `STAT_CLICKED` until the scene resets it.
class PanelCard : public PlayObj
{
public:
    enum // `state`
    {
        STAT_MOUSE_DOWN = 100
    };
    static constexpr double CLICK_DISTANCE = 14; // the longest path of a finger that is still a tap
    static constexpr double TAG_OVERLAP = 10;    // of the price tag and the card from which it hangs
    static constexpr double PICTURE_SHARE = 0.7; // of the card's size

    explicit PanelCard(const Runtime::Symbol& art);

    /// Shows the resource's picture in the middle of the card. Returns false if there is none.
    virtual bool AddImage(const Runtime::Ref<Resource>& picture);
    /// Hangs the price tag below the card, or takes it off if the price is 0 or less.
    void SetPrice(int price);
    int Price() const;

    /// Presses the card. Always returns true.
    bool CheckTouch(const Runtime::Ref<InputPoint>& point);
    void Update(double dt) override;

    const Runtime::Ref<TextObj> priceObj;
    const Runtime::Ref<DisplayObject> blackmask; // the selection mark
    const Runtime::Ref<DisplayObject> empty_mc;  // marks the card that takes an item off
    const Runtime::Ref<BtnLockedWithVideo> btn_locked_with_video;
    const Runtime::Ref<VelmSound> click_snd;
    Runtime::Ref<Resource> resource;
    Runtime::Ref<DisplayObject> img;

protected:
    ~PanelCard() override;

private:
    const Runtime::Point size; // without the price tag, before it is scaled
};

} // namespace Velm::Kivoro
