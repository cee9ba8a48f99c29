#pragma once

#include <string>

namespace Velm::Kivoro
{

/// The role of an object within its template: the number in the object's `subtype` element.
class ObjectSubType
{
public:
    enum
    {
        TYPE_IMAGE = 0,
        TYPE_BACKGROUND = 1,
        TYPE_GAME_OBJECT = 2,
        TYPE_CORRECT_OBJECT = 3,
        TYPE_WRONG_OBJECT = 4,
        TYPE_SOUNDTRACK = 5,
        TYPE_SOUND = 6,
        TYPE_LAYER = 7,
        TYPE_TOOL = 8,
        TYPE_PLAYER = 9,
        TYPE_LIVE = 10,
        TYPE_BULLET = 11,
        TYPE_LINK_BUTTON = 12, // leads to another scene
        TYPE_GROUND = 13,
        TYPE_SHEEP_GROUND = 14,
        TYPE_SHEEP_WALL = 15,
        TYPE_SHEEP_GOAL = 16,
        TYPE_CATEGORY = 17,
        TYPE_ITEM = 18,
        TYPE_CARD_COVER = 19,
        TYPE_STICKER = 20,
        TYPE_WHEEL = 21,
        TYPE_CARD_FRONT = 22,
        TYPE_FOREGROUND = 23,
        TYPE_PALETTE = 24,
        TYPE_TARGET = 25,
        TYPE_BONUS_CARD = 26,
        TYPE_BUTTON = 27, // a general button, such as the next button
        TYPE_TOOL_PART = 28,
        TYPE_SMART_OBJECT = 29,
        TYPE_MOVING_IMAGE = 30,
        TYPE_CUP = 31,
        TYPE_TRASH_BIN = 32,
        TYPE_TOP_FOOD_STUFF = 33,
        TYPE_MID_FOOD_STUFF = 34,
        TYPE_BOT_FOOD_STUFF = 35,
        TYPE_ORDER_CARD = 36,
        TYPE_WASTED_FOOD = 37,
        TYPE_CLIENT = 38,
        TYPE_MONEY = 39,
        TYPE_PHOTO_FRAME = 40,
        TYPE_PROGRESS_BAR = 41,
        TYPE_HAIR_PART = 42,
        TYPE_COMB = 43,
        TYPE_SCISSORS = 44,
        TYPE_RAZOR = 45,
        TYPE_SMART_OBJ_WITHOUT_RES = 46,
        TYPE_PREVIEW_OBJECT = 47,
        TYPE_INDICATOR = 48,
        TYPE_GIFT = 49,
        TYPE_REWARD = 50,
        TYPE_NOTE = 50,
        TYPE_MUSIC_BUTTON = 51,
        TYPE_HAIRDRYER = 52,
        TYPE_HAIR_SHAPER = 53,
        TYPE_HAIR_RESET_TOOL = 54,
        TYPE_STATUS_BAR = 55,
        TYPE_STATUS_INDICATOR = 56,
        TYPE_STATUS_ICON = 57,
        TYPE_STATUS_BACKGROUND = 58,
        TYPE_PLAYER_OBJ = 59,
        TYPE_SHOP_BUTTON = 60,
        TYPE_MAIN_PLAYER = 61,
        TYPE_TIMER = 62,
        TYPE_FAKE_COINS_BAR = 63, // this and the next mark where the coin counter and the experience bar go
        TYPE_FAKE_EXP_BAR = 64,
        TYPE_RANDOM_OBJECT = 65
    };

    static std::string GetTitleByType(int code);
};

} // namespace Velm::Kivoro
