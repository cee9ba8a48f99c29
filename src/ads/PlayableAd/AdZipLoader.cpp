/*
 * Hands out loaders from a shared list and turns their unpacking counters into progress and
 * completion callbacks.
 */
#include "ads/PlayableAd/AdZipLoader.h"

namespace Velm::Kivoro
{

using namespace Runtime;

Ref<AdZipLoader> AdZipLoader::GetNew()
{
    const auto idle = std::ranges::find_if(instances, [](const Ref<AdZipLoader>& loader) {
        return loader->state == STAT_EMPTY || loader->state == STAT_ERROR;
    });
    Ref<AdZipLoader> loader = idle != instances.end() ? *idle : instances.emplace_back(Make<AdZipLoader>());
    loader->repeats_left = MAX_LOAD_REPEATS;
    return loader;
}

bool AdZipLoader::CanLoadAd(const std::string& ad_id)
{
    // An ad that no loader knows passes, as does any ad while the list is empty.
    return std::ranges::none_of(instances, [&](const Ref<AdZipLoader>& loader) {
        return loader->id == ad_id && (loader->repeats_left <= 0 || loader->state == STAT_LOADING);
    });
}

void AdZipLoader::UpdateInstances()
{
    for (size_t i = 0; i < instances.size(); i++) // a callback may add one
        instances[i]->Update();
}

void AdZipLoader::Update()
{
    if (state != STAT_EXTRACTING)
        return;
    // An archive without files counts as done, which also avoids a division by zero; 25 of 100
    // entries give 0.25.
    completed = zip_files_count == 0 ? 1 : double(current_entry) / zip_files_count;
    if (completed < 1) {
        CallbackProgress(*this);
    } else if (CallbackLoaded) {
        // Leaving the extracting state first keeps a later update from reporting completion again.
        state = STAT_LOADED;
        CallbackLoaded(*this);
    }
}

} // namespace Velm::Kivoro
