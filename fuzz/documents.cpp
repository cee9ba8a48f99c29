// Reads any text as a branch's document, asks of it what the hub asks when a branch opens, and plays each of
// its scenes for a moment with random fingers. It knows the kinds of scene by their registration. The README
// says how to start it from the shipped documents.

#include "core/Storage/Data.h"
#include "data/AppData/AppData.h"
#include "data/Resources/ResourceList.h"
#include "data/Resources/ResourceRelation.h"
#include "framework/GamePlay/TemplatePlayInitializer.h"
#include "framework/IAPShop/IAPList.h"
#include "framework/Locks/SceneLockManager.h"
#include "templates/BranchWindow.h"
#include "templates/RoughPlay.h"

#include "runtime/base/Numbers.h"
#include "runtime/base/Random.h"

#include <cstdlib>
#include <random>

extern "C" size_t LLVMFuzzerMutate(uint8_t* data, size_t size, size_t max_size);

using namespace Runtime;
using namespace Velm;
using namespace Velm::Kivoro;

namespace
{

void ReadObjects(const TemplateData& scene)
{
    for (const Xml& object : scene.data.Child("objects").Children("object")) {
        const auto settings = Make<SettingDataList>();
        settings->InitWithXML(object.Child("settings"));
        settings->GetChangeFrame(SettingData::CHANGE_FRAME);
        settings->GetChangeFrame("change_frame_new");
        settings->GetXML(false);
    }
}

void Read(const Xml& document)
{
    const Ref<AppData> app = Data::current_app = Make<AppData>();
    app->InitWithXML(document); // must not throw
    SceneLockManager::Init(app);
    IAPList::Init(app);
    for (const Ref<TemplateData>& scene : app->templates) {
        if (scene->scene_id == 0 || !app->GetTemplateById(scene->scene_id) || !app->template_shop)
            std::abort();
        scene->InitSettingsFromXML();
        ReadObjects(*scene);
        SceneLockManager::CheckScene(scene);
    }
    app->GetLocksByLevel();
    app->GetRewardCountByExp();
    app->GetItemById("carrot");
    app->FindUsedTemplates();

    IAPList::Destroy();
    SceneLockManager::ResetShowUnlockSettingsArray();
    ResourceList::Destroy();
    Data::current_app = nullptr;
}

/// The game window, with the pictures and sounds of the shipped branch or the showroom's sample that has the
/// document's title, or else with those of the tests' sample.
struct Rig : BranchWindow
{
    static constexpr size_t MOST_SCENES = 24;

    Rig()
    {
        PutSample();
        for (const char* parent : {"/app/branches/", "/samples/game/", "/samples/builder/"}) {
            for (const Files::Entry& entry : Files::List(Device::ProgramFolder() + parent)) {
                const std::string branch = Device::ProgramFolder() + parent + entry.name;
                if (Files::Exists(branch + "/app_data.xml"))
                    branches.emplace(TitleOf(DocumentIn(branch)), branch);
            }
        }
    }
    static Xml DocumentIn(const std::string& branch)
    {
        return Xml::Read(Files::ReadText(branch + "/app_data.xml"));
    }
    static std::string TitleOf(const Xml& branch) { return branch.Child("app_data").Child("title").Text(); }

    void Open(const Xml& branch)
    {
        std::filesystem::remove_all(folder + "/home/stores"); // so that a finding can be repeated
        Restart();
        Random::Seed(1);
        const auto known = branches.find(TitleOf(branch));
        Data::branch_resouce_path = known == branches.end() ? sample : known->second + "/content";
        Config::resources_path = Data::branch_resouce_path + "/";
        OpenWindow(branch);
    }

    void Play(const Xml& branch, bool draws)
    {
        Open(branch);
        for (size_t i = 0; i < std::min(app->templates.size(), MOST_SCENES); i++) {
            const std::string thrown =
                RoughPlay(*this, app->templates[i]->scene_id).Briefly(unsigned(i), draws);
            if (!thrown.empty()) {
                std::fputs(thrown.c_str(), stderr);
                std::abort();
            }
        }
        CloseWindow();
    }

    /// Returns true if the document's first scene starts, with all of its pictures and sounds.
    bool StartsWhole(const Xml& branch)
    {
        Open(branch);
        RoughPlay play(*this, app->templates[0]->scene_id);
        play.Start();
        const auto is_loaded = [](const auto& used) { return used->res->state == Resource::STAT_LOADED; };
        const bool is_whole =
            play.IsShowing() && std::ranges::all_of(app->templates[0]->resource_relations, is_loaded);
        CloseWindow();
        return is_whole;
    }

    const std::string sample = Data::branch_resouce_path;
    std::map<std::string, std::string> branches; // folders, by title
};

Rig& TheRig()
{
    static Rig& rig = *new Rig; // never destroyed: the statics that it uses may go first
    return rig;
}

/// Returns a copy of the document that has only the scene of that index.
Xml WithOneScene(const Xml& branch, size_t kept)
{
    const Xml copy = branch.Copy();
    const std::vector<Xml> scenes = copy.Child("app_data").Children("template_data");
    for (size_t i = 0; i < scenes.size(); i++)
        if (i != kept)
            copy.Child("app_data").Remove(scenes[i]);
    return copy;
}

/// Takes the background and the skeletons that only decorate out of a document of one scene, because loading
/// them takes most of a run.
void RemoveDecoration(const Xml& seed)
{
    Xml scene = seed.Child("app_data").Child("template_data");
    const std::string background = scene.Child("background").Text();
    scene.Remove(scene.Child("background"));
    for (const Xml& resource : scene.Child("resources").Children()) {
        const std::string reference = "res" + resource.Attribute("id");
        if (reference != background && !resource.Text().ends_with(".zip"))
            continue;
        for (const Xml& object : scene.Child("objects").Children())
            if (object.Child("type").Text() == "image" && object.Child("img_id").Text() == reference)
                scene.Child("objects").Remove(object);
        if (seed.ToText().find(reference) == std::string::npos)
            scene.Child("resources").Remove(resource);
    }
}

/// Writes each known scene into the folder as a document of its own, without decoration, because small inputs
/// run faster. The first scene of each kind is also written whole.
/// Returns false if there is a kind of scene that no seed starts.
bool WriteSeeds(const std::string& corpus)
{
    std::vector<int> missing = TemplatePlayInitializer::Kinds();
    const size_t kinds = missing.size();
    for (const auto& [title, folder] : TheRig().branches) {
        const Xml branch = Rig::DocumentIn(folder);
        for (int i = 0; i < branch.Child("app_data").Count("template_data"); i++) {
            const Xml seed = WithOneScene(branch, size_t(i));
            const std::string kind = seed.Child("app_data").Child("template_data").Child("template").Text();
            const std::string path =
                corpus + "/" + kind + "-" + folder.substr(folder.rfind('/') + 1) + "-" + std::to_string(i);
            const auto found = std::ranges::find(missing, Numbers::Integer(kind));
            if (found != missing.end() && TheRig().StartsWhole(seed)) {
                missing.erase(found);
                Files::WriteText(path + "-whole.xml", seed.ToText());
            }
            RemoveDecoration(seed);
            Files::WriteText(path + ".xml", seed.ToText());
        }
    }
    std::printf("The seeds start %zu of %zu kinds of scene.\n", kinds - missing.size(), kinds);
    for (const int kind : missing)
        std::printf("Kind %d is missing.\n", kind);
    return missing.empty();
}

template <class List>
auto AnyOf(const List& list, std::minstd_rand& random)
{
    return list[random() % std::size(list)];
}

/// Removes an element, copies one into it, or gives it or one of its attributes another value. Now and then
/// a scene becomes one of another registered kind.
void Change(const Xml& root, std::minstd_rand& random)
{
    constexpr const char* VALUES[] = {"",
                                      "0",
                                      "1",
                                      "-1",
                                      "3",
                                      "4",
                                      "25",
                                      "51",
                                      "2147483647",
                                      "-2147483648",
                                      "1e308",
                                      "NaN",
                                      "res-3",
                                      "res999",
                                      "[scene_id:10]",
                                      "change_frame"};
    std::vector<std::pair<Xml, Xml>> elements = {{root, Xml()}}; // with their parents
    for (size_t i = 0; i < elements.size(); i++)
        for (const Xml& child : elements[i].first.Children())
            elements.emplace_back(child, elements[i].first);
    auto [element, parent] = AnyOf(elements, random);
    const Xml other = AnyOf(elements, random).first;
    const std::vector<std::string> attributes = element.AttributeNames();

    const int kind = random() % 6;
    if (parent.Child("template") && random() % 2)
        parent.Child("template").SetText(std::to_string(AnyOf(TemplatePlayInitializer::Kinds(), random)));
    else if (kind == 0 && parent)
        parent.Remove(element);
    else if (kind == 1 && parent)
        parent.Add(element.Copy());
    else if (kind == 2)
        element.Add(other.Copy());
    else if (const std::string name = attributes.empty() ? "" : AnyOf(attributes, random); !name.empty())
        element.SetAttribute(name, kind == 3 ? other.Attribute(name) : AnyOf(VALUES, random));
    else
        element.SetText(kind == 3 ? other.Text() : AnyOf(VALUES, random));
}

} // namespace

/// With "--seeds FOLDER" the program writes its first inputs into that folder and ends.
extern "C" int LLVMFuzzerInitialize(int* argc, char*** argv)
{
    if (*argc == 3 && std::string_view((*argv)[1]) == "--seeds")
        std::exit(WriteSeeds(std::filesystem::absolute((*argv)[2])) ? 0 : 1);
    return 0;
}

/// Few changes of bytes leave a document well-formed, so every second one is a change of elements.
extern "C" size_t LLVMFuzzerCustomMutator(uint8_t* data, size_t size, size_t max_size, unsigned seed)
{
    std::minstd_rand random(seed);
    const Xml root = Xml::TryRead({reinterpret_cast<const char*>(data), size});
    if (!root || random() % 2)
        return LLVMFuzzerMutate(data, size, max_size);
    constexpr unsigned MOST_CHANGES = 12; // a run is slow, so it tries several at once
    for (unsigned changes = 1 + random() % MOST_CHANGES; changes > 0; changes--)
        Change(root, random);
    return root.ToText().copy(reinterpret_cast<char*>(data), max_size);
}

extern "C" int LLVMFuzzerTestOneInput(const uint8_t* data, size_t size)
{
    Rig& rig = TheRig();
    const Xml document = Xml::TryRead({reinterpret_cast<const char*>(data), size});
    Read(document);
    if (document)
        rig.Play(document, size % 4 == 0); // drawing is slow, so only one input in four is drawn
    DisplayObject::FreeReleased();
    return 0;
}
