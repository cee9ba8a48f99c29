#pragma once

#include "runtime/data/Xml.h"
#include "runtime/display/Clip.h"

namespace Velm::Kivoro
{
class BtnLockedWithVideo;
class LockController;
} // namespace Velm::Kivoro

namespace Velm::Kivoro::Template45
{

/// A square card of the wardrobe panel: a picture on a background, with a price tag and a level lock.
class CardContainer : public Runtime::Clip
{
public:
    static constexpr const char* SYMBOL = "Velm.Kivoro.Template45.CardContainer";
    static constexpr double SIZE = 150;

    explicit CardContainer(const Runtime::Symbol& art = Runtime::Symbol::Named(SYMBOL));

    /// Shows the price tag unless the price is 0.
    void SetPrice(int value);
    /// Makes the tag show whether the player's coins cover the price.
    void CheckPrice();
    /// Sets up the item's level lock, if it has one and the branch has levels.
    void InitLevelLock(const Runtime::Xml& item);
    bool IsLevelLocked() const;

    void SetSelected(bool is_selected);
    /// Shrinks and grows once, about its middle. A pulse that is under way goes on.
    void Pulsate();
    bool IsPulsating() const { return pulsates; }
    void Update(double dt);

    int id = 0; // the item's position number; -1 on a category card
    int price = 0;
    const Runtime::Ref<Container> cont; // holds the picture
    const Runtime::Ref<Container> bg;
    const Runtime::Ref<Clip> price_obj;
    const Runtime::Ref<BtnLockedWithVideo> btn_locked_with_video;
    Runtime::Ref<LockController> lock_controller; // kept also when the level has been reached

protected:
    ~CardContainer() override;

private:
    bool pulsates = false;
    double pulsate_timer = 0; // seconds left
    Runtime::Point pulsate_initial_size;
    Runtime::Point pulsate_initial_position;
};

} // namespace Velm::Kivoro::Template45
