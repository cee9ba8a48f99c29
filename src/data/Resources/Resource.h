#pragma once

#include "runtime/base/Geometry.h"
#include "runtime/display/Clip.h"
#include "runtime/picture/Picture.h"
#include "runtime/sound/Sound.h"

#include <memory>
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
/// A picture that is not loaded yet, or can't be loaded, is shown as a red placeholder with its id.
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
        TYPE_IMAGE = TYPE_BITMAP | TYPE_SWF | TYPE_DRAGON_BONES // anything that can be displayed
    };
    enum Format
    {
        FORMAT_PNG, // also used for unknown extensions
        FORMAT_JPG,
        FORMAT_GIF,
        FORMAT_MP3,
        FORMAT_SWF,
        FORMAT_DRAGON_BONES
    };
    static constexpr int MAX_LOAD_TIMES = 5; // attempts before loading is given up

    Resource();

    /// Reads a `resource` element of a scene.
    void InitWithXML(const Runtime::Xml& element);
    /// Reads a record that the builder has saved.
    void InitWithJSON(const Runtime::Value& record);
    void InitWebSearchFile(const std::string& address, const std::string& thumbnail_address);
    /// Sets the file name, relative to the branch's content folder. The extension determines `type` and
    /// `format`.
    void SetFileName(const std::string& name);

    int GetID() const { return id; }
    std::string GetIDString() const; // "res17", the form in which scenes refer to it
    void SetID(int value) { id = value; }

    /// Starts loading, unless the resource is loaded or loading already. A failed load is repeated until
    /// `MAX_LOAD_TIMES` attempts have been made. With `force` there is at least one more attempt.
    void TryLoad(bool force = true);
    void SetPriority();

    /// Returns a new display object that shows the resource; clips and skeletons are playing. Returns null
    /// for a sound.
    Runtime::Ref<Runtime::DisplayObject> GetBitmap();
    /// Returns the resource's pixels: what a scene has drawn into it if it is a smart object, and a still
    /// picture for a clip or a skeleton. Returns null if there are none.
    Runtime::Ref<Runtime::Picture> GetBitmapData();
    /// Returns the top left corner at which the image is centred on its object's origin, plus `center_diff`.
    Runtime::Point Corner() const
    {
        return center_diff.value_or(Runtime::Point{}) - Runtime::Point{img_width / 2, img_height / 2};
    }
    void SetBitmapData(const Runtime::Ref<Runtime::Picture>& picture);
    /// Sets the picture to the red placeholder.
    void InitEmpty();
    /// Starts loading the picture that a scene has drawn into this smart object and saved on the device.
    void LoadSmartObj();
    std::string SmartObjPath() const; // the file of that picture

    void ResetAge() { resource_age = 0; }
    /// Unloads the resource if it has not been used for `age_limit` scene starts, and returns true if it did.
    bool Retire(int age_limit);
    /// Unloads the resource and frees its pictures, so objects that still show them go blank.
    void Delete();
    /// Frees pictures and sound when the branch closes. A load under way is not repeated if it fails.
    void Destroy();

    /// Turns a web address into a valid file name. This and the following operations are for the builder.
    static std::string GetFileName(const std::string& address);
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
    double img_width = 0; // size of the image, in pixels
    double img_height = 0;

    Runtime::Ref<Runtime::Picture> bitmap_data;
    Runtime::Ref<Runtime::Sound> sound;
    Runtime::Symbol movie_clip_class;         // set for a vector clip
    Runtime::Ref<Runtime::Clip> swf_base_obj; // holds the clip's first instance

    /// 0 for an ordinary resource, 1 for a smart object (a resource whose picture is drawn by a scene). Any
    /// other value is the id of the smart object whose picture this one starts from.
    int smart_object = 0;
    Runtime::Ref<Runtime::Picture> new_bitmap_data; // what a scene has drawn; shown in place of `bitmap_data`
    /// Offset of the drawn picture's centre from the object's origin.
    std::optional<Runtime::Point> center_diff;

    // Set for a skeleton package
    Runtime::Ref<Runtime::Picture> dragon_bones_texture;
    std::vector<Runtime::Ref<Runtime::Picture>> dragon_bones_textures; // the main sheet, then the skins
    std::vector<std::string> dragon_bones_smart_info;                  // lines, see `DragonBonesObject`
    std::vector<std::string> dragon_bones_status_info;
    Runtime::Ref<DragonBonesObject> dragon_bones_object; // the most recently created skeleton

    int resource_age = 0;    // scene starts since it was last used
    bool do_not_age = false; // true: never unloaded for being unused
    bool saved = false;      // the builder has saved it

    /// Called when a load ends, whether it succeeded or failed.
    Runtime::Callback<const Runtime::Ref<Resource>&> CallbackCompleted;

    std::optional<std::string> res_url; // an address to load from instead of the content folder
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

    class Documents;
    std::shared_ptr<Documents> documents; // of a skeleton package
    int load_times = 0;                   // load attempts since it was created or retired
    bool priority = false;
    int extras_under_way = 0;   // skins and saved pictures that are being read or decoded
    std::optional<int> outcome; // the state that follows when they have all arrived
    std::vector<Runtime::Ref<Runtime::Picture>> skins; // during a load, in the archive's order
    int thumbnail_load_times = 0;
    static inline double last_thumbnail_loading_time = -1; // milliseconds since the start
};

} // namespace Velm::Kivoro
