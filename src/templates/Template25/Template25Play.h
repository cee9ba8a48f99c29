#pragma once

#include "ads/Networks/KidozPanelWatch.h"
#include "framework/BranchMap/MapScene.h"
#include "framework/BranchMap/MapScroll.h"
#include "framework/BranchMap/Template25PlayForeground.h"
#include "templates/Template25/Template25PlayPlayer.h"
#include "templates/Template25/Template25PlayRandomObject.h"

namespace Velm::Kivoro
{

class PlayImage;

/// The map of a branch: a wide picture to scroll, with links to the branch's games. It ends when a link opens
/// or the home button is pressed.
class Template25Play : public MapScene
{
public:
    explicit Template25Play(const Runtime::Symbol& art);

    void Init(const Runtime::Ref<TemplateData>& data) override;
    void InitObject(const Runtime::Xml& xml) override;
    void InitHint(const Runtime::Ref<Hint>& hint) override;
    void RefreshHintActions(const Runtime::Ref<Hint>& hint) override;
    Runtime::Ref<PlayObj> CheckTouch(const Runtime::Ref<InputPoint>& touch) override;
    void Update(double dt) override;
    void CheckIfDisappeared() override;
    void KeepWork() override;
    void Stop() override;

    void SavePlayProgress(); // saves the scroll position
    void SetImageLocksCallbacks(PlayImage& image);

    std::vector<Runtime::Ref<Template25PlayForeground>> foregrounds;
    std::vector<Runtime::Ref<Template25PlayRandomObject>> random_objects; // not yet paid
    std::vector<Runtime::Ref<Template25PlayPlayer>> players;

private:
    void InitLink(const Runtime::Xml& xml);
    void InitGift(const Runtime::Xml& xml);
    void InitRandomObject(const Runtime::Xml& xml);
    template <class T>
    Runtime::Ref<T> NewStatusObject(const Runtime::Xml& xml); // shown by the window, updated here
    void RemoveInvisibleLinks();
    void InitMapScroll();
    void InitWalkingArea();
    void PayCollected(bool at_once = false);
    std::string PositionKey() const;

    void TryOpenBranch(Template25PlayButton& link);
    void OpenBranch(Template25PlayButton& link);
    void OpenPromoScene(Template25PlayButton& link);
    /// Nullopt if the scene is missing or they form a loop.
    std::optional<int> SkipPromoScenes(int scene_id) const;
    void BranchUnlocking(const Runtime::Ref<PlayObj>& object);
    void BranchUnlocked(const Runtime::Ref<PlayObj>& object);
    void UnlockingImageCallback(const Runtime::Ref<PlayObj>& image);

    MapScroll scroll;
    double playTime = 0;          // when the map opened, in milliseconds since the program started
    bool auto_open_branch = true; // a link opens automatically when it is unlocked
    bool is_unlocking_branches = false;

    KidozPanelWatch kidoz_panel;
};

} // namespace Velm::Kivoro
