#pragma once

#include "runtime/base/Ref.h"
#include "runtime/data/Xml.h"

#include <optional>
#include <string>
#include <vector>

namespace Velm::Kivoro
{

/// One configured ad of one network: what the configuration says about it, when it may be asked to load, and
/// whether it is loaded.
class AdData : public Runtime::Object
{
public:
    using OptionalText = std::optional<std::string>;
    static constexpr double DEFAULT_LOAD_TIMEOUT = 2; // seconds
    static constexpr int NO_PRIORITY = -1;

    /// Reads an `ad` element. A missing key counts as one empty key.
    explicit AdData(const Runtime::Xml& ad);

    const std::string& GetLoadKey() const { return key; }
    const std::string& GetShowKey() const { return key; }
    bool HasKey(const std::string& wanted) const;

    /// Marks it loaded. It then takes one `SetUsed` for each different key that was reported.
    void SetLoaded(const OptionalText& loaded_key = {});
    void AddLoadedKey(const OptionalText& loaded_key);
    bool IsLoaded() const { return is_loaded; }
    void SetUsed();

    void Update(double dt) { load_time += dt; }
    bool Equals(const AdData& other) const;
    std::string GetDebugValues() const;

    /// Returns the text, or "null" for one that the configuration has left out.
    static std::string OrNull(const OptionalText& text) { return text.value_or("null"); }

    OptionalText campaign_id;
    OptionalText ad_id;
    int ad_network_id = 0;
    double fill_rate; // its chance in the lottery, 0 to 1; not a number when it takes no part
    double actual_fill_rate = 0;
    int priority = NO_PRIORITY; // lower ranks first
    bool enabled = false;       // nothing looks at it
    std::string key;
    std::vector<std::string> keys_array; // `key` split at ";"
    OptionalText type;                   // one of the types of `AdLocation`
    bool ads_resetable = true;           // false: it stays loaded when it is used

    double load_timeout = DEFAULT_LOAD_TIMEOUT; // it may be asked to load when `load_time` has reached this
    double load_time;

private:
    bool is_loaded = false;
    std::vector<OptionalText> loaded_keys; // oldest first
};

} // namespace Velm::Kivoro
