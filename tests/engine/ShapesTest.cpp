/*
 * Loads each mesh under shapes/ and checks that its triangles close without gaps and face outward.
 */
#include "engine/content/Content.h"
#include "engine/picture/Mesh.h"
#include "tests/TestGame.h"

#include <map>

using namespace engine;

namespace {

class ShapesTest : public TestGame {};

// Each edge of a solid is walked once in each direction by the triangles beside it. Holes and sides that are turned
// inside out break that.
TEST_F(ShapesTest, AllShapesAreSolidAndShowTheirOutside)
{
    int count = 0;
    for (const std::string& address : Content::Addresses("shapes/")) {
        if (!address.ends_with(".mesh"))
            continue;
        count++;
        const Mesh& mesh = *Content::Load<Mesh>(address);
        // Keyed by the six rounded coordinates of an edge's start and end. The count is walks one
        // way less walks the other, so 0 means balanced.
        std::map<std::array<long, 6>, int> edges;
        double volume = 0;
        for (size_t i = 0; i < mesh.triangles.size(); i += 3) {
            Vec3 corners[3];
            for (size_t j = 0; j < 3; j++)
                corners[j] = mesh.positions.at(mesh.triangles[i + j]);
            // Six times the signed volume between the origin and this triangle. For a closed mesh
            // the sum does not depend on where the origin lies, and it changes sign if all
            // triangles are turned round.
            volume += double(Dot(corners[0], Cross(corners[1], corners[2])));
            for (size_t j = 0; j < 3; j++) {
                // Rounds to steps of 1/2048, so corners stored more than once with tiny
                // differences count as one point: 0.5 becomes 1024.
                auto at = [](float f) { return std::lround(f * 2048); };
                Vec3 a = corners[j], b = corners[(j + 1) % 3];
                edges[{at(a.x), at(a.y), at(a.z), at(b.x), at(b.y), at(b.z)}]++;
                edges[{at(b.x), at(b.y), at(b.z), at(a.x), at(a.y), at(a.z)}]--;
            }
        }
        auto open = std::count_if(edges.begin(), edges.end(), [](auto& edge) { return edge.second != 0; });
        EXPECT_EQ(open, 0) << address;
        EXPECT_GT(volume, 0) << address;
    }
    // Without this the test would pass if no mesh were found.
    EXPECT_GT(count, 30);
}

} // namespace
