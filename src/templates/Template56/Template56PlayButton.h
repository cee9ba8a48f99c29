#pragma once

#include "templates/Template56/Template56Detector.h"
#include "templates/Template56/Template56PlayNote.h"

#include <optional>

namespace Velm::Kivoro
{

/// A pad. It listens to the song through its detector, scores taps against its notes in flight, and keeps the
/// coins that they earn until the song is over.
class Template56PlayButton : public PlayObj
{
public:
    /// What the pads of a scene share for scoring.
    struct Scoring
    {
        int coin_value = 0;    // for a hit while on fire; other hits pay a part of it
        int on_fire_after = 0; // a longer streak is on fire
        int streak = 0;        // hits in a row, on any pad
    };

    Template56PlayButton();

    void Init(const Runtime::Xml& xml) override;
    bool IsNoteDue(const std::vector<double>& samples) const { return detector->IsNoteDue(samples); }
    /// Sends a new note from the pad's start point, which must be set, and keeps it in `notes`.
    void Launch(const Runtime::Ref<Template56PlayNote>& note, double speed);
    /// Scores a tap: it takes the oldest note that is over the hit area, or costs money if there is none.
    void CheckCollision(Scoring& scoring);
    /// Call every frame. A note that has gone past ends the streak, and is deleted once it is off the screen.
    void DestroyNotes(Scoring& scoring);

    OptionalText note_id;                       // the `object_id` of the notes that it launches
    int target_id = 0;                          // the id of its picture, which its start point shows too
    std::optional<Runtime::Point> target_point; // that start point; without one it launches nothing
    const Runtime::Ref<Runtime::Clip> area;     // the hit area
    std::vector<Runtime::Ref<Template56PlayNote>> notes; // oldest first
    double money = 0;                                    // may fall below 0
    Runtime::Ref<Runtime::DisplayObject> image_overlap;  // shown while a note is near; may be null

private:
    void PlaceArea(const Runtime::Xml& xml);
    void AddOverlapImage();
    void ShowOverlap(bool shown);
    bool IsPerfect(const Template56PlayNote& note) const;
    void PlayHitEffect(bool perfect);

    std::optional<Template56Detector> detector; // set by `Init`
    Runtime::Ref<SettingData> correct_effect;
    Runtime::Ref<SettingData> perfect_effect;
    Runtime::Ref<SettingData> wrong_effect;
    Runtime::Ref<SettingData> on_fire;
    Runtime::Ref<PlaySound> wrong_sound;
};

} // namespace Velm::Kivoro
