/*
 * Computes the bone placements of an animation frame by frame. For each simulation step, `Pose`
 * adds the moves to the rest pose and applies the holds, then `Swing` lets soft bones lag behind.
 * For the frames that are kept, `Reach` finally bends limbs to their targets. That order is fixed:
 * `Places` follows the rig's own parents, but `Reach` rewrites a target into the coordinates of
 * the bone that reaches for it. The spring state lives in `Play` and passes from step to step, so
 * a frame can't be computed on its own.
 */
#include "content/skeleton/Puppet.h"

#include <cmath>

namespace Content::Skeleton
{

using Runtime::PI;

namespace
{

constexpr int STEPS = 4; // simulation steps per frame for swinging bones

double Angle(Point way)
{
    return std::atan2(way.y, way.x);
}

Point Origin(const Matrix& matrix)
{
    return {matrix.tx, matrix.ty};
}

/// Rotates `way` back toward the rest angle by the fraction `amount`.
Point Hanging(Point way, double rest, double amount)
{
    // The remainder picks the shorter way round. With a rest angle of 30 degrees, a way at 90 and
    // an amount of 0.5, the result points at 60; its length stays the same.
    return Matrix().Rotate(-amount * std::remainder(Angle(way) - rest, 2 * PI)).Apply(way);
}

/// Returns a gust strength from -1 to 1 that repeats with each loop.
double Gust(double now, double frames, size_t bone)
{
    // Whole numbers of waves make the gusts meet at the loop's end: 100 frames give 8.33, rounded
    // to 8, and the second wave then runs 17 times. The bone's index shifts the phase, so that
    // bones don't flutter in unison.
    const double often = std::max(1.0, std::round(frames / Puppet::RATE * 5));
    const double way = 2 * PI * now / frames;
    return (std::sin(way * often + double(bone)) + std::sin(way * (2 * often + 1) + 2 * double(bone))) / 2;
}

} // namespace

// Reading

Puppet::Score::Score(const Element& animation, const std::vector<Element>& additions, const Puppet& puppet)
    : frames(animation.Number("frames", 0))
    , loop(animation.Flag("loop") ? frames : 0)
{
    // The negated test also catches NaN. `Gust` divides by this number.
    if (!(frames >= 1))
        animation.Fail("an animation lasts some frames");
    Add(animation, puppet);
    for (const Element& addition : additions)
        Add(addition, puppet);
}

void Puppet::Score::Add(const Element& element, const Puppet& puppet)
{
    moves.emplace_back(element, puppet.rig, puppet.gestures, loop);
    for (const Element& wind : element.Children("wind")) {
        wind.Expect({"x", "y", "flutter"});
        winds.push_back({Curve(wind, "x", loop), Curve(wind, "y", loop), wind.Number("flutter", 0)});
    }
    for (const Element& hold : element.Children("hold")) {
        hold.Expect({"bone", "at", "is"});
        // A bare name that stands for a left and right pair finds two bones and fails here, so a
        // hold has to name the side.
        const auto find = [&](const char* key) {
            const std::vector<int> found = puppet.rig.FindBones(hold.Text(key));
            if (found.size() != 1)
                hold.Fail("\"" + hold.Text(key) + "\" is not one bone");
            return found[0];
        };
        holds.push_back({find("bone"), find("at"), Curve(hold, "is", loop)});
    }
}

Puppet::Puppet(const Rig& rig, const Gestures& gestures)
    : rig(rig)
    , gestures(gestures)
{
    for (const Bone& bone : rig.Bones())
        parents.push_back(bone.parent);
    // Only this table is changed; the bones keep their rig parent, which the calculations before
    // `Reach` depend on.
    for (size_t i = 0; i < parents.size(); i++)
        if (const int reached = rig.Bones()[i].reaches; reached >= 0)
            parents[size_t(reached)] = int(i);

    Frame rest = {{}, Stance(rig)};
    for (const Bone& bone : rig.Bones())
        rest.bones.push_back(bone.rest);
    const std::vector<Matrix> places = Places(rest);
    for (size_t i = 0; i < places.size(); i++)
        directions.push_back(Angle(places[i].Apply(rig.Bones()[i].tip) - Origin(places[i])));
}

// Playing

Frame Puppet::AtRest() const
{
    Frame rest = {{}, Stance(rig)};
    for (const Bone& bone : rig.Bones())
        rest.bones.push_back(bone.rest);
    Reach(rest);
    return rest;
}

std::vector<Frame> Puppet::Play(const Element& animation, const std::vector<Element>& additions) const
{
    const Score score(animation, additions, *this);
    std::vector<Soft> soft(rig.Bones().size());
    // The lead-in is a whole number of loops covering at least two seconds, so that frame 0 meets
    // the curves at the right phase: a loop of 50 frames starts at -150, one of 200 at -200.
    std::vector<Frame> frames;
    // Simulate a loop for a while before frame 0, so that its swinging has settled.
    const double start = score.loop > 0 ? -score.loop * std::ceil(2 * RATE / score.loop) : 0;
    // NOLINTNEXTLINE(clang-analyzer-security.FloatLoopCounter): steps of 1 are exact
    for (double frame = start; frame <= score.frames; frame++)
        for (int step = 0; step < STEPS; step++) {
            Frame now = Pose(score, frame + double(step) / STEPS);
            Swing(now, soft, score, frame + double(step) / STEPS);
            // The steps in between and the lead-in only advance the springs.
            if (step > 0 || frame < 0)
                continue;
            Reach(now);
            frames.push_back(std::move(now));
        }
    return frames;
}

Frame Puppet::Pose(const Score& score, double now) const
{
    Frame frame = {{}, Stance(rig)};
    for (const Moves& moves : score.moves)
        moves.AddTo(frame.stance, now);
    for (size_t i = 0; i < rig.Bones().size(); i++) {
        const Stance::Offset& offset = frame.stance.bones[i];
        Placement placement = rig.Bones()[i].rest;
        placement.x += offset.x;
        placement.y += offset.y;
        placement.rotation += Runtime::ToRadians(offset.rotation);
        placement.scale_x *= offset.scale_x;
        placement.scale_y *= offset.scale_y;
        frame.bones.push_back(placement);
    }
    // Holds need the posed bones, and each one sees the shift made by those before it. They run
    // before the swinging, so soft parts feel the shift too.
    for (const Hold& hold : score.holds)
        Keep(hold, hold.amount.At(now), frame);
    return frame;
}

void Puppet::Keep(const Hold& hold, double amount, Frame& frame) const
{
    const std::vector<Matrix> places = Places(frame);
    const Point way = Origin(places[size_t(hold.at)]) - Origin(places[size_t(hold.bone)]);
    // Moving the root by the gap carries everything below it along. At amount 1 the bone lands on
    // `at`, provided `at` hangs on another root; under the same root both would move together.
    int whole = hold.bone;
    while (rig.Bones()[size_t(whole)].parent >= 0)
        whole = rig.Bones()[size_t(whole)].parent;
    frame.bones[size_t(whole)].x += way.x * amount;
    frame.bones[size_t(whole)].y += way.y * amount;
}

std::vector<Matrix> Puppet::Places(const Frame& frame) const
{
    std::vector<Matrix> places;
    // One pass is enough because the rig stores a parent before its children, so `places` already
    // has the parent's matrix.
    for (size_t i = 0; i < frame.bones.size(); i++) {
        const int parent = rig.Bones()[i].parent;
        places.push_back(frame.bones[i].ToMatrix() * (parent < 0 ? Matrix() : places[size_t(parent)]));
    }
    return places;
}

/// Parents go first, since the children of a soft bone move with it.
void Puppet::Swing(Frame& frame, std::vector<Soft>& soft, const Score& score, double now) const
{
    std::vector<Matrix> places;
    for (size_t i = 0; i < frame.bones.size(); i++) {
        const Bone& bone = rig.Bones()[i];
        const Matrix parent = bone.parent < 0 ? Matrix() : places[size_t(bone.parent)];
        if (bone.swing > 0) {
            Point wind;
            for (const Wind& blows : score.winds) {
                const Point way = {blows.x.At(now), blows.y.At(now)};
                const double gust = blows.flutter * Gust(now, score.frames, i);
                // A gust changes the strength along the wind and also pushes across it: a wind of
                // (100, 0) with a gust of 0.5 becomes (125, 50).
                wind = wind + way * (1 + gust / 2) + Point{-way.y, way.x} * gust;
            }
            Swing(soft[i], bone, directions[i], parent, frame.bones[i], wind);
        }
        places.push_back(frame.bones[i].ToMatrix() * parent);
    }
}

void Puppet::Swing(Soft& soft, const Bone& bone, double rest, const Matrix& parent, Placement& placement,
                   Point wind) const
{
    constexpr double SECONDS = 1 / RATE / STEPS;
    constexpr double WIDEST = 1.3; // radians
    const Matrix place = placement.ToMatrix() * parent;
    const Point base = Origin(place);
    const Point way = Hanging(place.Apply(bone.tip) - base, rest, bone.hangs);
    // The first step starts at the target with no speed; otherwise the tip would fly in from the
    // origin.
    if (!soft.moves)
        soft = {base + way, {}, true};
    // `swing` is the spring's frequency in cycles per second. With this form of the force, a
    // damping of 1 is critical: the tip returns without overshooting.
    const double pull = 2 * PI * bone.swing;
    const Point force = (base + way - soft.place) * (pull * pull) - soft.speed * (2 * bone.damping * pull);
    const Point before = soft.place;

    // The speed is updated before the place that uses it, which keeps a spring steadier than using
    // the old speed.
    const Point now = before + (soft.speed + (force + wind) * SECONDS) * SECONDS - base;
    const double turn = std::clamp(std::remainder(Angle(now) - Angle(way), 2 * PI), -WIDEST, WIDEST);
    // Only the angle is taken from the simulation, so the bone swings without changing its length.
    const Point kept = Matrix().Rotate(turn).Apply(way);
    soft.place = base + kept;
    // Derived from the distance really moved, so speed doesn't build up against the length or the
    // widest angle.
    soft.speed = (soft.place - before) * (1 / SECONDS);
    // Convert to the parent's coordinates, which may be squashed.
    const Matrix back = Matrix{parent.a, parent.b, parent.c, parent.d, 0, 0}.Inverted();
    // The tip's own angle is subtracted because an unrotated bone already points that way.
    placement.rotation = Angle(back.Apply(kept)) - Angle(bone.tip);
}

/// Rotates and stretches each reaching bone, and attaches its target to its tip.
void Puppet::Reach(Frame& frame) const
{
    const std::vector<Matrix> places = Places(frame);
    for (size_t i = 0; i < frame.bones.size(); i++) {
        const Bone& bone = rig.Bones()[i];
        if (bone.reaches < 0)
            continue;
        const Matrix parent = bone.parent < 0 ? Matrix() : places[size_t(bone.parent)];
        const Matrix& end = places[size_t(bone.reaches)];
        Placement& limb = frame.bones[i];
        const Point way = parent.Inverted().Apply(Origin(end)) - Point{limb.x, limb.y};
        limb.rotation = Angle(way) - Angle(bone.tip);
        // Stretches along y only, so the tip should lie on the bone's y axis, and it needs a
        // length to divide by. A tip 100 away with a target at 120 gives 1.2.
        limb.scale_y *= way.Length() / bone.tip.Length();

        const Matrix place = limb.ToMatrix() * parent;
        Placement& reached = frame.bones[size_t(bone.reaches)];
        // The target now sits at the limb's tip. Subtracting the limb's angle keeps its direction
        // in the figure: 50 degrees on a limb turned by 30 is stored as 20.
        reached = {bone.tip.x, bone.tip.y,   Angle({end.a, end.b}) - Angle({place.a, place.b}),
                   0,          end.ScaleX(), end.ScaleY()};
    }
}

} // namespace Content::Skeleton
