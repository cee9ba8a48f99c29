/*
 * Builds a reward card from a text such as "coin:100". Init reads the configured content or the
 * category's default, looks for a matching picture, and draws the coins into one if there is none.
 * SetActive then shows that picture in colour or as a grey copy, and NewImage makes further
 * bitmaps from it for use outside the card. Init can run again when the content has changed, and
 * replaces the earlier image.
 */
#include "framework/TimedGift/TimedGiftPopUpRewardCard.h"

#include "core/Configuration/Config.h"
#include "core/Storage/Data.h"
#include "data/AppData/AppData.h"
#include "data/Resources/ResourceList.h"
#include "framework/IAPShop/IAPList.h"

#include "runtime/base/Numbers.h"
#include "runtime/base/Text.h"

#include <cmath>
#include <span>

namespace Velm::Kivoro::TemplateBase::TimedGift
{

using namespace Runtime;

namespace
{

const ClipClass<TimedGiftPopUpRewardCard>
    REGISTERED("Velm.Kivoro.TemplateBase.TimedGift.TimedGiftPopUpRewardCard");

constexpr double INACTIVE_SCALE = 0.85;
constexpr double COIN_FINENESS = 2; // pixels per unit
constexpr uint32_t GREY_LIFT = 0x33;

Ref<Picture> Greyed(const Picture& picture)
{
    // Changes a copy, because the coloured picture is still needed for the active card and for
    // NewImage.
    Ref<Picture> grey = picture.Clone();
    for (uint32_t& pixel : std::span(grey->Change(grey->Bounds()), size_t(grey->Width()) * grey->Height())) {
        const uint32_t mean = ((pixel >> 16 & 0xFF) + (pixel >> 8 & 0xFF) + (pixel & 0xFF)) / 3;
        // Alpha is kept, and the multiplication copies the grey value into all three colours. Pure
        // red has a mean of 0x55, is lifted to 0x88 and becomes 0x888888.
        pixel = (pixel & 0xFF000000) | std::min(mean + GREY_LIFT, 0xFFu) * 0x010101;
    }
    return grey;
}

std::string ValueOf(const std::string& content)
{
    const std::vector<std::string> parts = Text::Split(content, ":");
    // "item:7" gives "7", and a text without a colon gives an empty value.
    return parts.size() > 1 ? parts[1] : "";
}

} // namespace

TimedGiftPopUpRewardCard::TimedGiftPopUpRewardCard(const Symbol& art)
    : Clip(art)
    , coin_image(RequiredChild<Clip>("coin_image"))
    , item_holder(RequiredChild<Container>("item_holder"))
    , coin_amount(RequiredChild<TextField>("coin_amount"))
{
    SetActive(false);
}

void TimedGiftPopUpRewardCard::Init(int new_category)
{
    category = new_category;
    if (image)
        image->RemoveFromParent();
    // SetActive makes a grey copy only if there is none, so an old one would stay on the card with
    // the new content.
    grey_picture = nullptr;
    ReadContent();
    picture = FindPicture();
    // Content without a picture is overwritten in the configuration too, so later reads also find
    // the default coins. The entry must exist at this point, since the defaults are all coins.
    if (!picture && type != REWARD_KEY_COIN) {
        Config::timed_gift_items.at(category) = DEFAULT_REWARDS.at(category);
        ReadContent();
    }
    coin_image->SetVisible(!picture);
    item_holder->SetVisible(bool(picture));
    if (picture)
        ShowItem();
    else
        ShowCoins();
    SetActive(is_active);
}

void TimedGiftPopUpRewardCard::ReadContent()
{
    const std::vector<std::string>& items = Config::timed_gift_items;
    const bool is_set = size_t(category) < items.size() && !items[category].empty();
    const std::string content = is_set ? items[category] : DEFAULT_REWARDS.at(category);
    // "item:7" and "ITEM:7" are the same type. Without a colon the whole text is the type.
    type = Text::Upper(content.substr(0, content.find(':')));
    value = ValueOf(content);
}

Ref<Picture> TimedGiftPopUpRewardCard::FindPicture() const
{
    Ref<Resource> resource;
    if (type == REWARD_KEY_ITEM && Data::current_app) {
        resource = ResourceList::GetResource(Data::current_app->GetItemById(value).Child("img_id").Text());
    } else if (type == REWARD_KEY_BRANCH) {
        const Ref<IAPData> product = IAPList::GetProduct(value);
        // A product that the player already has is not offered again, and the card falls back to
        // coins.
        if (product && !product->purchased && product->promo_data)
            resource = product->promo_data->purchase_resource;
    }
    const Ref<Picture> pixels =
        resource && resource->state == Resource::STAT_LOADED ? resource->GetBitmapData() : nullptr;
    // The card keeps its own copy, so it doesn't depend on how long the resource holds its pixels.
    return pixels && !pixels->IsFreed() ? pixels->Clone() : nullptr;
}

/// The coins are drawn into a picture, which can turn grey and rise from the chest as an item's does.
void TimedGiftPopUpRewardCard::ShowCoins()
{
    // Frames count from 1 and categories from 0.
    coin_image->GoToAndStop(category + 1);
    DisplayObject& coins = *coin_image->First();
    coins.SetVisible(false);
    const Rect box = coins.Bounds();
    picture = Make<Picture>(std::ceil(box.width * COIN_FINENESS), std::ceil(box.height * COIN_FINENESS));
    // The corner of the box is moved to 0, 0 first, or art to the left of or above the origin
    // would be cut off. A box of 80 by 40 units fills 160 by 80 pixels, and the bitmap is scaled
    // back by 0.5.
    picture->Draw(coins, Matrix().Translate(-box.x, -box.y).Scale(COIN_FINENESS, COIN_FINENESS));
    image = NewImage();
    image->SetScale(1 / COIN_FINENESS);
    image->SetPosition(box.x, box.y);
    coin_image->Add(image);
}

void TimedGiftPopUpRewardCard::ShowItem()
{
    image = NewImage();
    // A picture 260 wide is scaled by 0.5, and its height shrinks with it.
    image->SetScale(DEFAULT_ITEM_WIDTH / picture->Width());
    image->SetPosition(-image->Width() / 2, -image->Height() / 2);
    item_holder->RemoveAll();
    item_holder->Add(image);
}

void TimedGiftPopUpRewardCard::SetActive(bool active)
{
    is_active = active;
    GoToAndStop(active ? 1 : 2);
    item_holder->SetScale(active ? 1 : INACTIVE_SCALE);
    if (picture && !active && !grey_picture)
        grey_picture = Greyed(*picture);
    if (image)
        image->SetPicture(active ? picture : grey_picture);
    coin_amount->SetVisible(type == REWARD_KEY_COIN);
    coin_amount->SetText(value + " Coins");
}

int TimedGiftPopUpRewardCard::DefaultCoins() const
{
    // Read from the defaults whatever the configuration holds, so category 1 gives 200.
    return Numbers::Integer(ValueOf(DEFAULT_REWARDS.at(category)));
}

Ref<Bitmap> TimedGiftPopUpRewardCard::NewImage() const
{
    return Make<Bitmap>(picture);
}

} // namespace Velm::Kivoro::TemplateBase::TimedGift
