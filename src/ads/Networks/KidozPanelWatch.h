#pragma once

namespace Velm::Kivoro
{

class TemplatePlay;

/// Pauses a scene's music while the Kidoz panel covers it. The start scene and the map each keep one.
class KidozPanelWatch
{
public:
    /// Does nothing in the hub or without ads.
    void Update(const TemplatePlay& scene);

private:
    bool was_expanded = false;
};

} // namespace Velm::Kivoro
