#pragma once

#include "framework/Object/PlayObj.h"
#include "templates/Template48/Template48Grading.h"

namespace Velm::Kivoro
{

/// A food or a decoration: an item of the menu, or a copy of one on the order card or on the child's stack.
class Template48PlayFood : public PlayObj
{
public:
    enum // `state`; a tap also sets `STAT_CLICKED`
    {
        STAT_DISABLED = 100, // on the menu, on the card, or not yet placed
        STAT_ENABLED,        // settled
        STAT_START_DRAG,
        STAT_DRAG,
        STAT_RELEASED // gliding to its place
    };
    enum // `food_subtype`, the row of the menu
    {
        FOOD_SUBTYPE_BOT,
        FOOD_SUBTYPE_MID,
        FOOD_SUBTYPE_TOP
    };
    /// A touch on the menu that travels no farther than this is a tap.
    static constexpr double TAP_DISTANCE = 20;

    /// `spawned_food` is true for a copy, which may have another scale than its menu item.
    explicit Template48PlayFood(bool spawned_food = false);

    void Init(const Runtime::Xml& xml = {}) override;
    void SetFoodParam(int id, int row, int z);
    void SetTouch(const Runtime::Ref<InputPoint>& touch) override;
    /// Marks the touch as handled, and plays the click effect and animation.
    void SetTouchFalse();
    void Update(double dt) override;

    /// Puts it there at once.
    void MoveTo(Runtime::Point place) { transf->SetPos(place.x, place.y); }
    /// Glides there in a third of a second.
    void GoTo(Runtime::Point place);
    /// Glides there if it was dragged, and jumps there if it was taken with a tap.
    void PlaceAt(Runtime::Point place);
    /// Returns the position at which it rests on `below`.
    Runtime::Point PlaceOn(const Template48PlayFood& below) const;
    /// Returns a decoration's position when the bottom food stands at `base`.
    Runtime::Point DecorationPlace(Runtime::Point base, bool scaled_game) const;
    Runtime::Point Place() const { return {transf->pos_x, transf->pos_y}; }
    bool WasTapped() const { return drag_distance <= TAP_DISTANCE; }
    bool IsSettled() const { return state == STAT_ENABLED || state == STAT_CLICKED; }

    /// Plays its call sound, once in its life.
    void PlayOrderCallSound();
    bool IsPlayingOrderCallSound() const;
    void PlayWrongEffect();

    int food_subtype = FOOD_SUBTYPE_BOT;
    int food_id = 0; // its index in its row, or among the decorations
    int z_index = 0;
    bool decorate_type = false;
    bool tap_through = false; // its setting; the menu also switches `click_through` on between orders
    Runtime::Xml data;
    Runtime::Ref<Resource> indicator_res; // what the order card shows instead of its image, or null
    Runtime::Point start_scale;

    bool food_touched = false;                 // cleared by whoever handles the touch
    double drag_distance = 0;                  // how far the touch that took it had travelled
    std::optional<Runtime::Point> spawn_point; // its place on the stack
    Runtime::Point anim_end;                   // the target of the last glide
    bool spawned_finished = false;             // it has settled at least once
    bool order_call_ended = false;             // its call has been started
    bool wrong_food = false;

private:
    void ReadScales(const Runtime::Xml& xml);
    void Glide(double dt);

    const bool spawned_food;
    Runtime::Point area_pos; // the middle of the area that touches its neighbours, in half units
    double area_scale = 0;
    Runtime::Point decoration_scale;
    bool enabled_x_axis = false;
    Runtime::Ref<PlaySound> order_call_sound;
    Runtime::Ref<SettingData> wrong_effect;

    Runtime::Point click_diff; // from the finger to the item
    Runtime::Point anim_start;
    double anim_timeout = 0; // the progress of the glide, from 0 to 1
    bool goto_enabled = false;
};

using Foods = std::vector<Runtime::Ref<Template48PlayFood>>;

/// Returns the keys of these items, for grading.
Dish DishOf(const Foods& items);
/// Cuts both coordinates toward zero.
Runtime::Point Truncated(Runtime::Point point);

} // namespace Velm::Kivoro
