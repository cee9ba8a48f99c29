#pragma once

#include "core/Input/InputPoint.h"
#include "core/VelmSound.h"
#include "promo/MoreApps/Glide.h"

#include "runtime/display/Clip.h"

namespace Velm::Quibbo::MoreApps::EggIcon
{

/// The days until the next new game, in one line.
class Count : public Runtime::Clip
{
public:
    using Clip::Clip;
    void SetDaysLeft(int days); // the text stays for less than 1
};

/// The same in two fields.
class EggIconText : public Runtime::Clip
{
public:
    using Clip::Clip;
    void SetDaysLeft(int days);
};

/// The weekly egg. It grows towards the weekday of new games, and cracks on the day before. Its origin is its
/// top-left corner.
class EggIcon : public Runtime::Clip
{
public:
    enum
    {
        STAT_WAITING,
        STAT_OVER,
        STAT_CLICKED, // for one update
        STAT_MOVING
    };
    enum
    {
        EGG_HATCHING,
        EGG_CRACKED,
        EGG_HATCHED
    };
    static constexpr double EGG_HEIGHT = 210;

    explicit EggIcon(const Runtime::Symbol& art);

    /// Shows today's count. In the game list it is sized to its row and takes touches.
    void Init(bool in_game_list = true);
    int GetDays() const { return days_left; }
    void Move(Runtime::Point target);
    bool CheckTouch(const Runtime::Ref<InputPoint>& point);
    void Update(double dt);

    int state = STAT_WAITING;
    int hatching_state = EGG_HATCHING;

private:
    void SetEggScale(double percent);
    void SetProgress(double percent);
    void SetDays(int days);
    void EndTouch();

    bool in_game_list = false;
    int days_left = 7;
    Runtime::Ref<InputPoint> touch;
    Glide glide;
};

/// A larger view of the weekly egg.
class EggPopup : public Runtime::Clip
{
public:
    enum
    {
        STAT_DISABLED,
        STAT_ENABLED
    };

    explicit EggPopup(const Runtime::Symbol& art); // hidden

    void Show();
    void Hide();
    /// A touch on the close button or outside the panel hides it and is taken.
    bool CheckTouch(const Runtime::Ref<InputPoint>& point);

    int state = STAT_DISABLED;
};

/// The egg around the tile of a game that is new to the player. It rocks until it is told to hatch.
class EggHatching : public Runtime::Clip
{
public:
    explicit EggHatching(const Runtime::Symbol& art);

    void Hatch();
    void Update(double dt);
    bool HasCracked() const { return CurrentLabel() == "crack" || HasHatched(); }
    bool HasHatched() const { return CurrentLabel() == "hatch_out"; }

private:
    const Runtime::Ref<VelmSound> crack_sound;
    const Runtime::Ref<VelmSound> swoosh_sound;
    bool has_swooshed = false;
};

} // namespace Velm::Quibbo::MoreApps::EggIcon
