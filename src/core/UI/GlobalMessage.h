#pragma once

#include "core/UI/TextObj.h"

namespace Velm
{

/// A toast: a short text shown over everything for three seconds. A new message replaces the previous one.
class GlobalMessage : public Runtime::Clip
{
public:
    enum
    {
        STAT_DISABLED,
        STAT_ANIM_IN,
        STAT_ENABLED,
        STAT_ANIM_OUT
    };
    static constexpr double DEFAULT_TIMEOUT = 3; // seconds

    explicit GlobalMessage(const Runtime::Symbol& art);

    static void Show(const std::string& message);
    void ShowLocal();
    void Update(double dt);

    static inline Runtime::Weak<GlobalMessage> msg_obj; // the latest instance; it shows the messages

    int state = STAT_DISABLED;
    double timeout = 0; // seconds left
    const Runtime::Ref<TextObj> obj;
};

} // namespace Velm
