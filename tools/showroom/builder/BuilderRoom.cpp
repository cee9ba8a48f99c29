/*
 * Shows the scene after the start scene as objects of the builder, lets them be moved and plays
 * the result. `Open` reads the branch's document and starts loading the resources; `Update` waits
 * for them and calls `ShowScene`, which fills `edited`. Touches and frame time go to `edited`
 * until `Play` turns it into XML and sets `window`, which takes both from then on. There is no way
 * back from playing to editing.
 */
#include "builder/Editor/EditorGuiStatusBars.h"
#include "builder/Editor/EditorTimer.h"
#include "builder/Editor/LockControllerEditor.h"
#include "builder/UndoManager/UndoManager.h"
#include "core/Configuration/Config.h"
#include "core/Storage/Data.h"
#include "data/Resources/ResourceList.h"
#include "data/Resources/ResourceRelation.h"
#include "framework/Locks/LockData.h"
#include "framework/Locks/PromoTemplateSearch.h"
#include "hub/GamePlayWindow.h"
#include "showroom/Room.h"

#include "runtime/base/Numbers.h"

namespace Showroom
{

using namespace Runtime;
using namespace Velm;
using namespace Velm::Builder;
using namespace Velm::Kivoro;

namespace
{

constexpr int TIMER_SECONDS = 90;

/// Gives an object the lock that its link or its settings ask for. Scene locks come by themselves.
void AddLock(EditorObj& object, const Xml& element)
{
    const int link = Numbers::Integer(element.Child("link_scene_id").Text());
    const auto promo = PromoTemplateSearch::Search(link, Data::current_app->templates_assoc);
    LockData terms;
    terms.locked_with_ad = object.settings->IsOn("lock_with_ad");
    terms.locked_with_coins = object.settings->IsOn("lock_with_coins");
    terms.locked_with_level = object.IsObjectLockedWithLevel();
    terms.coins_to_unlock = object.settings->GetInt("price_coins", "value", 0);
    terms.level_to_unlock = object.settings->GetInt("lock_with_level", "value", 0);
    const Xml& item_lock = terms.locked_with_level ? object.lock_level_data : object.lock_promo_data;

    const auto lock = Make<LockControllerEditor>();
    // The three are tried in this order and the first that accepts decides, because || stops
    // there. When none does, the new lock is dropped and the object stays without one.
    if (lock->InitPromoLock(object.lock_promo_data, promo) ||
        lock->InitLevelLockWithPromoData(object.lock_level_data, promo) ||
        lock->InitItemLockWithLockData(item_lock, terms))
        object.Add(object.lock_controller_editor = lock);
}

/// The builder's objects of one scene. They are dragged, the moves are undone and redone, and the scene is
/// written as XML and played from it.
class BuilderRoom : public Room
{
public:
    using Room::Room;

    void Open() override;
    void CheckTouch(const Ref<InputPoint>& touch) override;
    void Update(double dt) override;
    bool Obey(const Words& command) override;

private:
    struct Edited
    {
        Ref<EditorObj> object;
        std::string own_fields; // those of its kind of scene, which a builder object doesn't know
    };

    void ShowScene();
    void AddObject(const Xml& element);
    void Play();
    void Where(const std::string& id) const;

    const std::string folder = SamplePath("builder/branch");
    Xml document;
    Ref<TemplateData> scene; // the one after the start scene
    bool is_loading = true;
    std::vector<Edited> edited;
    Ref<Quibbo::GamePlayWindow> window; // null until the scene is played
};

const RoomKind<BuilderRoom> REGISTERED("builder");

void BuilderRoom::Open()
{
    document = Xml::Read(Files::ReadText(folder + "/app_data.xml"));
    Data::current_app = Make<AppData>();
    Data::current_app->InitWithXML(document);
    Config::resources_path = folder + "/content/";
    scene = Data::current_app->GetTemplateById(Data::current_app->template_start->next_scene_id);
    for (const Ref<ResourceRelation>& relation : scene->resource_relations)
        relation->res->TryLoad();
    Make<EditorGuiStatusBars>();
    Make<UndoManager>()->Init();
}

void BuilderRoom::ShowScene()
{
    // Needs the resource loaded, which is why `Update` holds this method back. Added first, the
    // background lies behind the objects.
    const Ref<DisplayObject> background =
        ResourceList::GetResource(scene->data.Child("background").Text())->GetBitmap();
    background->SetScale(Data::default_height / background->Height());
    // A background 600 wide in a default width of 480 gets x = (480 - 600) / 2 = -60, so it
    // overhangs by 60 on both sides.
    background->SetX((Data::default_width - background->Width()) / 2);
    Add(background);
    for (const Xml& element : scene->data.Child("objects").Children("object"))
        AddObject(element);

    const auto timer = Make<EditorTimer>();
    timer->Init();
    timer->SetTime(TIMER_SECONDS);
    Add(timer);
    edited.push_back({timer, ""});
    Log("builder: " + std::to_string(edited.size()) + " objects");
}

void BuilderRoom::AddObject(const Xml& element)
{
    const auto object = Make<EditorObj>();
    object->InitWithXML(element);
    object->name = object->object_id.value_or("");
    // The size before the object joins the list, and so its index there: 0 for the first.
    object->depth_index = int(edited.size());
    AddLock(*object, element);
    Add(object);
    const Xml link = element.Child("link_scene_id");
    // Keeps the link as XML, because `Play` has to pass it to `GetXML` to have it in the written
    // scene.
    edited.push_back({object, link ? link.ToText() : ""});
}

void BuilderRoom::CheckTouch(const Ref<InputPoint>& touch)
{
    if (window) {
        window->CheckTouch(touch);
        return;
    }
    // From the end, so the object added last gets the touch where several overlap. A lock comes
    // before its object, being its child and thus above it; without a lock the null entry is
    // skipped.
    for (auto top = edited.rbegin(); top != edited.rend(); ++top) {
        const Ref<EditorObj> lock = top->object->lock_controller_editor;
        for (const Ref<EditorObj>& object : {lock, top->object}) {
            if (object && object->TestTouch(touch) == EditorObj::TOUCH_FULL) {
                object->transf->active_movement = true;
                object->SetTouch(touch);
                return;
            }
        }
    }
}

void BuilderRoom::Update(double dt)
{
    if (window)
        return window->Update(dt);
    const auto loads = [](const auto& relation) { return relation->res->state == Resource::STAT_LOADING; };
    // Anything but STAT_LOADING counts as finished, also when there are no resources. Clearing the
    // flag makes this happen once, as a second `ShowScene` would add all objects again.
    if (is_loading && std::ranges::none_of(scene->resource_relations, loads)) {
        is_loading = false;
        ShowScene();
    }
    for (const Edited& each : edited)
        each.object->Update(dt);
}

/// Writes the objects into the branch's document, and plays what a reader makes of its text.
void BuilderRoom::Play()
{
    std::string objects;
    // Empties `edited` while the loop walks the former list, so touches and frames no longer reach
    // the old objects.
    for (const auto& [object, own_fields] : std::exchange(edited, {}))
        objects += "<object>" + object->GetXML(own_fields) + "</object>";
    Log("builder: wrote " + objects);
    // The old list goes first, so that the scene has one. `scene->data` belongs to the tree of
    // `document`, so the text read below contains the new objects.
    scene->data.Remove(scene->data.Child("objects"));
    scene->data.Add(Xml::Read("<objects>" + objects + "</objects>"));

    RemoveAll();
    Add(window = Symbol::Named("Velm.Quibbo.GamePlayWindow").New<Quibbo::GamePlayWindow>());
    window->Show();
    window->Open(Xml::Read(document.ToText()), folder + "/content", "builder", GamePlay::Mode::HUB);
}

void BuilderRoom::Where(const std::string& id) const
{
    // While editing, the objects are the room's children; once played, they are the game's own,
    // made from the XML.
    const Ref<ObjectBase> object =
        window ? Ref<ObjectBase>(window->game_play->game->GetObjectById(id)) : Child<ObjectBase>(id);
    Log("builder: " + id + " is at " + Numbers::ToFixed(object->transf->pos_x, 0) + ", " +
        Numbers::ToFixed(object->transf->pos_y, 0));
}

bool BuilderRoom::Obey(const Words& command)
{
    // Compares the whole command, so "undo twice" is refused. A second "play" is refused too,
    // because `window` is set by then; `Tell` makes an error of it.
    if (command == Words{"undo"})
        UndoManager::Undo();
    else if (command == Words{"redo"})
        UndoManager::Redo();
    else if (command == Words{"play"} && !window)
        Play();
    else if (command[0] == "where" && command.size() == 2)
        Where(command[1]);
    else
        return false;
    return true;
}

} // namespace
} // namespace Showroom
