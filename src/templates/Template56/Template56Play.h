#pragma once

#include "framework/Scene/TemplatePlay.h"
#include "templates/Template56/Template56PlayButton.h"
#include "templates/Template56/Template56SongReader.h"

namespace Velm::Kivoro
{

/// Tap each pad when a note reaches it. The notes are not scripted: the scene reads its song one flight time
/// ahead, and each pad says when it hears a beat. When the song is over the pads pay what they have earned,
/// and the scene is won. It can't be lost.
class Template56Play : public TemplatePlay
{
public:
    using Pad = Template56PlayButton;
    using Note = Template56PlayNote;

    explicit Template56Play(const Runtime::Symbol& art);

    void Init(const Runtime::Ref<TemplateData>& data) override;
    void InitObject(const Runtime::Xml& xml) override;
    Runtime::Ref<PlayObj> CheckTouch(const Runtime::Ref<InputPoint>& touch) override;
    void Update(double dt) override;
    void Stop() override;

    Runtime::Ref<PlaySound> music;
    std::vector<Runtime::Ref<Pad>> music_buttons; // a pad leaves the list when it has paid
    std::vector<Runtime::Ref<Note>> notes;        // in flight, oldest first
    Pad::Scoring scoring;

private:
    struct StartPoint
    {
        int target_id; // the id of a pad's picture
        Runtime::Point target_pos;
    };
    struct NoteTemplate
    {
        OptionalText obj_id;
        Runtime::Xml xml;
    };

    void AssignTargets();
    void SpawnNotes(double dt);
    /// Returns the progress with which a note of this pad may start now, or nothing if it has to wait.
    std::optional<double> PassGate(const Pad& pad) const;
    void SpawnNote(Pad& pad);
    void CheckCollision();
    void DestroyNotes();
    void EndSong();

    std::vector<StartPoint> targets;
    std::vector<NoteTemplate> notes_xml;
    std::vector<Runtime::Ref<InputPoint>> pending_touches; // held, and not yet on a pad
    Template56SongReader reader;
    double notes_speed = 1;
    int space_between_notes = 0;
    int max_notes_at_same_time = 0;
};

} // namespace Velm::Kivoro
