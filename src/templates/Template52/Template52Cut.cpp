/*
 * Splits strands along the way of the blade. `CutHair` tests points along one movement until a
 * strand has both an entry and an exit, and `SliceImage` then replaces that strand by the pieces
 * rendered from its two sides. The pieces enter the scene's container, `objects` and `hair_parts`
 * before the strand leaves them, because they take over its place.
 */
#include "templates/Template52/Template52Cut.h"

#include "framework/Scene/SceneEnding.h"
#include "framework/Strokes/StrokeCut.h"
#include "templates/Template52/Template52Play.h"

#include <algorithm>

namespace Velm::Kivoro
{

using namespace Runtime;

namespace
{

constexpr double SMALLEST_PIECE = 20; // square units

// Hair that already falls is left alone, and so is a strand whose appearing is still worth waiting
// for.
bool CanBeCut(const Template52PlayHairPart& strand)
{
    return !strand.cutted_part &&
           !SceneEnding::IsWorthWaitingFor(strand.animator->GetAnim(SettingDataList::APPEAR_ANI));
}

double DistanceFromRoot(const Template52PlayHairPart& piece)
{
    return (Point{piece.transf->pos_x, piece.transf->pos_y} - piece.global_pivot_point).Length();
}

} // namespace

bool Template52Cut::CutHair(Point from, Point movement)
{
    // Works on a copy, because `SliceImage` adds to the scene's list and erases from it. The
    // references in the copy also keep the split strand alive until the list is made anew.
    const auto uncut = [&] {
        std::vector<Strand> strands;
        std::ranges::copy_if(scene.hair_parts, std::back_inserter(strands),
                             [](const Strand& strand) { return CanBeCut(*strand); });
        return strands;
    };
    std::vector<Strand> strands = uncut();
    bool has_cut = false;
    for (const Point sample : StrokeCut::Samples(from, movement)) {
        // A strand is ready once its second point is known. `SliceImage` reads both points without
        // a test, and relies on this check.
        const auto crossed = std::ranges::find_if(strands, [&](const Strand& strand) {
            return strand->HitPoint(sample) && strand->touch_state == CuttableObj::STAT_SECOND_POINT;
        });
        if (crossed != strands.end() && SliceImage(*crossed)) {
            has_cut = true;
            // Takes the new pieces in, so that the rest of the same movement can cut them again.
            strands = uncut();
        }
    }
    return has_cut;
}

bool Template52Cut::SliceImage(const Strand& strand)
{
    const Point entry = *strand->first_point, exit = *strand->second_point;
    const int depth = scene.obj_cont->IndexOf(strand.Get());
    if (depth < 0 || !strand->GetPixel(StrokeCut::Middle(entry, exit))) { // it only grazed a hollow edge
        // Forgets this crossing, so that the next one starts with a new entry point.
        strand->ClearPoints();
        return false;
    }
    StrokeCut cut(strand, entry, exit);
    const Strand first = NewPiece(strand, cut, true), second = NewPiece(strand, cut, false);
    for (const Strand& piece : {first, second})
        if (piece)
            AddPiece(piece, strand, depth);
    // Something falls here only if both sides have a piece. At equal distances it is the second.
    if (first && second)
        (DistanceFromRoot(*first) <= DistanceFromRoot(*second) ? second : first)->PlayDisappearAnim();

    std::erase(scene.hair_parts, strand);
    scene.RemoveObject(strand);
    if (strand->sound_action)
        strand->sound_action->Play();
    return true;
}

/// The shapers' pictures are split along the same line, so that the piece can still be shaped and reset.
Template52Cut::Strand Template52Cut::NewPiece(const Strand& strand, StrokeCut& cut, bool is_first) const
{
    // The cut renders what the strand shows at that moment, so the wanted picture has to be
    // switched on first.
    const auto render = [&](int index) {
        strand->ShowImage(index);
        return cut.Render(is_first ? StrokeCut::LEFT : StrokeCut::RIGHT);
    };
    const Ref<Bitmap> image = render(Template52PlayHairPart::OWN_IMAGE);
    if (!image)
        return nullptr;
    Template52PlayHairPart::HairImages shaped(strand->new_hair_images.size());
    // The index is that of the shaper and must stay the same. A picture that the strand lacks
    // stays null, while one that is empty on this side becomes an empty bitmap.
    for (int i = 0; i < std::ssize(shaped); i++)
        if (strand->new_hair_images[i] && !(shaped[i] = render(i)))
            shaped[i] = Make<Bitmap>();

    auto piece = Make<Template52PlayHairPart>();
    piece->InitAfterSlice(*strand, image, shaped, play_blob_in_animation);
    return piece;
}

void Template52Cut::AddPiece(const Strand& piece, const Strand& strand, int depth)
{
    // The piece takes the strand's depth and its place in `objects`, so hair that lay above or
    // below it still does. The strand must still be in both.
    scene.obj_cont->AddAt(piece, depth);
    scene.objects.insert(std::ranges::find(scene.objects, Ref<PlayObj>(strand)), piece);
    scene.hair_parts.push_back(piece);
    // A crumb of 4 x 4 = 16 falls at once, whichever side it is on; a piece of 5 x 4 = 20 stays.
    if (piece->image_obj->Width() * piece->image_obj->Height() < SMALLEST_PIECE)
        piece->PlayDisappearAnim();
}

} // namespace Velm::Kivoro
