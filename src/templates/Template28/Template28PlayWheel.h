#pragma once

#include "framework/Object/PlayObj.h"

namespace Velm::Kivoro
{

/// The wheel of fortune: a part that turns, under a pointer that flicks at every border between two sectors.
class Template28PlayWheel : public PlayObj
{
public:
    static constexpr double ROTATION_STEP = 45; // degrees of a sector

    explicit Template28PlayWheel(
        const Runtime::Symbol& art = Runtime::Symbol::Named("Velm.Kivoro.Template28.Template28PlayWheel"));

    /// The image becomes the face of the turning part, beneath the prizes.
    void SetImage(const Runtime::Ref<Resource>& resource) override;
    void Update(double dt) override;
    /// Call once a frame. Flicks the pointer when a border passes it, and swings it back.
    void UpdatePointer();

    double GetRotation() const; // of the turning part, from 0 up to 360
    void Turn(double degrees);
    /// Returns the sector under the pointer, from 0 to 7.
    int Sector() const;
    bool IsOnBorder() const;

    double rotation_sum = 0; // all turning so far, in degrees; clockwise is positive
    const Runtime::Ref<Runtime::Clip> wof_spinPart;
    const Runtime::Ref<DisplayObject> arrow_pointer;

private:
    const Runtime::Point image_size;
    double last_angle = 0;
    int last_step = 0; // the step of 45 degrees that the pointer saw last
};

} // namespace Velm::Kivoro
