/*
 * Looks up the translated title of a subtype; code 12 uses the key "subtype_12".
 */
#include "data/ObjectSubType.h"

#include "core/Configuration/Translations.h"

namespace Velm::Kivoro
{

std::string ObjectSubType::GetTitleByType(int code)
{
    return Translations::Get("subtype_" + std::to_string(code));
}

} // namespace Velm::Kivoro
