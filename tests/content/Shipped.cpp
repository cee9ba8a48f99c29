/*
 * Ties each branch's keyword to its folder and its document: the keywords come from a list in the
 * project, the documents from beside the running program.
 */
#include "content/Shipped.h"

#include "ProjectFile.h"

#include "runtime/data/Json.h"
#include "runtime/device/Device.h"
#include "runtime/files/Files.h"

#include <cstdlib>

namespace Shipped
{

using namespace Runtime;

std::vector<std::string> Keywords()
{
    const Value list = Json::Read(Files::ReadText(ProjectFile("content/branch_data.json")))["branches"];
    std::vector<std::string> keywords;
    for (const Value& entry : list.Items())
        keywords.push_back(entry["keyword"].ToText());
    return keywords;
}

std::string Folder(const std::string& keyword)
{
    return Device::ProgramFolder() + "/app/branches/" + keyword;
}

Xml Document(const std::string& keyword)
{
    return Xml::Read(Files::ReadText(Folder(keyword) + "/app_data.xml"));
}

bool IsChosen(const std::string& title)
{
    // Without SCENE every title is chosen; if it is set but empty, only scenes with an empty title
    // are.
    const char* chosen = std::getenv("SCENE");
    return !chosen || title == chosen;
}

} // namespace Shipped
