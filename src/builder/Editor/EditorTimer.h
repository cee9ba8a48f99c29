#pragma once

#include "builder/Editor/EditorObj.h"

namespace Velm::Builder
{

/// A scene's countdown as the builder edits it. It has the art of `PlayTimer`, standing still.
class EditorTimer : public EditorObj
{
public:
    // What the builder offers for the bar
    static constexpr const char* SETTING_PROGRESS_BAR_DISABLED = "bar_disabled";
    static constexpr const char* SETTING_PROGRESS_BAR_SIMPLE = "bar_simple";
    static constexpr const char* SETTING_PROGRESS_BAR_TIME = "bar_time";

    EditorTimer();

    void Init() { transf->copying_enabled = false; } // a scene has one timer
    void InitWithXML(const Runtime::Xml& xml) override;
    void SetTime(int seconds); // a negative time changes nothing
    void Delete() override;

    bool deleted = false;
    const Runtime::Ref<DisplayObject> bar_bg, bar_progress;
    const Runtime::Ref<Clip> clock, time_field;
};

} // namespace Velm::Builder
