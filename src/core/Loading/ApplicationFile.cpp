/*
 * Joins the name to the application folder, reads the file as text and parses it; an `Error` from
 * any of these steps is caught here, so callers only need to test the result.
 */
#include "core/Loading/ApplicationFile.h"

#include "core/Debugging/ErrorLog.h"

#include "runtime/files/Files.h"

namespace Velm
{

using namespace Runtime;

Xml ReadApplicationFile(const std::string& name)
{
    try {
        return Xml::Read(Files::ReadText(Files::Join(Files::ApplicationFolder(), name)));
    } catch (const Error& error) {
        ErrorLog::Report(name + ": " + error.Message());
        return {};
    }
}

} // namespace Velm
