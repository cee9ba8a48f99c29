#pragma once

#include "runtime/base/Ref.h"
#include "runtime/files/Files.h"

#include <string>
#include <string_view>

namespace Runtime
{
class Picture;
}

namespace Velm::Kivoro
{

class PlaySound;
class SettingData;

class ResourceUtils
{
public:
    /// Returns the id in a reference: 17 for "res17" and "unsaved17", and 0 for any other text.
    static int ParseID(std::string_view reference);
    /// Views a file's bytes as text, without the byte-order mark that some editors put before UTF-8.
    static std::string_view AsText(const Runtime::Bytes& bytes);

    /// Returns the sound that a sound setting names, at the setting's volume. If the setting is null or names
    /// no sound, `default_id` is used: a resource reference, or one of the `DEFAULT_SND_` constants of
    /// `SettingData` (only some have a built-in sound). Returns null if neither gives a sound.
    static Runtime::Ref<PlaySound> GetSoundFromSetting(const Runtime::Ref<SettingData>& setting,
                                                       const std::string& default_id = "",
                                                       bool end_check = false);

    /// Returns a red square with a text that says which resource has no picture. Callers share it, and once a
    /// branch has many such resources, all further ones share one square without an id.
    static Runtime::Ref<Runtime::Picture> Placeholder(int id);
    static void ForgetPlaceholders(); // when the branch closes

    /// Replaces every reference to resource `id` in a scene's XML, in text or in attributes, with a reference
    /// to resource `by`. Returns the number of replacements.
    static int ReplaceReferences(std::string& document, int id, int by);

    /// Returns the folder for files that the player creates in the open branch. It is inside the storage
    /// folder, because the branch's content folder may be read-only.
    static std::string WritableFolder();
};

} // namespace Velm::Kivoro
