#pragma once

namespace Velm::Kivoro
{

/// What the game window asks of the two kinds of scenes that it opens over another one. Their classes derive
/// from one of these beside `TemplatePlay`.
class StickerBookScene
{
public:
    virtual void SavePlayProgress() = 0; // its stickers and their places

protected:
    ~StickerBookScene() = default;
};

class RewardsScene
{
public:
    virtual void GiveCoinsReward() = 0; // once, however often it is asked

protected:
    ~RewardsScene() = default;
};

} // namespace Velm::Kivoro
