#pragma once

#include "core/Input/Input.h"
#include "core/Input/MultitouchInput.h"
#include "framework/CustomStatusBar/GuiStatusBar.h"
#include "framework/GamePlay/WrittenBranch.h"
#include "framework/Object/ObjectLook.h"
#include "framework/Object/PlayObj.h"

#include "runtime/input/Input.h"
#include "runtime/skeleton/SkeletonClock.h"

#include <functional>

namespace Velm::Kivoro
{

/// An open branch with a few loaded resources, helpers that build objects from elements, and a finger.
///
///     const auto card = Add<PlayCard>(Element(SQUARE, {300, 200}, Setting("scene_link", SceneRef(5))));
///     Tap({300, 200});
///     EXPECT_TRUE(card->goto_link);
///
/// It updates the added objects and passes touches to them, as a scene does. A test with its own scene sets
/// `step` and `offer`.
struct Playground : WrittenBranch
{
    enum // resources
    {
        SQUARE = 901, // a picture of 100 x 100
        SMALL,        // 20 x 20
        LABELLED,     // a vector clip, a disc of 100: "rest", "jump" and "wave" each play 10 frames
        DOG,          // a skeleton of 20 x 50 on its origin: "idle" loops, "hop" takes a second
        CHIME,        // sounds of half a second
        HUM
    };
    static constexpr double DT = 1.0 / 60;
    using Items = std::vector<std::pair<std::string, std::string>>;

    Playground()
    {
        Input::Destroy();
        Input::Init(stage);
        MultitouchInput::Init(stage);
        Data::border_x = 0;
        Write(Scene(START, 1, 0));

        std::string frames;
        for (const std::string label : {"rest", "jump", "wave"})
            frames += "<frame label='" + label + "'><clip frames='10'><frame at='10' do='stop'/>" +
                      "<circle cx='50' cy='50' r='50' fill='red'/></clip></frame>";
        const auto sound = Runtime::EncodeSound(std::vector<float>(44100, 0.1f), Runtime::SoundKind::WAV);
        Runtime::Files::Write(folder + "/app/sounds/SoundClick.wav", sound);
        Provide(SQUARE, "png", Png(100, 100));
        Provide(SMALL, "png", Png(20, 20));
        Provide(LABELLED, "swf", ToBytes("<clips><clip name='Ball'>" + frames + "</clip></clips>"));
        Provide(DOG, "zip", Runtime::MakeArchive(DogFiles()));
        Provide(CHIME, "mp3", sound);
        Provide(HUM, "mp3", sound);
    }
    ~Playground()
    {
        MultitouchInput::Init(nullptr);
        GuiStatusBar::status_bars.clear();
    }

    Runtime::Ref<Resource> Provide(int id, const std::string& extension, const Runtime::Bytes& bytes)
    {
        Put(std::to_string(id) + "." + extension, bytes);
        return Load(id, std::to_string(id) + "." + extension);
    }

    // Documents
    static std::string Res(int id) { return "res" + std::to_string(id); }
    static std::string SceneRef(int id) { return "[scene_id:" + std::to_string(id) + "]"; }
    static std::string Row(const std::string& keyword, const Items& items)
    {
        return Markup::Items(keyword, items);
    }
    static std::string Pair(const std::string& keyword, const std::string& value, const std::string& second)
    {
        return Row(keyword, {{"value", value}, {"second_value", second}});
    }
    static std::string Sounds(const std::string& keyword, int id)
    {
        return Setting(keyword, Res(id), "sound_res");
    }
    static std::string Moves(const std::string& keyword, const std::string& kind, Items items = {})
    {
        items.emplace_back("keyword", kind);
        return Row(keyword, items);
    }
    static std::string Element(int image, Runtime::Point at, const std::string& settings = "",
                               const std::string& more = "", const std::string& type = "image")
    {
        return Tag("object", Tag("type", type) + Tag("img_id", image ? Res(image) : "0") +
                                 Tag("pos_x", std::to_string(at.x)) + Tag("pos_y", std::to_string(at.y)) +
                                 Tag("settings", settings) + more);
    }

    template <class T = PlayObj>
    Runtime::Ref<T> Add(const std::string& element, Runtime::Ref<T> object = Runtime::Make<T>())
    {
        object->Init(Runtime::Xml::Read(element));
        stage->Add(object);
        objects.push_back(object);
        return object;
    }
    /// Creates a status bar that objects can find. Its value doesn't change by itself.
    static Runtime::Ref<PlayStatusBar> Bar(const std::string& id, double value)
    {
        Config::custom_status_bar_enabled = true;
        const auto bar = Runtime::Make<PlayStatusBar>();
        bar->id = id;
        bar->value = value;
        GuiStatusBar::status_bars.push_back(bar);
        return bar;
    }

    void Frame(int count = 1)
    {
        for (int i = 0; i < count; i++) {
            Input::Update();
            MultitouchInput::Update();
            Beat();
            MultitouchInput::Prepare();
            MultitouchInput::OfferNewPoints(offer);
            step();
            Runtime::SkeletonClock::Advance(DT);
        }
    }

    // Finger actions; each takes one frame
    void Press(Runtime::Point at) { Runtime::Input::TouchBegin(1, finger = at), Frame(); }
    void Move(Runtime::Point to) { Runtime::Input::TouchMove(1, finger = to), Frame(); }
    void Lift() { Runtime::Input::TouchEnd(1, finger), Frame(); }
    /// Drags, and then runs frames until the touch is deleted.
    void Drag(Runtime::Point from, Runtime::Point to) { Press(from), Move(to), Lift(), Frame(3); }
    void Tap(Runtime::Point at) { Drag(at, at); }

    std::vector<Runtime::Ref<PlayObj>> objects;
    std::function<void()> step = [this] {
        for (const auto& object : objects) {
            object->look.ChangeImageOnStatusChange();
            object->Update(DT);
            object->UpdateEffects(DT);
        }
    };
    std::function<void(const Runtime::Ref<InputPoint>&)> offer = [this](const auto& point) {
        Runtime::Ref<PlayObj> best;
        int best_score = PlayObj::TOUCH_NO;
        for (auto object = objects.rbegin(); object != objects.rend(); ++object) {
            if (const int score = (*object)->TestTouch(point); score > best_score) {
                best = *object;
                best_score = score;
            }
        }
        if (best && best->can_set_touch)
            best->SetTouch(point);
    };
    Runtime::Point finger;
    Kept<double> border{Data::border_x}, assets_scale{Config::global_assets_scale};
};

} // namespace Velm::Kivoro
