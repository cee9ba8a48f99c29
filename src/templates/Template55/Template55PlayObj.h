#pragma once

#include "framework/Object/PlayObj.h"

namespace Velm::Kivoro
{

/// What buttons and indicators share: three pictures, of which one is shown at a time.
class Template55PlayObj : public PlayObj
{
public:
    void Init(const Runtime::Xml& xml) override;

    /// Whether that animation is playing and will end. An endless one is not waited for.
    bool IsBusyWith(const char* keyword) const;

protected:
    struct Face
    {
        Runtime::Ref<Resource> resource;
        Runtime::Ref<DisplayObject> picture; // null when the document names none
    };

    void ShowIdle();
    void ShowActive();  // without an active picture nothing changes
    void ShowTouched(); // without a touched picture it shows the idle one

    Face idle;
    Face active;
    Face touched;

private:
    Face ReadFace(const char* keyword) const;
    void SetImage2(const Face& face); // centred
    void Show(const Runtime::Ref<DisplayObject>& picture);
};

} // namespace Velm::Kivoro
