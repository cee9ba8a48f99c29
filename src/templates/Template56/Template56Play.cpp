/*
 * Runs a rhythm game whose notes come from the song itself. While the base class loads the scene,
 * InitObject collects pads, start points and note elements; Init then pairs them and starts the
 * song. Each frame Update reads sound from about one flight time ahead, launches notes for pads
 * that hear a beat in it, scores the waiting touches and drops finished notes, in that order. A
 * note is held both here, to space the launches, and by its pad, for scoring.
 */
#include "templates/Template56/Template56Play.h"

#include "core/Debugging/ErrorLog.h"
#include "data/ObjectSubType.h"
#include "data/Resources/ResourceUtils.h"
#include "framework/GamePlay/TemplatePlayInitializer.h"
#include "framework/Scene/SceneNeeds.h"

#include "runtime/base/Numbers.h"

#include <algorithm>
#include <ranges>

namespace Velm::Kivoro
{

using namespace Runtime;

namespace
{

const SceneKind<Template56Play> REGISTERED(56);

constexpr double END_SECONDS = 2;
constexpr double SPEED_SETTING_UNIT = 4; // the "speed" that means a note speed of 1

// The gate between notes, in progress of their flight
constexpr double CHORD_WINDOW = 0.016; // notes launched within it fly together
constexpr double LEAST_GAP = 0.1;
constexpr double SPACE_SETTING_UNIT = 111; // the "space_between_notes" that adds a whole flight to the gap

} // namespace

Template56Play::Template56Play(const Symbol& art)
    : TemplatePlay(art)
{
    timeout = END_SECONDS;
}

void Template56Play::Init(const Ref<TemplateData>& data)
{
    TemplatePlay::Init(data);
    // A missing speed gives 5 / 4 = 1.25. Anything below 1 counts as 1, so the speed is at least
    // 0.25 and FlightTime never divides by zero.
    notes_speed = std::max(settings->GetInt("speed", "value", 5), 1) / SPEED_SETTING_UNIT;
    space_between_notes = settings->GetInt("space_between_notes", "value", 20);
    SceneNeeds::ForgetHidden(music_buttons);
    AssignTargets();
    scoring.coin_value = settings->GetInt("give_coins", "value", 5);
    settings->Get("give_exp"); // pads pay no experience, but the lookup may use the seeded random generator
    max_notes_at_same_time = settings->GetInt("max_notes_at_same_time", "value", 2);
    scoring.on_fire_after = settings->GetInt("on_fire_after", "value", 15);

    music = ResourceUtils::GetSoundFromSetting(settings->Get("music"), SettingData::DEFAULT_SND_EMPTY);
    if (!music || !music->sound) {
        ErrorLog::Report("Template56Play: the scene has no song");
        state = STAT_COMPLETED;
        return;
    }
    sounds.push_back(music); // the window pauses it whenever the scene stands still
    music->Play();
}

void Template56Play::InitObject(const Xml& xml)
{
    const auto number = [&](const char* name) {
        return Numbers::Or(Numbers::LeadingReal(xml.Child(name).Text()), 0);
    };
    switch (Numbers::Integer(xml.Child("subtype").Text())) {
    case ObjectSubType::TYPE_MUSIC_BUTTON:
        music_buttons.push_back(AddObject<Pad>(xml));
        break;
    case ObjectSubType::TYPE_TARGET:
        targets.push_back(
            {ResourceUtils::ParseID(xml.Child("img_id").Text()), {number("pos_x"), number("pos_y")}});
        break;
    case ObjectSubType::TYPE_NOTE: {
        // The sample only serves to learn the object_id that pads link to. The element is kept,
        // because each launch builds a new note from it.
        const auto sample = Make<Note>();
        sample->Init(xml);
        sample->StopSounds();
        notes_xml.push_back({sample->object_id, xml});
        break;
    }
    default:
        TemplatePlay::InitObject(xml);
    }
}

void Template56Play::AssignTargets()
{
    // Pads with the same picture are served in list order: of two start points for picture 7, the
    // second goes to the second such pad. A start point without a free pad is ignored.
    for (const StartPoint& start : targets) {
        const auto pad = std::ranges::find_if(music_buttons, [&](const Ref<Pad>& candidate) {
            return !candidate->target_point && candidate->target_id == start.target_id;
        });
        if (pad != music_buttons.end())
            (*pad)->target_point = start.target_pos;
    }
}

Ref<PlayObj> Template56Play::CheckTouch(const Ref<InputPoint>& touch)
{
    pending_touches.push_back(touch);
    return TemplatePlay::CheckTouch(touch);
}

void Template56Play::Update(double dt)
{
    TemplatePlay::Update(dt);
    std::erase_if(pending_touches, [](const Ref<InputPoint>& touch) { return touch->IsGone(); });
    if (state == STAT_ENABLED && music) {
        SpawnNotes(dt);
        CheckCollision();
        DestroyNotes();
        if (music->state == VelmSound::STAT_STOPPED)
            EndSong();
    }
    // Lifted touches go only now, so a tap that was pressed and lifted between two frames has
    // still been tested against the pads once.
    std::erase_if(pending_touches, [](const Ref<InputPoint>& touch) { return touch->IsUp(); });
}

void Template56Play::SpawnNotes(double dt)
{
    if (!music->channel)
        return;
    // In milliseconds. At speed 1.25 the flight takes 1 / (0.15 * 1.25) = 5.33 s, so the beat
    // looked for is about 5333 ms ahead of what is heard.
    const double arrival = music->channel->Position() + Note::FlightTime(notes_speed) * 1000;
    // Read once for all pads, because each call moves the reader on.
    const std::vector<double> samples = reader.Read(*music->sound, arrival, dt);
    for (const Ref<Pad>& pad : music_buttons)
        if (pad->IsNoteDue(samples))
            SpawnNote(*pad);
}

std::optional<double> Template56Play::PassGate(const Pad& pad) const
{
    const double gap = LEAST_GAP + space_between_notes / SPACE_SETTING_UNIT;
    int chord_size = 0;
    double progress = 0;
    // Goes from the newest note back. A fresh note of the same pad, or an older one that hasn't
    // covered the gap, makes the pad wait; other fresh notes form a chord, which the new note
    // joins at their progress so that they arrive together. By default the gap is 0.1 + 20 / 111 =
    // 0.28: a note at 0.01 can be joined, one at 0.1 blocks, and one at 0.3 doesn't matter.
    for (const Ref<Note>& note :
         notes | std::views::reverse | std::views::take(2 * music_buttons.size() - 1)) {
        const bool is_fresh = note->anim_timeout < CHORD_WINDOW;
        if (is_fresh ? note->object_id == pad.note_id : note->anim_timeout < gap)
            return std::nullopt;
        if (is_fresh) {
            chord_size++;
            progress = note->anim_timeout;
        }
    }
    return chord_size < max_notes_at_same_time ? std::optional(progress) : std::nullopt;
}

void Template56Play::SpawnNote(Pad& pad)
{
    const std::optional<double> progress = PassGate(pad);
    const auto source = std::ranges::find(notes_xml, pad.note_id, &NoteTemplate::obj_id);
    if (!progress || source == notes_xml.end() || !pad.target_point)
        return;
    notes.push_back(AddObject<Note>(source->xml));
    // Set before Launch, which places the note according to it.
    notes.back()->anim_timeout = *progress;
    pad.Launch(notes.back(), notes_speed);
}

void Template56Play::CheckCollision()
{
    for (const Ref<Pad>& pad : music_buttons) {
        // A touch is used up by the first pad it is on, so it scores once. One that is on no pad
        // stays while it is held, and counts when it slides onto a pad.
        const size_t taps = std::erase_if(pending_touches, [&](const Ref<InputPoint>& touch) {
            return pad->TestTouch(touch) == PlayObj::TOUCH_FULL;
        });
        for (size_t i = 0; i < taps; i++)
            pad->CheckCollision(scoring);
    }
}

void Template56Play::DestroyNotes()
{
    for (const Ref<Pad>& pad : music_buttons)
        pad->DestroyNotes(scoring);
    std::erase_if(notes, [](const Ref<Note>& note) { return note->state == PlayObj::STAT_DELETED; });
}

void Template56Play::EndSong()
{
    for (const Ref<Pad>& pad : music_buttons)
        if (pad->money > 0)
            PostReward({Numbers::ToInt(pad->money), 0, pad->status_bar_id, pad->status_amount},
                       pad->Position());
    TimeOut();
}

void Template56Play::Stop()
{
    TemplatePlay::Stop();
    if (const Ref<PlaySound> song = std::exchange(music, nullptr)) // or its end would count as the song's end
        song->Stop();
}

} // namespace Velm::Kivoro
