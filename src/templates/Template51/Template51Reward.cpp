/*
 * Builds the cards of the rewards screen. A card is a button around an `animation` clip, and its
 * picture lies in that clip's `obj`. A card for an unlocked thing gets its picture in `Init`,
 * while the coins and video cards get theirs in the constructor and need no `Init`.
 */
#include "templates/Template51/Template51Reward.h"

#include "data/Resources/ResourceList.h"

#include <algorithm>

namespace Velm::Kivoro
{

using namespace Runtime;

namespace
{

const ClipClass<RewardAnimation> REGISTERED("Velm.Kivoro.Template51.RewardAnimation");

constexpr double MAX_SIZE = 160; // the longer side of a card's picture

} // namespace

RewardAnimation::RewardAnimation(const Symbol& art)
    : Clip(art)
    , obj(RequiredChild<Container>("obj"))
{
}

void RewardAnimation::hideLock()
{
    RequiredChild("lock_top")->SetVisible(false);
    RequiredChild("lock_bottom")->SetVisible(false);
}

Template51Reward::Template51Reward()
    : Button(Symbol::Named("Velm.Kivoro.Template51.Template51Reward"))
    , animation(RequiredChild<RewardAnimation>("animation"))
{
}

void Template51Reward::Init(int res_id, int scene)
{
    // Clears the old picture first, so that a second call doesn't stack two. Without a resource or
    // bitmap the card stays empty, but still has its scene.
    animation->Reset();
    scene_id = scene;
    const Ref<Resource> resource = ResourceList::GetResource(res_id);
    const Ref<DisplayObject> picture = resource ? resource->GetBitmap() : nullptr;
    if (!picture)
        return;
    const Point size = {resource->img_width, resource->img_height};
    // A picture of 320 x 200 gets the scale 0.5 and the position (-80, -50), which puts its middle
    // on the origin. The 1.0 prevents a division by zero.
    const double scale = MAX_SIZE / std::max({size.x, size.y, 1.0});
    picture->SetScale(scale);
    picture->SetPosition(size * (-scale / 2));
    animation->obj->Add(picture);
}

Template51RewardCoins::Template51RewardCoins(const std::string& picture)
{
    animation->obj->Add(Symbol::Named(picture).New());
}

Template51RewardVideoAds::Template51RewardVideoAds(bool ads_enabled)
    : Template51RewardCoins("VideoAdsIcon")
{
    animation->hideLock();
    // Relies on the base constructor having put the icon into `obj` as its first child.
    if (const Ref<DisplayObject> sign = animation->obj->First().As<Container>()->Child("btn_get_free"))
        sign->SetVisible(ads_enabled);
}

} // namespace Velm::Kivoro
