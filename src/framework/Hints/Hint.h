#pragma once

#include "framework/Hints/ActionData.h"
#include "framework/Object/PlayObj.h"

#include <optional>
#include <vector>

namespace Velm::Kivoro
{

/// The hand that shows what to do when the child has done nothing for a while. Every scene has one, and tells
/// it what to act out when it asks:
///
///     void Template30Play::RefreshHintActions(const Ref<Hint>& hint)
///     {
///         hint->Add2(ActionData::TYPE_TAP, ObjectTypes::TYPE_TOOL, ObjectSubType::TYPE_TOOL);
///         hint->Add2(ActionData::TYPE_DRAG, ObjectTypes::TYPE_TARGET, ObjectSubType::TYPE_TARGET);
///         hint->Add2(ActionData::TYPE_RELEASE);
///     }
///
/// It points at pending objects: candidates that have been seen and are not yet `used` and hidden. Without
/// any it waits.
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
        FLAG_REFRESHING = 1,   // the scene is asked for the steps each time
        FLAG_REFRESH_ONCE = 2, // ... only the next time
        FLAG_HIDDEN = 4
    };
    /// How large the gestures are drawn that are fitted to their objects.
    static constexpr Runtime::Point BRUSH_BOUNDS = {200, 200};
    static constexpr Runtime::Point SWIPE_RANDOM_BOUNDS = {183.725, 118.375};
    static constexpr Runtime::Point SWIPE_DIAGONAL_BOUNDS = {230.85, 183.65};

    using Objects = std::vector<Runtime::Ref<PlayObj>>;

    /// The scene's own list, which it goes on reading at every `Update`.
    explicit Hint(const Objects& candidates);
    void Init();

    // How it behaves
    void SetFlags(int value);
    void SetTimeDelay(double seconds) { waitTime = seconds; }
    void SetOffset(double x, double y) { offset = {x, y}; } // of the finger from an object's origin
    void SetMargin(double x, double y) { margin = {x, y}; } // how far into the screen an object must reach
    void Enable();                                          // unless the branch has no hints
    void Disable();

    // When it comes
    void ResetTime() { timeLeft = waitTime; } // the child has done something
    void ForceTime(double seconds) { timeLeft = seconds; }

    // What it shows
    void Add2(int gesture, const std::string& type = ActionData::NO_TYPE,
              int subtype = ActionData::NO_SUBTYPE);
    void Add(const ActionData& action); // dropped while the hand is shown
    /// These two wait until the hand has gone. The list is copied.
    void ResetActionList();
    void OverrideObjList(const Objects& list);
    template <class T>
    void OverrideObjList(const std::vector<Runtime::Ref<T>>& list)
    {
        OverrideObjList(Objects(list.begin(), list.end()));
    }
    /// Every sequence begins as if the hand had just been there.
    void EnforceLastObj(const Runtime::Ref<PlayObj>& object = nullptr) { enforcedLastObj = object; }

    // Every frame
    void Update(double dt);
    bool IsRequestingNewActions() const { return state == REQUEST_ACTIONS; }
    int NeedsRefresh() const { return flags & FLAG_REFRESHING; }
    void ActionsPassed(); // the scene's answer

    double waitTime = 3;                      // idle seconds
    Runtime::Ref<Runtime::Container> objCont; // where the hand is shown
    int state = COUNTDOWN;
    int flags = FLAG_REFRESHING;
    bool enabled;
    std::optional<double> timeLeft; // seconds; none before the first countdown
    std::vector<ActionData> actionList;
    Runtime::Ref<Runtime::Clip> activeAnimation; // the hand, while it is shown
    Runtime::Ref<PlayObj> activeObj;             // which it follows

private:
    bool IsShowing() const { return state == SHOWING || state == CODE_ANIMATION; }
    void PauseForPopUp();
    void RefreshPending();
    void CountDown(double dt);
    void FollowObject();
    void Drag(double dt);

    void Show();
    Runtime::Ref<PlayObj> FindTarget(const ActionData& action);
    bool IsOnScreen(const PlayObj& object) const;
    void ShowGesture(int gesture);
    Runtime::Point HandPlace() const;
    void RemoveHand();
    void EndSequence();

    const Objects* objList; // the candidates: the scene's objects, or `own_objList`
    Objects own_objList;
    Objects unused_objList; // pending
    std::optional<Objects> override_objList;
    bool reset_actionList = false;

    size_t index_activeAction = 0;
    Runtime::Ref<PlayObj> lastObj; // of the step before
    Runtime::Ref<PlayObj> enforcedLastObj;
    Runtime::Rect current_area; // of `activeObj`
    Runtime::Point targetPoint; // where that lies, from the object's origin
    Runtime::Point start_point; // of a drag
    double midPoint = 1;        // the share of it that is left
    Runtime::Point offset;
    Runtime::Point margin;
    bool paused = false; // by a pop-up
};

} // namespace Velm::Kivoro
