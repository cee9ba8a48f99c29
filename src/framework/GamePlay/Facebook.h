#pragma once

#include "runtime/net/Request.h"

namespace Velm::Kivoro
{

/// Finds out whether the player has liked the maker's page: it notes the number of likes and opens the page,
/// and later looks whether there are more. The page and its keys are in `MakerSettings`.
class Facebook : public Runtime::Object
{
public:
    enum
    {
        STAT_DISABLED,
        STAT_ENABLED,
        STAT_WAITING,  // for an answer, or after the number was noted
        STAT_COMPLETED // compared, or failed
    };

    void CheckFacebookLikes(bool compare);

    int state = STAT_ENABLED;
    bool unlock_branch = false; // there were more; holds until the number is noted again
    int facebook_like_count = 0;

private:
    bool ReadCount(const Runtime::Request& request);
    void Record(Runtime::Request& request);
    void Compare(Runtime::Request& request);
    void Failed(Runtime::Request& request);
    static void TraceStatus(Runtime::Request& request);
    static void TraceProgress(Runtime::Request& request);

    bool can_close = false; // the page opens with the answer
};

} // namespace Velm::Kivoro
