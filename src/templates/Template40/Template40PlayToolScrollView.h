#pragma once

#include "framework/SceneButtons/PlayButton.h"
#include "templates/Template40/Template40PlayTool.h"

namespace Velm::Kivoro
{

/// Shows a long column or row of tools through a band between two buttons. A drag along the band or a held
/// button moves all tools; a drag across it takes a tool out.
class Template40PlayToolScrollView : public Runtime::Container
{
public:
    // "scrollable_tools"
    static constexpr const char* SETTING_TOOL_SCROLL_NONE = "template_40_setting_scrollable_tools_none";
    static constexpr const char* SETTING_TOOL_SCROLL_VERTICAL =
        "template_40_setting_scrollable_tools_vertical";
    static constexpr const char* SETTING_TOOL_SCROLL_HORIZONTAL =
        "template_40_setting_scrollable_tools_horizontal";

    enum // `current_state`
    {
        STAT_DISABLED,
        STAT_STATIC,
        STAT_DETECTING, // a finger is in the band and has hardly moved
        STAT_DRAGGING,  // it has pulled a tool out
        STAT_SCROLLING,
        STAT_RELEASED, // the tools glide on
        STATE_SCROLL_BTN
    };
    using Tools = std::vector<Runtime::Ref<Template40PlayTool>>;

    Template40PlayToolScrollView(const std::string& mode, const Tools& tools);

    /// Returns true if the mode asks for no bar, or if there are no tools.
    bool IsNotNeeded() const { return !axis || m_tools.empty(); }
    /// Places the buttons, whose art points up from their top left corner, and clips the tools.
    void Init(const Runtime::Ref<PlayButton>& begin, const Runtime::Ref<PlayButton>& end);

    /// Call it for every new touch. Returns true for one inside the band; the caller then sets the active
    /// tool.
    bool CheckTouch(const Runtime::Ref<InputPoint>& touch);
    /// Tells the bar which tool that touch has grabbed, or null. The tool is no longer clipped.
    void SetActiveTool(const Runtime::Ref<Template40PlayTool>& tool);
    void UpdateScrollView(double dt);

    int current_state = STAT_DISABLED;
    double scroll_curr = 0;                        // the offset of all tools along the axis
    const Runtime::Ref<Runtime::Shape> touch_area; // the band; it is also the tools' mask

private:
    Runtime::Rect MeasureTools() const;
    Runtime::Rect PlaceButtons(const Runtime::Rect& box);
    /// Clips a tool again, and ends whatever the bar is doing.
    void AddTool(Template40PlayTool& tool);
    void StartButtonScroll(PlayButton& button, double first_step);
    void Detect();
    void MoveTools(double step);
    void Release();
    void ClipReturnedTools();

    double Runtime::Point::*axis = nullptr;
    const Tools m_tools;
    std::vector<Runtime::Point> initial_tools_positions;
    Runtime::Ref<PlayButton> m_btn_scroll_begin;
    Runtime::Ref<PlayButton> m_btn_scroll_end;
    Runtime::Ref<Template40PlayTool> m_active_tool;
    Runtime::Ref<InputPoint> touch;

    double scroll_min = 0; // the offset that shows the first tool; the larger one
    double scroll_max = 0; // the offset that shows the last
    double pixels_swiped = 0;
    double time_swiped = 0; // seconds
    double vel = 0;         // a drag's average speed a second, or else the step in one frame
    double acc = 0;         // the speed a second at which the glide goes on
};

} // namespace Velm::Kivoro
