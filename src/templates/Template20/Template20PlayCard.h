#pragma once

#include "templates/Template20/Template20PlayArea.h"
#include "templates/Template20/Template20PlayTarget.h"

namespace Velm::Kivoro
{

class Template20Play;

/// A card that the player drags. Its transform jumps straight to its destination, a target or its start
/// position, and three animations move the visible card after it. It is `used` from its landing until it is
/// picked up again.
class Template20PlayCard : public PlayObj
{
public:
    static constexpr const char* POSITION_ANIMATION_NAME = "slide_float";
    static constexpr const char* SCALE_ANIMATION_NAME = "scale";
    static constexpr const char* ROTATE_ANIMATION_NAME = "rotate";
    static constexpr const char* POSITION_ANIMATION_KEY = "POSITION_ANI";
    static constexpr const char* SCALE_ANIMATION_KEY = "SCALE_ANI";
    static constexpr const char* ROTATE_ANIMATION_KEY = "ROTATE_ANI";
    static constexpr double RETURN_ANIMATION_SPEED = 12;
    static constexpr double TARGET_SNAP_DISTANCE = 80; // for a target whose `indicator_size` is 1

    Template20PlayCard(Template20Play* scene, int card_id); // its lock is saved under `card_id`

    void Init(const Runtime::Xml& xml = {}) override;
    void SwapPlaces(Template20PlayCard& other); // also swaps their start positions
    int TestTouch(const Runtime::Ref<InputPoint>& touch) override;
    void SetTouch(const Runtime::Ref<InputPoint>& touch) override;
    void Update(double dt) override;
    bool CanBeTapped() const override;

    /// Picks the card up, so that it follows the finger or a tool's area. Returns false if it can't be picked
    /// up.
    bool OnDragFocus(const Runtime::Ref<InputPoint>& touch,
                     const Runtime::Ref<Template20PlayArea>& area = {});
    void OnClickTransform(); // takes the scale and rotation of its nearest target
    /// Returns the nearest target that the card may use, or null.
    Runtime::Ref<Template20PlayTarget> GetTarget(bool check_distance = true);
    /// Returns true if the scene has a target that the card may use now, however far away.
    bool HasFreeTarget() const;
    /// If `target` is null, it searches for one.
    void OnDragRelease(Runtime::Ref<Template20PlayTarget> target = {});
    void GotoStartPos();
    void FreeTarget();

    bool BelongsOn(const Runtime::Ref<Template20PlayTarget>& target) const;
    bool IsLocked() const;
    const Runtime::Ref<ObjectAnimation>& Slide() const { return release_position_animation; }
    bool IsSliding() const { return Slide()->IsPlaying(); }

    /// The only targets that the card may use. If this is empty, targets are matched by image.
    std::vector<Runtime::Ref<Template20PlayTarget>> target_links;
    Runtime::Xml data;                                  // its element, kept for making copies
    Runtime::Ref<Template20PlayTarget> assigned_target; // the target that it lies on
    bool wrong_action = false; // it was sent back to its start; the scene clears this
    bool rewarded = false;

private:
    struct Pose
    {
        Runtime::Point position;
        Runtime::Point scale;
        double rotation = 0;
    };

    Runtime::Ref<ObjectAnimation> NewReturnAnimation(const char* field, const char* kind);
    void InitLock(int scene_id);
    void SpawnNewCard();
    void OnDrag();
    const std::vector<Runtime::Ref<Template20PlayTarget>>& TargetsIn(const Template20Play& game) const;
    bool MayUse(const Runtime::Ref<Template20PlayTarget>& target, const Template20Play& game) const;
    void TakePlaceOn(const Runtime::Ref<Template20PlayTarget>& target);
    void Land();
    void ShowCorrectImage();

    Pose GetPose() const;
    Pose PoseOn(const Template20PlayTarget& target) const;
    void TransformTo(const Pose& to, const Pose& from);
    void OnAnimComplete(ObjectAnimation&);

    Runtime::Weak<Template20Play> scene;
    int card_id;
    Pose start;
    Runtime::Point touch_diff;                           // offset from the finger to the card
    Runtime::Ref<Template20PlayArea> override_with_area; // the area of the tool that carries it
    Runtime::Ref<Template20PlayTarget> last_target; // the target it just left; it doesn't snap back there
    bool moving_to_target = false;
    Runtime::Ref<ObjectAnimation> release_position_animation;
    Runtime::Ref<ObjectAnimation> release_scale_animation;
    Runtime::Ref<ObjectAnimation> release_rotation_animation;

    bool correct_fall = false;  // from above a target only the sideways distance counts
    bool snap_on_hover = false; // it lands while the finger is still down
    int spawn_count = 0;        // copies left in its pile
    bool spawn_allowed = false; // it has not spawned a copy yet

    // What happens when it lands
    bool correct_disappear = false;
    Runtime::Ref<PlaySound> correct_sound;
    Runtime::Ref<SettingData> snap_effect;
    Runtime::Ref<DisplayObject> correct_image; // kept here until it is shown
};

} // namespace Velm::Kivoro
