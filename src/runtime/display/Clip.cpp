/*
 * Plays timelines by creating, placing and removing a clip's children as its frame changes.
 * `AdvanceAll` moves the clips listed in `moving_clips` by one frame per beat, while the `GoTo`
 * methods move a single clip at once. Both lead to `Arrive`, where `Settle` picks the final frame,
 * `ShowFrame` updates the children and the frame's actions follow. Creating a child can run code
 * that makes the parent jump, so several steps check whether the frame is still the same.
 */
#include "runtime/display/Clip.h"

#include "runtime/display/ArtView.h"
#include "runtime/display/Bitmap.h"
#include "runtime/display/Timeline.h"

#include <algorithm>
#include <utility>

namespace Runtime
{

namespace
{

/// The playing clips that have more than one frame. Stopped and freed clips are removed at the end of a beat.
/// The list is never destroyed, because clips may be freed while the program exits.
std::vector<Clip*>& moving_clips = *new std::vector<Clip*>;

// While this is set, `Arrive` queues frame actions in `arrivals` instead of calling them, so that
// they run after the loop over the clips.
bool all_move = false;
/// The clips that have reached a frame with actions during `AdvanceAll`.
std::vector<std::pair<Ref<Clip>, int>> arrivals;

} // namespace

/// State that is only needed by clips with several frames or with frame actions.
struct Clip::Playback
{
    // What a clip remembers about one timeline element. The object is held weakly, so a child that
    // code has removed can be freed, and `filled` keeps the timeline from creating it again while
    // the element is still shown.
    struct Slot
    {
        Weak<DisplayObject> object;
        bool filled = false; // stays true if code has removed the object
        Placing placing;     // the placing that was applied last
    };
    std::vector<Slot> slots; // one for each element
    std::vector<int> stops;
    std::vector<std::pair<int, Callback<>>> actions;
};

/// Gives a child that a timeline creates its name and placing before the body of its constructor runs.
struct Clip::Birth
{
    // Births can nest, because a child clip may create children of its own while it is
    // constructed. Each one puts back its predecessor when it ends.
    Birth(const Element& element, const Placing& placing)
        : element(element)
        , placing(placing)
        , outer(std::exchange(current, this))
    {
    }
    ~Birth() { current = outer; }

    const Element& element;
    const Placing& placing;
    Birth* outer;
    static Birth* current;
};

Clip::Birth* Clip::Birth::current = nullptr;

Clip::Clip()
    : Clip(Symbol())
{
}

Clip::Clip(const Symbol& art)
    : art(art)
{
    // Comes before the first frame is built, so that a show or hide action on that frame overrides
    // the element's initial visibility.
    TakePlace();
    if (art.timeline)
        BuildFirstFrame();
}

Clip::~Clip()
{
    // Leaves a gap instead of erasing the entry, because `AdvanceAll` may be going through the
    // list by index. It removes the gaps when it is done.
    if (moving)
        std::replace(moving_clips.begin(), moving_clips.end(), this, static_cast<Clip*>(nullptr));
}

void Clip::TakePlace()
{
    if (!Birth::current)
        return;
    // A birth is used up by the first clip that takes it. Otherwise, other clips created in the
    // constructor would receive the same name and place. A clip created by code finds none and
    // keeps its defaults.
    const Birth& birth = *std::exchange(Birth::current, nullptr);
    name = birth.element.name;
    SetVisible(!birth.element.hidden);
    Place(*this, birth.element, birth.placing);
}

void Clip::BuildFirstFrame()
{
    const Timeline& timeline = *art.timeline;
    playback = std::make_unique<Playback>();
    playback->slots.resize(timeline.elements.size());
    // Stops and jumps come first, since they decide which frame's elements are needed. If frame 1
    // jumps to 5, the children of frame 5 are built directly.
    Settle(1);
    for (size_t i = 0; i < timeline.elements.size(); i++)
        if (timeline.elements[i].IsShownAt(frame))
            Enter(i, Count());
    // With a single frame the slots are never needed again. `GetPlayback` makes a new state if
    // code adds stops or actions later.
    if (timeline.frames == 1)
        playback = nullptr;
    else if (playing)
        StartMoving();
}

Clip::Playback& Clip::GetPlayback()
{
    if (!playback)
        playback = std::make_unique<Playback>();
    return *playback;
}

// Playing

void Clip::StartMoving()
{
    playing = true;
    // `moving` means that the clip is in `moving_clips`. A stopped clip stays there until the beat
    // ends, so playing it again before that must not list it twice.
    if (moving || TotalFrames() == 1)
        return;
    moving = true;
    moving_clips.push_back(this);
}

void Clip::ThrowMissingChild(std::string_view child_name) const
{
    // Prefers the symbol's name to the instance's. If a child with that name does exist, the
    // message blames its class instead.
    const std::string& own_name = SymbolName().empty() ? name : SymbolName();
    throw Error("the clip \"" + own_name + "\" has no child \"" + std::string(child_name) + "\"" +
                (Child(child_name) ? " of the class that the code expects" : ""));
}

void Clip::Play()
{
    StartMoving();
}

void Clip::Stop()
{
    playing = false;
}

void Clip::GoToAndPlay(int target)
{
    // Must precede the jump: a stop on the target frame then clears `playing` again. The other way
    // round, the clip would run past it.
    StartMoving();
    GoTo(target);
}

void Clip::GoToAndStop(int target)
{
    // Must precede the jump, so that an action on the target frame can start the clip again.
    Stop();
    GoTo(target);
}

void Clip::GoToAndPlay(const std::string& label)
{
    // An unknown label gives 0, and the clip then neither moves nor changes whether it plays.
    if (const int target = FrameOf(label))
        GoToAndPlay(target);
}

void Clip::GoToAndStop(const std::string& label)
{
    if (const int target = FrameOf(label))
        GoToAndStop(target);
}

void Clip::NextFrame()
{
    GoToAndStop(frame + 1);
}

void Clip::PreviousFrame()
{
    GoToAndStop(frame - 1);
}

void Clip::GoTo(int target)
{
    // With ten frames, 0 becomes 1 and 14 becomes 10. Going to the current frame does nothing, so
    // its actions aren't repeated.
    target = std::clamp(target, 1, TotalFrames());
    if (target != frame)
        Arrive(target);
}

void Clip::AdvanceAll()
{
    // Clips that are created or started during this loop first advance in the next beat.
    all_move = true;
    // The loop uses an index and a fixed count because new clips are appended on the way, which
    // may reallocate the list.
    const size_t count = moving_clips.size();
    for (size_t i = 0; i < count; i++) {
        Clip* clip = moving_clips[i];
        if (clip && clip->playing && clip->IsHeld())
            Guarded([clip] { clip->Arrive(clip->IsOnLastFrame() ? 1 : clip->frame + 1); });
    }
    all_move = false;

    // Skips a clip that an earlier action has sent to another frame. The list holds references, so
    // a clip that an action removes stays alive until the loop ends.
    for (const auto& [clip, at] : std::exchange(arrivals, {}))
        if (clip->frame == at)
            clip->CallActions(at);

    for (Clip*& clip : moving_clips) {
        if (!clip || clip->playing)
            continue;
        // Lets `StartMoving` list the clip again later.
        clip->moving = false;
        clip = nullptr;
    }
    std::erase(moving_clips, nullptr);
}

/// Goes to a frame and applies its stops and timeline actions, which may jump to another frame.
void Clip::Settle(int target)
{
    frame = target;
    // Follows jumps until a frame has none. Stops count on each frame passed: if 5 jumps to 9, a
    // stop on 5 still halts the clip, at 9.
    while (true) {
        if (HasStop(frame))
            playing = false;
        const FrameAction* action = art.timeline->ActionAt(frame);
        if (!action)
            return;
        if (action->stop)
            playing = false;
        if (action->hide || action->show)
            SetVisible(action->show);
        if (!action->go)
            return;
        frame = action->go;
    }
}

void Clip::Arrive(int target)
{
    Settle(target);
    const int shown = frame;
    ShowFrame();
    // If a new child made this clip jump during `ShowFrame`, the inner `Arrive` has already dealt
    // with the actions of the newer frame.
    if (frame != shown || playback->actions.empty())
        return;
    if (all_move)
        arrivals.emplace_back(this, frame);
    else
        CallActions(frame);
}

bool Clip::HasStop(int at) const
{
    const std::vector<int>& stops = playback->stops;
    return std::find(stops.begin(), stops.end(), at) != stops.end();
}

void Clip::CallActions(int at)
{
    const auto actions = playback->actions; // a copy, since an action may add others
    for (const auto& [on, action] : actions)
        if (on == at)
            Guarded([&action = action] { action(); });
}

void Clip::AddStop(int at)
{
    GetPlayback().stops.push_back(at);
    // Stops are otherwise tested only on arrival, so one on the current frame has to take effect
    // now. An action added for the current frame, by contrast, waits for the next arrival.
    if (at == frame)
        Stop();
}

void Clip::AddFrameAction(int at, const Callback<>& action)
{
    GetPlayback().actions.emplace_back(at, action);
}

// Frames and labels

int Clip::TotalFrames() const
{
    return art.timeline ? art.timeline->frames : 1;
}

const std::vector<Clip::Label>& Clip::Labels() const
{
    static const std::vector<Label> NONE;
    return art.timeline ? art.timeline->labels : NONE;
}

int Clip::FrameOf(const std::string& label) const
{
    for (const Label& candidate : Labels())
        if (candidate.name == label)
            return candidate.frame;
    return 0;
}

bool Clip::HasLabel(const std::string& label) const
{
    return FrameOf(label) != 0;
}

const std::string& Clip::CurrentLabel() const
{
    static const std::string NONE;
    const std::vector<Label>& labels = Labels();
    // Finds the first label after the current frame; the one before it applies. This needs labels
    // sorted by frame. With labels at 1 and 10, frame 7 has the label of 1, whereas `FrameLabel`
    // gives "" there.
    const auto next = std::upper_bound(labels.begin(), labels.end(), frame,
                                       [](int frame, const Label& label) { return frame < label.frame; });
    return next == labels.begin() ? NONE : (next - 1)->name;
}

const std::string& Clip::FrameLabel() const
{
    static const std::string NONE;
    for (const Label& label : Labels())
        if (label.frame == frame)
            return label.name;
    return NONE;
}

// Children

void Clip::ShowFrame()
{
    const Timeline& timeline = *art.timeline;
    const int shown = frame;
    std::vector<Playback::Slot>& slots = playback->slots;
    // Elements leave before others enter, so that `IndexFor` counts only children that remain.
    // Elements outside `changing` are not touched.
    for (const int i : timeline.changing)
        if (slots[i].filled && !timeline.elements[i].IsShownAt(shown))
            Leave(i);
    for (const int i : timeline.changing) {
        if (!timeline.elements[i].IsShownAt(shown))
            continue;
        if (!slots[i].filled)
            Enter(i, IndexFor(i));
        else
            Tween(i);
        if (frame != shown)
            return; // the new child has made this clip jump to another frame
    }
}

void Clip::Enter(size_t i, int index)
{
    const Element& element = art.timeline->elements[i];
    Playback::Slot& slot = playback->slots[i];
    // Marked before the child exists: if its constructor makes this clip jump, the inner
    // `ShowFrame` must not create the child a second time.
    slot.filled = true;
    slot.placing = element.track.At(frame);
    const Ref<DisplayObject> child = NewChild(element, slot.placing);
    slot.object = child;
    // Kept across `AddAt`, so that only the child's own constructor can have claimed its placing.
    // If it did, `Tween` leaves that placing alone.
    const bool placed_by_code = child->placed_by_code;
    AddAt(child, index);
    child->placed_by_code = placed_by_code;
    // Has to follow `AddAt`, since a motion is applied only to a child of this clip.
    Tween(i);
    if (element.is_mask || element.mask >= 0)
        JoinMasks(i);
}

void Clip::Leave(size_t i)
{
    Playback::Slot& slot = playback->slots[i];
    const Ref<DisplayObject> child = slot.object.Lock();
    // Cleared before `JoinMasks`, which then finds no mask here and detaches the masked elements.
    // The local reference keeps the child alive meanwhile.
    slot = {};
    if (art.timeline->elements[i].is_mask)
        JoinMasks(i);
    // Code may have moved the child to another parent, which then keeps it.
    if (child && child->parent == this)
        Remove(child);
}

void Clip::Tween(size_t i)
{
    const Element& element = art.timeline->elements[i];
    Playback::Slot& slot = playback->slots[i];
    DisplayObject* const child = slot.object.Peek();
    if (!child)
        return;
    if (element.track.Moves() && !child->placed_by_code) {
        const Placing placing = element.track.At(frame);
        if (!(placing == slot.placing)) {
            slot.placing = placing;
            Place(*child, element, placing);
        }
    }
    // Motions are separate from the placing, so they also apply to children that code has placed.
    if (element.motion >= 0 && child->parent == this)
        child->SetMotion(MotionOf(*child, art.timeline->motions[element.motion]));
}

/// Connects an element to its mask or, if it is a mask, to all elements that it masks.
void Clip::JoinMasks(size_t joined)
{
    const std::vector<Element>& elements = art.timeline->elements;
    // Works in whichever order the two appear. If element 3 has mask 1 and enters first, its mask
    // is null until element 1 enters and joins them.
    for (size_t i = 0; i < elements.size(); i++) {
        if (elements[i].mask < 0 || (i != joined && size_t(elements[i].mask) != joined))
            continue;
        if (const Ref<DisplayObject> masked = playback->slots[i].object.Lock())
            masked->SetMask(playback->slots[elements[i].mask].object.Lock());
    }
}

/// Returns the child index just above the nearest lower element that is still a child.
int Clip::IndexFor(size_t element) const
{
    // The comparison uses the value before the decrement, so the unsigned index ends properly at
    // 0.
    while (element-- > 0) {
        const int index = IndexOf(playback->slots[element].object.Peek());
        if (index >= 0)
            return index + 1;
    }
    return 0;
}

Ref<DisplayObject> Clip::NewChild(const Element& element, const Placing& placing)
{
    if (const auto* timeline = std::get_if<Element::Clips>(&element.content)) {
        // Clips receive their name and placing during construction, where their own code may read
        // or change them. The birth must last until `New` returns.
        const Birth birth(element, placing);
        return Symbol(*timeline).New();
    }
    Ref<DisplayObject> child;
    if (const auto* drawing = std::get_if<Ref<VectorArt>>(&element.content))
        child = Make<ArtView>(*drawing);
    else if (const auto* picture = std::get_if<Ref<Picture>>(&element.content))
        child = Make<Bitmap>(*picture);
    else
        child = std::get<Element::Text>(element.content)->New();
    child->name = element.name;
    child->SetVisible(!element.hidden);
    Place(*child, element, placing);
    return child;
}

/// Applies a placing without marking the object as `placed_by_code`, so the timeline keeps control.
void Clip::Place(DisplayObject& object, const Element& element, const Placing& placing)
{
    object.SetScale(placing[Placing::SCALE_X], placing[Placing::SCALE_Y]);
    object.SetRotation(placing[Placing::ROTATION]);
    const double skew = ToRadians(placing[Placing::SKEW]);
    if (object.skew != skew) {
        object.skew = skew;
        // The skew is written directly, so the cached matrix has to be marked for the `GetMatrix`
        // call below.
        object.matrix_stale = true;
    }
    Point place = {placing[Placing::X], placing[Placing::Y]};
    // Positions the object so that its pivot lands on the track's point, which requires scale,
    // rotation and skew to be set already. With scale 2, pivot (10, 5) and target (100, 50), the
    // position is (80, 40).
    if (!(element.pivot == Point{})) {
        Matrix turn = object.GetMatrix();
        turn.tx = turn.ty = 0;
        place = place - turn.Apply(element.pivot);
    }
    object.SetPosition(place);
    object.SetAlpha(placing[Placing::ALPHA]);
    object.placed_by_code = false;
    // Without a tint in the track, a colour set by code is left as it is.
    if (!element.track.IsTinted())
        return;
    ColorTransform colour;
    // A tint of 0.25 keeps 0.75 of the original colour, to which the offsets are added.
    colour.red = colour.green = colour.blue = 1 - placing[Placing::TINT];
    colour.red_offset = placing[Placing::RED];
    colour.green_offset = placing[Placing::GREEN];
    colour.blue_offset = placing[Placing::BLUE];
    object.SetColour(colour);
}

DisplayObject::Motion Clip::MotionOf(const DisplayObject& object, const Runtime::Motion& motion) const
{
    const Placing placing = motion.track.At(frame);
    const Point centre = motion.has_centre ? motion.centre : object.Position();
    Matrix matrix;
    // Scales and turns about the centre, then adds the motion's shift. With centre (50, 50), scale
    // 2, no rotation and a shift of (10, 0), the point (60, 50) ends up at (80, 50).
    matrix.Translate(-centre.x, -centre.y)
        .Scale(placing[Placing::SCALE_X], placing[Placing::SCALE_Y])
        .Rotate(ToRadians(placing[Placing::ROTATION]))
        .Translate(centre.x + placing[Placing::X], centre.y + placing[Placing::Y]);
    return {matrix, placing[Placing::ALPHA]};
}

} // namespace Runtime
