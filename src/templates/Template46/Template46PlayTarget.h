#pragma once

#include "framework/Object/PlayObj.h"

namespace Velm::Kivoro
{

/// The thing that lies under the right cup.
class Template46PlayTarget : public PlayObj
{
public:
    /// Puts it under the cup, so that both stand on the same line.
    void ShowOrHideTarget(const PlayObj& cup, bool visible);
    double RestingHeight() const;
    bool IsHintedWhileHidden() const override { return was_revealed; }

    bool was_revealed = false; // after a wrong choice; until then the hint must not give it away
};

} // namespace Velm::Kivoro
