#pragma once

#include "runtime/files/Files.h"

#include <string>
#include <utility>
#include <vector>

namespace Velm::URLRequestHelper
{

using Parameters = std::vector<std::pair<std::string, std::string>>;

/// Returns the boundary for multipart forms: 32 random letters that stay the same for the whole run.
const std::string& GetBoundary();
/// Builds a multipart form with the parameters, the file's name and then the file.
Runtime::Bytes GetPostData(const std::string& file_name, const Runtime::Bytes& bytes,
                           Parameters parameters = {});

} // namespace Velm::URLRequestHelper
