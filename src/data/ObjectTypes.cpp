/*
 * Builds a type's title by looking up "type_" plus its keyword in the translations.
 */
#include "data/ObjectTypes.h"

#include "core/Configuration/Translations.h"

namespace Velm::Kivoro
{

std::string ObjectTypes::GetTitle(const std::string& keyword)
{
    return Translations::Get("type_" + keyword);
}

} // namespace Velm::Kivoro
