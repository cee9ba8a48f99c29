/*
 * Packs rectangles into rows that are cut on demand from one free shelf of full height. Take finds
 * a shelf through FindShelf, splits a free one down to the height needed and cuts the area from
 * the left of a gap. Give undoes this: it joins the area with the gaps beside it, and a shelf that
 * becomes empty with the empty shelves next to it.
 */
#include "Shelves.h"

#include <algorithm>
#include <limits>

namespace Runtime
{

namespace
{

/// Heights of shelves are multiples of this, so that areas of about one size share a shelf.
constexpr int STEP = 8;

} // namespace

Shelves::Shelves(int width, int height)
    : width(width)
    , shelves{{0, height, {{0, width}}}}
{
}

bool Shelves::IsEmpty(const Shelf& shelf) const
{
    return shelf.gaps.size() == 1 && shelf.gaps[0].width == width;
}

bool Shelves::IsEmpty() const
{
    return shelves.size() == 1 && IsEmpty(shelves[0]);
}

/// Returns the shelf of least height that fits. One that is in use may be at most about 1.5 times the area's
/// height.
Shelves::Shelf* Shelves::FindShelf(int width, int height)
{
    Shelf* best = nullptr;
    int best_height = std::numeric_limits<int>::max();
    for (Shelf& shelf : shelves) {
        const bool is_free = IsEmpty(shelf);
        // Free shelves come after all that are in use.
        const int rank = is_free ? shelf.height + (1 << 16) : shelf.height;
        // For a height of 20, a shelf in use may be up to 20 * 3 / 2 + 8 = 38 high. A free one has
        // no such limit, because Take splits it.
        if (shelf.height < height || rank >= best_height ||
            (!is_free && shelf.height > height * 3 / 2 + STEP))
            continue;
        if (std::any_of(shelf.gaps.begin(), shelf.gaps.end(), [&](Gap gap) { return gap.width >= width; })) {
            best = &shelf;
            best_height = rank;
        }
    }
    return best;
}

Area Shelves::Take(int width, int height)
{
    Shelf* shelf = FindShelf(width, height);
    if (!shelf)
        return {};
    // Rounds up to a multiple of STEP: 13 becomes (13 + 7) / 8 * 8 = 16.
    const int needed = (height + STEP - 1) / STEP * STEP;
    if (IsEmpty(*shelf) && shelf->height > needed) {
        const Shelf rest = {shelf->y + needed, shelf->height - needed, shelf->gaps};
        shelf->height = needed;
        // Inserting may move the shelves in memory, so the pointer is taken anew from the returned
        // iterator. The shelf before `rest` is the one just cut.
        shelf = &*std::prev(shelves.insert(shelves.begin() + (shelf - shelves.data()) + 1, rest));
    }
    const auto gap =
        std::find_if(shelf->gaps.begin(), shelf->gaps.end(), [&](Gap gap) { return gap.width >= width; });
    const Area area = {gap->x, shelf->y, width, height};
    gap->x += width;
    gap->width -= width;
    if (gap->width == 0)
        shelf->gaps.erase(gap);
    return area;
}

void Shelves::Give(const Area& area)
{
    // No two shelves share a y, so it identifies the shelf. The area must be one that Take
    // returned, as the result is not checked.
    const auto shelf =
        std::find_if(shelves.begin(), shelves.end(), [&](const Shelf& shelf) { return shelf.y == area.y; });
    std::vector<Gap>& gaps = shelf->gaps;
    auto gap = std::find_if(gaps.begin(), gaps.end(), [&](Gap gap) { return gap.x > area.x; });
    gap = gaps.insert(gap, {area.x, area.width});
    if (const auto next = std::next(gap); next != gaps.end() && next->x == area.Right()) {
        gap->width += next->width;
        gaps.erase(next);
    }
    if (gap != gaps.begin() && std::prev(gap)->x + std::prev(gap)->width == gap->x) {
        std::prev(gap)->width += gap->width;
        gaps.erase(gap);
    }
    if (!IsEmpty(*shelf))
        return;
    // The shelf below goes first, because erasing it leaves `shelf` valid for the check above.
    if (const auto next = std::next(shelf); next != shelves.end() && IsEmpty(*next)) {
        shelf->height += next->height;
        shelves.erase(next);
    }
    if (shelf != shelves.begin() && IsEmpty(*std::prev(shelf))) {
        std::prev(shelf)->height += shelf->height;
        shelves.erase(shelf);
    }
}

} // namespace Runtime
