/*
 * Helps the resource classes with references, sounds, placeholder pictures and folders. Text such
 * as "res17" is parsed here into the id that ResourceList looks up, and ReplaceReferences rewrites
 * such text in a document. The placeholders are the one piece of state: they are drawn on demand,
 * shared by label and kept until ForgetPlaceholders is called.
 */
#include "data/Resources/ResourceUtils.h"

#include "core/Configuration/Translations.h"
#include "core/Storage/Data.h"
#include "core/Storage/SavedData.h"
#include "data/Resources/ResourceList.h"
#include "data/TemplateSettings/SettingData.h"
#include "framework/Object/PlaySound.h"

#include "runtime/base/Numbers.h"
#include "runtime/base/Text.h"
#include "runtime/display/TextField.h"

#include <map>

using namespace Runtime;

namespace Velm::Kivoro
{

namespace
{

struct BuiltInSound
{
    std::string_view id;
    const char* name;
};
constexpr BuiltInSound BUILT_IN_SOUNDS[] = {
    {SettingData::DEFAULT_SND_CORRECT, "SoundCorrect"}, {SettingData::DEFAULT_SND_WRONG, "SoundWrong"},
    {SettingData::DEFAULT_SND_CLICK, "SoundClick"},     {SettingData::DEFAULT_SND_UNLOCK, "SoundUnlock"},
    {SettingData::DEFAULT_SND_CHEER, "SoundCheering"},
};

// With the shared "?" square there are at most 17 pictures.
constexpr size_t MOST_PLACEHOLDERS = 16;          // that show an id
std::map<std::string, Ref<Picture>> placeholders; // by their labels

Ref<Picture> DrawPlaceholder(const std::string& label)
{
    constexpr int SIDE = 256, LEFT = 20, TOP = 100, SCALE = 4;
    constexpr uint32_t RED = 0xFFFF0000;
    TextFormat format;
    format.size = 12;
    format.colour = 0xFFFFFF;
    const auto text = Make<TextField>(format);
    text->SetWrap(true);
    // The width is in units before scaling: (256 - 20) / 4 = 59, which becomes 236 pixels and ends
    // at the right edge.
    text->SetWidth(double(SIDE - LEFT) / SCALE);
    text->SetText(Translations::GetDynamic({"resource_no_image", label}));
    auto picture = Make<Picture>(SIDE, SIDE, RED);
    picture->Draw(*text, Matrix().Scale(SCALE, SCALE).Translate(LEFT, TOP));
    return picture;
}

} // namespace

int ResourceUtils::ParseID(std::string_view reference)
{
    for (const std::string_view start : {"unsaved", "res"})
        if (reference.starts_with(start))
            return Numbers::Integer(reference.substr(start.size()));
    // GetResource returns null for 0, so other text leads to no resource.
    return 0;
}

Ref<PlaySound> ResourceUtils::GetSoundFromSetting(const Ref<SettingData>& setting,
                                                  const std::string& default_id, bool end_check)
{
    Ref<Resource> resource;
    double volume = 1;
    if (setting) {
        if (const auto value = setting->GetValue("volume"))
            volume = Numbers::Or(Numbers::WholeReal(*value), 1);
        if (const auto reference = setting->GetValue("sound_res"))
            resource = ResourceList::GetResource(*reference);
        // The setting's own choice overrides the argument, which stands only if the setting has no
        // such item.
        end_check = setting->GetValue("end_check", end_check ? "1" : "0") == "1";
    }
    if (!resource)
        resource = ResourceList::GetResource(default_id);
    // A resource without a sound, such as the placeholder for an unknown id, doesn't end the
    // search: the built-in sound for `default_id` is still tried below.
    if (resource && resource->sound)
        return Make<PlaySound>(resource->sound, volume, end_check);

    for (const BuiltInSound& built_in : BUILT_IN_SOUNDS)
        if (built_in.id == default_id)
            return Make<PlaySound>(Sound::Named(built_in.name), volume, end_check);
    return nullptr;
}

Ref<Picture> ResourceUtils::Placeholder(int id)
{
    // Once 16 labels are in use, a new id falls back to "?", while ids that already have a square
    // keep it.
    std::string label = Numbers::ToText(id);
    if (placeholders.size() >= MOST_PLACEHOLDERS && !placeholders.contains(label))
        label = "?";
    Ref<Picture>& picture = placeholders[label];
    // The picture is shared, so a holder may have freed it. It is then drawn again into the same
    // map entry.
    if (!picture || picture->IsFreed())
        picture = DrawPlaceholder(label);
    return picture;
}

void ResourceUtils::ForgetPlaceholders()
{
    placeholders.clear();
}

int ResourceUtils::ReplaceReferences(std::string& document, int id, int by)
{
    int count = 0;
    // The characters on both sides belong to the match, so replacing id 1 leaves "res17" alone.
    for (const auto& [before, after] : {std::pair(">res", "<"), std::pair("\"res", "\"")}) {
        const std::string old_one = before + Numbers::ToText(id) + after;
        const std::string new_one = before + Numbers::ToText(by) + after;
        // The search goes on behind the inserted text. Otherwise it would find the same place
        // forever if `id` and `by` were equal.
        for (size_t at = 0; (at = document.find(old_one, at)) != std::string::npos; at += new_one.size()) {
            document.replace(at, old_one.size(), new_one);
            count++;
        }
    }
    return count;
}

std::string_view ResourceUtils::AsText(const Bytes& bytes)
{
    // The result points into `bytes`, which must outlive it.
    constexpr std::string_view MARK = "\xEF\xBB\xBF";
    const std::string_view text(reinterpret_cast<const char*>(bytes.data()), bytes.size());
    return text.substr(text.starts_with(MARK) ? MARK.size() : 0);
}

std::string ResourceUtils::WritableFolder()
{
    if (std::string scratch = SavedData::ScratchFolder(); !scratch.empty())
        return scratch;
    const std::string& content = Data::branch_resouce_path;
    const std::string storage = Files::StorageFolder(), application = Files::ApplicationFolder();
    // The added slash keeps a sibling such as "data2" from passing as part of "data".
    if (content.starts_with(storage + "/"))
        return content;
    // The path below the application folder is kept: "app/content/b1" becomes "content/b1" inside
    // the storage folder. The 1 skips the slash.
    if (content.starts_with(application + "/"))
        return Files::Join(storage, content.substr(application.size() + 1));
    return Files::Join(storage, content);
}

} // namespace Velm::Kivoro
