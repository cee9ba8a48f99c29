#pragma once

#include "runtime/base/Geometry.h"
#include "runtime/display/Clip.h"
#include "runtime/picture/Picture.h"
#include "runtime/sound/Sound.h"

#include <optional>
#include <string>
#include <vector>

namespace Runtime
{
class Bitmap;
class Request;
class Value;
class Xml;
} // namespace Runtime

namespace Velm::Kivoro
{

class DragonBonesObject;

/// One asset of the open branch: a picture, a sound, a vector clip or a skeleton package. It is loaded when a
/// scene needs it, decoded once for all objects that show it, and unloaded when no scene has used it for a
/// while.
///
///     const Ref<Resource> resource = ResourceList::GetResource("res297831");
///     resource->TryLoad();
///     ...
///     Add(resource->GetBitmap());
///
/// Until it is loaded, and when it can't be, it shows a red placeholder with its id.
class Resource : public Runtime::Object
{
public:
    enum
    {
        STAT_EMPTY,
        STAT_LOADING,
        STAT_LOADED
    };
    enum Type : uint32_t
    {
        TYPE_BITMAP = 1,
        TYPE_SWF = 2, // a vector clip
        TYPE_SOUND = 8,
        TYPE_DRAGON_BONES = 16,
        TYPE_IMAGE = TYPE_BITMAP | TYPE_SWF | TYPE_DRAGON_BONES // whatever can be shown
    };
    enum Format
    {
        FORMAT_PNG, // and of every unknown extension
        FORMAT_JPG,
        FORMAT_GIF,
        FORMAT_MP3,
        FORMAT_SWF,
        FORMAT_DRAGON_BONES
    };
    static constexpr int MAX_LOAD_TIMES = 5; // attempts for one request

    Resource();

    /// Reads a `resource` element of a scene.
    void InitWithXML(const Runtime::Xml& element);
    void InitWithJSON(const Runtime::Value& record); // one that the builder has saved
    void InitWebSearchFile(const std::string& address, const std::string& thumbnail_address);
    /// Relative to the branch's content folder. Its extension tells what the resource is.
    void SetFileName(const std::string& name);

    int GetID() const { return id; }
    std::string GetIDString() const; // "res17", as scenes refer to it
    void SetID(int value) { id = value; }

    /// Starts to load what is empty. It tries up to five times; without `force` only if there are attempts
    /// left.
    void TryLoad(bool force = true);
    void SetPriority();

    /// A new object that shows it, playing if it can; none for a sound.
    Runtime::Ref<Runtime::DisplayObject> GetBitmap();
    /// Its picture: that of a smart object if there is one, of a skeleton a still one. None when it has none.
    Runtime::Ref<Runtime::Picture> GetBitmapData();
    /// Where its image goes so that it stands about the origin of the object that shows it.
    Runtime::Point Corner() const
    {
        return center_diff.value_or(Runtime::Point{}) - Runtime::Point{img_width / 2, img_height / 2};
    }
    void SetBitmapData(const Runtime::Ref<Runtime::Picture>& picture);
    void InitEmpty(); // makes the placeholder its picture
    /// Fetches what a scene has drawn into this smart object, from the device.
    void LoadSmartObj();
    std::string SmartObjPath() const; // where that is kept

    void ResetAge() { resource_age = 0; }
    /// Unloads it when it has reached this age, in scene starts. True when it did.
    bool Retire(int age_limit);
    void Delete();  // unloads it, and whoever shows its pictures shows nothing
    void Destroy(); // the same for good

    /// For the builder
    static std::string GetFileName(const std::string& address); // an address made fit for a file name
    static Runtime::Ref<Resource> GetDuplicate(const Runtime::Ref<Resource>& source);
    void LoadThumbnail();
    Runtime::Ref<Runtime::Bitmap> GetThumbnail() const;

    int id = 0;
    std::string title;
    std::optional<std::string> filename;
    std::string extension;
    uint32_t type = TYPE_BITMAP;
    int format = FORMAT_PNG;
    int state = STAT_EMPTY;
    double img_width = 0; // pixels, of what it shows
    double img_height = 0;

    Runtime::Ref<Runtime::Picture> bitmap_data;
    Runtime::Ref<Runtime::Sound> sound;
    Runtime::Symbol movie_clip_class;         // of a vector clip
    Runtime::Ref<Runtime::Clip> swf_base_obj; // holds the clip's first instance

    /// 0 for an ordinary resource, 1 for one whose picture a scene draws, else the id of that one.
    int smart_object = 0;
    Runtime::Ref<Runtime::Picture> new_bitmap_data; // what a scene has drawn; shown in place of `bitmap_data`
    std::optional<Runtime::Point> center_diff;      // by which it is shifted from the object's origin

    // A skeleton package
    std::string _json;
    std::string _atlas;
    Runtime::Ref<Runtime::Picture> dragon_bones_texture;
    std::vector<Runtime::Ref<Runtime::Picture>> dragon_bones_textures; // that one and the skins
    std::vector<std::string> dragon_bones_smart_info;                  // lines, see `DragonBonesObject`
    std::vector<std::string> dragon_bones_status_info;
    Runtime::Ref<DragonBonesObject> dragon_bones_object; // the last one made here

    int resource_age = 0;    // scene starts since it was last used
    bool do_not_age = false; // stays loaded
    bool saved = false;      // in the builder

    /// Each end of a load, good or bad.
    Runtime::Callback<const Runtime::Ref<Resource>&> CallbackCompleted;

    std::optional<std::string> res_url; // where to load it from for once
    std::optional<std::string> res_thumb_url;
    Runtime::Ref<Runtime::Picture> thumbnail_data;
    bool no_thumbnail = false;

protected:
    ~Resource() override;

private:
    void Load();
    void Ask(const std::string& address);
    void AskWorker();
    std::string Address() const;
    void Loaded(Runtime::Request& request);
    void LoadFailed(Runtime::Request& request);
    void WorkerFailed(const std::string& message);
    void WorkerLoaded(const Runtime::Bytes& bytes);
    void FinishLoading(Runtime::Bytes bytes);
    void TryAgain();

    bool SetData(Runtime::Bytes bytes);
    void TakeSound(const Runtime::Bytes& bytes);
    void TakeClip(const Runtime::Bytes& bytes);
    void TakePicture(const Runtime::Ref<Runtime::Picture>& picture);
    bool TakePackage(const Runtime::Bytes& bytes);
    struct SkinDecode;
    void TakeSkin(size_t place, const Runtime::Ref<Runtime::Picture>& picture);
    void TakeSheet();
    void Reject(const std::string& reason);
    /// Ends the load in that state, as soon as no skin and no saved picture is under way.
    void Conclude(int final_state);
    void ExtraArrived();
    void ReportUndecodable(const std::string& reason) const;
    Runtime::Ref<DragonBonesObject> NewSkeleton() const;
    static Runtime::Ref<Runtime::Picture> StillPicture(DragonBonesObject& skeleton);

    void SmartObjLoaded(const Runtime::Bytes& bytes, bool ok);
    void TakeSmartObj(const Runtime::Ref<Runtime::Picture>& picture);

    void Unload();
    void FreePictures();

    void RequestThumbnail();
    void ThumbnailLoaded(Runtime::Request& request);
    void ThumbnailFailed(Runtime::Request& request);
    void TakeThumbnail(const Runtime::Ref<Runtime::Picture>& picture);

    int load_times = 0; // attempts since it was made or retired
    bool priority = false;
    int extras_under_way = 0;   // skins and saved pictures that are being read or decoded
    std::optional<int> outcome; // the state that follows when they have all arrived
    std::vector<Runtime::Ref<Runtime::Picture>> skins; // during a load, in the archive's order
    int thumbnail_load_times = 0;
    static inline double last_thumbnail_loading_time = -1; // milliseconds since the start
};

} // namespace Velm::Kivoro
