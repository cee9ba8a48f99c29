#pragma once

namespace Velm::Kivoro
{

class PlayObj;

/// Draws the child's eye to a tool that lies idle: every four seconds the tool plays its click animation
/// twice.
class ToolReminder
{
public:
    /// Call it in every frame in which the tool is idle. The countdown pauses in the other frames.
    void Update(PlayObj& tool, double dt);

private:
    double idle_timer = 0;         // seconds since the last reminder
    double notification_timer = 0; // seconds since the first of the two animations
    bool first_played = false;
};

} // namespace Velm::Kivoro
