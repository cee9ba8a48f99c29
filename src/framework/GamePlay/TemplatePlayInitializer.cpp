/*
 * Creates the scene object for a scene's data by looking up its template number in a table of
 * maker functions. The constructors of `SceneKind` objects fill the table, so they have to run
 * before `Init` needs their number.
 */
#include "framework/GamePlay/TemplatePlayInitializer.h"

#include "core/Debugging/ErrorLog.h"
#include "data/AppData/SceneLimit.h"

#include <map>

namespace Velm::Kivoro
{

using namespace Runtime;

namespace
{

std::map<int, TemplatePlayInitializer::Maker>& Makers()
{
    // Created on first use, since registrations can run during static initialization in several
    // source files, whose order C++ leaves open.
    static std::map<int, TemplatePlayInitializer::Maker> makers;
    return makers;
}

} // namespace

void TemplatePlayInitializer::Register(int template_number, Maker maker)
{
    // `emplace` keeps the first maker and reports the duplicate.
    if (!Makers().emplace(template_number, maker).second)
        throw Error("two kinds of scene have the number " + std::to_string(template_number));
}

std::vector<int> TemplatePlayInitializer::Kinds()
{
    std::vector<int> numbers;
    for (const auto& [number, maker] : Makers())
        numbers.push_back(number);
    return numbers;
}

Ref<TemplatePlay> TemplatePlayInitializer::Init(const Ref<TemplateData>& scene)
{
    if (SceneLimit::Refuses(*scene))
        return nullptr;
    const std::string kind = "Template" + std::to_string(scene->template_number);
    const std::string name = "Velm.Kivoro." + kind + "." + kind + "Play";
    const auto found = Makers().find(scene->template_number);
    if (found == Makers().end()) {
        ErrorLog::Report("TemplatePlayInitializer.Init: class definition not found: " + name);
        return nullptr;
    }
    return found->second(ClipLibrary::Application()->Find(name));
}

} // namespace Velm::Kivoro
