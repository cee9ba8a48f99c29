#pragma once

#include "framework/Scene/Lives.h"
#include "framework/Scene/TemplatePlay.h"
#include "templates/Template21/Template21PlayArea.h"
#include "templates/Template21/Template21PlayCard.h"
#include "templates/Template21/Template21PlayTool.h"

namespace Velm::Kivoro
{

/// Find the right objects among wrong ones, by tapping them or by dragging a tool over them. A wrong one
/// costs a life. The scene is won when all right ones are found, or with "auto_end" after a time.
class Template21Play : public TemplatePlay
{
public:
    enum // `state`; the scene plays in these two, and not in `STAT_ENABLED`
    {
        STAT_NO_TOOL = 101,
        STAT_TOOL = 102
    };

    explicit Template21Play(const Runtime::Symbol& art);

    void Init(const Runtime::Ref<TemplateData>& data) override;
    void InitObject(const Runtime::Xml& xml) override;
    void RefreshHintActions(const Runtime::Ref<Hint>& hint) override;
    Runtime::Ref<PlayObj> CheckTouch(const Runtime::Ref<InputPoint>& touch) override;
    void Update(double dt) override;
    void FreezeEnded() override;

    std::vector<Runtime::Ref<Template21PlayCard>> cards;
    Lives lives;
    Runtime::Ref<Template21PlayTool> tool; // null if the cards are tapped
    Runtime::Ref<PlayObj> tool_part;       // what the tool must pick up before it works, or null
    const Runtime::Ref<Template21PlayArea> tool_active_area;

private:
    bool CanBeFound(const Template21PlayCard& card) const;
    void ShuffleCards();
    void ResumePlay();
    bool IsPlaying() const { return state == STAT_NO_TOOL || state == STAT_TOOL; }

    void UpdateTool();
    void CardClicked(Template21PlayCard& card); // judges it
    void DecrementLives();
    void CheckIfAutoEnd(double dt);
    void CheckIfAllFound();
    void EndGame(bool completed = true);

    bool auto_end = false;
    double time_to_end = 0; // seconds
    bool show_popup_to_continue = false;
    bool setting_background_is_wrong = false;
    Runtime::Ref<SettingData> effect_data; // played when a touch hits nothing
};

} // namespace Velm::Kivoro
