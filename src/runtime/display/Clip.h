#pragma once

#include "runtime/display/Container.h"
#include "runtime/display/Symbol.h"

#include <string>
#include <vector>

namespace Runtime
{

struct Element;
struct Motion;
struct Placing;

/// A container with a timeline. Frames count from 1. A new clip plays from frame 1, one frame per beat, even
/// while it is hidden or off the stage. After its last frame it loops to frame 1 unless something stops it.
///
/// The children of frame 1 are created, each with its own class, before a subclass's constructor runs:
///
///     GuiPause::GuiPause(const Symbol& art)
///         : Clip(art)
///         , btn_continue(RequiredChild<Button>("btn_continue"))
///     {
///     }
class Clip : public Container
{
public:
    Clip(); // an empty clip with one frame
    explicit Clip(const Symbol& art);

    /// Returns a child that the code can't do without. Throws an error that names the clip and the child if
    /// it is missing or of another class. Use `Child` for one that the art may leave out.
    template <class T = DisplayObject>
    Ref<T> RequiredChild(std::string_view child_name) const
    {
        Ref<T> child = Child<T>(child_name);
        if (!child)
            ThrowMissingChild(child_name);
        return child;
    }

    void Play();
    void Stop();
    /// Going to a frame takes effect at once: children and labels are up to date when the call returns. A
    /// frame beyond the end means the last frame, and an unknown label does nothing.
    void GoToAndPlay(int frame);
    void GoToAndPlay(const std::string& label);
    void GoToAndStop(int frame);
    void GoToAndStop(const std::string& label);
    void NextFrame(); // also stops the clip
    void PreviousFrame();

    int CurrentFrame() const { return frame; }
    int TotalFrames() const;
    bool IsPlaying() const { return playing; }
    bool IsOnLastFrame() const { return frame == TotalFrames(); }

    struct Label
    {
        std::string name;
        int frame;
    };
    /// Returns the labels in frame order. A name may occur more than once.
    const std::vector<Label>& Labels() const;
    bool HasLabel(const std::string& label) const;
    /// Returns the last label at or before the current frame, or "" if there is none.
    const std::string& CurrentLabel() const;
    /// Returns the label on exactly the current frame, or "" if there is none.
    const std::string& FrameLabel() const;

    /// Stops the clip whenever it reaches that frame, by playing or by a jump, and at once if it is already
    /// there. `Play` on that frame moves on normally.
    void AddStop(int frame);
    /// Calls `action` whenever the clip reaches that frame: after the frame's stops and children have been
    /// applied, and after all other clips have advanced in the same beat.
    void AddFrameAction(int frame, const Callback<>& action);

    const std::string& SymbolName() const { return art.Name(); }
    const Symbol& Art() const { return art; }

    /// Advances every playing clip by one frame. The main loop calls it once per beat.
    static void AdvanceAll();

protected:
    ~Clip() override;

private:
    struct Playback;
    struct Birth;

    [[noreturn]] void ThrowMissingChild(std::string_view child_name) const;
    int FrameOf(const std::string& label) const; // 0 when there is none
    Playback& GetPlayback();
    void TakePlace();
    void BuildFirstFrame();
    void StartMoving();
    void GoTo(int target);
    void Settle(int target);
    void Arrive(int target);
    bool HasStop(int at) const;
    void CallActions(int at);

    void ShowFrame();
    void Enter(size_t element, int index);
    void Leave(size_t element);
    void Tween(size_t element);
    void JoinMasks(size_t element);
    int IndexFor(size_t element) const;
    static Ref<DisplayObject> NewChild(const Element& element, const Placing& placing);
    static void Place(DisplayObject& object, const Element& element, const Placing& placing);
    DisplayObject::Motion MotionOf(const DisplayObject& object, const Runtime::Motion& motion) const;

    Symbol art;
    int frame = 1;
    bool playing = true;
    bool moving = false; // true while it is on the list that `AdvanceAll` walks
    std::unique_ptr<Playback> playback;
};

} // namespace Runtime
