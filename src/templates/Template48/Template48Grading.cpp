/*
 * Scores a stack against an order, either by place or in any order. The count of correct foods,
 * less the decoration penalty, is the basis of both the grade and the pay, which measure it
 * against PerfectCount. The lists of wrong items are worked out separately and don't affect the
 * score.
 */
#include "templates/Template48/Template48Grading.h"

#include <algorithm>
#include <cstdlib>

namespace Velm::Kivoro
{

namespace
{

constexpr int SMALLEST_FORGIVING_ORDER = 4; // foods

template <class T>
int CountOf(const std::vector<T>& list, const T& value)
{
    return int(std::ranges::count(list, value));
}

} // namespace

Template48Grading::Template48Grading(Dish order, Dish stack, bool allow_wrong_order)
    : order(std::move(order))
    , stack(std::move(stack))
    , allow_wrong_order(allow_wrong_order)
{
}

int Template48Grading::GetCorrectIngredientsCount() const
{
    return (allow_wrong_order ? CountInAnyOrder() : CountByPlace()) - DecorationPenalty();
}

// Each ordered kind adds its number less the deviation. With two ordered, three stacked give 1,
// one gives 1, and none gives -2. Foods that weren't ordered add nothing here, but they raise
// PerfectCount.
int Template48Grading::CountInAnyOrder() const
{
    int count = 0;
    for (auto food = order.foods.begin(); food != order.foods.end(); ++food) {
        if (std::find(order.foods.begin(), food, *food) != food)
            continue; // this kind has been counted
        const int ordered = CountOf(order.foods, *food), stacked = CountOf(stack.foods, *food);
        count += stacked > 0 ? ordered - std::abs(ordered - stacked) : -ordered;
    }
    return count;
}

int Template48Grading::CountByPlace() const
{
    int count = 0;
    // Places are compared only if the total sizes match, decorations included; otherwise the count
    // is 0.
    if (stack.Size() == order.Size())
        for (size_t i = 0; i < stack.foods.size(); i++)
            count += IsInPlace(i);
    return count;
}

bool Template48Grading::IsInPlace(size_t index) const
{
    // The bound is needed because equal totals can hide different food counts, such as four foods
    // against three foods and a decoration.
    return index < order.foods.size() && stack.foods[index] == order.foods[index];
}

int Template48Grading::DecorationPenalty() const
{
    const int ordered = int(order.decorations.size()), stacked = int(stack.decorations.size());
    int matches = 0;
    for (const int decoration : order.decorations)
        matches += CountOf(stack.decorations, decoration);
    // A wrong decoration in place of an ordered one costs 1. A missing one costs 2, as it lacks a
    // match and also changes the number.
    return ordered - matches + std::abs(ordered - stacked);
}

/// A stack with too many or too few foods can't reach this count.
int Template48Grading::PerfectCount() const
{
    const int ordered = int(order.foods.size());
    return ordered + std::abs(int(stack.foods.size()) - ordered);
}

Template48Grading::Grade Template48Grading::GetGrade() const
{
    const int count = GetCorrectIngredientsCount();
    const int ordered = int(order.foods.size()), stacked = int(stack.foods.size());
    if (count == PerfectCount())
        return COMPLETED_PERFECT;
    // By place, one wrong food in an order of four leaves a count of 3, which is medium; in an
    // order of three the same slip is wrong.
    const bool is_close = count == ordered - 1 && (stacked == ordered || stacked == ordered - 1);
    return is_close && ordered >= SMALLEST_FORGIVING_ORDER ? COMPLETED_MEDIUM : COMPLETED_WRONG;
}

double Template48Grading::Pay(int full_pay) const
{
    // Three of four foods in place earn 75 of 100. A negative count gives negative pay. The
    // maximum prevents a division by zero when neither dish has foods.
    return double(full_pay) * GetCorrectIngredientsCount() / std::max(PerfectCount(), 1);
}

std::vector<size_t> Template48Grading::WrongFoods() const
{
    std::vector<size_t> wrong;
    for (size_t i = 0; i < stack.foods.size(); i++) {
        const FoodKey food = stack.foods[i];
        // In any order, the lower copies count as the ordered ones and the surplus above them is
        // wrong: if one is ordered and two are stacked, the upper is listed. A food that wasn't
        // ordered is listed at once, since 0 >= 0. By place, nothing is listed when the sizes
        // differ.
        const auto copies_below = std::count(stack.foods.begin(), stack.foods.begin() + long(i), food);
        if (allow_wrong_order ? copies_below >= CountOf(order.foods, food)
                              : stack.Size() == order.Size() && !IsInPlace(i))
            wrong.push_back(i);
    }
    return wrong;
}

std::vector<size_t> Template48Grading::WrongDecorations() const
{
    std::vector<size_t> wrong;
    for (size_t i = 0; i < stack.decorations.size(); i++)
        if (CountOf(order.decorations, stack.decorations[i]) == 0)
            wrong.push_back(i);
    return wrong;
}

} // namespace Velm::Kivoro
