/*
 * Runs a screen with one back button, whose click completes the scene; `Init` decides beforehand
 * which scene comes next.
 */
#include "templates/Template2/Template2Play.h"

#include "data/AppData/AppData.h"
#include "framework/GamePlay/TemplatePlayInitializer.h"

namespace Velm::Kivoro
{

using namespace Runtime;

const SceneKind<Template2Play> REGISTERED(2);

Template2Play::Template2Play(const Symbol& art)
    : TemplatePlay(art)
    , btn_back(RequiredChild<PlayButton>("btn_back"))
{
}

void Template2Play::Init(const Ref<TemplateData>& data)
{
    TemplatePlay::Init(data);
    // A `next_scene` that is already set is kept. Without a start scene it stays 0.
    if (const Ref<TemplateData> start = data->app_data.Lock()->template_start; start && next_scene == 0)
        next_scene = start->scene_id; // back, and not on to the next branch
}

void Template2Play::Update(double dt)
{
    TemplatePlay::Update(dt);
    if (btn_back->Clicked())
        state = STAT_COMPLETED;
}

} // namespace Velm::Kivoro
