/*
 * Runs one sticker from its setup to its dragging. Init reads the settings and notes the scale,
 * then ApplyLevel decides whether the sticker is locked and swaps a locked one's image for a grey
 * copy. InitIdleAnimation reads that decision, so it has to come after ApplyLevel. SetTouch begins
 * a drag, and Update carries it on in each frame. The badge is scaled along with the sticker, so
 * Update ends by correcting it.
 */
#include "templates/Template35/Template35PlaySticker.h"

#include "core/Debugging/ErrorLog.h"
#include "data/Resources/PictureBudget.h"
#include "data/Resources/Resource.h"
#include "framework/Object/IdlePulse.h"

#include "runtime/base/Numbers.h"
#include "runtime/display/Bitmap.h"
#include "runtime/picture/Picture.h"

#include <span>

namespace Velm::Kivoro
{

using namespace Runtime;

namespace
{

constexpr double PULSE = 0.025;
constexpr uint32_t SILHOUETTE_GREY = 0x3F;
constexpr double LONGEST_SIDE = 4096; // of a vector clip that is drawn into a picture

// Multiplying one byte by 0x010101 puts it into all three colour channels, while the alpha byte is
// kept. With `gray_scale`, 0xFF336699 has the mean (51 + 102 + 153) / 3 = 102 and becomes
// 0xFF666666.
void TurnGrey(Picture& picture, bool gray_scale)
{
    for (uint32_t& pixel :
         std::span(picture.Change(picture.Bounds()), size_t(picture.Width()) * picture.Height())) {
        const uint32_t average = ((pixel >> 16 & 0xFF) + (pixel >> 8 & 0xFF) + (pixel & 0xFF)) / 3;
        pixel = (pixel & 0xFF000000) | (gray_scale ? average : SILHOUETTE_GREY) * 0x010101;
    }
}

void Report(const std::string& problem)
{
    ErrorLog::Report("Template35Play.ConvertToGray: " + problem);
}

} // namespace

Template35PlaySticker::Template35PlaySticker(const Symbol& art)
    : PlayObj(art)
    , star_bg(RequiredChild<Clip>("star_bg"))
    , sticker_level(RequiredChild<TextField>("sticker_level"))
    , badge_scale{star_bg->ScaleX() / 2, star_bg->ScaleY() / 2}
    , wrong_sound(Make<PlaySound>(Sound::Named("SoundWrong"), 1, true))
{
    // Inside the star, the number is hidden and scaled together with it.
    star_bg->Add(sticker_level);
}

void Template35PlaySticker::Init(const Xml& xml)
{
    PlayObj::Init(xml);
    if (const Xml level = xml.Child("unlock_level"))
        InitLevel(Numbers::Integer(level.Text()));
    if (image_obj)
        AddAt(image_obj, 0); // beneath the badge
    Normalize();
    // Drag gives the sticker this scale again when it is let go.
    built_scale = {transf->scale_x, transf->scale_y};
    place_sound = AddSound("place_sound", SettingData::DEFAULT_SND_PLACE);
    pop_sound = AddSound("pop_sound", SettingData::DEFAULT_SND_CLICK);
    sounds.push_back(wrong_sound);
    not_draw_if_locked = settings->IsOn("not_draw_if_locked", true);
}

void Template35PlaySticker::InitLevel(int level)
{
    unlock_level = level;
    sticker_level->SetText(Numbers::ToText(level));
}

void Template35PlaySticker::ApplyLevel(int level, bool gray_scale)
{
    // A sticker opens at its own level: with `unlock_level` 5 it is locked at 4 and open at 5.
    // Without that element the value stays -1, so it is open from level 0 on.
    locked = unlock_level > level;
    star_bg->SetVisible(locked);
    if (!locked)
        return;
    if (not_draw_if_locked) {
        should_draw_into_smart = false;
        should_draw_into_smart2.clear();
    }
    ConvertToGray(gray_scale);
}

// Swaps the image for a changed copy. If no copy can be made, even because of an error, the
// sticker keeps the image it has but stays locked.
void Template35PlaySticker::ConvertToGray(bool gray_scale)
{
    Ref<Picture> picture;
    try {
        picture = img_res && image_obj ? CopyPixels() : nullptr;
    } catch (const Error& error) {
        Report(error.Message());
    }
    if (!picture)
        return;
    if (picture->Width() < 2 || picture->Height() < 2)
        Report("wrong bitmap size: " + Numbers::ToText(picture->Width()) + ", " +
               Numbers::ToText(picture->Height()));
    TurnGrey(*picture, gray_scale);

    const auto grey = Make<Bitmap>(picture);
    // The matrix is read before `image_obj` is replaced. Depth 0 puts the copy beneath the badge
    // again.
    grey->SetMatrix(image_obj->GetMatrix());
    image_obj->RemoveFromParent();
    AddAt(image_obj = grey, 0);
    is_type_swf = false;
}

/// Returns null for a skeleton, which stays as it is, and for an image without pixels.
Ref<Picture> Template35PlaySticker::CopyPixels() const
{
    if (const auto bitmap = image_obj.As<Bitmap>()) {
        const Ref<Picture>& shown = bitmap->GetPicture();
        // TurnGrey writes into the pixels, so it gets a copy and the picture shown until now is
        // not altered.
        if (shown && !shown->IsFreed())
            return PictureBudget::Copy(*shown);
        Report("unable to clone bitmap");
        return nullptr;
    }
    if (img_res->format != Resource::FORMAT_SWF)
        return nullptr;
    const Rect bounds = image_obj->Bounds();
    // The whole test is negated so that a size that is not a number is refused too.
    if (!(bounds.width >= 1 && bounds.height >= 1 && bounds.width <= LONGEST_SIDE &&
          bounds.height <= LONGEST_SIDE)) {
        Report("the clip has no usable size, resource " + Numbers::ToText(img_res->id));
        return nullptr;
    }
    const Ref<Picture> picture = PictureBudget::NewPicture(bounds.width, bounds.height);
    // Moves the clip's top left corner to pixel 0, 0. Bounds that start at -50, -30 are shifted by
    // 50, 30.
    picture->Draw(*image_obj, Matrix().Translate(-bounds.x, -bounds.y));
    return picture;
}

void Template35PlaySticker::InitIdleAnimation()
{
    // The check for a running pulse makes repeated calls harmless to it.
    if (locked || clicked)
        animator->RemoveByKeyword(SettingDataList::IDLE_ANI);
    else if (!animator->HasField(SettingDataList::IDLE_ANI))
        StartIdlePulse(*this, PULSE);
}

void Template35PlaySticker::SetTouch(const Ref<InputPoint>& point)
{
    touch = point;
    // Keeps the sticker from jumping to the finger. Touched at 320, 210 while it is at 300, 200,
    // it gets the offset -20, -10, and a finger at 400, 300 then puts it at 380, 290.
    drag_offset = Position() - Parent()->FromStage(*point);
    if (locked) {
        wrong_sound->Play();
    } else {
        PlayClickEffect();
        PlayClickAnim();
        if (pop_sound)
            pop_sound->Play();
    }
    animator->StopByKeyword(SettingDataList::IDLE_ANI);
    clicked = true;
    state = STAT_CLICKED;
}

void Template35PlaySticker::GoToLink()
{
    if (!locked)
        PlayObj::GoToLink();
}

void Template35PlaySticker::Update(double dt)
{
    PlayObj::Update(dt);
    if (touch && !locked && allow_to_move)
        Drag();
    Normalize();
}

void Template35PlaySticker::Drag()
{
    const Point place = Parent()->FromStage(*touch) + drag_offset;
    transf->SetPos(place.x, place.y);
    // The last position is already set here, so the sticker stays where the finger left it.
    if (touch->GetState() != InputPoint::STATE_UP)
        return;
    if (place_sound)
        place_sound->Play();
    // A click animation that is still there keeps control of the scale.
    if (!animator->HasField(SettingDataList::CLICK_ANI))
        transf->SetScale(built_scale.x, built_scale.y);
}

void Template35PlaySticker::Normalize()
{
    // The sticker's scale cancels out: for a badge scale of 0.5 and a sticker scale of -0.25, the
    // star gets -2, and -2 x -0.25 is 0.5 again.
    star_bg->SetScale(badge_scale.x / transf->scale_x, badge_scale.y / transf->scale_y);
}

} // namespace Velm::Kivoro
