#pragma once

#include "framework/Strokes/CuttableObj.h"

namespace Velm::Kivoro
{

/// One strand of hair, or a piece that a cut has made of one. It turns about its root under the comb and the
/// dryer, and can show a shaper's picture in place of its own.
class Template52PlayHairPart : public CuttableObj
{
public:
    static constexpr int STAT_CUTED_PART = 106; // a `touch_state`: it is disappearing
    static constexpr int OWN_IMAGE = -1;        // an `image_changed`
    static constexpr int NO_LIMIT = 360;        // a `max_rotation`

    /// One picture for each shaper. It is null for a shaper that has none.
    using HairImages = std::vector<Runtime::Ref<Runtime::Bitmap>>;

    /// The values of the scene's comb and dryer.
    struct Handling
    {
        double brush_strength = 0.5; // degrees for each frame of combing
        int max_rotation = 180;      // degrees to either side of where it started
        int dry_strength = 25;       // the dryer's jitter, in tenths of a degree
    };

    Template52PlayHairPart();

    void Init(const Runtime::Xml& xml = {}) override;
    /// Sets it up as a piece of `source`. The pictures are placed in the object layer's coordinates.
    void InitAfterSlice(const Template52PlayHairPart& source, const Runtime::Ref<Runtime::Bitmap>& image,
                        const HairImages& shaped_images, bool blob_in);
    void Update(double dt) override;

    /// Lets the comb's touch turn it, until `StopBrushing`. With `flip` its picture is mirrored to follow.
    void Brush(const Runtime::Ref<InputPoint>& comb_touch, bool flip);
    void StopBrushing();
    /// Turns it to point away from a place in the object layer. Uses the seeded random generator.
    void DryRotate(Runtime::Point dryer);

    /// Adds the picture of the next shaper, which may be null.
    void SetHairPartImage(const Runtime::Ref<Runtime::Picture>& picture);
    /// Shows the picture of the shaper with this index, or `OWN_IMAGE`. Returns false if it is shown already,
    /// or the shaper has none.
    bool ChangeHairPartImage(int index);
    /// Shows that picture alone, without changing `image_changed`.
    void ShowImage(int index);

    /// Makes it fall or vanish. It takes no further part in the game.
    void PlayDisappearAnim();
    bool IsDisappearIsPlaying() const;
    void StopSound() override;

    Handling handling;
    Runtime::Point global_pivot_point; // its root, in the object layer; it never moves
    HairImages new_hair_images;
    int image_changed = OWN_IMAGE;
    bool cutted_part = false;             // it is disappearing or gone
    Runtime::Ref<PlaySound> sound_action; // of a cut
    Runtime::Ref<PlaySound> shave_action_sound;

private:
    void FinishInit();
    /// Returns the direction from the root to the tip, before any turn or mirroring, in degrees.
    int GrowthAngle() const;
    bool IsMirrored() const { return transf->scale_x < 0 || fliped_part; }
    Runtime::Point Place() const { return {transf->pos_x, transf->pos_y}; }
    /// Puts its middle at that angle from the root, at its present distance.
    void SwingTo(double degrees);
    bool TurnsClockwise(Runtime::Point stroke) const;
    void RotateAroundPoint(Runtime::Point stroke);
    void FlipImage(Runtime::Point stroke);

    Runtime::Xml settings_xml;
    Runtime::Point area_pos;     // the root in the original strand's coordinates
    double init_angle = 0;       // the turn that is drawn into a piece's picture
    double super_hair_angle = 0; // the original strand's first rotation
    bool new_part = false;       // it is a piece
    bool fliped_part = false;    // it is a piece of a mirrored strand
    bool brush_enabled = false;
    bool flip_enabled = false;
    bool is_flipped = false; // the comb has mirrored the picture
};

} // namespace Velm::Kivoro
