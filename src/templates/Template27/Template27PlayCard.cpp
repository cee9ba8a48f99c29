/*
 * Turns a card by playing stretches of its clip, whose frame labels also tell whether it is closed
 * or open. Init() records the face-up scale, lays the card down at the smaller scale and loads
 * back picture and sounds. TurnUp() enlarges the card before its clip starts, while turning down
 * leaves the shrinking to Update(). The scene decides which cards are pairs, and the card reaches
 * it through a weak reference.
 */
#include "templates/Template27/Template27PlayCard.h"

#include "core/Configuration/Config.h"
#include "core/UI/FitPicture.h"
#include "data/Resources/ResourceList.h"
#include "templates/Template27/Template27Play.h"

namespace Velm::Kivoro
{

using namespace Runtime;

namespace
{
// The open frame has to come before this one, because Update() shrinks the card from here on.
constexpr int SHRINK_FRAME = 15; // while turning down
}

Template27PlayCard::Template27PlayCard(const Weak<Template27Play>& scene)
    : PlayObj(Symbol::Named(SYMBOL))
    , default_width(At(0)->Width())
    , default_height(At(0)->Height())
    , scene(scene)
    , cardCover(RequiredChild<Container>("cardCover"))
    , cardBack(RequiredChild<Container>("cardBack"))
{
}

void Template27PlayCard::Init(const Xml& xml)
{
    PlayObj::Init(xml);
    // Read before SetImageScale(false) below, which would otherwise leave the face-down scale here
    // as the face-up one.
    start_scale = {transf->scale_x, transf->scale_y};
    // With such a global scale the card keeps one size, whichever side is up.
    if (Config::global_assets_scale == FACE_DOWN_SCALE)
        start_scale = {FACE_DOWN_SCALE, FACE_DOWN_SCALE};
    SetImageScale(false);
    AddBackcover(ResourceList::GetResource(xml.Child("back_image").Text()));
    correct_snd = AddSound("correct_sound", SettingData::DEFAULT_SND_CORRECT);
    wrong_snd = AddSound("wrong_sound", SettingData::DEFAULT_SND_WRONG);
    flip_snd = AddSound("flip_sound", SettingData::DEFAULT_SND_FLIP);
    InitPlay();
}

bool Template27PlayCard::AddImage(const Ref<Resource>& resource)
{
    // Without a resource the present face stays, and the result is still true.
    if (resource) {
        img_res = resource;
        Fit(*resource, *cardCover);
        transf->default_width = cardCover->Width();
        transf->default_height = cardCover->Height();
    }
    return true;
}

bool Template27PlayCard::AddBackcover(const Ref<Resource>& resource)
{
    if (resource) {
        back_image = resource;
        Fit(*resource, *cardBack);
    }
    return true;
}

void Template27PlayCard::Fit(Resource& resource, Container& side) const
{
    // A resource without a bitmap leaves the side as it was, since RemoveAll() comes only after
    // this check.
    const Ref<DisplayObject> picture = resource.GetBitmap();
    if (!picture)
        return;
    const Rect box = picture->Bounds();
    // The longer side of the picture decides. In a card of 100 by 100, a picture of 200 by 50 gets
    // scale 0.5 and is centred at 100 by 25.
    picture->SetScale(box.height > box.width ? default_height / box.height : default_width / box.width);
    CentrePicture(*picture, {0, 0, default_width, default_height});
    side.RemoveAll();
    side.Add(picture);
}

void Template27PlayCard::InitPlay()
{
    GoToAndStop("closed");
}

void Template27PlayCard::TurnUp()
{
    SetImageScale();
    if (flip_snd)
        flip_snd->Play();
    GoToAndPlay("ani_in");
}

void Template27PlayCard::TurnDown()
{
    GoToAndPlay("ani_out");
}

bool Template27PlayCard::IsClosed() const
{
    return FrameLabel() == "closed";
}

bool Template27PlayCard::IsOpen() const
{
    return FrameLabel() == "open";
}

void Template27PlayCard::SetImageScale(bool front)
{
    const Point scale = front ? start_scale : Point{FACE_DOWN_SCALE, FACE_DOWN_SCALE};
    transf->SetScale(scale.x, scale.y);
}

void Template27PlayCard::Update(double dt)
{
    PlayObj::Update(dt);
    // The clip also plays on under a pop-up, where no update sees the exact frame.
    if (CurrentFrame() >= SHRINK_FRAME || IsClosed())
        SetImageScale(false);
}

bool Template27PlayCard::IsTargetOf(const Ref<PlayObj>& object)
{
    const Ref<Template27Play> game = scene.Lock();
    // PartnerOf() returns null for a card out of play, so without the check on `object` a null
    // object would pass as its partner.
    return game && object && game->PartnerOf(*this) == object.Get();
}

} // namespace Velm::Kivoro
