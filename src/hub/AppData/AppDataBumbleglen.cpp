/*
 * Reads the map's document and keeps it in the shared `data`, which the lookups and the selection
 * of resources search. `ReadAhead` or `Init` requests the file, and `FileArrived` stores the
 * document and hands its resources to `ResourceList`. The file may arrive before or after `Init`,
 * so both can move `state` to STAT_LOADED, and `Update` then moves it to STAT_READY. `PrepareMap`
 * later chooses which screens' resources are kept packed, and `Destroy` clears the state for a new
 * start.
 */
#include "hub/AppData/AppDataBumbleglen.h"

#include "core/Debugging/ErrorLog.h"
#include "hub/AppData/BranchManager.h"
#include "hub/AppData/MapValues.h"
#include "hub/Resources/ResourceList.h"
#include "hub/Resources/SoundManager.h"

#include "runtime/data/Json.h"

namespace Velm::Bumbleglen
{

using namespace Runtime;

namespace
{

bool is_requested = false; // the file has been requested

Value FirstWith(const Value& list, std::string_view key, const std::string& text)
{
    for (const Value& entry : list.Items())
        if (entry[key].IsText() && entry[key].Text() == text)
            return entry;
    return {};
}

/// Collects every "res" in a part of the document, recursively.
void CollectResources(const Value& part, ResourceList::Names& names)
{
    if (part["res"].IsText())
        names.insert(part["res"].Text());
    for (const Value& item : part.Items())
        CollectResources(item, names);
    for (const auto& [key, value] : part.Entries())
        CollectResources(value, names);
}

/// Returns the resources of all screens except the wanted ones.
ResourceList::Names ResourcesBesides(const Value::List& wanted)
{
    // Names are subtracted at the end, so a resource that a wanted screen shares with another one
    // is left out: if the templates use a, b and c, and the wanted screen uses b, the result is a
    // and c.
    ResourceList::Names others, kept;
    CollectResources(std::as_const(AppDataBumbleglen::data)["templates"], others);
    CollectResources(Value::NewList(wanted), kept);
    for (const std::string& name : kept)
        others.erase(name);
    return others;
}

Value ReadDocument(const Bytes& bytes)
{
    try {
        return Json::Read(std::string(bytes.begin(), bytes.end()));
    } catch (const Error& error) {
        ErrorLog::Trace(error.Message());
        return {};
    }
}

void TellScalesOnMainMap()
{
    const Value main_map = AppDataBumbleglen::GetTemplate("MainMap");
    for (const Value& character : main_map["characters"].Items())
        if (const Ref<Resource> figure = ResourceList::GetResourceByName(character["res"].Text()))
            figure->figure_scale = ReadReal(character["scale"]);
}

void FileArrived(const Bytes& bytes, bool ok)
{
    // A failed read, a document that can't be parsed and one whose root is no map all end in the
    // same branch, which leaves `data` and `state` as they were.
    const Value document = ok ? ReadDocument(bytes) : Value();
    if (!document.IsMap()) {
        ErrorLog::Trace("====== Error while loading app_data.json ======");
        return;
    }
    // `data` must be set first, because `GetTemplate` and `ResourcesBesides` read it in the next
    // step.
    AppDataBumbleglen::data = document;
    ResourceList::InitResources(document["resources"],
                                ResourcesBesides({AppDataBumbleglen::GetTemplate("MainMap")}));
    TellScalesOnMainMap();
    // Before `Init` the state is STAT_DISABLED and stays so; `Init` then finds the map in `data`
    // and sets STAT_LOADED itself.
    if (AppDataBumbleglen::state == AppDataBumbleglen::STAT_LOADING)
        AppDataBumbleglen::state = AppDataBumbleglen::STAT_LOADED;
}

} // namespace

void AppDataBumbleglen::ReadAhead()
{
    if (!std::exchange(is_requested, true))
        Files::ReadLater(Files::Join(Files::ApplicationFolder(), "app_data.json"), &FileArrived);
}

void AppDataBumbleglen::Init()
{
    ReadAhead();
    BranchManager::Init();
    state = data.IsMap() ? STAT_LOADED : STAT_LOADING;
}

void AppDataBumbleglen::Update(double)
{
    // The map starts without resources that failed, rather than keep the child waiting forever.
    if (state == STAT_LOADED && (ResourceList::IsResourcesLoaded() || !ResourceList::IsLoading()))
        state = STAT_READY;
}

void AppDataBumbleglen::Destroy()
{
    SoundManager::Destroy();
    ResourceList::Destroy();
    data = {};
    is_requested = false;
    state = STAT_DISABLED;
}

Value AppDataBumbleglen::GetTemplate(const std::string& name)
{
    return FirstWith(data["templates"], "name", name);
}

Value AppDataBumbleglen::GetCharacterTemplate(const std::string& character)
{
    return FirstWith(data["templates"], "character", character);
}

Value AppDataBumbleglen::GetLoaderBackground(const std::string& character)
{
    return FirstWith(GetTemplate("MapLoader")["backgrounds"], "character", character);
}

void AppDataBumbleglen::PrepareMap(const std::string& character, bool with_slide)
{
    for (const Ref<Resource>& resource : ResourceList::resource_list)
        resource->figure_scale = 1; // a friend is larger in its world than on the main map
    // Without the slide, an absent value takes the place of its background and adds no names to
    // the wanted ones.
    ResourceList::KeepPacked(ResourcesBesides(
        {GetCharacterTemplate(character), with_slide ? GetLoaderBackground(character) : Value()}));
}

} // namespace Velm::Bumbleglen
