#pragma once

#include "runtime/base/Ref.h"

#include <string>

namespace Runtime
{
class Xml;
}

namespace Velm::Kivoro
{

/// One branch in memory.
class AppData : public Runtime::Object
{
public:
    AppData();

    /// Reads the document or its `app_data` element. One without scenes is an entry of a list of games: only
    /// its id, title and icon are read.
    void InitWithXML(const Runtime::Xml& xml);

    int id = 0;
    std::string title;
    std::string icon_url;
    int background_size = 2732; // width of the background art in its own pixels
};

} // namespace Velm::Kivoro
