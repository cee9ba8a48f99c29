#pragma once

#include <cstddef>
#include <vector>

namespace Velm::Kivoro
{

/// Identifies a food: its row of the menu, and its index within that row.
struct FoodKey
{
    int food_subtype = 0;
    int food_id = 0;

    friend bool operator==(const FoodKey&, const FoodKey&) = default;
};

/// What was ordered, or what was stacked.
struct Dish
{
    std::vector<FoodKey> foods;   // from the bottom up
    std::vector<int> decorations; // indices into the menu's decorations

    std::size_t Size() const { return foods.size() + decorations.size(); }
};

/// Compares a stack with the order.
class Template48Grading
{
public:
    enum Grade
    {
        COMPLETED_WRONG = -1,
        COMPLETED_MEDIUM = 0, // one mistake in an order of four foods or more
        COMPLETED_PERFECT = 1
    };

    Template48Grading(Dish order, Dish stack, bool allow_wrong_order);

    /// Correct foods raise the count. Missing foods and mistakes in the decorations lower it, even below 0.
    int GetCorrectIngredientsCount() const;
    Grade GetGrade() const;
    /// Returns the share of `full_pay` that the stack earns, before rounding.
    double Pay(int full_pay) const;

    // These return indices into the stack's lists, in ascending order.
    std::vector<std::size_t> WrongFoods() const;
    std::vector<std::size_t> WrongDecorations() const;

private:
    int CountInAnyOrder() const;
    int CountByPlace() const;
    int DecorationPenalty() const;
    int PerfectCount() const;
    bool IsInPlace(std::size_t index) const;

    Dish order;
    Dish stack;
    bool allow_wrong_order;
};

} // namespace Velm::Kivoro
