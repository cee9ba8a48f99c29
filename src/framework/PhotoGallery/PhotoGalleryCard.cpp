/*
 * Turns a photo file or a finished picture into a card and animates it. Load reads the file and
 * starts decoding; LoadComplete receives the result and passes it to Show, which fits it to the
 * card and trims the paper. Move and Remove only set the state, and Update does the sliding and
 * falling step by step.
 */
#include "framework/PhotoGallery/PhotoGalleryCard.h"

#include "core/Configuration/Config.h"
#include "core/Debugging/ErrorLog.h"
#include "core/Storage/Data.h"

namespace Velm::Kivoro
{

using namespace Runtime;

namespace
{
const ClipClass<PhotoGalleryCard> REGISTERED("Velm.Kivoro.PhotoGalleryCard");
const ClipClass<ShareButton> SHARE_BUTTON("Velm.Kivoro.ShareButton");
constexpr uint32_t WHITE = 0xFFFFFFFF;
constexpr double PAPER_HEIGHT = 540;
} // namespace

PhotoGalleryCard::PhotoGalleryCard(const Symbol& art)
    : Clip(art)
    , mc_photo(RequiredChild<Container>("mc_photo"))
    , delete_btn(RequiredChild<Button>("delete_btn"))
    , share_btn(RequiredChild<ShareButton>("share_btn"))
{
    share_btn->SetVisible(Config::image_share);
}

bool PhotoGalleryCard::Load(const std::string& path)
{
    Bytes bytes;
    try {
        bytes = Files::Read(path);
    } catch (const Error& error) {
        ErrorLog::Trace("PhotoGallery.LoadImage " + error.Message());
    }
    // Unreadable and empty files both end here, with file and state untouched.
    if (bytes.empty())
        return false;
    file = path;
    state = STAT_LOADING;
    Picture::DecodeLater(std::move(bytes), {this, &PhotoGalleryCard::LoadComplete});
    return true;
}

void PhotoGalleryCard::LoadComplete(const Ref<Picture>& picture)
{
    if (!picture)
        return;
    // The photo is drawn over opaque white, so its transparent parts come out white.
    const auto paper = Make<Picture>(picture->Width(), picture->Height(), WHITE);
    paper->Draw(*Make<Bitmap>(picture));
    picture->Free(); // the bitmap above lives until the frame ends, and thirty photos may load in one frame
    Show(paper);
    // A Move or Remove during decoding has already changed the state and must not be undone.
    if (state == STAT_LOADING)
        state = STAT_ENABLED;
}

void PhotoGalleryCard::Show(const Ref<Picture>& picture)
{
    const double width = picture->Width(), height = picture->Height();
    image = Make<Bitmap>(picture);
    // The longer side decides: a 1024 by 768 photo is scaled by 765 / 1024 to about 574 high,
    // leaving 97 above and below.
    image->SetScale(width >= height ? PHOTO_WIDTH / width : PHOTO_HEIGHT / height);
    image->SetPosition((PHOTO_WIDTH - image->Width()) / 2, (PHOTO_HEIGHT - image->Height()) / 2);
    mc_photo->Add(image);
    CutPaper();
}

void PhotoGalleryCard::CutPaper()
{
    // Buttons and foot shift from where they stand, so a second Show on one card would lift them
    // again.
    const double cut = (PHOTO_HEIGHT - image->Height()) * mc_photo->ScaleY();
    for (const Ref<DisplayObject>& button : {Ref<DisplayObject>(delete_btn), Ref<DisplayObject>(share_btn)})
        button->SetY(button->Y() - cut / 2);

    const auto paper = RequiredChild<Clip>("paper");
    const double cut_of_paper = cut / paper->ScaleY();
    const Ref<DisplayObject> sheet = paper->RequiredChild("sheet"), foot = paper->RequiredChild("foot");
    sheet->SetScale(1, 1 - cut_of_paper / PAPER_HEIGHT);
    foot->SetY(foot->Y() - cut_of_paper / 2);
}

void PhotoGalleryCard::Move(double x)
{
    // A falling card must not be called back into the strip.
    if (IsLeaving())
        return;
    pos_x = x;
    state = STAT_MOVE;
}

void PhotoGalleryCard::Remove()
{
    state = STAT_REMOVE;
}

void PhotoGalleryCard::Update(double dt)
{
    if (state == STAT_MOVE) {
        if (X() < pos_x)
            SetX(X() + SPEED * dt);
        else
            state = STAT_ENABLED;
    } else if (state == STAT_REMOVE) {
        if (Y() < Data::default_height + Height())
            SetY(Y() + SPEED * dt);
        else
            state = STAT_DELETE;
    }
}

} // namespace Velm::Kivoro
