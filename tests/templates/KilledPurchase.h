#pragma once

#include "core/Storage/SavedData.h"
#include "templates/BranchWindow.h"

#include "runtime/files/Store.h"

#include <gtest/gtest.h>

namespace Velm::Kivoro
{

/// Buys the card's item with the player's last coins. After every frame it reads the saved file, which is all
/// that a kill in that frame would leave. The file must hold either the coins or the item, and the item as
/// soon as the coins are gone from the screen. The item is saved as `record` under `key`.
inline void ExpectEveryKillToLeaveTheCoinsOrTheItem(BranchWindow& game, Runtime::DisplayObject& card,
                                                    Runtime::DisplayObject& buy_button, int price,
                                                    const std::string& key, const std::string& record)
{
    SavedData::AddCoins(price - SavedData::coins);
    SavedData::Save();

    const auto play = [&](int frames) {
        for (int frame = 0; frame < frames; frame++) {
            game.Frames();
            Runtime::Store::Reset(); // the game keeps its own store, and `Open` reads the file again
            const auto file = Runtime::Store::Open("apps/com/example/garden");
            const bool has_item = file->Get(key).ToText() == record;
            EXPECT_EQ(file->Get("coins").ToText(), has_item ? "0" : std::to_string(price)) << frame;
            EXPECT_EQ(has_item, SavedData::coins == 0) << frame;
        }
    };
    for (Runtime::DisplayObject* tapped : {&card, &buy_button}) {
        const Runtime::Point place = tapped->BoundsIn(nullptr).Centre();
        game.Press(place, 1);
        play(2);
        game.Lift(place, 1);
        play(60);
    }
    EXPECT_EQ(SavedData::coins, 0);
}

} // namespace Velm::Kivoro
