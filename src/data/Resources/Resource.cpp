/*
 * Loads one file of a branch, turns it into a picture, sound, clip or skeleton, and makes the
 * display objects that show it. A load runs from Load through a request or a worker to SetData,
 * which picks a decoder by type and content, and ends in Conclude, which sets the state and
 * notifies the listener. Failed transfers go through TryAgain until the attempts are used up,
 * while undecodable files go through Reject and are not retried. Skins and saved drawings load
 * alongside the main file, and Conclude waits for them. Memory is claimed from PictureBudget
 * before pictures are decoded.
 */
#include "data/Resources/Resource.h"

#include "core/Configuration/Config.h"
#include "core/Debugging/CrashReporter.h"
#include "core/Debugging/ErrorLog.h"
#include "core/Storage/SavedData.h"
#include "core/Threading/WorkerManager.h"
#include "data/Resources/PictureBudget.h"
#include "data/Resources/ResourceList.h"
#include "data/Resources/ResourceUtils.h"
#include "data/Resources/SkeletonPackage.h"
#include "framework/Object/DragonBonesObject.h"

#include "runtime/base/Numbers.h"
#include "runtime/base/Text.h"
#include "runtime/base/Value.h"
#include "runtime/data/Xml.h"
#include "runtime/display/Bitmap.h"
#include "runtime/display/ClipFile.h"
#include "runtime/display/ClipReader.h"
#include "runtime/display/TextField.h"
#include "runtime/loop/Background.h"
#include "runtime/net/Request.h"
#include "runtime/skeleton/Skeleton.h"

using namespace Runtime;

namespace Velm::Kivoro
{

namespace
{

constexpr const char* NO_ROOM = "the branch's pictures take too much memory";

struct Kind
{
    const char* extension;
    uint32_t type;
    int format;
};
constexpr Kind KINDS[] = {
    {"png", Resource::TYPE_BITMAP, Resource::FORMAT_PNG}, // also the default for unknown extensions
    {"jpg", Resource::TYPE_BITMAP, Resource::FORMAT_JPG},
    {"gif", Resource::TYPE_BITMAP, Resource::FORMAT_GIF},
    {"mp3", Resource::TYPE_SOUND, Resource::FORMAT_MP3},
    {"swf", Resource::TYPE_SWF, Resource::FORMAT_SWF},
    {"zip", Resource::TYPE_DRAGON_BONES, Resource::FORMAT_DRAGON_BONES},
};

// "photo.JPEG" is cut to "jpeg" and matches the "jpg" entry. An unknown extension gets the first
// entry, so the order of KINDS matters.
const Kind& KindOf(const std::string& filename)
{
    // The whole name if it has no dot.
    std::string extension = Text::Lower(filename.substr(filename.rfind('.') + 1));
    if (extension == "jpeg")
        extension = "jpg";
    const auto found = std::find_if(std::begin(KINDS), std::end(KINDS),
                                    [&](const Kind& kind) { return extension == kind.extension; });
    return found == std::end(KINDS) ? KINDS[0] : *found;
}

/// Editors may put a byte-order mark or blank lines before the first tag.
bool IsMarkup(const Bytes& bytes)
{
    return Text::Trim(ResourceUtils::AsText(bytes)).starts_with('<');
}

/// A clip file, and what a background thread found out about it.
struct CheckedClip
{
    explicit CheckedClip(Bytes bytes)
        : bytes(std::move(bytes))
    {
    }
    // Runs on a background thread. A failure is kept as text, because the callback in SetData is
    // what reports it.
    void Check()
    {
        try {
            memory = ClipReader(bytes, ClipReader::Classes::NONE).Memory();
        } catch (const std::exception& error) {
            fault = error.what();
        }
    }

    const Bytes bytes;
    uint64_t memory = 0;
    std::string fault;
};

/// Counts the objects in the clips and skeletons that show the branch's resources. A small file can describe
/// thousands of them, and a scene can show it thousands of times.
class ShownObjects
{
public:
    // Destroyed views stay in the count until it reaches the limit, so the walk over all views is
    // rarely needed. If 30,000 of 50,000 counted objects are gone, the recount leaves 20,000 and
    // there is room. The test comes before the addition, so one large view can still carry the
    // count past the limit.
    bool HasRoom()
    {
        if (count >= MOST_OBJECTS)
            Recount();
        return count < MOST_OBJECTS;
    }
    void Add(const Ref<Clip>& clip) { Add(clip, CountIn(*clip)); }
    // Counts what the factory describes, not what is on display, so armatures that aren't shown
    // count too.
    void Add(const Ref<DragonBonesObject>& skeleton) { Add(skeleton, CountIn(*skeleton->factory)); }

private:
    static constexpr int MOST_OBJECTS = 50'000; // a scene of ours has a few hundred
    static constexpr int TEXT = 40;             // a text field takes as much as so many objects
    static constexpr int LETTERS = 2;           // so many of its letters take as much as another one

    void Add(const Ref<DisplayObject>& view, int objects)
    {
        views.emplace_back(view, objects);
        count += objects;
    }
    // Two armatures with 10 bones and 8 slots, and 5 bones and 4 slots, count as 27.
    static int CountIn(const Skeleton& skeleton)
    {
        size_t parts = 0;
        for (const ArmatureData& armature : skeleton.Armatures())
            parts += armature.bones.size() + armature.slots.size();
        return int(parts);
    }
    // Counts the object itself and everything below it. A container with one text field of 30
    // letters counts 1 + (1 + 40 + 15) = 57.
    static int CountIn(const DisplayObject& object)
    {
        int objects = 1;
        if (const auto* container = dynamic_cast<const Container*>(&object))
            for (const Ref<DisplayObject>& child : container->Children())
                objects += CountIn(*child);
        if (const auto* text = dynamic_cast<const TextField*>(&object))
            objects += TEXT + int(text->Text().size()) / LETTERS;
        return objects;
    }
    void Recount()
    {
        std::erase_if(views, [](const auto& view) { return !view.first; });
        count = 0;
        for (const auto& [view, objects] : views)
            count += objects;
    }

    // The references are weak so that this list doesn't keep views alive. The number is the count
    // at the time of adding, so later changes to a view don't alter it.
    std::vector<std::pair<Weak<DisplayObject>, int>> views;
    int count = 0;
} shown_objects;

/// Draws the object into a picture of its size. Returns null if it has no usable size.
Ref<Picture> PictureOf(DisplayObject& object)
{
    const Rect bounds = object.Bounds();
    if (std::min(bounds.width, bounds.height) < 1 ||
        std::max(bounds.width, bounds.height) > Picture::MAX_SIDE)
        return nullptr;
    // The size was checked first, so no picture is made for an empty or oversized object. Bounds
    // that start at (-20, -10) are shifted by (20, 10), which puts their corner at the picture's
    // origin.
    auto picture = Make<Picture>(bounds.width, bounds.height);
    picture->Draw(object, Matrix().Translate(-bounds.x, -bounds.y));
    return picture;
}

} // namespace

Resource::Resource() = default;
Resource::~Resource() = default;

void Resource::InitWithXML(const Xml& element)
{
    id = Numbers::Integer(element.Attribute("id"));
    SetFileName(std::string(Text::Trim(element.Text())));
    title = element.Attribute("title");
}

void Resource::InitWithJSON(const Value& record)
{
    id = Numbers::Integer(record["id"].ToText());
    // Must be set before SetFileName, which puts the file name in place of an empty title.
    title = record["title"].Text();
    smart_object = Numbers::Integer(record["smart_object"].ToText());
    no_thumbnail = Numbers::Integer(record["no_thumb"].ToText()) > 0;
    saved = true;
    SetFileName(record["filename"].Text());
}

// Derives type, format and extension from the name alone. The extension is the normalised one:
// "a.JPEG" gives "jpg", and an unknown extension gives "png". SetData may still find something
// else in the file.
void Resource::SetFileName(const std::string& name)
{
    filename = name;
    if (title.empty())
        title = name;
    const Kind& kind = KindOf(name);
    type = kind.type;
    format = kind.format;
    extension = kind.extension;
}

std::string Resource::GetIDString() const
{
    return "res" + Numbers::ToText(id);
}

// Loading

void Resource::TryLoad(bool force)
{
    if (state != STAT_EMPTY)
        ResetAge();
    else if (force || load_times < MAX_LOAD_TIMES)
        Load();
    else
        CallbackCompleted(this);
}

// Each call uses up one attempt, retries included. A null name is reported, while an empty one
// ends the load silently.
void Resource::Load()
{
    ResetAge();
    load_times++;
    if (!res_url && !filename)
        ErrorLog::Report("Resource.Load filename is null, res ID: " + Numbers::ToText(id));
    if (!res_url && filename.value_or("").empty())
        return;

    if (WorkerManager::supported)
        AskWorker();
    else
        Ask(res_url ? *res_url : Address());
    state = STAT_LOADING;
    // The saved drawing is read alongside the file, and Conclude holds the result back until both
    // are done.
    if (smart_object > 0)
        LoadSmartObj();
}

void Resource::Ask(const std::string& address)
{
    const auto request = Make<Request>(address);
    request->on_complete = {this, &Resource::Loaded};
    request->on_error = {this, &Resource::LoadFailed};
    request->Start();
    res_url.reset(); // the next attempt looks in the content folder
}

// Starts the workers on first use. The current priority goes along with the assignment.
void Resource::AskWorker()
{
    if (!WorkerManager::initialized)
        WorkerManager::Init();
    WorkerManager::AssignWorker(WorkerManager::WORKER_FILE_LOAD, id, res_url ? *res_url : Address(),
                                {this, &Resource::WorkerLoaded}, {this, &Resource::WorkerFailed}, priority);
}

/// Returns "", which makes the request fail, if the name leads out of the content folder.
std::string Resource::Address() const
{
    // Dereferences the name, so there must be one. Load makes sure of that before it asks for an
    // address.
    if (!Files::IsInside(*filename))
        return "";
    const std::string path = Config::resources_path + *filename;
    // A resources path with "://" in it is an address already; any other is a folder, whose file
    // path has to be converted.
    return Config::resources_path.find("://") == std::string::npos ? Files::ToAddress(path) : path;
}

// The flag must be set before AskWorker, which passes it on. A load under way is assigned again
// with it; otherwise the flag waits for the next load.
void Resource::SetPriority()
{
    priority = true;
    if (WorkerManager::supported && state == STAT_LOADING)
        AskWorker();
}

void Resource::Loaded(Request& request)
{
    FinishLoading(request.TakeAnswer());
}

void Resource::WorkerLoaded(const Bytes& bytes)
{
    FinishLoading(bytes);
}

// Both ways of loading meet here. SetData returns false at once only for empty data; a broken
// package is discovered later, and its callback starts the retry itself.
void Resource::FinishLoading(Bytes bytes)
{
    CrashReporter::Guard([&] {
        if (!SetData(std::move(bytes)))
            TryAgain();
    });
}

void Resource::LoadFailed(Request& request)
{
    CrashReporter::Guard([&] {
        ErrorLog::Report("Resource load error: " + Numbers::ToText(id) + ", " + request.ErrorText());
        TryAgain();
    });
}

void Resource::WorkerFailed(const std::string& message)
{
    CrashReporter::Guard([&] {
        ErrorLog::Trace("Resource.WorkerFailed: id = " + Numbers::ToText(id) + " - " + message,
                        ErrorLog::WARNING);
        // The repeated request carries this flag, and nothing here clears it afterwards.
        priority = true;
        TryAgain();
    });
}

// Load counts the attempts, so with a limit of 3 the third failure is final. A forced load beyond
// the limit gets a single attempt. Destroy relies on this test to stop retries.
void Resource::TryAgain()
{
    if (load_times >= MAX_LOAD_TIMES)
        return Conclude(STAT_EMPTY);
    state = STAT_EMPTY;
    Load();
}

/// Returns false if the load should be retried.
bool Resource::SetData(Bytes bytes)
{
    if (bytes.empty()) {
        ErrorLog::Trace("Resource.SetData data.length=0, res_id: " + Numbers::ToText(id));
        return false;
    }
    state = STAT_LOADING; // also if it was deleted in the meantime
    if (type == TYPE_DRAGON_BONES)
        return TakePackage(bytes);
    // Sounds and packages are recognised by their extension only. For the rest the content
    // decides: a clip named "a.png" goes to TakeClip, and a picture named "a.swf" goes to
    // TakePicture. The type stays as the name gave it.
    if (type == TYPE_SOUND) {
        TakeSound(bytes);
    } else if (ClipFile::IsPacked(bytes) || IsMarkup(bytes)) { // the extension may be misleading
        // Shared by both steps: the background check fills in memory and fault, and the callback
        // reads them afterwards.
        const auto clip = std::make_shared<CheckedClip>(std::move(bytes));
        const auto take = [this, clip] {
            CrashReporter::Guard([&] {
                if (!clip->fault.empty())
                    Reject(clip->fault);
                else if (PictureBudget::Claim(*this, PictureBudget::FOR_FILE, clip->memory))
                    TakeClip(clip->bytes);
                else
                    Reject(NO_ROOM);
            });
        };
        Background::Run([clip] { clip->Check(); }, take, this);
    } else if (PictureBudget::Claim(*this, PictureBudget::FOR_FILE, PictureBudget::MemoryFor(bytes))) {
        Picture::DecodeLater(std::move(bytes), {this, &Resource::TakePicture});
    } else {
        Reject(NO_ROOM);
    }
    return true;
}

void Resource::TakeSound(const Bytes& bytes)
{
    try {
        sound = Sound::Read(bytes);
    } catch (const Error& error) {
        return Reject(error.Message());
    }
    Conclude(STAT_LOADED);
}

// Makes a trial instance before it accepts the clip. That instance goes into swf_base_obj, while
// GetBitmap makes a separate one for each caller.
void Resource::TakeClip(const Bytes& bytes)
{
    try {
        const Symbol root = ClipLibrary::Read(bytes)->Root();
        if (root.IsAbsent())
            throw Error("there is no clip in it");
        const Ref<Clip> first = root.New();
        first->Stop();
        movie_clip_class = root; // set only after it was instantiated successfully
        swf_base_obj = Make<Clip>();
        swf_base_obj->Add(first);
        img_width = first->Width();
        img_height = first->Height();
        // GetBitmapData returns an existing picture before it considers the clip, so a placeholder
        // left here would hide the clip's own picture.
        bitmap_data = nullptr; // the placeholder, if it was shown before
    } catch (const Error& error) {
        return Reject(error.Message());
    }
    Conclude(STAT_LOADED);
}

// Receives a null picture if decoding failed. For a package the picture is the texture sheet, and
// TakeSheet replaces it with a still of the skeleton, so the size below is that of the still.
void Resource::TakePicture(const Ref<Picture>& picture)
{
    CrashReporter::Guard([&] {
        if (!picture)
            return Reject("this is no picture");
        bitmap_data = picture;
        if (type == TYPE_DRAGON_BONES)
            TakeSheet();
        if (type == TYPE_SWF)
            ErrorLog::Report("Resource: a picture stands in place of the clip, id: " + Numbers::ToText(id));
        img_width = bitmap_data->Width();
        img_height = bitmap_data->Height();
        Conclude(STAT_LOADED);
    });
}

/// A file that can't be decoded is not loaded again until a caller asks for it.
void Resource::Reject(const std::string& reason)
{
    // Nothing will be decoded for this claim any more, so its memory becomes available to other
    // resources.
    PictureBudget::Release(*this, PictureBudget::FOR_FILE);
    ReportUndecodable(reason);
    Conclude(STAT_EMPTY);
}

// May run several times for one load. With two skins pending, the sheet's call only stores the
// outcome; the first skin's call stores it again, and the second finds no extras left and
// finishes. Listeners are thus notified when everything has arrived.
void Resource::Conclude(int final_state)
{
    outcome = final_state;
    if (extras_under_way > 0)
        return;
    // A value left from this load would let the first extra of the next one conclude before its
    // main file is decoded.
    outcome.reset();
    state = final_state;
    // The list is emptied even if the load failed. Skins follow the sheet in package order, and a
    // broken one leaves no gap: if the second of three failed, the textures are sheet, first,
    // third.
    for (const Ref<Picture>& skin : std::exchange(skins, {}))
        if (skin && state == STAT_LOADED)
            dragon_bones_textures.push_back(skin);
    CallbackCompleted(this);
}

// Each extra that was counted must come here exactly once, also on failure, or the load never
// concludes. Without an outcome the main file is still on its way, and its own Conclude will
// finish.
void Resource::ExtraArrived()
{
    extras_under_way--;
    if (outcome)
        Conclude(*outcome);
}

void Resource::ReportUndecodable(const std::string& reason) const
{
    ErrorLog::Report("Resource load error, id: " + Numbers::ToText(id) +
                     ", filename: " + filename.value_or("") + "\nError: " + reason);
}

// Skeleton packages

/// What a background thread makes of a package.
class Resource::Documents
{
public:
    void Unpack(const Bytes& bytes)
    {
        package = SkeletonPackage::Read(bytes);
        if (!package)
            return;
        // Has to come before the texts are moved out below, since the estimate depends on their
        // sizes.
        memory = PictureBudget::MemoryFor(*package);
        skeleton =
            SkeletonData::Read(std::exchange(package->skeleton, {}), std::exchange(package->atlas, {}));
    }

    std::shared_ptr<const SkeletonData> skeleton;
    std::optional<SkeletonPackage> package; // the other files, until they are taken; none if it is broken
    uint64_t memory = 0;                    // that its pictures need
};

/// Remembers a skin's index, since decodes finish in any order.
struct Resource::SkinDecode : Object
{
    SkinDecode(Resource* resource, size_t place)
        : resource(resource)
        , place(place)
    {
    }
    void Done(const Ref<Picture>& picture) { resource->TakeSkin(place, picture); }

    // Keeps the resource alive for as long as this decode object exists.
    const Ref<Resource> resource;
    const size_t place;
};

/// Unpacks the package in the background, since a small one can take seconds to unpack and to parse.
bool Resource::TakePackage(const Bytes& bytes)
{
    const auto unpacked = std::make_shared<Documents>();
    const auto take = [this, unpacked] {
        CrashReporter::Guard([&] {
            std::optional<SkeletonPackage>& package = unpacked->package;
            if (!package)
                return TryAgain();
            if (!PictureBudget::Claim(*this, PictureBudget::FOR_FILE, unpacked->memory))
                return Reject(NO_ROOM);
            // NewSkeleton builds its factory from the parsed skeleton in here. The package's other
            // files are dropped at the end of this callback.
            documents = unpacked;
            dragon_bones_smart_info = std::move(package->smart_lines);
            dragon_bones_status_info = std::move(package->status_lines);
            // Removes the sheet and skins of an earlier load, which would otherwise stay in the
            // list beside the new ones.
            dragon_bones_textures.clear();
            for (size_t place = 0; place < package->skins.size(); place++) {
                // Counted before the decode starts, so that its arrival always finds itself in the
                // count.
                extras_under_way++;
                const auto decode = Make<SkinDecode>(this, place);
                Picture::DecodeLater(std::move(package->skins[place]), {decode, &SkinDecode::Done});
            }
            Picture::DecodeLater(std::move(package->sheet), {this, &Resource::TakePicture});
            package.reset();
        });
    };
    // The bytes are captured by copy, since the reference may not outlive this call.
    Background::Run([unpacked, bytes] { unpacked->Unpack(bytes); }, take, this);
    return true;
}

void Resource::TakeSkin(size_t place, const Ref<Picture>& picture)
{
    if (!picture)
        ReportUndecodable("a skin is no picture");
    // If the third skin arrives first, the list grows to 3 with two null entries, which the others
    // fill later. A failed skin stays null.
    skins.resize(std::max(skins.size(), place + 1));
    skins[place] = picture;
    ExtraArrived();
}

void Resource::TakeSheet()
{
    // At this point bitmap_data is still the sheet; the still replaces it further down. The sheet
    // goes first in the texture list, and Conclude appends the skins.
    dragon_bones_texture = bitmap_data;
    dragon_bones_textures.insert(dragon_bones_textures.begin(), dragon_bones_texture);
    try {
        if (!dragon_bones_object || !dragon_bones_object->armature) // one may have been asked for too early
            dragon_bones_object = NewSkeleton();
        if (!PictureBudget::Claim(*this, PictureBudget::FOR_STILL,
                                  PictureBudget::MemoryFor(dragon_bones_object->Bounds())))
            throw Error(NO_ROOM);
        bitmap_data = StillPicture(*dragon_bones_object);
    } catch (const Error& error) {
        // A skeleton that can't be drawn doesn't fail the load. The thumbnail or else the
        // placeholder stands in, as TakePicture reads the picture's size next, and the resource
        // still counts as loaded.
        ErrorLog::Trace("Resource. bitmap_data not created: Catch error: " + error.Message(), 1);
        bitmap_data = thumbnail_data;
        if (!bitmap_data)
            InitEmpty();
    }
}

Ref<DragonBonesObject> Resource::NewSkeleton() const
{
    // The factory of the previous object is reused, so one factory serves successive skeletons.
    Ref<Skeleton> factory = dragon_bones_object ? dragon_bones_object->factory : nullptr;
    if (!factory && documents)
        factory = Make<Skeleton>(documents->skeleton, dragon_bones_texture);
    auto skeleton = Make<DragonBonesObject>("", "", nullptr, dragon_bones_smart_info);
    // Without a factory, or with too many objects shown, the caller gets a skeleton object with
    // nothing built in it. TakeSheet replaces one that has no armature.
    if (factory && !factory->IsEmpty() && shown_objects.HasRoom()) {
        skeleton->CreateNewDragonBonesObject(factory, dragon_bones_texture, dragon_bones_status_info);
        shown_objects.Add(skeleton);
    }
    skeleton->AddToWorldClock();
    return skeleton;
}

/// The picture is cropped to its visible pixels; black counts as empty.
Ref<Picture> Resource::StillPicture(DragonBonesObject& skeleton)
{
    const Rect bounds = skeleton.Bounds();
    // Rounds outwards so that no edge is cut off. Bounds from -10.4 to 9.7 become -11 to 10, a
    // width of 21.
    const double left = std::floor(bounds.x), top = std::floor(bounds.y);
    const auto whole = Make<Picture>(std::ceil(bounds.Right()) - left, std::ceil(bounds.Bottom()) - top);
    whole->Draw(skeleton, Matrix().Translate(-left, -top));
    // The mask has no alpha bits, so only the colour decides what is cropped.
    return whole->Part(whole->Find(0xFFFFFF, 0, false));
}

// Showing

Ref<DisplayObject> Resource::GetBitmap()
{
    ResetAge();
    ErrorLog::Trace("Resource.GetBitmap type: " + Numbers::ToText(int(type)) +
                        ", format: " + Numbers::ToText(format) + ", id: " + Numbers::ToText(id),
                    ErrorLog::BREADCRUMB);
    if (type == TYPE_SOUND)
        return nullptr;
    // Each call makes a new skeleton, and the member keeps the latest, whose factory the next call
    // reuses.
    if (type == TYPE_DRAGON_BONES)
        return dragon_bones_object = NewSkeleton();
    if (!movie_clip_class.IsAbsent()) {
        // Over the limit the caller gets an empty clip, not null.
        const Ref<Clip> clip = shown_objects.HasRoom() ? movie_clip_class.New() : Make<Clip>();
        shown_objects.Add(clip);
        return clip;
    }
    if (type == TYPE_SWF && state != STAT_LOADED)
        ErrorLog::Report("Resource.GetBitmap data is null, id: " + Numbers::ToText(id));

    // Must come before GetBitmapData. For a clip type without a picture that method calls
    // GetBitmap again, and the two would recurse without end if no placeholder were set.
    if (!bitmap_data)
        InitEmpty();
    const Ref<Picture> picture = GetBitmapData();
    img_width = picture->Width();
    img_height = picture->Height();
    return Make<Bitmap>(picture);
}

// A drawing made in a scene takes precedence over the loaded picture. A clip is drawn once and the
// result kept. Returns null if nothing is loaded yet or the clip has no usable size.
Ref<Picture> Resource::GetBitmapData()
{
    if (new_bitmap_data)
        return new_bitmap_data;
    if (!bitmap_data && (type == TYPE_SWF || !movie_clip_class.IsAbsent()))
        bitmap_data = PictureOf(*GetBitmap());
    return bitmap_data;
}

// The picture must not be null, since its size is read. This bypasses Conclude: the state changes
// and the listener is notified at once, without waiting for extras.
void Resource::SetBitmapData(const Ref<Picture>& picture)
{
    bitmap_data = picture;
    img_width = picture->Width();
    img_height = picture->Height();
    state = STAT_LOADED;
    CallbackCompleted(this);
}

// Leaves the state alone, so a resource that shows a placeholder can still be loaded.
void Resource::InitEmpty()
{
    bitmap_data = ResourceUtils::Placeholder(id);
}

// Smart objects

std::string Resource::SmartObjPath() const
{
    return Files::Join(ResourceUtils::WritableFolder(), "SmartObj/smartObj_" + Numbers::ToText(id) + ".png");
}

void Resource::LoadSmartObj()
{
    if (!Files::IsFolder(Files::StorageFolder()))
        return ErrorLog::Report("Resource.LoadSmartObj: there is no storage folder");
    // A drawing already in memory is kept in preference to the saved file.
    if (new_bitmap_data || !Files::Exists(SmartObjPath()))
        return;
    extras_under_way++;
    Files::ReadLater(SmartObjPath(), {this, &Resource::SmartObjLoaded});
}

void Resource::SmartObjLoaded(const Bytes& bytes, bool ok)
{
    // Without room the drawing counts as unreadable, and the main file loads without it. Either
    // branch below leads to one ExtraArrived, directly or through TakeSmartObj.
    if (ok && !PictureBudget::Claim(*this, PictureBudget::FOR_DRAWING, PictureBudget::MemoryFor(bytes))) {
        ReportUndecodable(NO_ROOM);
        ok = false;
    }
    if (ok)
        Picture::DecodeLater(bytes, {this, &Resource::TakeSmartObj});
    else
        ExtraArrived();
}

void Resource::TakeSmartObj(const Ref<Picture>& picture)
{
    const auto offset = [this](const char* axis) {
        // For id 7 the keys are "resource_7_offset_x" and "resource_7_offset_y". An offset without
        // a usable number becomes 0.
        const Value kept = SavedData::Get("resource_" + Numbers::ToText(id) + "_offset_" + axis);
        return Numbers::Or(Numbers::WholeReal(kept.ToText()), 0);
    };
    if (picture && !new_bitmap_data) { // a scene may have drawn a newer one
        // Once this is set, Retire refuses to unload a smart object.
        center_diff = Point{offset("x"), offset("y")};
        new_bitmap_data = picture;
    }
    ExtraArrived();
}

// Unloading

bool Resource::Retire(int age_limit)
{
    // An age of 5 is kept under a limit of 10, and an age of 10 is unloaded. PictureBudget passes
    // 0 so that age doesn't hold it back; the other two conditions still do.
    if (do_not_age || (center_diff && smart_object != 0) || resource_age < age_limit)
        return false;
    ResetAge();
    // Gives the resource its full number of attempts again when it is next needed.
    load_times = 0;
    Unload();
    dragon_bones_object = nullptr;
    return true;
}

// Frees the pixels at once, even if something still shows them. The order matters: Unload clears
// the references, and FreePictures would then find nothing to free.
void Resource::Delete()
{
    FreePictures();
    Unload();
}

/// Releases the loaded data. Objects that show it keep their own references.
void Resource::Unload()
{
    state = STAT_EMPTY;
    // An extra may still arrive after this, and must not conclude the load that was dropped.
    outcome.reset();
    bitmap_data = new_bitmap_data = thumbnail_data = nullptr;
    sound = nullptr;
    PictureBudget::Release(*this, PictureBudget::FOR_STILL);
    PictureBudget::Release(*this, PictureBudget::FOR_DRAWING);
    if (!dragon_bones_texture && movie_clip_class.IsAbsent()) // those two stay loaded
        PictureBudget::Release(*this, PictureBudget::FOR_FILE);
}

void Resource::FreePictures()
{
    // Loops over the members' addresses so that the members themselves become null, not copies of
    // them.
    for (Ref<Picture>* const picture : {&bitmap_data, &new_bitmap_data, &thumbnail_data}) {
        if (*picture)
            (*picture)->Free();
        *picture = nullptr;
    }
}

// Unlike Delete, this also frees the sheet and skins. It releases no claims, as
// PictureBudget::Reset drops them all together.
void Resource::Destroy()
{
    load_times = MAX_LOAD_TIMES; // keeps a running load from retrying in the next branch's folder
    FreePictures();
    for (const Ref<Picture>& sheet : dragon_bones_textures)
        sheet->Free();
    dragon_bones_textures.clear();
    dragon_bones_texture = nullptr;
    sound = nullptr; // the branch's data stays current, and holds its resources, until the next one opens
}

// Pictures are cloned, so freeing those of one resource leaves the other's intact. A clip becomes
// a still: its type changes to an image, and without a picture to clone a fresh instance is drawn,
// which gives null if it has no usable size.
Ref<Resource> Resource::GetDuplicate(const Ref<Resource>& source)
{
    auto copy = Make<Resource>();
    copy->id = ResourceList::NextLocalId();
    copy->filename = source->filename;
    copy->res_url = source->res_url;
    copy->state = source->state;
    copy->type = source->type;
    copy->extension = source->extension;
    if (source->type == TYPE_SWF) {
        copy->type = TYPE_IMAGE;
        copy->extension = "png";
        if (source->thumbnail_data)
            copy->thumbnail_data = source->thumbnail_data->Clone();
    }
    if (source->bitmap_data)
        copy->bitmap_data = source->bitmap_data->Clone();
    else if (!source->movie_clip_class.IsAbsent())
        copy->bitmap_data = PictureOf(*source->movie_clip_class.New());
    return copy;
}

} // namespace Velm::Kivoro
