#pragma once

#include "framework/Scene/TemplatePlay.h"
#include "templates/Template49/Template49PlayCard.h"

namespace Velm::Kivoro
{

/// The harvest: crops ripen over real minutes, and each pays when it is collected. The child leaves by the
/// next button. A scene without one ends when every crop has been collected once, and shows the button only
/// when all are growing, so that nobody has to wait for them.
class Template49Play : public TemplatePlay
{
public:
    using TemplatePlay::TemplatePlay;

    void Init(const Runtime::Ref<TemplateData>& data) override;
    void InitObject(const Runtime::Xml& xml) override;
    void Update(double dt) override;

    std::vector<Runtime::Ref<Template49PlayCard>> cards;
};

} // namespace Velm::Kivoro
