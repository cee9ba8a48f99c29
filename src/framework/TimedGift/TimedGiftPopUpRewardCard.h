#pragma once

#include "runtime/display/Bitmap.h"
#include "runtime/display/Clip.h"
#include "runtime/display/TextField.h"

#include <array>

namespace Velm::Kivoro::TemplateBase::TimedGift
{

/// One of the four things that a gift may hold; grey unless it is the one that was drawn.
class TimedGiftPopUpRewardCard : public Runtime::Clip
{
public:
    /// By category, where `Config::timed_gift_items` has nothing that can be shown.
    static constexpr std::array<const char*, 4> DEFAULT_REWARDS = {"coin:100", "coin:200", "coin:300",
                                                                   "coin:500"};
    static constexpr const char* REWARD_KEY_COIN = "COIN";     // the value is their number
    static constexpr const char* REWARD_KEY_ITEM = "ITEM";     // an item's id
    static constexpr const char* REWARD_KEY_BRANCH = "BRANCH"; // a product's
    static constexpr double DEFAULT_ITEM_WIDTH = 130;

    explicit TimedGiftPopUpRewardCard(const Runtime::Symbol& art);

    void Init(int category);
    void Init() { Init(category); }
    void SetActive(bool value);

    int DefaultCoins() const;                       // of its category
    Runtime::Ref<Runtime::Bitmap> NewImage() const; // of its picture, in colour

    int category = 0;
    std::string type;
    std::string value;
    Runtime::Ref<Runtime::Bitmap> image; // that it shows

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
    Runtime::Ref<Runtime::Picture> grey_picture; // made when it is first shown
};

} // namespace Velm::Kivoro::TemplateBase::TimedGift
