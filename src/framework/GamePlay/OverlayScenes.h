#pragma once

namespace Velm::Kivoro
{

/// The interfaces of the two kinds of scene that the game window opens over another scene. Their classes
/// derive from one of these as well as from `TemplatePlay`.
class StickerBookScene
{
public:
    virtual void SavePlayProgress() = 0; // saves the stickers and their positions

protected:
    ~StickerBookScene() = default;
};

class RewardsScene
{
public:
    virtual void GiveCoinsReward() = 0; // must pay only once, however often it is called

protected:
    ~RewardsScene() = default;
};

} // namespace Velm::Kivoro
