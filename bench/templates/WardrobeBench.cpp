// A large wardrobe: building it, scrolling it, and restoring a crowded room. Beside them, the same pictures
// as bare bitmaps.

#include "core/Storage/Data.h"
#include "core/Storage/SavedData.h"
#include "data/AppData/AppData.h"
#include "data/Resources/ResourceList.h"
#include "framework/GamePlay/TemplatePlayInitializer.h"
#include "framework/GuiCoins/GuiCoins.h"
#include "templates/Template45/Template45Play.h"

#include "runtime/device/Device.h"
#include "runtime/display/Stage.h"
#include "runtime/loop/Application.h"

#include <benchmark/benchmark.h>
#include <filesystem>

using namespace Runtime;
using namespace Velm;
using namespace Velm::Kivoro;
using std::to_string;

namespace
{

// Gives 20 items to a category. The 100 placed ones are the first ten of each.
constexpr int CATEGORIES = 10, ITEMS = 200, PLACED = 100;

// The content goes in unescaped so that elements can be nested; plain text must already be valid
// XML.
std::string Tag(const std::string& name, const std::string& content)
{
    return "<" + name + ">" + content + "</" + name + ">";
}

std::string Setting(const std::string& keyword, const std::string& value)
{
    return "<setting keyword='" + keyword + "'><item name='value' value='" + value + "'/></setting>";
}

// Spreads the items evenly: item 58 goes to category 8 at position 5, with picture res59 and price
// 10. Resource ids start at 1, hence the i + 1.
std::string SceneElement()
{
    std::string resources, objects, categories;
    for (int i = 0; i < ITEMS; i++) {
        resources += "<resource id='" + to_string(i + 1) + "'>picture.png</resource>";
        objects += Tag("object",
                       "<type>gameplay_obj</type><subtype>18</subtype><pos_x>600</pos_x><pos_y>300</pos_y>" +
                           Tag("img_id", "res" + to_string(i + 1)) + Tag("depth_index", to_string(i % 7)) +
                           Tag("category_num", to_string(i % CATEGORIES)) +
                           Tag("position_in_category", to_string(i / CATEGORIES)) +
                           Tag("settings", Setting("price", to_string(i % 3 * 10))));
    }
    for (int i = 0; i < CATEGORIES; i++)
        categories += Tag("category", Tag("img_id", "res1"));
    return Tag("template_data",
               "<template>45</template><scene_id>1</scene_id>" + Tag("resources", resources) +
                   Tag("settings", Setting("scene_type", Template45Play::TYPE_DECORATE) +
                                       Setting("scroll_buttons", "1")) +
                   Tag("objects", objects) + Tag("categories", Tag("item_background", "res2") + categories));
}

// Sets up static state (saved data, resources, the current app) and clears it again, so only one
// may exist at a time.
struct Wardrobe
{
    Wardrobe()
    {
        ApplicationSettings settings;
        settings.application_folder = Files::Join(Device::ProgramFolder(), "app");
        settings.storage_folder = storage;
        settings.offscreen = settings.simulated_clock = settings.silent = true;
        std::filesystem::create_directories(storage);
        application = Make<Application>(settings);
        SavedData::Init("wardrobe");
        Data::current_app = app = Make<AppData>();
        // The scene is read on its own and not as part of an app's document, so its link to the
        // app is set by hand.
        data = Make<TemplateData>(Xml::Read(SceneElement()));
        data->app_data = app;
        // The ids match those in SceneElement. Each resource gets a picture of its own, so no two
        // items share one.
        for (int id = 1; id <= ITEMS; id++)
            ResourceList::GetResource(id)->SetBitmapData(Make<Picture>(128, 128, 0xFF3060C0));
        coins = Symbol::Named("Velm.Kivoro.GuiCoins").New<GuiCoins>();
    }
    // The members are released after this body, so the application and the scene's data still
    // exist while the static state is cleared.
    ~Wardrobe()
    {
        SavedData::Reset();
        ResourceList::Destroy();
        Data::current_app = nullptr;
        std::filesystem::remove_all(storage);
    }

    // The caller must take the scene off the stage again with RemoveFromParent, as both benchmarks
    // do. The coins are set before Init runs.
    Ref<Template45Play> NewScene() const
    {
        const auto scene = TemplatePlayInitializer::Init(data).As<Template45Play>();
        scene->gui_coins = coins;
        application->GetStage()->Add(scene);
        scene->Init(data);
        return scene;
    }

    const std::filesystem::path storage = std::filesystem::temp_directory_path() / "wardrobe-bench";
    Ref<Application> application;
    Ref<AppData> app;
    Ref<TemplateData> data;
    Ref<GuiCoins> coins;
};

/// The argument is the number of saved items. The time includes freeing the scene.
void BuildWardrobe(benchmark::State& state)
{
    // Made outside the loop, so the setup isn't timed.
    const Wardrobe wardrobe;
    std::string records;
    // Uses the same spread as SceneElement, so each record names an existing item: record 37 is
    // category 7, index 3, at x 585. Zero records give an empty list.
    for (int i = 0; i < state.range(0); i++)
        records += std::string(i ? "," : "") + R"({"category":)" + to_string(i % CATEGORIES) +
                   R"(,"item_index":)" + to_string(i / CATEGORIES) + R"(,"pos_x":)" + to_string(400 + 5 * i) +
                   R"(,"pos_y":400})";
    // The 1 in the key is the scene_id from SceneElement. The records must be stored before
    // NewScene, which restores them.
    SavedData::Set("_Scene_id_1_Used_Items", R"({"items":[)" + records + "]}");
    for (auto _ : state) {
        {
            const Ref<Template45Play> scene = wardrobe.NewScene();
            state.counters["restored"] = double(scene->placed.items.size());
            scene->RemoveFromParent();
        }
        // The inner block has dropped its reference by now, so the freeing falls within the
        // measured time.
        DisplayObject::FreeReleased();
    }
}
// The difference between the two runs is the cost of restoring 100 items.
BENCHMARK(BuildWardrobe)->Arg(0)->Arg(PLACED)->Unit(benchmark::kMillisecond);

void BuildWardrobeOfBareBitmaps(benchmark::State& state)
{
    const Wardrobe wardrobe;
    for (auto _ : state) {
        // DoNotOptimize keeps the compiler from dropping bitmaps that nobody uses.
        for (int id = 1; id <= ITEMS; id++)
            benchmark::DoNotOptimize(ResourceList::GetResource(id)->GetBitmap());
        DisplayObject::FreeReleased();
    }
}
BENCHMARK(BuildWardrobeOfBareBitmaps)->Unit(benchmark::kMillisecond);

/// One beat, while both columns scroll from end to end.
void ScrollWardrobe(benchmark::State& state)
{
    const Wardrobe wardrobe;
    const Ref<Template45Play> scene = wardrobe.NewScene();
    for (auto _ : state) {
        // A column is started again only once it rests, and SwipeTowardsStart picks the direction,
        // so no beat measures an idle wardrobe.
        for (const auto& column : {scene->categories->items_holder, scene->categories->categories_holder})
            if (column->state == Template45::ContainerPlay::STATE_STATIC)
                column->StartBtnScroll(column->SwipeTowardsStart() ? 1 : -1);
        Clip::AdvanceAll();
        scene->Update(1.0 / 60);
        DisplayObject::FreeReleased();
    }
    scene->RemoveFromParent();
}
BENCHMARK(ScrollWardrobe)->Unit(benchmark::kMillisecond);

} // namespace
