#pragma once

#include "framework/Object/PlayObj.h"

#include "runtime/display/TextField.h"

namespace Velm::Kivoro
{

/// A sticker of the sticker book. Below its level it is grey and wears that level in a star; from then on it
/// can be moved about the page.
class Template35PlaySticker : public PlayObj
{
public:
    explicit Template35PlaySticker(
        const Runtime::Symbol& art = Runtime::Symbol::Named("Velm.Kivoro.Template35.Template35PlaySticker"));

    void Init(const Runtime::Xml& xml = {}) override;
    void InitLevel(int level);
    /// Opens or closes it by the player's level. A closed one is shown in greys if `gray_scale` is true, and
    /// otherwise as a silhouette.
    void ApplyLevel(int level, bool gray_scale);
    /// Lets a sticker that is open and was never touched pulse, and keeps all others still.
    void InitIdleAnimation();

    void SetTouch(const Runtime::Ref<InputPoint>& touch) override;
    void GoToLink() override;
    void Update(double dt) override;

    int unlock_level = -1;
    bool locked = false;
    bool clicked = false; // it has been touched at least once
    int indx = 0;         // its saved depth on the page
    bool allow_to_move = false;
    const Runtime::Ref<Runtime::Clip> star_bg;
    const Runtime::Ref<Runtime::TextField> sticker_level;

private:
    void ConvertToGray(bool gray_scale);
    Runtime::Ref<Runtime::Picture> CopyPixels() const;
    void Drag();
    /// Keeps the badge at its own size and unmirrored, whatever the sticker's scale.
    void Normalize();

    const Runtime::Point badge_scale;
    Runtime::Point built_scale;
    Runtime::Point drag_offset; // from the finger to the sticker
    bool not_draw_if_locked = true;
    Runtime::Ref<PlaySound> place_sound;
    Runtime::Ref<PlaySound> pop_sound;
    const Runtime::Ref<PlaySound> wrong_sound;
};

} // namespace Velm::Kivoro
