/*
 * Reads the child elements of an animation, gesture or pose once into curves, then adds them up
 * into a stance for whatever frame is asked for. Reading sorts the children into bone moves,
 * picture choices and uses of gestures. `AddTo` applies them in that order, so a picture or
 * drawing order set by a gesture replaces one set by the moves around it. A gesture has moves of
 * its own, so `AddTo` calls itself with the gesture's own frame, strength and side. The rig and
 * the gestures are held by reference or pointer and must outlive the moves.
 */
#include "content/skeleton/Moves.h"

#include <algorithm>
#include <cmath>
#include <sstream>

namespace Content::Skeleton
{

// Gestures

Gestures::Gestures(const Element& description, const Rig& rig)
{
    for (const Element& element : description.Children()) {
        if (element.Name() != "pose" && element.Name() != "gesture")
            continue;
        element.Expect({"name", "frames", "sides"});
        Gesture gesture;
        gesture.frames = element.Number("frames", 0);
        gesture.has_sides = element.Flag("sides");
        if ((element.Name() == "gesture") != (gesture.frames > 0))
            element.Fail("a gesture lasts some frames, a pose doesn't");
        // The lookup runs while this map is still being filled, so a gesture can only use those
        // written above it.
        gesture.moves = std::make_shared<Moves>(element, rig, *this, 0);
        gestures[element.Text("name")] = gesture;
    }
}

const Gestures::Gesture* Gestures::Find(const std::string& name) const
{
    // Moves keep the returned pointer. Adding more gestures doesn't invalidate it, since a
    // std::map leaves its other elements in place.
    const auto found = gestures.find(name);
    return found == gestures.end() ? nullptr : &found->second;
}

// Moves

Moves::Moves(const Element& element, const Rig& rig, const Gestures& gestures, double loop)
    : rig(rig)
    , loop(loop)
{
    for (const Element& child : element.Children()) {
        const std::string name = child.Name();
        if (name == "wind" || name == "hold")
            continue; // `Puppet` reads these
        const std::vector<int> bones = rig.FindBones(name), parts = rig.FindParts(name);
        // Gestures come first, so one that shares its name with a bone hides that bone. A name
        // with parts but no bone reaches `AddBones` with an empty list, which checks the
        // attributes and adds no move.
        if (const Gestures::Gesture* gesture = gestures.Find(name))
            AddUse(child, *gesture);
        else if (!bones.empty() || !parts.empty())
            AddBones(child, bones);
        else
            child.Fail("there is no bone, part, pose or gesture " + name);
        if (!child.Has("shows"))
            continue;
        if (parts.empty())
            child.Fail(name + " is no part with pictures");
        for (const int part : parts)
            showings.push_back({part, Steps(child, "shows", loop)});
        const std::vector<std::string>& pictures = rig.Parts()[size_t(parts[0])].pictures;
        for (const std::string& word : showings.back().pictures.Words())
            if (word != "none" && std::find(pictures.begin(), pictures.end(), word) == pictures.end())
                child.Fail(name + " has no picture " + word);
    }
}

void Moves::AddBones(const Element& element, const std::vector<int>& found)
{
    element.Expect({"x", "y", "rotation", "scale", "scale-x", "scale-y", "squash", "shade", "alpha", "under",
                    "shows", "later", "steps"});
    const bool steps = element.Flag("steps");
    for (const int bone : found) {
        const bool is_second = found.size() == 2 && bone == found.back(); // the left one
        Move move;
        move.bone = bone;
        // The left bone of a pair either mirrors the right one or, with `steps`, repeats its
        // motion half a loop later: 20 frames in a loop of 40. Without a loop this extra delay is
        // 0.
        move.mirrored = is_second && !steps;
        move.later = element.Number("later", 0) + (is_second && steps ? loop / 2 : 0);
        const auto curve = [&](const char* key) { return Curve(element, key, loop); };
        move.x = curve("x");
        move.y = curve("y");
        move.rotation = curve("rotation");
        move.scale_x = curve(element.Has("scale") ? "scale" : "scale-x");
        move.scale_y = curve(element.Has("scale") ? "scale" : "scale-y");
        move.squash = curve("squash");
        move.shade = curve("shade");
        move.alpha = curve("alpha");
        if (element.Has("under")) {
            const std::vector<int> parts = rig.FindParts(element.Text("under"));
            if (parts.empty())
                element.Fail("there is no part " + element.Text("under"));
            move.under = parts[0];
        }
        moves.push_back(std::move(move));
    }
}

void Moves::AddUse(const Element& element, const Gestures::Gesture& gesture)
{
    element.Expect({"is", "at"});
    Use use;
    use.gesture = &gesture;
    use.amount = Curve(element, "is", loop);
    std::istringstream starts(element.Text("at"));
    for (double start = 0; starts >> start;)
        use.starts.push_back(start);
    // Reading stops at the first word that is no number, so "10 30" gives two starts and "10 x"
    // fails because text is left over.
    if (!starts.eof() || (gesture.frames > 0) == use.starts.empty())
        element.Fail("a gesture begins at some frames, a pose is there by an amount");
    uses.push_back(std::move(use));
}

void Moves::AddTo(Stance& stance, double frame, double amount, bool mirrored) const
{
    for (const Move& move : moves) {
        const size_t bone = size_t(mirrored ? rig.Bones()[size_t(move.bone)].twin : move.bone);
        Stance::Offset& to = stance.bones[bone];
        // Two reflections cancel out: a move mirrored for the left bone, played mirrored, lands on
        // the right bone with its written sign.
        const double side = move.mirrored != mirrored ? -1 : 1;
        const auto at = [&](const Curve& curve) { return curve.At(frame - move.later) * amount; };
        // Fades toward 1 rather than 0, since the result is multiplied: a scale of 1.5 at amount
        // 0.5 gives 1.25.
        const auto scale = [&](const Curve& curve) {
            return curve.IsEmpty() ? 1 : 1 + (curve.At(frame - move.later) - 1) * amount;
        };
        to.x += side * at(move.x);
        to.y += at(move.y);
        to.rotation += side * at(move.rotation);
        // Dividing one axis by what multiplies the other keeps the area: a squash of 0.25 gives
        // 1.25 across and 0.8 down.
        to.scale_x *= scale(move.scale_x) * (1 + at(move.squash));
        to.scale_y *= scale(move.scale_y) / (1 + at(move.squash));
        to.shade += at(move.shade);
        to.alpha *= scale(move.alpha);
        // A drawing order can't be blended, so it switches once the amount exceeds 0.4. The last
        // such move wins.
        if (move.under >= 0 && amount > 0.4)
            to.under = mirrored ? rig.Parts()[size_t(move.under)].twin : move.under;
    }
    for (const Showing& showing : showings) {
        const std::string& picture = showing.pictures.At(frame);
        if (picture.empty())
            continue;
        const Part& part = rig.Parts()[size_t(showing.part)];
        const auto found = std::find(part.pictures.begin(), part.pictures.end(), picture);
        // The index comes from the written part's list even when it is stored for the twin, so
        // both lists need the same order. The word "none" isn't in the list and becomes -1, which
        // hides the part.
        stance.pictures[size_t(mirrored ? part.twin : showing.part)] =
            found == part.pictures.end() ? -1 : int(found - part.pictures.begin());
    }
    for (const Use& use : uses) {
        const Gestures::Gesture& gesture = *use.gesture;
        const double own = use.amount.IsEmpty() ? amount : use.amount.At(frame) * amount;
        const bool other_side = gesture.has_sides && own < 0;
        const double strength = other_side ? -own : own;
        // Skipping an amount of 0 matters because picture choices ignore the amount and would show
        // anyway. With sides, an amount of -0.5 plays the other side at 0.5.
        if (gesture.frames == 0 && own != 0)
            gesture.moves->AddTo(stance, 0, strength, mirrored != other_side);
        for (const double start : use.starts) {
            double since = frame - start;
            // Wraps into the range from 0 to the loop, so a gesture can run across the seam: with
            // a loop of 40 and a start at 35, frame 5 gives -30, which becomes 10.
            if (loop > 0)
                since -= std::floor(since / loop) * loop;
            if (since >= 0 && since < gesture.frames)
                gesture.moves->AddTo(stance, since, strength, mirrored != other_side);
        }
    }
}

} // namespace Content::Skeleton
