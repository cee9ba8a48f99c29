#pragma once

#include "ads/PlayableAd/PlayableAdData.h"

#include "runtime/base/Signal.h"
#include "runtime/base/Value.h"

namespace Velm::Kivoro
{

/// The loader of a playable ad's archive. It fetches nothing in this program: the owner of an ad reads it and
/// registers it with the controller.
class AdZipLoader : public Runtime::Object
{
public:
    enum
    {
        STAT_EMPTY,
        STAT_LOADED,
        STAT_LOADING,
        STAT_EXTRACTING,
        STAT_ERROR
    };
    static constexpr int MAX_LOAD_REPEATS = 3;
    static constexpr int UNZIP_FILES_STEP = 100;
    static constexpr const char* ZIP_FILE_PATH = "playable_ads";
    static constexpr const char* ZIP_FILE_EXTENTION = ".zip";
    static constexpr const char* AD_DATA_FILE_NAME = "ad_data.xml";

    /// Returns a loader that is empty or has failed, or else a new one.
    static Runtime::Ref<AdZipLoader> GetNew();
    /// Returns false while that ad is loading, and when it has used up its attempts.
    static bool CanLoadAd(const std::string& ad_id);
    static void UpdateInstances();

    bool Load(const Runtime::Value& /*request*/) { return true; }
    void Update(); // reports the progress of unpacking

    static inline std::vector<Runtime::Ref<AdZipLoader>> instances;

    Runtime::Callback<AdZipLoader&> CallbackLoaded;
    Runtime::Callback<AdZipLoader&> CallbackProgress;
    int state = STAT_EMPTY;
    Runtime::Ref<PlayableAdData> data;
    double completed = 0; // 0 to 1

    std::string id;
    std::string referrer_link;
    int repeats_left = 0;
    int zip_files_count = 0;
    int current_entry = 0;
};

} // namespace Velm::Kivoro
