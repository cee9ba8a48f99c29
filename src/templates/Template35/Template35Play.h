#pragma once

#include "framework/Scene/TemplatePlay.h"
#include "templates/Template35/Template35PlaySticker.h"

namespace Velm::Kivoro
{

/// The sticker book. Each level opens a sticker, and the page keeps the places to which the child has moved
/// them. It is played as a scene, or over the running scene when a new level is collected.
class Template35Play : public TemplatePlay
{
public:
    explicit Template35Play(const Runtime::Symbol& art);

    void Init(const Runtime::Ref<TemplateData>& data) override;
    void InitObject(const Runtime::Xml& xml) override;
    void Update(double dt) override;
    void KeepWork() override;

    const Runtime::Ref<PlayButton> btn_continue;
    std::vector<Runtime::Ref<Template35PlaySticker>> stickers; // from back to front

private:
    std::string Key(const std::string& ending) const;
    void RestorePlace(const Runtime::Value& saved);
    void SavePlayProgress();
    void RaiseTouchedSticker();

    bool setting_picked_on_top = false;
};

} // namespace Velm::Kivoro
