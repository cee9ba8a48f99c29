#pragma once

#include "templates/Template48/Template48PlayClient.h"
#include "templates/Template48/Template48Props.h"

namespace Velm::Kivoro
{

class Template48Play;

/// The two places where food can be thrown away, at no cost: the trash button and the waste bin. The bin is
/// either fixed, or shown only while something is picked up.
class Template48Bin
{
public:
    explicit Template48Bin(Template48Play& scene);

    void InitBin(const Runtime::Xml& xml);
    /// Moves the button among the objects, so that food is dragged over it, or removes it.
    void InitButton(bool is_used);

    bool IsButtonHit(const InputPoint& touch) const;
    // If the item lies on the button or on the bin, these play the feedback and return true.
    bool DropOnButton(const PlayObj& item);
    bool DropInBin(const PlayObj& item);

    // A fixed bin ignores these.
    /// Shows a new bin just below the stack.
    void Show();
    void StartHiding();
    /// Call every frame. Removes a bin whose disappear animation is over.
    void Update();

    bool IsShown() const { return bool(wasted_food); }

    const Runtime::Ref<BtnRecyclebinPlay> btn_clear;
    Runtime::Ref<Template48PlayClient> wasted_food; // the bin on the screen, or null

private:
    bool IsFixed() const { return wasted_food && !wasted_food->show_trash_bin_on_food_drag; }
    void Remove();

    Template48Play& scene;
    Runtime::Xml wasted_food_xml;
};

} // namespace Velm::Kivoro
