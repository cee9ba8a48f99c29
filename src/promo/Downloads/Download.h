#pragma once

#include "promo/MoreApps/Records.h"

namespace Runtime
{
class Request;
}

namespace Velm::Quibbo
{

/// What the downloads of games and of videos share: three attempts, and a toast and a callback when they
/// fail. One object serves one download.
class Download : public Runtime::Object
{
public:
    enum
    {
        STAT_EMPTY,
        STAT_LOADING,
        STAT_LOADED,
        STAT_SAVING,
        STAT_EXTRACTING,
        STAT_COMPLETED,
        STAT_ERROR
    };

    virtual void Close(); // stops it; no callback follows

    int state = STAT_EMPTY;
    bool rand = false; // a random number at the address's end keeps old answers away
    int repeats_left = 3;
    double seconds_without_progress = 30; // then an attempt fails
    double percents_completed = 0;        // stays 0 while the server doesn't tell the size
    Runtime::Callback<> CallbackError;
    Runtime::Ref<MoreApps::AppData> app_data;

protected:
    explicit Download(const char* log_name);
    ~Download() override;

    std::string WithRandom(const std::string& address) const;
    void Fetch(const std::string& address);
    /// Runs `work` on a background thread, and then `next`, unless the download was closed meanwhile. When
    /// `work` throws, the download fails.
    void InBackground(std::function<void()> work, std::function<void()> next);
    /// Returns the free bytes of the storage folder; 0 when the system can't tell.
    static uint64_t FreeSpace();
    void FailForSpace();
    void FailWith(const Runtime::Error& error);
    void Fail(const std::string& toast);

    virtual void Progressed(double share) = 0; // from 0 to 1
    virtual void Received(Runtime::Bytes bytes) = 0;
    virtual std::string SavingStep() const = 0; // for the log

private:
    void Try(Runtime::Request& attempt);
    void OnProgress(Runtime::Request& attempt);
    void OnComplete(Runtime::Request& attempt);
    void OnError(Runtime::Request& attempt);

    const std::string log_name;
    Runtime::Weak<Runtime::Request> request;
};

} // namespace Velm::Quibbo
