#pragma once

#include <string>

namespace Velm::Builder
{

class EditorObj;

/// The one place that lists every setting that a scene object can have, with its defaults, its widget and its
/// title. Each function declares one table on an object. Declaring a setting again refreshes its title and
/// its choices and keeps its values.
namespace SettingTables
{

// What every object has, in the order of declaration
void DeclareAnimations(EditorObj& object);
void DeclareMain(EditorObj& object);
void DeclareSounds(EditorObj& object);
void DeclareEffects(EditorObj& object);
void DeclareStatusBars(EditorObj& object); // only while custom status bars are enabled
void DeclareClosing(EditorObj& object);

// What depends on the object's image
void DeclareFrames(EditorObj& object, int frame_count);
void DeclareClipAnimations(EditorObj& object);
void DeclareSkeletonAnimations(EditorObj& object);
void DeclareSoundEvent(EditorObj& object, const std::string& event);
void DeclareActionsForOthers(EditorObj& object);

// What a lock has
void DeclareUnlockSound(EditorObj& object);
void DeclareLevelDisplay(EditorObj& object);

} // namespace SettingTables

} // namespace Velm::Builder
