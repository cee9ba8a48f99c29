/*
 * Tests loading pictures over HTTP from a local server that plays back prepared answers. The
 * loader tests start one or more loads, let the application run for some beats, and compare
 * states, callback counts and the number of requests the server saw. A load is still under way
 * right after it is started, so the beats have to come before the result is checked. The last test
 * does the same for the connection check, which reports through two callbacks.
 */
#include "core/Loading/ImageLoader.h"

#include "core/Configuration/MakerSettings.h"
#include "core/Loading/ConnectionChecker.h"
#include "core/Loading/PictureAllowance.h"
#include "core/QuietLog.h"
#include "core/TestServer.h"

#include "runtime/TestApplication.h"

#include <gtest/gtest.h>

using namespace Runtime;
using namespace Velm;

namespace
{

std::string Png(int width)
{
    const Bytes bytes = Make<Picture>(width, 2, 0xFFFF0000)->EncodePng();
    return {bytes.begin(), bytes.end()};
}

// Loads and successful checks share `calls`, so a test that expects 1 also notices a callback that
// comes twice.
struct Caller : Object
{
    void OnLoaded(ImageLoader&) { calls++; }
    void OnSuccess() { calls++; }
    void OnError() { errors++; }

    int calls = 0, errors = 0;
};

struct ImageLoaderTest : testing::Test
{
    // Declared before the application and so destroyed after it, which also mutes what is logged
    // during shutdown.
    QuietLog quiet;
    TestApplication test;
    Ref<Caller> caller = Make<Caller>();
};

} // namespace

TEST_F(ImageLoaderTest, TriesFourTimes)
{
    TestServer server({{404}, {200, "no picture"}, {0}, {403}, {200, Png(3)}});
    const auto loader = Make<ImageLoader>(server.address + "icon.png");
    loader->CallbackLoaded = {caller, &Caller::OnLoaded};
    EXPECT_EQ(loader->state, ImageLoader::STAT_LOADING);
    test.Beat(1);
    // The 404 already shows as an error, but the callback stays silent while tries remain.
    EXPECT_EQ(loader->state, ImageLoader::STAT_ERROR);
    EXPECT_EQ(caller->calls, 0);
    test.Beat(9);
    EXPECT_EQ(server.Count(), 4u);
    EXPECT_EQ(caller->calls, 1);
    EXPECT_FALSE(loader->GetBitmap());

    // A new call to `Load` starts a fresh round of tries and gets the fifth answer, the real
    // picture.
    loader->Load(server.address + "icon.png");
    test.Beat(3);
    EXPECT_EQ(loader->state, ImageLoader::STAT_LOADED);
    EXPECT_EQ(caller->calls, 2);
    EXPECT_EQ(loader->Width(), 3);
    EXPECT_NE(loader->GetBitmap(), loader->GetBitmap());
    EXPECT_EQ(loader->GetBitmap()->GetPicture(), loader->image->GetPicture());
}

TEST_F(ImageLoaderTest, FailsLaterForWhatIsNoAddress)
{
    for (const char* address : {"", "icons/a.png", "gopher://a.b/c.png", "http://[bad"}) {
        const auto loader = Make<ImageLoader>();
        caller->calls = 0;
        loader->CallbackLoaded = {caller, &Caller::OnLoaded};
        // Even an address that cannot be requested leaves the loader loading at first. The error
        // and its single callback come with later beats, in the same order as for a real request.
        loader->Load(address);
        EXPECT_EQ(loader->state, ImageLoader::STAT_LOADING) << address;
        test.Beat(5);
        EXPECT_EQ(loader->state, ImageLoader::STAT_ERROR) << address;
        EXPECT_EQ(caller->calls, 1) << address;
    }
}

TEST_F(ImageLoaderTest, ShowsOnlyTheLastPictureAskedFor)
{
    TestServer server({{200, Png(3)}, {200, Png(5)}});
    const auto loader = Make<ImageLoader>(server.address + "old.png");
    loader->CallbackLoaded = {caller, &Caller::OnLoaded};
    test.Beat(1); // the first picture is being decoded
    // The picture of width 3 must be neither shown nor reported once its decoding ends.
    loader->Load(server.address + "new.png");
    test.Beat(5);
    EXPECT_EQ(loader->Width(), 5);
    EXPECT_EQ(caller->calls, 1);
}

TEST_F(ImageLoaderTest, PicturesThatShareAnAllowanceStayWithinIt)
{
    TestServer server({{200, Png(1000)}}); // 8,000 bytes each
    // Two pictures take 16,000 bytes and fit; a third would make 24,000.
    PictureAllowance allowance(20'000);
    std::vector<Ref<ImageLoader>> loaders(3);
    const auto load = [&](Ref<ImageLoader>& loader) {
        loader = Make<ImageLoader>();
        loader->allowance = &allowance;
        loader->Load(server.address);
    };
    std::ranges::for_each(loaders, load); // at once, so that two are still being decoded
    test.Beat(5);
    const auto failed = std::ranges::find(loaders, ImageLoader::STAT_ERROR, &ImageLoader::state);
    EXPECT_EQ(std::ranges::count(loaders, ImageLoader::STAT_LOADED, &ImageLoader::state), 2);
    EXPECT_EQ(server.Count(), 3u) << "another try would not help";

    // The index is 1 if the first loader failed and 0 otherwise, so it picks one that has loaded.
    // `kept` holds on to the picture, so dropping that loader frees nothing in the allowance.
    const Ref<Picture> kept = loaders[failed == loaders.begin()]->image->GetPicture();
    loaders[failed == loaders.begin()] = nullptr;
    load(*failed);
    test.Beat(5);
    EXPECT_EQ((*failed)->state, ImageLoader::STAT_ERROR) << "its picture is still in use";
}

TEST_F(ImageLoaderTest, LargePicturesAreHalvedAndThenLeaveRoomForOthers)
{
    const Bytes file = Make<Picture>(100, 64, 0xFFFF0000)->EncodePng(); // 25,600 bytes when decoded
    TestServer server({{200, {file.begin(), file.end()}}});
    // Halved twice, 100 by 64 becomes 25 by 16, or 1,600 bytes. One at full size and four of these
    // need 32,000, while two at full size would need 51,200.
    PictureAllowance allowance(35'000); // for one, and the four others halved
    std::vector<Ref<ImageLoader>> loaders(5);
    for (Ref<ImageLoader>& loader : loaders) {
        loader = Make<ImageLoader>();
        loader->allowance = &allowance;
        loader->enough = 16;
        loader->Load(server.address);
    }
    test.Beat(20);
    for (const Ref<ImageLoader>& loader : loaders) {
        ASSERT_EQ(loader->state, ImageLoader::STAT_LOADED);
        EXPECT_EQ(loader->Bounds(), (Rect{0, 0, 25, 16}));
        EXPECT_EQ(loader->image->GetPicture()->Pixel(24, 15), 0xFFFF0000);
    }
}

TEST_F(ImageLoaderTest, ConnectionCheckerTellsOnce)
{
    TestServer server({{200, ""}, {500, "broken"}});
    MakerSettings::probe_url = server.address;
    const auto checker = Make<ConnectionChecker>();
    // Round 0 gets the 200 and round 1 the 500. Round 2 has an empty address, which is an error
    // without a request, so the server sees two.
    for (int i = 0; i < 3; i++) {
        checker->Check({caller, &Caller::OnSuccess}, {caller, &Caller::OnError});
        test.Beat(2);
        EXPECT_EQ(caller->calls, 1);
        EXPECT_EQ(caller->errors, i);
        MakerSettings::probe_url = i == 0 ? server.address : ""; // at last without a page to ask for
    }
    EXPECT_EQ(server.Count(), 2u);
}
