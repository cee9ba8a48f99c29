#pragma once

#include "framework/ObjectKinds/PlayTool.h"

// The tools of the hair salon. They hold their settings and play their sounds and effects; the scene decides
// what they do to the hair.

namespace Velm::Kivoro
{

class Template52PlayTool : public PlayTool
{
public:
    enum ToolType
    {
        TOOL_NONE = 0,
        TOOL_COMB = 200,
        TOOL_SCISSORS,
        TOOL_RAZOR,
        TOOL_HAIRDRYER,
        TOOL_HAIR_SHAPER,
        TOOL_RESET
    };

    /// The keywords name the settings of its effect and its action sound. The latter may be null.
    Template52PlayTool(ToolType tool_type, const char* effect_keyword, const char* sound_keyword);

    void Init(const Runtime::Xml& xml = {}) override;
    /// Plays its effect, and its action sound unless that is still playing.
    void PlayInteractiveEffect() override;
    /// Stops the sounds that it makes while it works.
    virtual void StopWorking();

    /// Returns the diagonal of its area on the stage, as if the tool were not turned.
    Runtime::Point AreaDiagonal() const;

    const ToolType tool_type;
    Runtime::Ref<Runtime::Clip> brush_area; // never seen; null for the scissors and the dryer
    Runtime::Ref<PlaySound> sound_action;

private:
    void InitArea(double area_scale);

    const char* const effect_setting;
    const char* const sound_setting;
};

class Template52PlayScissors : public Template52PlayTool
{
public:
    Template52PlayScissors();
    void Init(const Runtime::Xml& xml = {}) override;

    bool setting_cut_trail = false;
};

class Template52PlayComb : public Template52PlayTool
{
public:
    Template52PlayComb();
    void Init(const Runtime::Xml& xml = {}) override;

    double setting_brush_strength = 1; // degrees a frame
    int max_rotation = 180;
    bool flip_hair = false;
};

class Template52PlayRazor : public Template52PlayTool
{
public:
    Template52PlayRazor();
};

class Template52PlayHairdryer : public Template52PlayTool
{
public:
    Template52PlayHairdryer();
    void Init(const Runtime::Xml& xml = {}) override;
    /// Plays the click effect, and starts the looping sound from its beginning.
    void StartBlowing();
    void StopWorking() override;
    /// Turns the side that has the working point towards `hairs_center`.
    void RotateToDirection(const Runtime::Ref<InputPoint>& touch) override;

    int dry_strength = 25;
    std::optional<Runtime::Point> hairs_center; // in the object layer
    Runtime::Ref<PlaySound> on_hold;
};

/// Gives strands another picture: curls, or a colour.
class Template52PlayHairShaper : public Template52PlayTool
{
public:
    Template52PlayHairShaper();
    void Init(const Runtime::Xml& xml = {}) override;

    Runtime::Ref<Runtime::Picture> image_hair; // null if its setting names none
};

/// Gives strands their own picture back.
class Template52PlayResetHairShapeTool : public Template52PlayTool
{
public:
    Template52PlayResetHairShapeTool();
};

} // namespace Velm::Kivoro
