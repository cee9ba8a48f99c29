#pragma once

#include "runtime/base/Ref.h"

namespace Velm::Kivoro
{
class TemplateData;
class TemplatePlay;
} // namespace Velm::Kivoro

/// Fills in the fields that all kinds of scene have. `TemplatePlay::Init` calls both functions. They read the
/// settings in a fixed order, because a read may use the seeded random generator.
namespace Velm::Kivoro::SceneSetup
{

/// Resets the scene and sets up what it needs even without a document. Call it before any object is built.
void Begin(TemplatePlay& scene, const Runtime::Ref<TemplateData>& data);

/// Reads the settings for sounds, ads, buttons and losing. Call it after the objects have been built.
void ReadSettings(TemplatePlay& scene);

} // namespace Velm::Kivoro::SceneSetup
