#pragma once

#include "runtime/base/Value.h"

#include <string>

namespace Velm::Bumbleglen
{

/// Loads "app_data.json" from the application folder: the screens of the world map, and their pictures,
/// figures and sounds. The intro waits until it is ready.
class AppDataBumbleglen
{
public:
    enum
    {
        STAT_DISABLED,
        STAT_LOADING, // stays in this state if the file is missing or broken
        STAT_LOADED,  // the resources are still loading
        STAT_READY
    };

    /// Starts reading the file and its resources during the intro, so that they are ready for `Init`.
    static void ReadAhead();
    /// Requests the file and initialises the branch list.
    static void Init();
    static void Update(double dt);
    /// Drops the file and its resources and stops the sounds, which restores the state before `Init`.
    static void Destroy();

    /// These return the first of the "templates" with that "name" or "character", or an absent value.
    static Runtime::Value GetTemplate(const std::string& name);
    static Runtime::Value GetCharacterTemplate(const std::string& character);
    /// Returns the entry of the background for the slide to a character's map.
    static Runtime::Value GetLoaderBackground(const std::string& character);

    /// Decodes the pictures of a character's map ahead of time, and with `with_slide` those of the slide that
    /// leads there. Frees the pictures of all other screens.
    static void PrepareMap(const std::string& character, bool with_slide = false);

    static inline int state = STAT_DISABLED;
    static inline Runtime::Value data; // absent until the file is read
};

} // namespace Velm::Bumbleglen
