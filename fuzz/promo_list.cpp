// Reads any bytes as a document of the in-game panel's promo list. Begin with the corpus in
// tools/showroom/samples/game/cross_promotion.

#include "core/Configuration/Config.h"
#include "core/Storage/Data.h"
#include "data/AppData/AppData.h"
#include "promo/Panel/AppsData.h"

using namespace Runtime;
using namespace Velm::Kivoro::MoreApps;

extern "C" int LLVMFuzzerTestOneInput(const uint8_t* data, size_t size)
{
    SetLogHook([](std::string_view) {});
    Velm::Config::SetDeviceName("and");
    Velm::Data::current_app = Make<Velm::Kivoro::AppData>();
    const Xml document = Xml::TryRead({reinterpret_cast<const char*>(data), size});
    try {
        const auto list = Make<CategoryData>();
        list->AssignData(document);
        list->RemoveCurrentApp();
        list->RearrangeList();
        for (const Xml& category : document.Child("categories").Child("android").Children("category"))
            Make<CategoryData>(category);
    } catch (const Error&) {
        // The loader's guard catches this.
    }
    AppsData::Reset();
    return 0;
}
