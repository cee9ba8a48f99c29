#pragma once

#include "framework/ObjectKinds/LifeIcon.h"

namespace Velm::Kivoro
{

class TemplatePlay;

/// The lives of a scene, with one icon for each object of type "live". Icons go from the last to the first.
///
///     if (type == ObjectTypes::TYPE_LIVE) // in the scene's `InitObject`
///         lives.AddOnTop(*this, xml);
///     ...
///     if (lives.Lose() && lives.AreUsedUp()) // after a wrong move
///         LoseGame(show_popup_to_continue, RESTART_RULE_FIRST);
///
/// A scene without icons has no lives to lose, so they are never used up.
class Lives
{
public:
    // Building. Each of these adds one life.
    /// Builds an icon above the scene's object layer. By default touches pass through it.
    Runtime::Ref<LifeIcon> AddOnTop(TemplatePlay& scene, const Runtime::Xml& xml);
    /// Builds an icon in the object layer. By default it takes touches, and it fades in and out.
    Runtime::Ref<LifeIcon> AddFading(TemplatePlay& scene, const Runtime::Xml& xml);
    /// Takes an icon that the scene has built and shown itself.
    void Add(const Runtime::Ref<LifeIcon>& icon);

    /// How the icon of a lost life goes. One without a disappear animation is always hidden at once.
    enum Exit
    {
        ANIMATE,          // it starts its disappear animation
        STOP_AND_ANIMATE, // it stops its other animations first
        HIDE_AT_ONCE
    };
    /// Takes one life away. Returns false if there was none to take.
    bool Lose(Exit exit = ANIMATE);
    /// Gives one life back, and its icon plays its appear animation. Does nothing if none is missing.
    void WinBack();

    bool AreUsedUp() const { return !icons.empty() && lives_left == 0; }
    bool IsOneMissing() const { return lives_left < icons.size(); }
    /// Returns true if this is the image of the last icon. Objects that show it give a life back.
    bool IsLifeImage(int resource_id) const { return resource_id > 0 && resource_id == live_resource; }

    /// The scene updates the icons with its other objects. This is for scenes that advance them once more.
    void Update(double dt);

    std::vector<Runtime::Ref<LifeIcon>> icons; // in the order of the document
    size_t lives_left = 0;
    int live_resource = -1; // the id of the last icon's image
};

} // namespace Velm::Kivoro
