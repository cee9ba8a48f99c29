/*
 * Lets a test play a scene from a few pieces of markup, without the game window. The builders of
 * markup feed Start, which reads the document, puts the scene in the container and initialises it;
 * Frame then moves time on, and Tap or Finger and Lift bring touches. The fixture sets global
 * settings, the current app and saved data before a test begins, so tests share these with the
 * code they check. Start has to come before anything that runs frames or touches, since those use
 * the scene it stores.
 */
#pragma once

#include "Kept.h"
#include "core/QuietLog.h"
#include "core/Storage/SavedData.h"
#include "core/UI/Art.h"
#include "data/AppData/AppData.h"
#include "data/Markup.h"
#include "data/Resources/OpenBranch.h"
#include "framework/GamePlay/GamePlay.h"
#include "framework/Locks/SceneLockManager.h"
#include "framework/Scene/TemplatePlay.h"

#include "runtime/base/Numbers.h"

#include <gtest/gtest.h>

namespace Velm::Kivoro
{

using Markup::Items, Markup::Setting, Markup::Tag;

/// Scenes of branch 7 without a game window around them. Its pictures: 1 is red and 100 x 100, 2 green and
/// 40 x 20, 3 blue and 512 x 256. 4 is a sound of one second.
struct SceneRig : testing::Test, QuietLog, OpenBranch
{
    static constexpr uint32_t RED = 0xFFFF0000, GREEN = 0xFF00FF00, BLUE = 0xFF0000FF;
    static constexpr double DT = 1.0 / 60;

    // The pictures and the sound come last, when the app, the saved data and the stage are in
    // place.
    SceneRig()
    {
        Config::hints_enabled = true;
        Config::custom_status_bar_enabled = false;
        Data::border_x = Data::border_y = 0;
        Data::current_app = app;
        app->id = 7;
        app->visual_effects_enabled = true;
        SavedData::InitGlobal();
        SavedData::Init("com.example.scenes");
        SceneLockManager::Init(app);
        stage->Add(window);
        Paint(1, 100, 100, RED);
        Paint(2, 40, 20, GREEN);
        Paint(3, 512, 256, BLUE);
        // Two channels of 44100 samples each, which make one second.
        Put("4.mp3", Runtime::EncodeSound(std::vector<float>(2 * 44100, 0.1f), Runtime::SoundKind::WAV));
        Load(4, "4.mp3");
    }
    ~SceneRig() override
    {
        // Reusable objects outlive their scene, so they are released here, before the saved data
        // is reset.
        GamePlay::FinalizeReusableObjects();
        SavedData::Reset();
    }

    static Runtime::Ref<Resource> Paint(int id, int width, int height, uint32_t argb)
    {
        const Runtime::Ref<Resource> resource = List(id, std::to_string(id) + ".png");
        // The picture is handed straight to the resource, without encoding a file. Painting an id
        // again gives it another picture.
        resource->SetBitmapData(Runtime::Make<Runtime::Picture>(width, height, argb));
        return resource;
    }

    /// Switches to a storage folder that has no free space.
    static void FillDevice() { Runtime::Files::SetFolders(Runtime::Files::ApplicationFolder(), "/proc"); }

    // Pieces of a document
    static std::string Fade(const std::string& keyword)
    {
        return Items(keyword, {{"keyword", "fade"}, {"speed", "1"}, {"repeat", "1"}});
    }
    static std::string Thing(const std::string& type, int picture, double x, double y,
                             const std::string& settings = "", const std::string& more = "")
    {
        using Runtime::Numbers::ToText;
        // A picture of 3 is written as "res3", while 0 stands for an object without a picture.
        // Tags that belong beside the settings, such as a subtype or a scale, go into `more`.
        return Tag("object", Tag("type", type) + Tag("img_id", picture ? "res" + ToText(picture) : "0") +
                                 Tag("pos_x", ToText(x)) + Tag("pos_y", ToText(y)) + more +
                                 Tag("settings", settings));
    }
    static std::string Image(int picture, double x, double y, const std::string& settings = "",
                             const std::string& more = "")
    {
        return Thing("image", picture, x, y, settings, more);
    }

    /// Starts a scene with id 12 that leads to 13. Its art has a next button at (900, 700).
    template <class T = TemplatePlay>
    Runtime::Ref<T> Start(const std::string& objects, const std::string& settings = "",
                          const std::string& more = "")
    {
        using namespace Runtime;
        const auto data = Make<TemplateData>(
            Xml::Read(Tag("template_data",
                          "<template>22</template><scene_id>12</scene_id><next_scene_id>13</next_scene_id>" +
                              more + Tag("settings", settings) + Tag("objects", objects))));
        // The data must know its app before Init is called with it.
        data->app_data = app;
        const auto started = Make<T>(scene_art->Root());
        // Takes out the scene of an earlier Start, so a test can play several in turn with only
        // the latest in the window.
        window->RemoveAll();
        // The scene is on the stage and stored in the fixture before Init runs.
        window->Add(scene = started);
        started->Init(data);
        return started;
    }

    // The stage beats before the scene is updated, and each update is given the same sixtieth of a
    // second, so results don't depend on the speed of the machine.
    void Frame(int count = 1)
    {
        for (int i = 0; i < count; i++) {
            Beat();
            scene->Update(DT);
        }
    }
    /// Runs frames until the condition holds. Returns their number, or -1 after ten seconds.
    template <class Condition>
    int FramesUntil(Condition&& holds)
    {
        // The condition is checked before the first frame, so the result is 0 if it already holds.
        // The last check comes after 600 frames, which are ten seconds.
        for (int frames = 0; frames <= 600; frames++, Frame())
            if (holds())
                return frames;
        return -1;
    }
    int FramesUntilState(int state)
    {
        return FramesUntil([&] { return scene->state == state; });
    }

    // Makes a touch that is down but unknown to the scene. The caller has to offer it with
    // CheckTouch before passing it to Lift.
    static Runtime::Ref<InputPoint> Finger(Runtime::Point at)
    {
        const auto touch = Runtime::Make<InputPoint>(at, 1);
        touch->SwitchState(InputPoint::STATE_DOWN);
        return touch;
    }
    /// Takes a touch through all its states. Returns the object that took it.
    Runtime::Ref<PlayObj> Tap(Runtime::Point at, double distance = 0)
    {
        const Runtime::Ref<InputPoint> touch = Finger(at);
        const Runtime::Ref<PlayObj> taker = scene->CheckTouch(touch);
        // Set once the touch has been taken, so the scene accepts it first and then learns how far
        // the finger has moved.
        touch->distance = distance;
        Lift(touch);
        return taker;
    }
    /// Takes a touch that is down through its remaining states.
    void Lift(const Runtime::Ref<InputPoint>& touch)
    {
        // The scene gets one frame in each state, because it follows a touch by looking at it
        // during updates. Skipping a state could hide the lift from it.
        for (const int state : {InputPoint::STATE_DOWN, InputPoint::STATE_UP,
                                InputPoint::STATE_WILL_BE_DELETED, InputPoint::STATE_DELETE}) {
            touch->SwitchState(state);
            Frame();
        }
        // One more frame with the touch marked as deleted, so the object that held it can let go.
        // A lift thus takes five frames.
        touch->deleted = true;
        Frame();
    }

    const Art art;
    // These are initialised before the constructor's body changes the values they are given.
    const Kept<Runtime::Ref<AppData>> kept_app{Data::current_app};
    const Kept<bool> kept_hints{Config::hints_enabled}, kept_bars{Config::custom_status_bar_enabled};
    const Kept<double> kept_x{Data::border_x}, kept_y{Data::border_y};
    const Runtime::Ref<AppData> app = Runtime::Make<AppData>();
    const Runtime::Ref<Runtime::Container> window = Runtime::Make<Runtime::Container>();
    // The smallest art that a scene is built from here: a root clip with its next button.
    const Runtime::Ref<Runtime::ClipLibrary> scene_art = Runtime::ClipLibrary::ReadOwn(ToBytes(
        "<clips><clip name='Scene'><clip name='btn_next' class='Velm.Kivoro.PlayButton' x='900' y='700'>"
        "<circle r='50' fill='red'/></clip></clip></clips>"));
    // The scene started last. It is null until Start has been called.
    Runtime::Ref<TemplatePlay> scene;
};

} // namespace Velm::Kivoro
