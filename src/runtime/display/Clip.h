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

/// A container with a timeline. Frames count from 1. A new clip plays from frame 1, one frame a beat, on the
/// stage or off it, shown or hidden, and goes on at frame 1 after its last frame unless something stops it.
///
/// The children of frame 1 stand, of their own classes, before the body of a derived constructor runs:
///
///     GuiPause::GuiPause(const Symbol& art)
///         : Clip(art)
///         , btn_continue(RequiredChild<Button>("btn_continue"))
///     {
///     }
class Clip : public Container
{
public:
    Clip(); // empty, of one frame
    explicit Clip(const Symbol& art);

    /// The child of that name, which the code can't do without. Throws, naming the clip and the child, when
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
    /// Going to a frame takes effect at once: its children and labels stand when the call returns. A frame
    /// beyond the last is the last; a label that the clip lacks does nothing.
    void GoToAndPlay(int frame);
    void GoToAndPlay(const std::string& label);
    void GoToAndStop(int frame);
    void GoToAndStop(const std::string& label);
    void NextFrame(); // and stop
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
    /// In the order of their frames; a name may occur twice.
    const std::vector<Label>& Labels() const;
    bool HasLabel(const std::string& label) const;
    /// The last label at or before the current frame; "" before the first.
    const std::string& CurrentLabel() const;
    /// The label on exactly this frame; "" when it has none.
    const std::string& FrameLabel() const;

    /// Stops the clip whenever it arrives at that frame, by playing or by a jump, and now if it is there.
    /// Playing from the frame on which it rests leaves it.
    void AddStop(int frame);
    /// Calls whenever the clip arrives at that frame, after its stops and children, and after all other clips
    /// have moved on in the same beat.
    void AddFrameAction(int frame, const Callback<>& action);

    const std::string& SymbolName() const { return art.Name(); }
    const Symbol& Art() const { return art; }

    /// Moves every playing clip on by one frame. The beat calls it.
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
    bool moving = false; // on the list of clips that the beat moves on
    std::unique_ptr<Playback> playback;
};

} // namespace Runtime
