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

} // namespace Velm::Kivoro
