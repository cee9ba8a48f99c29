#pragma once

#include "runtime/base/Geometry.h"
#include "runtime/base/Ref.h"

#include <functional>
#include <string>
#include <vector>

namespace Velm::Quibbo
{
class Quibbo;
}

namespace Velm::Kivoro
{
class GamePlay;
class TemplateData;
} // namespace Velm::Kivoro

namespace Drive
{

/// Opens and closes a branch without going through the world map. Scripts and tests use it.
class Shortcuts
{
public:
    /// `beat` runs one frame of the hub.
    Shortcuts(Velm::Quibbo::Quibbo& hub, std::function<void()> beat);

    /// Opens a branch of the list and returns once its scene plays. `scene` is a title or an id, or empty for
    /// the scene on which the branch opens by itself. Throws if there is no such branch or scene.
    void Open(const std::string& keyword, const std::string& scene = "");
    /// Like `Open`, but returns false instead of throwing if the branch shows another scene in its place.
    bool TryOpen(const std::string& keyword, const std::string& scene);
    /// Closes the branch, if one is open, and returns once the world map is back.
    void Close();
    /// Closes the branch and shows that friend's world anew. On the main map it stays there.
    void ChangeWorld(const std::string& character);

    /// Returns the game window, or null if no branch is open.
    Runtime::Ref<Velm::Kivoro::GamePlay> Window() const;
    /// Returns true if the scene of that id is on the screen.
    bool IsShowing(int scene_id) const;

private:
    void Await(const std::function<bool()>& condition, const std::string& failure);
    bool IsAtRest() const;

    Velm::Quibbo::Quibbo& hub;
    const std::function<void()> beat;
};

/// Makes a game window that was just shown begin with that scene, as if a link in its first scene led there.
void BeginWith(Velm::Kivoro::GamePlay& window, const Runtime::Ref<Velm::Kivoro::TemplateData>& scene);

/// Returns the centres of the visible objects in the front scene, as targets for a `Toddler`.
std::vector<Runtime::Point> ObjectPlaces(const Runtime::Ref<Velm::Kivoro::GamePlay>& window);

} // namespace Drive
