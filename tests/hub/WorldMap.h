#pragma once

#include "core/Hand.h"
#include "core/Storage/Data.h"
#include "core/UI/Art.h"
#include "hub/AppData/AppDataBumbleglen.h"
#include "hub/AppData/BranchManager.h"
#include "hub/Common/PlayCharacter.h"
#include "hub/MapTemplate/PlayMapTemplate.h"
#include "hub/MoreApps.h"
#include "hub/Resources/ResourceList.h"
#include "hub/Resources/SoundManager.h"

#include "runtime/data/Json.h"
#include "runtime/skeleton/SkeletonClock.h"

#include <functional>

namespace Velm::Bumbleglen
{

/// Returns the list's entry whose `key` has this text. Changes to it affect the list.
inline Runtime::Value Entry(const Runtime::Value& list, const char* key, const std::string& text)
{
    for (const Runtime::Value& entry : list.Items())
        if (entry[key].Text() == text)
            return entry;
    throw Runtime::Error("no entry " + text);
}

/// The shipped world map with its branch list, without the shell and with no branch on the device. Nothing of
/// it is on the stage, so no time goes into drawing.
struct WorldMap : Hand
{
    using Window = Quibbo::MoreApps::MoreApps;
    static constexpr double DT = 1.0 / 60;

    /// `change` may alter the map's document before it is loaded.
    explicit WorldMap(const std::function<void(Runtime::Value&)>& change = {})
    {
        using namespace Runtime;
        SetLogHook([this](std::string_view line) { log.append(line).append("\n"); });
        const std::string shipped = Files::Join(Device::ProgramFolder(), "app/");
        for (const char* name : {"map", "characters", "branch_data.json"})
            std::filesystem::create_symlink(shipped + name, folder + "/app/" + name);
        Value document = Json::Read(Files::ReadText(shipped + "app_data.json"));
        GiveBunnyTestIcons(document);
        if (change)
            change(document);
        Files::WriteText(folder + "/app/app_data.json", Json::Write(document));
        Data::SetSize(1024, 768);

        AppDataBumbleglen::Init();
        for (int i = 0; i < 10 && AppDataBumbleglen::state != AppDataBumbleglen::STAT_READY; i++) {
            Beat();
            AppDataBumbleglen::Update(DT);
        }
        offer = [this](const Ref<InputPoint>& point) {
            finger = point;
            window ? window->CheckTouch(point) : map && map->CheckTouch(point);
        };
    }
    ~WorldMap()
    {
        AppDataBumbleglen::Destroy();
        BranchManager::Reset();
        Runtime::SetLogHook(nullptr);
    }

    /// The bunny gets a fixed row of ten icons, so that the shipped worlds can be rearranged freely.
    static void GiveBunnyTestIcons(const Runtime::Value& document)
    {
        Runtime::Value icons =
            Entry(document["templates"], "character", PlayCharacter::CHAR_BUNNY_NIB)["icons"];
        icons.Items().clear();
        for (const std::string keyword :
             {"farm", "picnic", "toys", "garden", "shapes", "music", "sea", "town", "space", "snowman"})
            icons.Items().push_back(Runtime::Json::Read(R"({"name": ")" + keyword + R"(", "res": "icon_)" +
                                                        keyword + R"(", "keyword": ")" + keyword + R"("})"));
    }

    void ShowWindow()
    {
        window = Runtime::Symbol::Named("Velm.Quibbo.MoreApps").New<Window>();
        window->Show();
    }
    /// Shows only the bunny's map, at rest on its first icon.
    void ShowBranchMap()
    {
        const Runtime::Value data = AppDataBumbleglen::GetCharacterTemplate(PlayCharacter::CHAR_BUNNY_NIB);
        const auto character = Runtime::Make<PlayCharacter>();
        character->InitWithJSON(data["character_data"]);
        map = Runtime::Symbol::Named("Velm.Bumbleglen.PlayMapTemplate").New<PlayMapTemplate>();
        map->Init(data);
        map->SetCharacter(character);
        map->Start(false);
        Settle();
    }

    void Play(int frames = 1)
    {
        for (int i = 0; i < frames; i++) {
            Frame();
            if (window)
                window->Update(DT);
            else if (map)
                map->Update(DT);
            SoundManager::Update(DT);
            Runtime::SkeletonClock::Advance(DT);
        }
    }
    /// Runs frames until the condition holds. Returns their number, or 1000 if it never holds.
    int PlayUntil(const std::function<bool()>& is_reached)
    {
        int frames = 0;
        for (; frames < 1000 && !is_reached(); frames++)
            Play();
        return frames;
    }
    void Settle()
    {
        PlayUntil([this] { return map->snapping.state == Snapping::SNAPPING_STATE_NONE; });
    }
    /// Presses a finger, moves it by one step per frame and releases it. Returns once the release is handled.
    void Stroke(Runtime::Point at, const std::vector<double>& steps)
    {
        Press(at);
        Play(2);
        for (const double step : steps) {
            at.x += step;
            Move(at);
            Play();
        }
        Lift(at);
        PlayUntil([&] { return finger->deleted; });
    }
    void Tap(Runtime::Point at) { Stroke(at, {}); }

    static int Playings(const std::string& sound)
    {
        return int(std::count_if(SoundManager::effects.begin(), SoundManager::effects.end(),
                                 [&](const auto& effect) { return effect->name == sound; }));
    }
    bool Logged(const std::string& text) const { return log.find(text) != std::string::npos; }

    Art art;
    std::string log;
    Runtime::Ref<InputPoint> finger; // the most recent touch
    Runtime::Ref<Window> window;
    Runtime::Ref<PlayMapTemplate> map;
};

} // namespace Velm::Bumbleglen
