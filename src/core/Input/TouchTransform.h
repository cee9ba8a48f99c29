#pragma once

#include "builder/UndoManager/UndoAction.h"
#include "core/Input/InputPoint.h"

#include "runtime/data/Xml.h"

#include <string>

namespace Velm
{

namespace Kivoro
{
class Resource;
}

/// A scene object that can show another image, as a change of image in the builder asks for.
class ImageHolder
{
public:
    virtual void SetImage(const Runtime::Ref<Kivoro::Resource>& image) = 0;

protected:
    ~ImageHolder() = default;
};

/// Where a scene object belongs: its place, turn, size and opacity, apart from what animations add to them.
/// Playing objects read the fields every frame; the builder's objects call `Update`, which also lets two
/// fingers scale and turn the object.
class TouchTransform : public Builder::UndoTarget
{
public:
    enum // kinds of edits, each with the value before and the value after
    {
        UNDO_ACTION_MOVE,           // points
        UNDO_ACTION_ROTATE,         // degrees
        UNDO_ACTION_SCALE,          // points
        UNDO_ACTION_CHANGE_OPACITY, // percent
        UNDO_ACTION_CHANGE_IMAGE    // resources
    };

    explicit TouchTransform(const Runtime::Ref<Runtime::DisplayObject>& object);

    /// Reads the elements that an object of a branch's document has for its place. What is absent stays.
    void InitWithXML(const Runtime::Xml& xml);
    std::string GetXML() const; // the same elements, without one around them

    void SetPos(double x, double y);
    void SetRotation(double degrees);
    void SetScale(double x, double y);
    void SetOpacity(double percent);
    void SetImage(const Runtime::Ref<Kivoro::Resource>& image);
    void IncreasePos(double dx, double dy); // as an edit that can be undone

    void SetTouch(const Runtime::Ref<InputPoint>& point);
    void ClearTouches();
    void Update(double dt);

    void Undo(const Builder::UndoAction& action) override;
    void Redo(const Builder::UndoAction& action) override;

    void Clear(); // lets go of the objects and the touches
    void SetRotationObj(const Runtime::Ref<Runtime::DisplayObject>& object);
    void SetScaleObj(const Runtime::Ref<Runtime::DisplayObject>& object);
    void SetTranslationObj(const Runtime::Ref<Runtime::DisplayObject>& object);

    // Who takes the place and opacity, the rotation and the scale
    Runtime::Weak<Runtime::DisplayObject> bound_obj;
    Runtime::Weak<Runtime::DisplayObject> translation_obj;
    Runtime::Weak<Runtime::DisplayObject> rotation_obj;
    Runtime::Weak<Runtime::DisplayObject> scale_obj;

    double pos_x = 0; // in the object's parent
    double pos_y = 0;
    double rotation = 0; // degrees
    double opacity = 1;
    double scale_x = 1;
    double scale_y = 1;
    double default_width = 0;
    double default_height = 0;
    Runtime::Point initial_pos; // as read; it tells objects apart, also in saved data
    bool locked = false;

    bool copying_enabled = true;
    bool lock_enabled = true;
    bool translation_enabled = true;
    bool rotation_enabled = true;
    bool scale_enabled = true;
    bool settings_enabled = true;
    bool delete_enabled = true;
    bool scale_keep_aspect = true;

    Runtime::Ref<InputPoint> touch1;
    Runtime::Ref<InputPoint> touch2;
    bool active_selection = false;
    bool active_movement = false; // touches also move the object

    Runtime::Point undo_start_pos; // where a drag began
    double undo_start_rotation = 0;
    Runtime::Point undo_start_scale;

private:
    void ShowOpacity();
    void Take(int type, const Builder::UndoAction::Parameter& value);
    Runtime::Point Held() const; // the finger, or the middle of two
    void StartGesture();
    void Pinch();

    // As the gesture began
    Runtime::Point start;      // from what is held to the object, on the stage
    double start_distance = 0; // between two fingers
    double start_rotation = 0; // the object's, seen from the line between them
    Runtime::Point start_scale;
};

} // namespace Velm
