#pragma once

#include "runtime/base/Ref.h"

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
    /// The id in a reference: 17 in "res17" and "unsaved17", 0 in any other text.
    static int ParseID(std::string_view reference);

    /// The sound that a sound setting names, at its volume. Without one it is that of `default_id`: a
    /// reference, or one of `SettingData`'s defaults of which some have a sound. None when there is none.
    static Runtime::Ref<PlaySound> GetSoundFromSetting(const Runtime::Ref<SettingData>& setting,
                                                       const std::string& default_id = "",
                                                       bool end_check = false);

    /// A red square that says which resource has no picture.
    static Runtime::Ref<Runtime::Picture> Placeholder(int id);

    /// Makes what refers to a resource in a scene's document, as a text or an attribute, refer to another
    /// one. Gives the number of references.
    static int ReplaceReferences(std::string& document, int id, int by);

    /// Where the files lie that the player makes in the open branch: the folder of the storage folder that
    /// stands for the branch's content folder, which may be read-only.
    static std::string WritableFolder();
};

} // namespace Velm::Kivoro
