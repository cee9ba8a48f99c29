#include "data/Resources/PictureBudget.h"
#include "templates/PaintedBranch.h"

namespace Velm::Kivoro
{
namespace
{

using namespace Runtime;

using PaintingScene = PaintedBranch<TemplatePlay>;

} // namespace

TEST_F(PaintingScene, LeavesOutTheLayersThatDontFitIntoTheBudget)
{
    const ::Kept<uint64_t> limit(PictureBudget::limit);
    PictureBudget::limit = 20 << 20;                // half of it for the copies
    AddFile("9.png", Png(1024, 1024, WHITE_PIXEL)); // 4 MB, as is each copy that a layer makes
    std::string layers;
    for (int i = 0; i < 5; i++)
        layers += Layer(9);
    for (const auto& [kind, left_out] : {std::pair(23, 3), {40, 4}, {43, 4}, {44, 4}}) {
        SCOPED_TRACE(kind);
        for (int time = 0; time < 2; time++) { // what a scene has made is given back
            ErrorLog::FlushLog();
            Play(kind, "", layers);
            EXPECT_EQ(Logged("it takes too much memory"), left_out);
            Drag(CORNER, MIDDLE);
            EXPECT_EQ(window->state, GamePlay::STAT_PLAY);
        }
    }
}

TEST_F(PaintingScene, TheHalvesOfSlicedThingsCountInTheBudget)
{
    const ::Kept<uint64_t> limit(PictureBudget::limit);
    PictureBudget::limit = 200 << 20;
    std::string kinds;
    for (int id = 10; id < 50; id++) { // 4 MB each, once it is drawn to be cut
        AddFile(std::to_string(id) + ".swf",
                ToBytes("<clips><clip name='A'><rect width='1024' height='1024'/></clip></clips>"));
        kinds += Object("gameplay_obj", 3, id, MIDDLE, "", Tag("correct", 1));
    }
    Play(41, "", kinds);
    EXPECT_FALSE(PictureBudget::HasRoomFor({0, 0, 1024, 1024}));
}

} // namespace Velm::Kivoro
