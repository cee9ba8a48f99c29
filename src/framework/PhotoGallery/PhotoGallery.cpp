/*
 * Takes photos of a scene, stores them as PNG files and shows them as a scrolling strip of tilted
 * cards. `Init` loads one scene's photos and enables the gallery; `ShowGallery` then takes, saves
 * and shows a new one, while `ShowAllPhotos` opens the strip with the photos of the whole branch.
 * `photos` holds the cards in strip order and `cont` shows them. `state` gates everything:
 * scrolling and new deletions need the enabled state, and a deletion lasts over several `Update`
 * calls until its card has fallen.
 */
#include "framework/PhotoGallery/PhotoGallery.h"

#include "core/Configuration/Config.h"
#include "core/Debugging/ErrorLog.h"
#include "core/Storage/Data.h"
#include "core/Storage/SavedData.h"
#include "data/AppData/AppData.h"
#include "framework/Object/PlayObj.h"
#include "framework/PhotoGallery/ImageFileList.h"

#include "runtime/base/Numbers.h"
#include "runtime/base/Random.h"

#include <algorithm>
#include <cmath>

namespace Velm::Kivoro
{

using namespace Runtime;

namespace
{

using Card = PhotoGalleryCard;

const ClipClass<PhotoGallery> REGISTERED(PhotoGallery::SYMBOL);

constexpr int LONGEST_SIDE = 2880;    // of a photo
constexpr uint64_t SPACE_MARGIN = 10; // times a photo's size must be free
constexpr double CARD_GAP = 10;
constexpr double CARD_LEAD = 250; // each card moves the strip's start left by this plus half a card
constexpr double MOST_TILT = 10;  // degrees
constexpr double PANE_EXTRA_HEIGHT = 300;

void Note(const std::string& line)
{
    ErrorLog::Trace(line, ErrorLog::INFORMATION);
}

/// Runs a step and logs a line if it throws.
template <class Step>
bool Try(Step&& step, const std::string& failure, bool with_reason = false)
{
    try {
        step();
        return true;
    } catch (const Error& error) {
        Note(with_reason ? failure + error.Message() : failure);
        return false;
    }
}

/// Whether so many bytes are free on the device.
bool HasSpace(uint64_t bytes, const std::string& caller, const std::string& too_little)
{
    uint64_t space = 0;
    // If the free space can't be read, the answer is false, as if the device were full.
    if (!Try([&] { space = Files::FreeSpace(Files::StorageFolder()); },
             caller + " error accessing applicationStorageDirectory: ", true))
        return false;
    if (space < bytes)
        Note(too_little);
    return space >= bytes;
}

// Drops the sign and the fraction: -640.7 gives 640. A side of 4000 is cut to 2880, and one below
// 1, such as that of a frame without an image, gives `fallback`.
int FrameSide(double length, int fallback, const std::string& name)
{
    const double side = std::trunc(std::abs(length));
    if (side >= 1 && side <= LONGEST_SIDE)
        return int(side);
    Note("Photo Galler. GeneratePNG() frame " + name + " exceeds limits " + Numbers::ToText(side));
    return side > LONGEST_SIDE ? LONGEST_SIDE : fallback;
}

/// A gallery that was opened before a replay began still shows the device's own photos. The replay must not
/// add to them or delete them.
bool MayChange(const std::string& path)
{
    const std::string scratch = SavedData::ScratchFolder();
    return scratch.empty() || path.starts_with(scratch);
}

Ref<Card> NewCard(const char* look)
{
    return Symbol::Named(look).New<Card>();
}

} // namespace

PhotoGallery::PhotoGallery(const Symbol& art)
    : Clip(art)
    , bg_mask(RequiredChild<Clip>("bg_mask"))
{
}

// Opening

void PhotoGallery::Clear()
{
    state = STAT_DISABLED;
    photos.clear();
    // The layout and the closing of gaps both calculate with the width of a stored card, so it is
    // measured before any card is placed.
    photo_width = NewCard(Card::STORED)->Width();
}

void PhotoGallery::Init(const Ref<TemplateData>& scene)
{
    Clear();
    bg_mask->SetVisible(false);
    images_path = ImageFileList::SceneFolder(scene->app_data.Lock()->id, scene->scene_id);
    // Each early return leaves the gallery disabled, and `ShowGallery` then does nothing.
    if (!HasSpace(ImageFileList::LEAST_SPACE, "PhotoGallery.Init",
                  "PhotoGallery. Init(). Not enough space in device storage"))
        return;

    // A failure here is only logged, because `list` checks below whether the folder exists.
    Try([&] { Files::MakeFolder(images_path); }, "PhotoGallery. Init. Failed createDirectory()");
    Try([&] { ImageFileList::DeleteUnfinishedIn(images_path); }, "PhotoGallery.Init: ", true);
    std::vector<std::string> files;
    const auto list = [&] {
        if (!Files::IsFolder(images_path))
            throw Error("no folder");
        files = ImageFileList::PhotosIn(images_path);
    };
    if (!Try(list, "PhotoGallery. Init. GetDirectoryListing Error"))
        return;
    for (const std::string& file : files)
        LoadImage(file);
    state = STAT_ENABLED;
}

void PhotoGallery::LoadImage(const std::string& file)
{
    // A file that can't be loaded gets no card and is left on the device.
    if (const Ref<Card> card = NewCard(Card::STORED); card->Load(file))
        photos.push_back(card);
}

void PhotoGallery::ShowAllPhotos(const Ref<TemplateData>&)
{
    Clear();
    for (const std::string& file : ImageFileList::GetAllImageFiles().value_or(std::vector<std::string>()))
        LoadImage(file);
    OpenStrip();
    // Jumps to the end of the timeline, since no photo is taken and there is nothing to flash.
    bg_mask->GoToAndStop(bg_mask->TotalFrames());
    LayOutCards(1);
    StartScrolling();
    state = STAT_ENABLED;
}

// Taking a photo

void PhotoGallery::ShowGallery(double x_offset, const Ref<PlayObj>& frame)
{
    if (state != STAT_ENABLED)
        return;
    is_showing = true;
    // The picture has to be taken before the strip opens and the flash starts.
    const Ref<Picture> picture = Snapshot(x_offset, frame);

    const Ref<Card> card = NewCard(Card::NEW);
    // Saving comes before the card joins `photos`, so `MakeRoomFor` counts and removes only older
    // ones. If saving fails, the path is empty and the photo is still shown, but it is gone when
    // the strip opens next.
    card->file = SaveImage(*picture);
    card->Show(picture);
    card->share_btn->MarkAsNew(true);

    OpenStrip();
    bg_mask->GoToAndPlay(1); // the flash
    // Older cards that aren't laid out stay in `photos` without a parent, which is why
    // `CheckTouch` tests for one.
    if (!show_only_first_photo)
        LayOutCards(0);
    cont->Add(card);
    photos.push_back(card);
    StartScrolling();
}

Ref<Picture> PhotoGallery::Snapshot(double x_offset, const Ref<PlayObj>& frame)
{
    const Ref<Container> scene = Parent();
    const Ref<Container> window = scene->Parent() ? scene->Parent() : scene;
    int width = Card::PHOTO_WIDTH, height = Card::PHOTO_HEIGHT;
    Matrix view;
    if (frame) {
        const Ref<DisplayObject> image = frame->image_obj;
        width = FrameSide(image ? image->Width() * frame->ScaleX() : 0, width, "width");
        height = FrameSide(image ? image->Height() * frame->ScaleY() : 0, height, "height");
        const Point centre = window->FromStage(ToStage({frame->transf->pos_x, frame->transf->pos_y}));
        // Puts the centre of the frame at the origin, undoes its rotation and then moves it to the
        // middle of the picture. For an upright frame of 200 by 100 centred at (500, 300), that
        // point lands at (100, 50).
        view.Translate(-centre.x, -centre.y).Rotate(-ToRadians(frame->transf->rotation));
        view.Translate(width / 2.0, height / 2.0);
    } else {
        // With no offset, the right edge of the design space meets the right edge of the photo. If
        // the photo is 900 wide and the design space 1000, x = 1000 lands at 900 and the leftmost
        // 100 are cut off.
        view.Translate(width - Data::default_width + x_offset, 0);
    }
    auto picture = Make<Picture>(width, height);
    // Hide the previous photo and the hint's hand, which don't belong in the photo.
    std::vector<Ref<DisplayObject>> aside = {this, scene->Child("hint_cont")};
    // Objects that are already hidden are taken out of the list, or the loop after the drawing
    // would make them visible.
    std::erase_if(aside, [](const Ref<DisplayObject>& object) { return !object || !object->IsVisible(); });
    for (const Ref<DisplayObject>& object : aside)
        object->SetVisible(false);
    picture->Draw(*window, view);
    for (const Ref<DisplayObject>& object : aside)
        object->SetVisible(true);
    return picture;
}

std::string PhotoGallery::SaveImage(const Picture& picture)
{
    if (!Config::SAVE_DATA || !MayChange(images_path))
        return "";
    Bytes png;
    if (!Try([&] { png = picture.EncodePng(); }, "PhotoGallery. SaveImage. Can't encode bitmap data") ||
        !HasSpace(SPACE_MARGIN * png.size(), "PhotoGallery.SaveImage",
                  "PhotoGallery. SaveImage. Not enough space in device storage"))
        return "";

    std::string file = ImageFileList::NewPhotoIn(images_path);
    try {
        Files::Write(file, png);
    } catch (const Error& error) {
        Note("PhotoGallery. SaveImage. File Stream: " +
             (error.Id() == Files::NO_SPACE ? "Can't write bytes" : "Failed to open file" + error.Message()));
        return "";
    }
    // Old photos make way only once the new file is written, so a failed save costs none of them.
    MakeRoomFor(file);
    return file;
}

void PhotoGallery::MakeRoomFor(const std::string& file)
{
    // A photo taken in the same second has just been overwritten.
    const auto replaced = [&](const Ref<Card>& card) { return card->file == file; };
    // Only the card goes; its file now holds the new picture and must stay.
    std::erase_if(photos, replaced);

    // Cards that are already on their way out don't count and aren't chosen again. At the limit,
    // the first remaining card is deleted, which leaves room for the new one.
    const auto stays = [](const Ref<Card>& card) { return !card->IsLeaving(); };
    if (std::count_if(photos.begin(), photos.end(), stays) >= MAX_PHOTOS)
        DeleteImage(int(std::find_if(photos.begin(), photos.end(), stays) - photos.begin()));
}

// The strip

void PhotoGallery::OpenStrip()
{
    bg_mask->SetVisible(true);
    if (cont)
        cont->RemoveFromParent();
    cont = Make<Container>();
    Add(cont);

    // What was the new photo when the strip was last shown is a stored one now.
    if (photos.empty() || photos.back()->SymbolName() != Card::NEW)
        return;
    // The new card is swapped for one with the stored look, loaded from its file. Without a file
    // it simply drops out.
    const Ref<Card> last = photos.back();
    photos.pop_back();
    if (!last->file.empty())
        LoadImage(last->file);
}

/// The last card is at the left edge of the design space, or `gaps` positions further left.
void PhotoGallery::LayOutCards(int gaps)
{
    // With cards 480 wide, both the lead and the step are 490 and cancel out. Three cards and no
    // gaps start at -1470 and stand at -980, -490 and 0; one gap puts them at -1470, -980 and
    // -490.
    double x = -double(photos.size() + gaps) * (photo_width / 2 + CARD_LEAD);
    for (const Ref<Card>& card : photos) {
        x += photo_width + CARD_GAP;
        card->SetPosition(x, Data::default_height / 2.0);
        // Maps the random number to both sides of upright: 0.75 gives 5 degrees and 0.25 gives -5.
        card->SetRotation((Random::Next() * 2 - 1) * MOST_TILT);
        card->share_btn->MarkAsNew(false);
        cont->Add(card);
    }
}

void PhotoGallery::StartScrolling()
{
    // An empty gallery is left without a pane, so the other methods test for null before they use
    // it.
    scroll_pane = nullptr;
    if (photos.empty())
        return;
    const double half = Data::default_width / 2.0 + Data::border_x;
    scroll_pane = Make<ScrollPane>();
    scroll_pane->Init(cont, 2 * half, Data::default_height + PANE_EXTRA_HEIGHT, half, 0);
    scroll_pane->ExtendScrollArea(Data::border_x, Data::border_y);
    scroll_pane->Show();
    scroll_pane->pos.x = 0;
    scroll_pane->Resized();
}

// Returns true if the touch belongs to the gallery: it hits a card on display, or the visible mask
// while a photo is showing. The pane hears of the touch in either case.
bool PhotoGallery::CheckTouch(const Ref<InputPoint>& touch)
{
    if (state == STAT_ENABLED && scroll_pane)
        scroll_pane->CheckTouch(touch);
    for (const Ref<Card>& card : photos)
        if (card->Parent() && card->HitsBox(touch->Position()))
            return true;
    return is_showing && bg_mask->IsVisible() && bg_mask->HitsBox(touch->Position());
}

void PhotoGallery::Update(double dt)
{
    if (state != STAT_ENABLED && state != STAT_DELETING)
        return;
    if (state == STAT_ENABLED && scroll_pane)
        scroll_pane->Update(dt);
    for (size_t i = 0; i < photos.size(); i++) {
        // The change of state makes the remaining cards of this loop fail the test, so one pass
        // starts at most one deletion. Cards keep moving meanwhile, but the pane stands still.
        if (state == STAT_ENABLED && photos[i]->delete_btn->Clicked() &&
            photos[i]->state == Card::STAT_ENABLED) {
            DeleteImage(int(i));
            state = STAT_DELETING;
        }
        photos[i]->Update(dt);
    }
    RemoveFallenCards();
}

void PhotoGallery::DeleteImage(int index)
{
    if (index < 0 || index >= int(photos.size()))
        return;
    try {
        // The path is cleared before the file is deleted, so the card no longer refers to it even
        // if that throws.
        if (const std::string file = std::exchange(photos[index]->file, ""); !file.empty() && MayChange(file))
            Files::Delete(file);
    } catch (const Error& error) {
        ErrorLog::Trace("PhotoGallery.DeleteImage " + error.Message());
    }
    photos[index]->Remove();
    // The cards before the deleted one move one place to the right to close the gap; those after
    // it stay. Deleting index 2 moves cards 0 and 1.
    for (int i = 0; i < index; i++)
        photos[i]->Move(photos[i]->X() + photo_width + CARD_GAP);
}

void PhotoGallery::RemoveFallenCards()
{
    // Runs backwards, so that erasing a card doesn't shift one that is still to be checked.
    for (size_t i = photos.size(); i-- > 0;) {
        if (photos[i]->state != Card::STAT_DELETE)
            continue;
        photos[i]->RemoveFromParent();
        photos.erase(photos.begin() + i);
        if (scroll_pane)
            scroll_pane->Resized();
        state = STAT_ENABLED;
    }
}

void PhotoGallery::SetAppState(int app_state)
{
    if (state == STAT_DISABLED)
        return;
    const bool away = app_state == APP_BACKGROUND;
    state = away ? STAT_SHARING : STAT_ENABLED;
    for (const Ref<Card>& card : photos) {
        // A leaving card keeps its state, so that its removal can finish after the program
        // returns.
        if (!card->IsLeaving())
            card->state = away ? Card::STAT_SHARING : Card::STAT_ENABLED;
        card->share_btn->Reset();
    }
}

} // namespace Velm::Kivoro
