#pragma once

#include <string>

namespace Content
{

/// Returns true if the code in `src/` holds this word as a text, as it does for the keyword and the items of
/// every setting that it reads.
bool IsReadByCode(const std::string& word);

} // namespace Content
