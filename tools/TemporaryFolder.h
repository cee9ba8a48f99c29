/*
 * Gives a tool a scratch folder of its own for as long as one object lives.
 */
#pragma once

#include "runtime/files/Files.h"

#include <cstdlib>
#include <filesystem>
#include <string>

/// A temporary folder that is deleted with this object.
struct TemporaryFolder
{
    TemporaryFolder()
    {
        path = (std::filesystem::temp_directory_path() / "hub-XXXXXX").string();
        // mkdtemp replaces the six X's in place, so path holds the real name from here on.
        if (!mkdtemp(path.data()))
            throw Runtime::Error("no folder for temporary files");
    }
    TemporaryFolder(const TemporaryFolder&) = delete;
    ~TemporaryFolder()
    {
        std::error_code ignored;
        std::filesystem::remove_all(path, ignored);
    }
    std::string operator/(const std::string& name) const { return path + "/" + name; }

    std::string path;
};
