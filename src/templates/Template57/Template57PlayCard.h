#pragma once

#include "framework/Object/PlayObj.h"

namespace Velm::Kivoro
{

/// Something to find in the magic scene. A touch may pay coins or raise a status bar; a card with a price has
/// to be bought first.
class Template57PlayCard : public PlayObj
{
public:
    /// `ordinal` counts the scene's cards from 0.
    Template57PlayCard(int scene_id, int ordinal);

    void Init(const Runtime::Xml& xml = {}) override;
    int TestTouch(const Runtime::Ref<InputPoint>& touch) override;
    void SetTouch(const Runtime::Ref<InputPoint>& touch) override;
    void SetStatusToSpecificValue() override;
    bool IsDone() const override { return clicked; }

    bool IsLocked() const;
    /// Returns true unless the card is hidden or a status bar is too low for it.
    bool MayBeShown() const { return !hidden_object && !status_locked && IsVisible(); }
    /// Changes the status bars as the card's settings ask for when the scene starts with it.
    void GiveStartStatus();
    void StopStartSounds();

    bool clicked = false; // it has been touched or bought

private:
    void InitLock();
    void OnObjectUnlocked(const Runtime::Ref<PlayObj>&);
    void GiveStatus();

    const std::string coins_key;
    int coins_on_click = 0; // a negative amount is its price
    bool give_status_once = true;
};

} // namespace Velm::Kivoro
