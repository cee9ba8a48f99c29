#pragma once

#include "framework/GuiCoins/Flight.h"

#include "runtime/display/Clip.h"

namespace Velm::Kivoro
{

class Resource;

/// A coin or a star that flies to its counter.
class GuiCoinBase : public Runtime::Clip, public Flight
{
public:
    /// Coins are drawn `MAX_SIZE` wide, centred on their origin. A branch's own coin is shifted down by
    /// `DIFFERENCE`.
    static constexpr double MAX_SIZE = 188;
    static constexpr double DIFFERENCE = 8;

    using Clip::Clip;

    void Init(int coins, Runtime::Point start, Runtime::Point end);
    void Update(double dt) { Fly(*this, dt); }
    void SetImage(const Runtime::Ref<Resource>& resource); // replaces the built-in art

    /// Shows a branch's own coin instead of the first child of `holder`, and returns the new picture. With a
    /// null resource it shows that child again and returns null.
    static Runtime::Ref<DisplayObject> ShowCustomCoin(Container& holder,
                                                      const Runtime::Ref<Resource>& resource);

    int coins = 0; // the amount that it carries
    Runtime::Ref<DisplayObject> image_obj;
};

/// A coin. It uses the branch's own coin image if there is one.
class GuiCoin : public GuiCoinBase
{
public:
    explicit GuiCoin(const Runtime::Symbol& art = Runtime::Symbol::Named("Velm.Kivoro.GuiCoin"));
};

class GuiExpStar : public GuiCoinBase
{
public:
    explicit GuiExpStar(const Runtime::Symbol& art = Runtime::Symbol::Named("Velm.Kivoro.GuiExpStar"));
};

/// The coin on a price tag. The label "anim_not_enough" starts its shaking animation.
class GuiCoinAnimated : public Runtime::Clip
{
public:
    enum
    {
        STAT_ENABLED,
        STAT_ANIMATING
    };

    using Clip::Clip;

    void notEnoughCoinsAnim();
    void Update(double dt);

    int state = STAT_ENABLED;
};

} // namespace Velm::Kivoro
