#pragma once

#include "runtime/base/Value.h"

#include <vector>

namespace Runtime
{
class Clip;
}

namespace Velm::Builder
{

class EditorObj;

/// Builds what the builder's widgets offer for the settings of one object. Each result is a list of lists of
/// texts; titles and their keys are two lists side by side.
class SettingChoices
{
public:
    explicit SettingChoices(const EditorObj& object)
        : object(object)
    {
    }

    /// Returns the scenes of the open branch, without those of the listed templates, after "None", the shop
    /// and "More Apps". Inverted, it returns only the scenes of those templates.
    static Runtime::Value GetSceneList(const std::vector<int>& disabled_templates = {}, bool invert = false);
    /// Returns the scene list, then what may happen to an object when a scene is completed.
    static Runtime::Value GetSceneCompleteActionsList(const std::vector<int>& disabled_templates = {});
    static Runtime::Value GetPlatformsList();

    /// Returns the settings that a touch can be kept from, then the two kinds of touches.
    Runtime::Value GetSettingsList() const;
    /// Returns the object's animation settings, then its frame labels. Returns none for a vector clip when no
    /// clip is given, and for the skeleton of a smart object.
    Runtime::Value GetAnimationList(const Runtime::Clip* clip = nullptr) const;
    /// Returns the labels of the given vector clip, or the animations of the object's skeleton.
    Runtime::Value GetFrameLabelList(const Runtime::Clip* clip = nullptr) const;
    /// Returns the object's actions that may start an animation of another object's skeleton.
    Runtime::Value GetDragonBonesAnimationsList() const;
    /// Returns the skeleton's animations, then a range of seconds; none where `GetAnimationList` gives none.
    Runtime::Value GenerateListAndNumberData() const;

    /// Sorts the first two lists together by title, ignoring case. The first entry stays first.
    static void sortSceneList(Runtime::Value& lists);
    /// Returns the limits of a whole number, as a list: "0", "100", "int".
    static Runtime::Value RangeList(int least, int most);

private:
    const EditorObj& object;
};

} // namespace Velm::Builder
