#pragma once

#include <string>
#include <vector>

namespace Velm::Kivoro
{

/// The numbers of the templates (kinds of scene) that have a special role, and the builder's catalogue of all
/// templates.
class MechanicsData
{
public:
    static constexpr int START_ID = 0;
    static constexpr int END_ID = 1;
    static constexpr int ABOUT_ID = 2;
    static constexpr int PROMO_ID = 3;
    static constexpr int SHOP_ID = 4;
    static constexpr int MOVE_AND_ERASE = 23;
    static constexpr int MAP_ID = 25;
    static constexpr int DAILY_BONUS = 32;
    static constexpr int STICKER_BOOK_ID = 35;
    static constexpr int MOVIE_THEATER = 39;
    static constexpr int MOVE_AND_DRAW = 40;
    static constexpr int REWARDS = 51;
    static constexpr int PHOTO_GALLERY = 53;
    static constexpr int DOUBLE_COINS = 54;

    static const std::vector<int> template_list;
    static const std::vector<int> order; // the order of the builder's catalogue

    /// Returns false for the start, end, about, promo, map, sticker book and movie templates.
    static bool IsGameplayTemplate(int number);
    static std::string GetTitleById(int number);
    static std::string GetDescriptionById(int number);
};

} // namespace Velm::Kivoro
