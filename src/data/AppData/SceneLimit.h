#pragma once

namespace Velm::Kivoro
{

class TemplateData;

/// A scene with too many objects would freeze the hub. It counts as broken and is never played.
namespace SceneLimit
{

constexpr int MOST_OBJECTS = 5000; // buttons included

bool IsExceeded(const TemplateData& scene);
/// The same for a scene that is about to be played: when it returns true it has logged one line.
bool Refuses(const TemplateData& scene);

} // namespace SceneLimit

} // namespace Velm::Kivoro
