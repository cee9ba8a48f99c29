#pragma once

#include "framework/Object/PlayObj.h"

#include "runtime/display/TextField.h"

namespace Velm::Kivoro
{

/// The card of one day of the daily bonus. Its clip is drawn at twice the size at which it is shown.
class Template32RewardPlay : public PlayObj
{
public:
    explicit Template32RewardPlay(const Runtime::Symbol& art);

    /// Without an element the card keeps its own art and its place in the scene's clip.
    void Init(const Runtime::Xml& xml = {}) override;
    void GoToLink() override {} // the scene follows the link when the card is collected

    /// Writes the day and the amount, or hides them and the coin.
    void ShowTexts(const std::string& day, int reward, bool visible);
    void ShowCollected(bool visible);
    /// Replaces all that the card shows with one picture. Later changes to its children are not seen.
    void ConvertToBitmap();

    // Each may be null
    const Runtime::Ref<Runtime::TextField> txt_reward;
    const Runtime::Ref<Runtime::TextField> txt_dayNum;
    const Runtime::Ref<DisplayObject> collected;
    const Runtime::Ref<DisplayObject> coin;

private:
    void FitImage();
};

} // namespace Velm::Kivoro
