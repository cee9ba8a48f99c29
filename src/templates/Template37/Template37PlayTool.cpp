/*
 * A tool that answers a catch with a sound for right or wrong and runs its reminder only while
 * nobody holds it.
 */
#include "templates/Template37/Template37PlayTool.h"

namespace Velm::Kivoro
{

using namespace Runtime;

void Template37PlayTool::Init(const Xml& xml)
{
    PlayTool::Init(xml);
    startPos = transf->initial_pos;
    correct_sound = AddSound("correct_sound", SettingData::DEFAULT_SND_CORRECT);
    wrong_sound = AddSound("wrong_sound", SettingData::DEFAULT_SND_WRONG);
}

void Template37PlayTool::Update(double dt)
{
    PlayTool::Update(dt);
    if (!touch)
        reminder.Update(*this, dt);
}

void Template37PlayTool::PlayCatchSound(bool correct)
{
    // Either sound may be null, and the catch is then silent.
    if (const Ref<PlaySound>& sound = correct ? correct_sound : wrong_sound)
        sound->Play();
}

} // namespace Velm::Kivoro
