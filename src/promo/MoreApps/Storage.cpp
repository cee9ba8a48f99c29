/*
 * Turns ids and formats from the list into paths under the storage folder, and installs, removes
 * and tidies up unpacked games there. The path functions check a name first and give "" when it is
 * refused. A package is unpacked in a folder beside the game's resources, and InstallGame then
 * swaps it in. The presence of GAME_DOCUMENT marks a finished game, and DeleteLeftovers relies on
 * that mark to tell finished games from broken ones.
 */
#include "promo/MoreApps/Storage.h"

#include "runtime/base/Numbers.h"
#include "runtime/base/Text.h"
#include "runtime/files/Files.h"

namespace Velm::Quibbo::MoreApps::Storage
{

using namespace Runtime;

namespace
{

constexpr const char* LIST_FILE = "game_list.xml";
constexpr const char* DRAWINGS = "content/SmartObj"; // the child's, in a game's resources
constexpr size_t LONGEST_FORMAT = 5;
constexpr size_t LONGEST_BUNDLE_ID = 255; // as of any file name

/// The hub's own files, which also lend their names to temporary files. Its folders have no point in their
/// names, so no bundle id can name one.
constexpr const char* OWN_FILES[] = {LIST_FILE, "stats_events.txt"};

bool IsLetterOrDigit(char c)
{
    return (c >= 'a' && c <= 'z') || (c >= 'A' && c <= 'Z') || (c >= '0' && c <= '9');
}

bool IsFormat(const std::string& text)
{
    return !text.empty() && text.size() <= LONGEST_FORMAT && std::ranges::all_of(text, IsLetterOrDigit);
}

bool IsBundleId(const std::string& id)
{
    const auto is_allowed = [](char c) { return IsLetterOrDigit(c) || c == '.' || c == '-' || c == '_'; };
    // Compares only the beginning, in lower case, so Game_List.xml.tmp is refused as well as
    // game_list.xml.
    const auto is_taken = [name = Text::Lower(id)](const char* file) { return name.starts_with(file); };
    // With no slash allowed and no point at either end, an id is a single folder name and can't be
    // a path or "..".
    return id.find('.') != id.npos && id.front() != '.' && id.back() != '.' &&
           id.size() <= LONGEST_BUNDLE_ID && std::ranges::all_of(id, is_allowed) &&
           std::ranges::none_of(OWN_FILES, is_taken);
}

/// Deletes a folder, except for a path inside it if there is something at that path.
void DeleteAllBut(const std::string& kept, const std::string& folder)
{
    // If the kept path is missing, nothing is spared. Otherwise, for content/SmartObj in
    // resources, all but content goes from resources, then the call below does the same in content
    // for SmartObj, whose own contents stay.
    if (!Files::Exists(Files::Join(folder, kept)))
        return Files::Delete(folder);
    const size_t slash = kept.find('/');
    const std::string first_step = kept.substr(0, slash);
    for (const Files::Entry& entry : Files::List(folder))
        if (entry.name != first_step)
            Files::Delete(Files::Join(folder, entry.name));
    if (slash != kept.npos)
        DeleteAllBut(kept.substr(slash + 1), Files::Join(folder, first_step));
}

std::string NumberedFile(const std::string& folder, int number, const std::string& format)
{
    if (!IsFormat(format))
        return "";
    return Files::Join(Files::StorageFolder(), folder + "/" + Numbers::ToText(number) + "." + format);
}

} // namespace

std::string ListFile()
{
    return Files::Join(Files::StorageFolder(), LIST_FILE);
}

std::string IconFile(int icon_id, const std::string& format)
{
    return NumberedFile("game_icons", icon_id, format);
}

std::string BannerFile(int banner_id)
{
    return NumberedFile("game_banners", banner_id, "jpg");
}

std::string VideoFile(int data_id, const std::string& format)
{
    return NumberedFile("EducationalVideos", data_id, format);
}

std::string GameFolder(const std::string& bundle_id)
{
    return IsBundleId(bundle_id) ? Files::Join(Files::StorageFolder(), bundle_id) : "";
}

std::string GameResources(const std::string& bundle_id)
{
    return IsBundleId(bundle_id) ? Files::Join(GameFolder(bundle_id), "resources") : "";
}

bool HasUnpackedGame(const std::string& bundle_id)
{
    if (!IsBundleId(bundle_id))
        return false;
    const std::string document = Files::Join(GameResources(bundle_id), GAME_DOCUMENT);
    return Files::Exists(document) && !Files::IsFolder(document);
}

std::string GamePackage(const std::string& bundle_id)
{
    return IsBundleId(bundle_id) ? Files::Join(GameFolder(bundle_id), "content.zip") : "";
}

std::string GameBeingUnpacked(const std::string& bundle_id)
{
    return IsBundleId(bundle_id) ? GameResources(bundle_id) + ".unpacking" : "";
}

/// The document comes last, since a game counts as installed from then on.
void InstallGame(const std::string& bundle_id)
{
    const std::string unpacked = GameBeingUnpacked(bundle_id), resources = GameResources(bundle_id);
    // This also takes away the old document, so the game counts as missing until the last move. If
    // the work stops in between, DeleteLeftovers clears the half-moved files.
    DeleteAllBut(DRAWINGS, resources);
    // The folder is still there only if it holds the child's drawings. The package's own are then
    // dropped, so that they can't be moved over them.
    if (Files::Exists(resources))
        Files::Delete(Files::Join(unpacked, DRAWINGS));
    for (const Files::Entry& entry : Files::List(unpacked))
        if (entry.name != GAME_DOCUMENT)
            Files::Move(Files::Join(unpacked, entry.name), Files::Join(resources, entry.name));
    Files::Move(Files::Join(unpacked, GAME_DOCUMENT), Files::Join(resources, GAME_DOCUMENT));
    Files::Delete(unpacked);
}

void DeleteGame(const std::string& bundle_id)
{
    if (IsBundleId(bundle_id))
        DeleteAllBut(Files::Join("resources", DRAWINGS), GameFolder(bundle_id));
}

void DeleteLeftovers()
{
    for (const Files::Entry& entry : Files::List(Files::StorageFolder())) {
        if (!entry.is_folder || !IsBundleId(entry.name))
            continue;
        // A finished game only loses a stopped update. Without its document, the folder is a
        // stopped download or install and goes, drawings aside.
        if (HasUnpackedGame(entry.name))
            Files::Delete(GameBeingUnpacked(entry.name));
        else
            DeleteGame(entry.name);
    }
}

std::string FormatOf(const std::string& address)
{
    const size_t point = address.rfind('.');
    // Without the check for npos, point + 1 would wrap to 0 and give the whole address.
    // "a/clip.mp4?v=2" gives "mp4?v=2", which IsFormat refuses.
    const std::string format = point == address.npos ? "" : address.substr(point + 1);
    return IsFormat(format) ? format : "";
}

} // namespace Velm::Quibbo::MoreApps::Storage
