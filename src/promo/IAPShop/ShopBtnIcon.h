#pragma once

#include "data/Resources/Resource.h"

namespace Velm::Kivoro
{

/// The slot of a shop card that shows a product's picture, fitted into a square about its origin.
class ShopBtnIcon : public Runtime::Clip
{
public:
    static constexpr double ICON_SIZE = 150;

    using Clip::Clip;

    /// Shows the resource once it has loaded. Returns false for null.
    bool SetImage(const Runtime::Ref<Resource>& picture);
    void Update();
    void Reset();                  // empties and hides it
    void ResetDragonBonesObject(); // restarts a skeleton's animation

    Runtime::Ref<Runtime::DisplayObject> img;

private:
    void ShowImage(const Runtime::Ref<Resource>& picture);
    void RemoveImage();

    Runtime::Ref<Resource> resource; // while it is awaited
    Runtime::Ref<Resource> dragon_bones_res;
};

} // namespace Velm::Kivoro
