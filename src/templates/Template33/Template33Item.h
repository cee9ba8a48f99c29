#pragma once

#include "framework/Object/PlayObj.h"

#include "runtime/base/Value.h"

namespace Velm::Kivoro
{

/// A sticker on the picture. It follows a finger, and flies to the middle when it is new or was dropped on
/// the panel. The scene looks at it when it is `STAT_RELEASED`, and then enables it again or throws it away.
class Template33Item : public PlayObj
{
public:
    enum // `item_state`
    {
        STAT_DISABLED = 0,
        STAT_ENABLED = 3,
        STAT_START_DRAG = 4,
        STAT_DRAG = 5,
        STAT_RELEASED = 6,
        STAT_GOTO = 9
    };

    Template33Item();

    /// Builds a new sticker from the element of its card.
    void Init(const Runtime::Xml& xml = {}) override;
    /// Rebuilds a saved sticker from what `GetEntry` returned. Returns null if the entry can't be read or
    /// names no picture. Of its settings only the animations and the put sound take effect.
    static Runtime::Ref<Template33Item> FromEntry(const Runtime::Value& entry);
    /// Returns the list that is saved: picture id, x, y, both scales, rotation, and the settings as XML.
    /// It describes the sticker at rest: where it will land, and without its running animations.
    Runtime::Value GetEntry() const;

    void GoToCentre();
    void SetTouch(const Runtime::Ref<InputPoint>& point) override;
    void Update(double dt) override;
    /// Plays the put sound, or flies back if the sticker lies on the panel.
    void PutDown();

    int item_state = STAT_DISABLED;
    /// Where on the stage the finger that carried it let go; unset after a tap, a flight or a lost touch.
    std::optional<Runtime::Point> released_at;

private:
    void InitItem(const Runtime::Ref<Resource>& picture, Runtime::Point place, Runtime::Point scale,
                  double rotation);
    Runtime::Point Place() const { return {transf->pos_x, transf->pos_y}; }
    void MoveTo(Runtime::Point place) { transf->SetPos(place.x, place.y); }
    void Drag();
    void Fly(double dt);

    Runtime::Ref<PlaySound> put_sound;
    Runtime::Point click_diff; // from the finger to the sticker
    Runtime::Point anim_start;
    double anim_time = 0;  // how much of the flight is over, from 0 to 1
    double anim_speed = 0; // the flight's duration in seconds
};

} // namespace Velm::Kivoro
