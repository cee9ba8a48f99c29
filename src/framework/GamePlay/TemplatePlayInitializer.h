#pragma once

#include "data/Resources/Resource.h"
#include "framework/Scene/TemplatePlay.h"

namespace Velm::Kivoro
{

/// Creates scenes by template number. Each kind of scene registers itself through `SceneKind`.
class TemplatePlayInitializer
{
public:
    /// Returns a new scene whose `Init` has not run yet. For a number without a class it logs an error and
    /// returns null.
    static Runtime::Ref<TemplatePlay> Init(const Runtime::Ref<TemplateData>& scene);

    using Maker = Runtime::Ref<TemplatePlay> (*)(const Runtime::Symbol& art);
    /// Throws if the number is already registered, which ends the program at start-up.
    static void Register(int template_number, Maker maker);
    /// Returns the registered template numbers in ascending order.
    static std::vector<int> Kinds();
};

/// Registers a kind of scene. This one line beside its class is all that the hub needs to play it:
///
///     const SceneKind<Template20Play> REGISTERED(20);
///
/// If the constructor takes a `Symbol`, it receives the clip "Velm.Kivoro.Template20.Template20Play", or an
/// absent symbol if there is no such clip.
template <class T>
struct SceneKind
{
    explicit SceneKind(int template_number) { TemplatePlayInitializer::Register(template_number, New); }

    static Runtime::Ref<TemplatePlay> New([[maybe_unused]] const Runtime::Symbol& art)
    {
        if constexpr (requires { new T(art); })
            return Runtime::Make<T>(art);
        else
            return Runtime::Make<T>();
    }
};

} // namespace Velm::Kivoro
