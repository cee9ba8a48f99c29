#pragma once

#include "runtime/base/Signal.h"
#include "runtime/base/Value.h"

#include <string>

namespace Runtime
{
class Request;
}

namespace Velm::Kivoro::SceneTesting
{

/// One download of recorded touches from the maker's API. A failure shows a toast.
class TouchDownload : public Runtime::Object
{
public:
    static constexpr uint64_t LARGEST_ANSWER = 8 << 20; // bytes; a larger one counts as a failure

    /// Starts the download. `done` gets the document, or an absent value if the download failed or isn't
    /// JSON.
    TouchDownload(const std::string& bundle_id, int scene_id, bool one_player,
                  const Runtime::Callback<const Runtime::Value&>& done);

    /// Cancels the download without calling `done`.
    void Cancel();

protected:
    ~TouchDownload() override;

private:
    void OnProgress(Runtime::Request& answer);
    void OnComplete(Runtime::Request& answer);
    void OnError(Runtime::Request& answer);

    Runtime::Ref<Runtime::Request> request; // null once it has ended
    Runtime::Callback<const Runtime::Value&> done;
};

} // namespace Velm::Kivoro::SceneTesting
