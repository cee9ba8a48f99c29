/*
 * Holds the builder's two template lists, sorts templates into gameplay and other kinds, and forms
 * the translation keys of their titles and descriptions.
 */
#include "data/AppData/MechanicsData.h"

#include "core/Configuration/Translations.h"

namespace Velm::Kivoro
{

const std::vector<int> MechanicsData::template_list = {
    0,  1,  2,  3,  4,  20, 21, 22, 23, 24, 25, 26, 27, 28, 29, 30, 31, 32, 33, 34, 35, 36,
    37, 38, 39, 40, 41, 42, 43, 44, 45, 46, 47, 48, 49, 50, 51, 52, 53, 55, 54, 56, 57, 58};

// Leaves out nine numbers of `template_list`, among them 0 (start) and 2 (about), so the two lists
// differ in length.
const std::vector<int> MechanicsData::order = {4,  51, 20, 23, 40, 34, 21, 43, 44, 42, 41, 22,
                                               26, 37, 38, 50, 27, 45, 46, 47, 48, 52, 49, 32,
                                               1,  25, 35, 39, 3,  53, 55, 54, 56, 57, 58};

bool MechanicsData::IsGameplayTemplate(int number)
{
    // Numbers not listed here count as gameplay, including the shop (4), rewards (51) and unknown
    // ones.
    switch (number) {
    case START_ID:
    case END_ID:
    case ABOUT_ID:
    case PROMO_ID:
    case MAP_ID:
    case STICKER_BOOK_ID:
    case MOVIE_THEATER:
        return false;
    default:
        return true;
    }
}

std::string MechanicsData::GetTitleById(int number)
{
    return Translations::Get("template_" + std::to_string(number) + "_title");
}

std::string MechanicsData::GetDescriptionById(int number)
{
    return Translations::Get("template_" + std::to_string(number) + "_description");
}

} // namespace Velm::Kivoro
