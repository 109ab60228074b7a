#include "bench/Bench.h"

#include "engine/object/App.h"
#include "engine/object/Frame.h"
#include "engine/object/Game.h"
#include "engine/system/Files.h"
#include "engine/system/Log.h"
#include "engine/system/Random.h"
#include "engine/system/Time.h"
#include "ui/front/GUIScreen_Launcher.h"

#include <cstdio>
#include <cstdlib>
#include <filesystem>
#include <new>
#include <unistd.h>
#include <vector>

namespace {

struct Named {
    std::string name;
    std::function<BenchRatio()> run;
};

std::vector<Named>& All()
{
    static std::vector<Named> all;
    return all;
}

uint64_t s_allocations;

std::string DataFolder()
{
    return (std::filesystem::temp_directory_path() / engine::Concat("vantrel-bench-", getpid())).string();
}

} // namespace

void* operator new(size_t size)
{
    s_allocations++;
    if (void* memory = std::malloc(size))
        return memory;
    throw std::bad_alloc();
}
void operator delete(void* memory) noexcept { std::free(memory); }
void operator delete(void* memory, size_t) noexcept { std::free(memory); }

uint64_t AllocationCount() { return s_allocations; }

Bench::Bench(const char* name, std::function<BenchRatio()> run) { All().push_back({name, std::move(run)}); }

void BeginBenchGame()
{
    engine::Files::UseDataFolder(DataFolder());
    engine::App::SetHeadless();
    vantrel::GUIScreen_Launcher::SetBeginsAtTitle(true);
    engine::Game::Begin();
    // The same slopes each time.
    engine::Random::Seed(1);
}

void EndBenchGame()
{
    engine::Game::End();
    std::filesystem::remove_all(DataFolder());
}

void RunBenchFrame()
{
    engine::Time::AdvanceManualClock(1.0 / 60);
    engine::Frame::Run();
}

// One line for each measure; names as arguments pick some.
int main(int argumentCount, char** arguments)
{
    engine::Log::SetTerminal(false);
    bool isOver = false;
    std::sort(All().begin(), All().end(), [](const Named& a, const Named& b) { return a.name < b.name; });
    for (const Named& one : All()) {
        bool isWanted = argumentCount == 1;
        for (int i = 1; i < argumentCount; i++)
            isWanted |= one.name.find(arguments[i]) != std::string::npos;
        if (!isWanted)
            continue;
        BenchRatio result = one.run();
        double ratio = result.against > 0 ? result.measured / result.against : result.measured;
        // A neighbour on the machine can spoil some runs, not five.
        for (int again = 0; again < 4 && ratio > result.bound; again++) {
            result = one.run();
            ratio = std::min(ratio, result.against > 0 ? result.measured / result.against : result.measured);
        }
        bool isOk = ratio <= result.bound;
        isOver |= !isOk;
        std::printf("  %-62s %8.2f  of %6.2f  %s\n", one.name.c_str(), ratio, result.bound, isOk ? "ok" : "OVER");
    }
    return isOver;
}
