#include "tools/riders/Slopes.h"

#include "engine/content/Content.h"
#include "engine/object/Object.h"
#include "engine/system/Random.h"
#include "missions/Mission.h"
#include "missions/MissionManager.h"
#include "world/Location.h"
#include "world/TerrainChunk.h"

#include <algorithm>
#include <set>
#include <vector>

namespace vantrel {

namespace {

// Metres: as far as nearly everybody comes, and farther than nearly anybody does.
constexpr double Opening = 1300;
constexpr double Farthest = 15000;
constexpr int Evening = 10;

struct Piece {
    const Object* mesh;
    double begin;
    double length;
};

struct Slope {
    std::vector<Piece> pieces;
    // Metres at which one set of pieces follows another.
    std::vector<double> regions;

    std::set<const Object*> Pieces(double end) const
    {
        std::set<const Object*> found;
        for (const Piece& piece : pieces)
            if (piece.begin < end)
                found.insert(piece.mesh);
        return found;
    }
};

Slope Lay(const Location& location)
{
    Slope slope;
    TerrainChunkSet* set = location.spawnSettings.initialChunkSet;
    TerrainChunkVariant& first = set->initialChunk->variants.at(0);
    first.Bake();
    RunPosition position{-first.length, set->startingHeight};
    while (set && position.x < Farthest) {
        set->Reset(position);
        TerrainChunk* chunk = nullptr;
        const TerrainChunkVariant* variant = nullptr;
        while (position.x < Farthest && set->MoveToNextChunk(chunk, variant, position)) {
            if (position.x >= 0)
                slope.pieces.push_back({variant->mesh.Get(), position.x, variant->length});
            position = set->NextChunkStartPos();
        }
        position = set->NextChunkStartPos();
        set = Random::Pick(set->nextChunkSets);
        slope.regions.push_back(position.x);
        if (set && set->forceStartingHeight)
            position.y = set->startingHeight;
    }
    return slope;
}

std::string Tell(const std::string& name, const std::vector<Slope>& slopes)
{
    std::set<const Object*> all;
    double known = 0, ridden = 0, inEvening = 0;
    std::vector<std::vector<double>> regions(4);
    for (size_t i = 0; i < slopes.size(); i++) {
        all.merge(slopes[i].Pieces(Farthest));
        for (size_t region = 0; region < regions.size() && region < slopes[i].regions.size(); region++)
            regions[region].push_back(slopes[i].regions[region]);
        if (i == 0)
            continue;
        std::set<const Object*> before = slopes[i - 1].Pieces(Opening);
        for (const Piece& piece : slopes[i].pieces)
            if (piece.begin < Opening) {
                ridden += piece.length;
                known += before.contains(piece.mesh) ? piece.length : 0;
            }
    }
    size_t evenings = slopes.size() / Evening;
    for (size_t evening = 0; evening < evenings; evening++) {
        std::set<const Object*> seen;
        for (size_t i = 0; i < Evening; i++)
            seen.merge(slopes[evening * Evening + i].Pieces(Opening));
        inEvening += double(seen.size()) / double(evenings);
    }
    char row[160];
    std::snprintf(row, sizeof row, "%-16s%8d%16.0f %%%20.0f    ", name.c_str(), int(all.size()), 100 * known / ridden,
                  inEvening);
    std::string text = row;
    for (std::vector<double>& begins : regions) {
        std::sort(begins.begin(), begins.end());
        std::snprintf(row, sizeof row, "%6.1f", begins.empty() ? 0 : begins[begins.size() / 2] / 1000);
        text += row;
    }
    return text + "\n";
}

} // namespace

std::string TellSlopes(int rides)
{
    std::string text = "                  pieces  of the first 1,300 m,  pieces there      kilometres at which\n"
                       "world             in all  in the ride before   in 10 rides      the next regions begin\n";
    for (const Ref<Mission>& mission : Content::Load<MissionManager>("missions/MissionManager")->mainMissions) {
        const auto& location = *Content::Load<Location>(mission->location.AssetGUID);
        std::vector<Slope> slopes;
        for (int ride = 1; ride <= rides; ride++) {
            Random::Seed(uint32_t(ride));
            slopes.push_back(Lay(location));
        }
        text += Tell(location.Name(), slopes);
    }
    return text;
}

} // namespace vantrel
