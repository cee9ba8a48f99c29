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

/// A scene object whose image can be replaced in the builder.
class ImageHolder
{
public:
    virtual void SetImage(const Runtime::Ref<Kivoro::Resource>& image) = 0;

protected:
    ~ImageHolder() = default;
};

/// A scene object's position, rotation, scale and opacity, without what animations add to them. Objects in
/// play read the fields every frame. The builder's objects call `Update`, which also lets two fingers scale
/// and rotate the object.
class TouchTransform : public Builder::UndoTarget
{
public:
    enum // kinds of edits, with the type of their old and new values
    {
        UNDO_ACTION_MOVE,           // points
        UNDO_ACTION_ROTATE,         // degrees
        UNDO_ACTION_SCALE,          // points
        UNDO_ACTION_CHANGE_OPACITY, // percent
        UNDO_ACTION_CHANGE_IMAGE    // resources
    };

    explicit TouchTransform(const Runtime::Ref<Runtime::DisplayObject>& object);

    /// Reads the transform from an object's element in a branch document. Missing values stay unchanged.
    void InitWithXML(const Runtime::Xml& xml);
    std::string GetXML() const; // returns those elements, without an enclosing one

    void SetPos(double x, double y);
    void SetRotation(double degrees);
    void SetScale(double x, double y);
    void SetOpacity(double percent);
    void SetImage(const Runtime::Ref<Kivoro::Resource>& image);
    void IncreasePos(double dx, double dy); // records an edit that can be undone

    void SetTouch(const Runtime::Ref<InputPoint>& point);
    void ClearTouches();
    void Update(double dt);

    void Undo(const Builder::UndoAction& action) override;
    void Redo(const Builder::UndoAction& action) override;

    void Clear(); // releases the objects and the touches
    void SetRotationObj(const Runtime::Ref<Runtime::DisplayObject>& object);
    void SetScaleObj(const Runtime::Ref<Runtime::DisplayObject>& object);
    void SetTranslationObj(const Runtime::Ref<Runtime::DisplayObject>& object);

    // The display objects to which position and opacity, rotation and scale are applied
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
    Runtime::Point initial_pos; // from the document; it identifies the object, also in saved data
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
    Runtime::Point Held() const; // returns the finger's position, or the midpoint of two
    void StartGesture();
    void Pinch();

    // Values at the start of the gesture
    Runtime::Point start;      // offset from `Held` to the object, in stage coordinates
    double start_distance = 0; // between two fingers
    double start_rotation = 0; // the object's rotation relative to the line between them
    Runtime::Point start_scale;
};

} // namespace Velm
