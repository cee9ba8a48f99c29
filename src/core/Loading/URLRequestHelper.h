#pragma once

#include "runtime/files/Files.h"

#include <string>
#include <utility>
#include <vector>

namespace Velm::URLRequestHelper
{

using Parameters = std::vector<std::pair<std::string, std::string>>;

/// What parts the forms of this run: 32 random letters, the same in all of them.
const std::string& GetBoundary();
/// A multipart form with one file and, before it, the parameters and the file's name.
Runtime::Bytes GetPostData(const std::string& file_name, const Runtime::Bytes& bytes,
                           Parameters parameters = {});

} // namespace Velm::URLRequestHelper
