#pragma once

#include "framework/Hints/ActionData.h"
#include "framework/Object/PlayObj.h"

#include <optional>
#include <vector>

namespace Velm::Kivoro
{

/// The hand that shows what to do when the child has been idle for a while. Every scene has one. When it is
/// due, the scene supplies the steps to show:
///
///     void Template30Play::RefreshHintActions(const Ref<Hint>& hint)
///     {
///         hint->Add2(ActionData::TYPE_TAP, ObjectTypes::TYPE_TOOL, ObjectSubType::TYPE_TOOL);
///         hint->Add2(ActionData::TYPE_DRAG, ObjectTypes::TYPE_TARGET, ObjectSubType::TYPE_TARGET);
///         hint->Add2(ActionData::TYPE_RELEASE);
///     }
///
/// The hand points only at pending objects. A candidate becomes pending when it is visible and not `used`,
/// and stops being pending when it is both `used` and hidden. While nothing is pending, the countdown pauses.
class Hint : public Runtime::Object
{
public:
    enum // `state`
    {
        COUNTDOWN,
        REQUEST_ACTIONS,
        SHOWING,
        CODE_ANIMATION, // the hand travels from one object to the next
        INACTIVE
    };
    enum // `flags`
    {
        FLAG_REFRESHING = 1,   // the scene is asked for new steps before every hint
        FLAG_REFRESH_ONCE = 2, // the scene is asked only before the next hint
        FLAG_HIDDEN = 4
    };
    /// The delay, in seconds, of scenes that show their next button from the start.
    static constexpr double DELAY_BEFORE_NEXT = 10;
    /// The sizes at which these gestures are drawn. They are scaled from there to fit their object.
    static constexpr Runtime::Point BRUSH_BOUNDS = {200, 200};
    static constexpr Runtime::Point SWIPE_RANDOM_BOUNDS = {183.725, 118.375};
    static constexpr Runtime::Point SWIPE_DIAGONAL_BOUNDS = {230.85, 183.65};

    using Objects = std::vector<Runtime::Ref<PlayObj>>;

    /// Keeps a pointer to `candidates` and reads it in every `Update`, so the list must outlive the hint.
    explicit Hint(const Objects& candidates);
    void Init();

    // Configuration
    void SetFlags(int value);
    void SetTimeDelay(double seconds) { waitTime = seconds; }
    /// Sets the offset of the finger from an object's origin.
    void SetOffset(double x, double y) { offset = {x, y}; }
    /// Sets how far into the screen an object must reach to be pointed at.
    void SetMargin(double x, double y) { margin = {x, y}; }
    void Enable(); // does nothing if the branch has turned hints off
    void Disable();

    // The countdown
    /// Restarts the countdown. Call it when the child has done something.
    void ResetTime() { timeLeft = waitTime; }
    void ForceTime(double seconds) { timeLeft = seconds; }

    // The steps
    /// Appends a step; see `ActionData`.
    void Add2(int gesture, const std::string& type = ActionData::NO_TYPE,
              int subtype = ActionData::NO_SUBTYPE);
    /// Appends a step, but is ignored while the hand is showing.
    void Add(const ActionData& action);
    /// Clears the steps. While the hand is showing, this takes effect only after it has finished.
    void ResetActionList();
    /// Replaces the candidates with a copy of `list`, likewise after the hand has finished.
    void OverrideObjList(const Objects& list);
    template <class T>
    void OverrideObjList(const std::vector<Runtime::Ref<T>>& list)
    {
        OverrideObjList(Objects(list.begin(), list.end()));
    }
    /// Makes every hint start as if its previous step had been on `object`.
    void EnforceLastObj(const Runtime::Ref<PlayObj>& object = nullptr) { enforcedLastObj = object; }

    // Every frame
    void Update(double dt);
    bool IsRequestingNewActions() const { return state == REQUEST_ACTIONS; }
    int NeedsRefresh() const { return flags & FLAG_REFRESHING; }
    /// The scene calls this when it has supplied the steps. It starts showing them.
    void ActionsPassed();

    double waitTime = 3;                      // idle seconds before a hint
    Runtime::Ref<Runtime::Container> objCont; // the container that the hand is added to
    int state = COUNTDOWN;
    int flags = FLAG_REFRESHING;
    bool enabled;
    std::optional<double> timeLeft; // seconds; unset before the first countdown
    std::vector<ActionData> actionList;
    Runtime::Ref<Runtime::Clip> activeAnimation; // the hand, while it is shown
    Runtime::Ref<PlayObj> activeObj;             // the object that the hand follows

private:
    bool IsShowing() const { return state == SHOWING || state == CODE_ANIMATION; }
    void PauseForPopUp();
    void RefreshPending();
    void CountDown(double dt);
    void FollowObject();
    void Drag(double dt);

    void Show();
    Runtime::Ref<PlayObj> FindTarget(const ActionData& action);
    /// If the next step carries the chosen object to a target, only objects that belong on one stay in the
    /// list, or all if there are none. The hand would carry the others to a wrong place.
    void KeepWhatHasAPlace(Objects& eligible) const;
    bool IsOnScreen(const PlayObj& object) const;
    void ShowGesture(int gesture);
    Runtime::Point HandPlace() const;
    void RemoveHand();
    void EndSequence();

    const Objects* objList; // the candidates: the scene's objects, or `own_objList`
    Objects own_objList;
    Objects unused_objList; // the pending objects
    std::optional<Objects> override_objList;
    bool reset_actionList = false;

    size_t index_activeAction = 0;
    Runtime::Ref<PlayObj> lastObj; // the object of the previous step
    Runtime::Ref<PlayObj> enforcedLastObj;
    Runtime::Rect current_area; // the hint area of `activeObj`
    Runtime::Point targetPoint; // that area's position relative to the object's origin
    Runtime::Point start_point; // where a drag starts
    double midPoint = 1;        // the part of the drag that is left, from 1 to 0
    Runtime::Point offset;
    Runtime::Point margin;
    bool paused = false; // true while a pop-up covers the scene
};

} // namespace Velm::Kivoro
