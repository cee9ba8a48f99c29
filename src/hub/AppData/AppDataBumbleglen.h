#pragma once

#include "runtime/base/Value.h"

#include <string>

namespace Velm::Bumbleglen
{

/// "app_data.json" of the application folder: the screens of the world map, and the pictures, figures and
/// sounds that they are made of. The intro waits until it is ready.
class AppDataBumbleglen
{
public:
    enum
    {
        STAT_DISABLED,
        STAT_LOADING, // for good when the file is missing or broken
        STAT_LOADED,  // its resources are on their way
        STAT_READY
    };

    /// Begins to read the file and its resources while the intro still plays, so that `Init` finds them
    /// there.
    static void ReadAhead();
    /// Asks for the file and starts the branch list.
    static void Init();
    static void Update(double dt);
    /// Forgets the file, its resources and what is playing: the state before `Init`.
    static void Destroy();

    /// The first of the "templates" with that "name", or of that "character"; none when there is none.
    static Runtime::Value GetTemplate(const std::string& name);
    static Runtime::Value GetCharacterTemplate(const std::string& character);
    /// The entry of the picture that the slide to a character's map shows.
    static Runtime::Value GetLoaderBackground(const std::string& character);

    /// Unpacks the pictures of a character's map ahead of their use, with those of the slide that leads there
    /// if asked, and lets go of those of all other screens.
    static void PrepareMap(const std::string& character, bool with_slide = false);

    static inline int state = STAT_DISABLED;
    static inline Runtime::Value data; // none until it is read
};

} // namespace Velm::Bumbleglen
