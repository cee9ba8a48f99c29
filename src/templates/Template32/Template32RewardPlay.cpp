/*
 * Prepares one bonus card and then flattens it into a picture. Init lays the card's parts over the
 * image from the document, and ShowTexts and ShowCollected decide what is visible. ConvertToBitmap
 * has to come last, since it draws the children as they are and then hides them.
 */
#include "templates/Template32/Template32RewardPlay.h"

#include "core/Debugging/ErrorLog.h"
#include "data/ObjectSubType.h"
#include "data/ObjectTypes.h"

#include "runtime/base/Numbers.h"
#include "runtime/display/Bitmap.h"
#include "runtime/picture/Picture.h"

#include <algorithm>

namespace Velm::Kivoro
{

using namespace Runtime;

namespace
{

const ClipClass<Template32RewardPlay> REGISTERED("Velm.Kivoro.Template32.Template32RewardPlay");

constexpr double SHOWN_SCALE = 0.5;
constexpr double SHORTEST_SIDE = 2;   // of its picture
constexpr double LONGEST_SIDE = 2048; // at half size that is a whole screen, and there are seven cards

void Show(const Ref<DisplayObject>& optional, bool visible)
{
    if (optional)
        optional->SetVisible(visible);
}

} // namespace

Template32RewardPlay::Template32RewardPlay(const Symbol& art)
    : PlayObj(art)
    , txt_reward(Child<TextField>("txt_reward"))
    , txt_dayNum(Child<TextField>("txt_dayNum"))
    , collected(Child("collected"))
    , coin(Child("coin"))
{
    type = ObjectTypes::TYPE_GAMEPLAY_OBJECT;
    subtype = ObjectSubType::TYPE_BONUS_CARD;
}

void Template32RewardPlay::Init(const Xml& xml)
{
    PlayObj::Init(xml);
    for (const std::string part : {"txt_reward", "txt_dayNum", "coin", "collected"}) {
        if (const Ref<DisplayObject> child = Child(part))
            Add(child); // above the image
        else
            ErrorLog::Trace("Template32RewardPlay.Init: " + part + " is null");
    }
    if (image_obj)
        FitImage();
}

/// The image keeps the size that the document gives it, while the card's own art is shown at half size.
void Template32RewardPlay::FitImage()
{
    // With a document scale of 0.8 the image gets 1.6, and the card's 0.5 brings it back to 0.8.
    // The scale is read before transf is overwritten below.
    const double scale = transf->scale_x / SHOWN_SCALE;
    image_obj->SetScale(scale);
    image_obj->SetPosition(img_res->Corner() * scale);
    if (const Ref<DisplayObject> shadow = Child("shadow"))
        shadow->SetAlpha(0);
    transf->SetScale(SHOWN_SCALE, SHOWN_SCALE);
    motion.ApplyAnimatorValues();
}

void Template32RewardPlay::ShowTexts(const std::string& day, int reward, bool visible)
{
    if (txt_dayNum)
        txt_dayNum->SetText(day);
    if (txt_reward)
        txt_reward->SetText(Numbers::ToText(reward));
    Show(txt_dayNum, visible);
    Show(txt_reward, visible);
    Show(coin, visible);
}

void Template32RewardPlay::ShowCollected(bool visible)
{
    Show(collected, visible);
}

void Template32RewardPlay::ConvertToBitmap()
{
    // Keeps both sides usable for a picture: a length of 0 becomes 2, and one of 5000 becomes
    // 2048.
    const auto side = [](double length) {
        return std::clamp(Numbers::Or(length, 0), SHORTEST_SIDE, LONGEST_SIDE);
    };
    const auto picture = Make<Picture>(side(Bounds().width), side(Bounds().height));
    const Point middle = picture->Bounds().Centre();
    // The card's origin is moved to the middle of the picture, so art on both sides of it is
    // caught. The bitmap is later shifted back by the same amount.
    picture->Draw(*this, Matrix().Translate(middle.x, middle.y));

    // Hidden only after the drawing, or the picture would be empty, and before the bitmap is
    // added, or that would be hidden too.
    for (const Ref<DisplayObject>& child : Children())
        child->SetVisible(false);
    const auto bitmap = Make<Bitmap>(picture);
    bitmap->SetPosition(middle * -1);
    Add(bitmap);
}

} // namespace Velm::Kivoro
