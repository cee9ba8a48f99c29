/*
 * Keeps an object's transform as plain numbers and copies them to display objects, which may
 * differ for position, rotation and scale. The objects are held weakly, and when one is gone its
 * setter changes only the numbers. Values come from a document, from undo actions or from fingers.
 * `SetTouch` records how a gesture starts, and `Update` computes the transform from that start and
 * not from the previous frame, so rounding errors don't add up.
 */
#include "core/Input/TouchTransform.h"

#include "builder/UndoManager/UndoManager.h"
#include "data/Resources/Resource.h"

#include "runtime/base/Numbers.h"
#include "runtime/display/Container.h"

#include <cmath>
#include <optional>

namespace Velm
{

using namespace Runtime;
using Builder::UndoAction;

namespace
{

// Limits only the pinch. `SetScale` and the document may go beyond it.
constexpr double MOST_SCALE = 133.7;

/// Returns nullopt if the element is absent or isn't a number.
std::optional<double> NumberIn(const Xml& xml, const char* name)
{
    const Xml child = xml.Child(name);
    const double number = child ? Numbers::WholeReal(child.Text()) : Numbers::NONE;
    return std::isfinite(number) ? std::optional(number) : std::nullopt;
}

std::string Written(const char* name, double value)
{
    return std::string("<") + name + ">" + Numbers::ToText(value) + "</" + name + ">";
}

} // namespace

// The object must not be null, because its current transform and size are read here. It serves for
// all parts of the transform until a setter replaces it for one of them.
TouchTransform::TouchTransform(const Ref<DisplayObject>& object)
    : bound_obj(object)
    , translation_obj(object)
    , rotation_obj(object)
    , scale_obj(object)
    , pos_x(object->X())
    , pos_y(object->Y())
    , rotation(object->Rotation())
    , opacity(object->Alpha())
    , scale_x(object->ScaleX())
    , scale_y(object->ScaleY())
    , default_width(object->Width())
    , default_height(object->Height())
{
}

void TouchTransform::Clear()
{
    // From now on the setters change only the numbers, and `SetTouch` ignores fingers. `bound_obj`
    // is kept.
    translation_obj = rotation_obj = scale_obj = nullptr;
    ClearTouches();
}

void TouchTransform::SetRotationObj(const Ref<DisplayObject>& object)
{
    rotation_obj = object;
    // Takes over the new object's angle, so that the next `Update` doesn't turn it to the old one.
    rotation = object->Rotation();
}

void TouchTransform::SetScaleObj(const Ref<DisplayObject>& object)
{
    scale_obj = object;
    rotation = object->Rotation();
}

void TouchTransform::SetTranslationObj(const Ref<DisplayObject>& object)
{
    translation_obj = object;
    rotation = object->Rotation();
}

// Reading and writing XML

void TouchTransform::InitWithXML(const Xml& xml)
{
    if (const Xml element = xml.Child("locked"))
        locked = Numbers::LeadingInteger(element.Text()) > 0;
    const auto x = NumberIn(xml, "pos_x"), y = NumberIn(xml, "pos_y");
    // A position counts only with both coordinates. Otherwise `initial_pos` stays unchanged too.
    if (x && y && translation_enabled) {
        SetPos(*x, *y);
        initial_pos = {*x, *y};
    }
    if (const auto turn = NumberIn(xml, "rotation"); turn && rotation_enabled)
        SetRotation(*turn);
    const auto wide = NumberIn(xml, "scale_x"), high = NumberIn(xml, "scale_y");
    if (wide && high && scale_enabled)
        SetScale(*wide, *high);
    if (const auto share = NumberIn(xml, "opacity")) {
        // The document holds a share and `SetOpacity` takes percent: 0.5 here equals
        // `SetOpacity(50)`.
        opacity = *share;
        ShowOpacity();
    }
}

std::string TouchTransform::GetXML() const
{
    std::string xml = Written("pos_x", pos_x) + Written("pos_y", pos_y) + Written("scale_x", scale_x) +
                      Written("scale_y", scale_y);
    // Values of 0, 1 and false are left out. `InitWithXML` leaves missing values as they are, so
    // the object that reads this must start with those.
    if (rotation != 0)
        xml += Written("rotation", rotation);
    if (opacity != 1)
        xml += Written("opacity", opacity);
    if (locked)
        xml += Written("locked", 1);
    return xml;
}

// Setters

void TouchTransform::SetPos(double x, double y)
{
    pos_x = x;
    pos_y = y;
    if (const auto object = translation_obj.Lock())
        object->SetPosition(x, y);
}

void TouchTransform::SetRotation(double degrees)
{
    rotation = degrees;
    if (const auto object = rotation_obj.Lock())
        object->SetRotation(degrees);
}

void TouchTransform::SetScale(double x, double y)
{
    scale_x = x;
    scale_y = y;
    if (const auto object = scale_obj.Lock())
        object->SetScale(x, y);
}

void TouchTransform::SetOpacity(double percent)
{
    opacity = percent / 100;
    ShowOpacity();
}

void TouchTransform::ShowOpacity()
{
    if (const auto object = translation_obj.Lock())
        object->SetAlpha(opacity);
}

void TouchTransform::SetImage(const Ref<Kivoro::Resource>& image)
{
    // An object that isn't an `ImageHolder` ignores the image.
    if (auto* holder = dynamic_cast<ImageHolder*>(translation_obj.Peek()))
        holder->SetImage(image);
}

void TouchTransform::IncreasePos(double dx, double dy)
{
    undo_start_pos = {pos_x, pos_y};
    SetPos(pos_x + dx, pos_y + dy);
    // The old value comes first and the new one second, as `Undo` and `Redo` expect. Moving from
    // (10, 20) by (5, 0) records (10, 20) and (15, 20).
    Builder::UndoManager::AddAction({this, UNDO_ACTION_MOVE, {undo_start_pos, Point{pos_x, pos_y}}});
}

void TouchTransform::Undo(const UndoAction& action)
{
    Take(action.type, action.params.at(0));
}

void TouchTransform::Redo(const UndoAction& action)
{
    Take(action.type, action.params.at(1));
}

void TouchTransform::Take(int type, const UndoAction::Parameter& value)
{
    // The value must hold the type that belongs to the kind of edit, since std::get doesn't
    // convert between them.
    switch (type) {
    case UNDO_ACTION_MOVE:
        SetPos(std::get<Point>(value).x, std::get<Point>(value).y);
        break;
    case UNDO_ACTION_ROTATE:
        SetRotation(std::get<double>(value));
        break;
    case UNDO_ACTION_SCALE:
        SetScale(std::get<Point>(value).x, std::get<Point>(value).y);
        break;
    case UNDO_ACTION_CHANGE_OPACITY:
        SetOpacity(std::get<double>(value));
        break;
    case UNDO_ACTION_CHANGE_IMAGE:
        SetImage(std::get<Ref<Object>>(value).As<Kivoro::Resource>());
        break;
    }
}

// Fingers

void TouchTransform::ClearTouches()
{
    touch1 = touch2 = nullptr;
}

void TouchTransform::SetTouch(const Ref<InputPoint>& point)
{
    // `StartGesture` uses this object without a test.
    if (!translation_obj)
        return;
    // A finger that is lifted stays known for three frames, in which the next one is no second finger.
    if ((touch1 && touch1->HasEnded()) || (touch2 && touch2->HasEnded()))
        ClearTouches();
    (touch1 ? touch2 : touch1) = point;
    // Measured again for a second finger, because `Held` then jumps from the first finger to the
    // midpoint, and the object must not jump with it. A third finger replaces the second.
    StartGesture();
}

Point TouchTransform::Held() const
{
    // Needs `touch1`. The methods here never leave `touch2` set without it.
    return touch2 ? (touch1->Position() + touch2->Position()) * 0.5 : touch1->Position();
}

void TouchTransform::StartGesture()
{
    // With the object's origin at 200 and the finger at 180 this is 20, so a finger at 210 later
    // puts the object at 230.
    start = translation_obj.Lock()->ToStage({}) - Held();
    if (!touch2)
        return;
    const Point apart = touch2->Position() - touch1->Position();
    start_distance = apart.Length();
    start_scale = {scale_x, scale_y};
    // If the object is at 50 degrees and the line between the fingers at 30, this is 20. Once the
    // line is at 45, `Pinch` gives 65.
    start_rotation = rotation - ToDegrees(std::atan2(apart.y, apart.x));
}

void TouchTransform::Pinch()
{
    // Two fingers at the same position define neither a scale nor an angle.
    if (start_distance == 0)
        StartGesture();
    const Point apart = touch2->Position() - touch1->Position();
    // The fingers are still together, and the division below needs a distance. The first frame
    // that finds them apart becomes the start of the pinch.
    if (start_distance == 0)
        return;
    // Fingers that were 100 apart and are now 150 apart turn a scale of 2 into 3. Each axis is
    // limited on its own.
    const double growth = apart.Length() / start_distance;
    scale_x = std::min(MOST_SCALE, start_scale.x * growth);
    scale_y = std::min(MOST_SCALE, start_scale.y * growth);
    rotation = start_rotation + ToDegrees(std::atan2(apart.y, apart.x));
}

void TouchTransform::Update(double)
{
    // When one of two fingers goes, the other is forgotten too. It would otherwise drag the object
    // by an offset that was measured from the midpoint.
    if (touch2 && (touch2->IsGone() || touch1->IsGone()))
        ClearTouches();
    else if (touch1 && touch1->IsGone())
        touch1 = nullptr;

    const Ref<DisplayObject> object = translation_obj.Lock();
    if (touch1 && object && translation_enabled && active_movement) {
        const Point target = Held() + start;
        const Ref<Container> parent = object->Parent();
        // Fingers are in stage coordinates, but `pos_x` and `pos_y` are in the parent's.
        const Point own = parent ? parent->FromStage(target) : target;
        pos_x = own.x;
        pos_y = own.y;
    }
    if (touch2 && scale_enabled)
        Pinch();

    // Applied in every call, even without fingers, so values written straight to the fields take
    // effect, and whatever else has changed these properties on the objects is overwritten.
    SetPos(pos_x, pos_y);
    ShowOpacity();
    SetRotation(rotation);
    SetScale(scale_x, scale_y);
}

} // namespace Velm
