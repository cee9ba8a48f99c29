#pragma once

#include "templates/Template20/Template20PlayArea.h"
#include "templates/Template20/Template20PlayTarget.h"

namespace Velm::Kivoro
{

class Template20Play;

/// What the player drags. Its transform jumps to where it belongs, a target or home, and three animations
/// bring what is seen after it. It is `used` from its landing until it is picked up again.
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
    static constexpr double TARGET_SNAP_DISTANCE = 80; // of a target with a ring of size 1

    Template20PlayCard(Template20Play* scene, int card_id); // its lock is saved under that number

    void Init(const Runtime::Xml& xml = {}) override;
    void SwapPlaces(Template20PlayCard& other); // and homes
    int TestTouch(const Runtime::Ref<InputPoint>& touch) override;
    void SetTouch(const Runtime::Ref<InputPoint>& touch) override;
    void Update(double dt) override;

    /// Picks it up, to follow the finger or a tool's area. False when it has to stay.
    bool OnDragFocus(const Runtime::Ref<InputPoint>& touch,
                     const Runtime::Ref<Template20PlayArea>& area = {});
    void OnClickTransform(); // to the size and turn of its nearest target
    /// The nearest one that it may use.
    Runtime::Ref<Template20PlayTarget> GetTarget(bool check_distance = true);
    void OnDragRelease(Runtime::Ref<Template20PlayTarget> target = {}); // without one it looks for one
    void GotoStartPos();
    void FreeTarget();

    bool BelongsOn(const Runtime::Ref<Template20PlayTarget>& target) const;
    bool IsLocked() const;
    bool IsSliding() const { return release_position_animation->IsPlaying(); }

    /// The only ones for it; without any its image decides.
    std::vector<Runtime::Ref<Template20PlayTarget>> target_links;
    Runtime::Xml data;                                  // its element, for copies
    Runtime::Ref<Template20PlayTarget> assigned_target; // on which it lies
    bool wrong_action = false;                          // it was sent home; the scene clears it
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
    Runtime::Point touch_diff;                           // from the finger to the card
    Runtime::Ref<Template20PlayArea> override_with_area; // of the tool that carries it
    Runtime::Ref<Template20PlayTarget> last_target;      // that it has just left, and doesn't snap back to
    bool moving_to_target = false;
    Runtime::Ref<ObjectAnimation> release_position_animation;
    Runtime::Ref<ObjectAnimation> release_scale_animation;
    Runtime::Ref<ObjectAnimation> release_rotation_animation;

    bool correct_fall = false;  // from above a target only the sideways distance counts
    bool snap_on_hover = false; // it lands while the finger is still down
    int spawn_count = 0;        // copies still to come out of its pile
    bool spawn_allowed = false; // it has not yet left one

    // When it has landed
    bool correct_disappear = false;
    Runtime::Ref<PlaySound> correct_sound;
    Runtime::Ref<SettingData> snap_effect;
    Runtime::Ref<DisplayObject> correct_image; // until it is shown
};

} // namespace Velm::Kivoro
