#pragma once

#include "data/Resources/Resource.h"
#include "framework/TemplateBase/PlayObj.h"
#include "framework/WebView/WebViewController.h"

#include "runtime/display/Bitmap.h"

namespace Velm::Kivoro
{

/// The window that plays a branch.
class GamePlay
{
public:
    static int GetTemplateID(int scene_id); // the kind of that scene; -1 when there is none

    /// What the scene that ends leaves to the next one. Both must want it.
    static inline std::vector<Runtime::Ref<PlayObj>> reusable_objects;
    static inline Runtime::Ref<Resource> background_res;
    static inline Runtime::Ref<Runtime::Bitmap> background_obj;
    static void FinalizeReusableObjects(); // what nobody took

    static inline Runtime::Ref<WebViewController> web_view_controller;
};

} // namespace Velm::Kivoro
