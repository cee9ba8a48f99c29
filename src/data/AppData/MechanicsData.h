#pragma once

#include <string>
#include <vector>

namespace Velm::Kivoro
{

/// The templates by number: those with a special role, and the builder's catalogue.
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
    static const std::vector<int> order; // in which the catalogue shows them

    static bool IsGameplayTemplate(int number); // no start, end, about, promo, map, sticker book or movies
    static std::string GetTitleById(int number);
    static std::string GetDescriptionById(int number);
};

} // namespace Velm::Kivoro
