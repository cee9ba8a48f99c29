#pragma once

#include "core/Configuration/Config.h"
#include "core/Debugging/ErrorLog.h"
#include "core/Storage/Data.h"
#include "data/Resources/ResourceList.h"
#include "data/Resources/SampleContent.h"

#include "runtime/TestApplication.h"
#include "runtime/base/Text.h"
#include "runtime/data/Xml.h"

namespace Velm::Kivoro
{

/// A branch with a content folder that tests fill, and its own list of resources.
struct OpenBranch : TestApplication
{
    OpenBranch()
    {
        ResourceList::Destroy();
        ErrorLog::Init(stage);
        Data::branch_resouce_path = folder + "/app/branches/garden/content";
        Config::resources_path = Data::branch_resouce_path + "/";
        Config::global_assets_scale = 1;
    }
    ~OpenBranch() { ResourceList::Destroy(); }

    void Put(const std::string& name, const Runtime::Bytes& bytes)
    {
        Runtime::Files::Write(Config::resources_path + name, bytes);
    }

    void PutSample()
    {
        for (const auto& [name, bytes] : SampleContent())
            Put(name, bytes);
    }

    /// Lists a resource as a scene of the branch would.
    static Runtime::Ref<Resource> List(int id, const std::string& file_name)
    {
        Runtime::Xml element = Runtime::Xml::New("resource");
        element.SetAttribute("id", std::to_string(id));
        element.SetText(file_name);
        return ResourceList::GetResourceFromXML(element);
    }
    Runtime::Ref<Resource> Load(int id, const std::string& file_name)
    {
        const Runtime::Ref<Resource> resource = List(id, file_name);
        resource->TryLoad();
        for (int i = 0; i < 100 && resource->state == Resource::STAT_LOADING; i++)
            Beat();
        return resource;
    }

    /// Returns how often the text occurs in the log.
    static int Logged(const std::string& text)
    {
        return int(Runtime::Text::Split(ErrorLog::GetAllLog(), text).size()) - 1;
    }
};

} // namespace Velm::Kivoro
