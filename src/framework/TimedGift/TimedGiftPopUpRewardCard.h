#pragma once

#include "runtime/display/Bitmap.h"
#include "runtime/display/Clip.h"
#include "runtime/display/TextField.h"

#include <array>

namespace Velm::Kivoro::TemplateBase::TimedGift
{

/// One of the four rewards that a gift may hold. It is grey unless it is the one that was picked.
class TimedGiftPopUpRewardCard : public Runtime::Clip
{
public:
    /// The reward of each category when `Config::timed_gift_items` has none that can be shown.
    static constexpr std::array<const char*, 4> DEFAULT_REWARDS = {"coin:100", "coin:200", "coin:300",
                                                                   "coin:500"};
    static constexpr const char* REWARD_KEY_COIN = "COIN";     // `value` is the number of coins
    static constexpr const char* REWARD_KEY_ITEM = "ITEM";     // `value` is an item's id
    static constexpr const char* REWARD_KEY_BRANCH = "BRANCH"; // `value` is a product's id
    static constexpr double DEFAULT_ITEM_WIDTH = 130;

    explicit TimedGiftPopUpRewardCard(const Runtime::Symbol& art);

    void Init(int category);
    void Init() { Init(category); }
    void SetActive(bool value);

    int DefaultCoins() const;                       // the default reward of its category
    Runtime::Ref<Runtime::Bitmap> NewImage() const; // a new bitmap of its picture, in colour

    int category = 0;
    std::string type;
    std::string value;
    Runtime::Ref<Runtime::Bitmap> image; // the bitmap on the card

    const Runtime::Ref<Clip> coin_image;
    const Runtime::Ref<Container> item_holder;
    const Runtime::Ref<Runtime::TextField> coin_amount;

private:
    void ReadContent();
    Runtime::Ref<Runtime::Picture> FindPicture() const;
    void ShowCoins();
    void ShowItem();

    bool is_active = false;
    Runtime::Ref<Runtime::Picture> picture;
    Runtime::Ref<Runtime::Picture> grey_picture; // created when it is first needed
};

} // namespace Velm::Kivoro::TemplateBase::TimedGift
