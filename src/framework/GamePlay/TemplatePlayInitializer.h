#pragma once

#include "data/Resources/Resource.h"
#include "framework/Scene/TemplatePlay.h"

namespace Velm::Kivoro
{

/// Makes scenes by their template numbers. It knows the kinds that have registered themselves, see
/// `SceneKind`.
class TemplatePlayInitializer
{
public:
    /// A new scene whose `Init` has not run yet. None, and an error in the log, for a number without a class.
    static Runtime::Ref<TemplatePlay> Init(const Runtime::Ref<TemplateData>& scene);

    using Maker = Runtime::Ref<TemplatePlay> (*)(const Runtime::Symbol& art);
    /// Throws when the number is taken, which ends the program as it starts.
    static void Register(int template_number, Maker maker);
};

/// Makes a kind of scene known. One line beside its class is all that the hub needs to play it:
///
///     const SceneKind<Template20Play> REGISTERED(20);
///
/// A constructor that takes art gets the clip "Velm.Kivoro.Template20.Template20Play", or an absent one.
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
