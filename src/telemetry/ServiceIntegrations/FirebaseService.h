#pragma once

#include "runtime/device/Extension.h"

#include <string>

namespace Velm
{

/// Sends analytics through the device's Firebase library, if it has one.
class FirebaseService
{
public:
    static constexpr const char* EXTENSION_ID = "com.firebase.analytics";

    static void Init(const std::string& key);
    static void TrackAdFinishedEvent(int times, const std::string& ad_network, const std::string& ad_type,
                                     const std::string& ad_location);

    static inline bool initialized = false;

private:
    static inline Runtime::Ref<Runtime::Extension> library;
};

} // namespace Velm
