#pragma once

#include "framework/GuiCoins/Flight.h"

#include "runtime/display/Clip.h"

namespace Velm::Kivoro
{

class Resource;

/// A coin or a star that flies to the display.
class GuiCoinBase : public Runtime::Clip, public Flight
{
public:
    /// Coins are drawn this wide about their middle; a branch's own one lies a little lower.
    static constexpr double MAX_SIZE = 188;
    static constexpr double DIFFERENCE = 8;

    using Clip::Clip;

    void Init(int coins, Runtime::Point start, Runtime::Point end);
    void Update(double dt) { Fly(*this, dt); }
    void SetImage(const Runtime::Ref<Resource>& resource); // in place of its art

    /// Puts a branch's own coin in place of the first child of a clip, or with none that child back. Gives
    /// the picture.
    static Runtime::Ref<DisplayObject> ShowCustomCoin(Container& holder,
                                                      const Runtime::Ref<Resource>& resource);

    int coins = 0; // that it carries
    Runtime::Ref<DisplayObject> image_obj;
};

/// A coin, the branch's own if it has one.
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

/// The coin of a price tag. It shakes its head from the label "anim_not_enough" on.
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
