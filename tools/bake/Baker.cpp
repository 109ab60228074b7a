#include "tools/bake/Baker.h"

#include "engine/system/Files.h"
#include "engine/system/Text.h"

#include <openssl/sha.h>

#include <algorithm>
#include <atomic>
#include <cstdio>
#include <filesystem>
#include <fstream>
#include <thread>

namespace engine {

namespace {

namespace fs = std::filesystem;

std::string HashOf(const std::string& text)
{
    unsigned char hash[SHA256_DIGEST_LENGTH];
    SHA256(reinterpret_cast<const unsigned char*>(text.data()), text.size(), hash);
    std::string name;
    for (int i = 0; i < 16; i++) {
        char digits[3];
        std::snprintf(digits, sizeof digits, "%02x", hash[i]);
        name += digits;
    }
    return name;
}

// The texts of all files in the folder with this ending, or of all files without one, in a fixed order.
std::string TextsIn(const fs::path& folder, const char* ending)
{
    std::vector<fs::path> paths;
    for (const auto& entry : fs::recursive_directory_iterator(folder))
        if (entry.is_regular_file() && (!ending || entry.path().extension() == ending))
            paths.push_back(entry.path());
    std::sort(paths.begin(), paths.end());
    std::string texts;
    for (const fs::path& path : paths)
        texts += Concat(path.filename().string(), "\n", Files::Read(path.string()).value_or(""));
    return texts;
}

void Link(const fs::path& made, const fs::path& folder)
{
    fs::create_directories(folder);
    // Other users of this computer read these files, too. Those that older builds have kept may not allow that yet.
    for (const auto& entry : fs::recursive_directory_iterator(made))
        fs::permissions(entry.path(),
                        entry.is_directory() ? fs::perms(0755) : fs::perms::group_read | fs::perms::others_read,
                        fs::perm_options::add);
    fs::copy(made, folder, fs::copy_options::recursive | fs::copy_options::create_hard_links);
}

} // namespace

int Bakery::Run(int argumentCount, char** arguments) const
{
    if (argumentCount != 3) {
        std::fprintf(stderr, "%s CLONE OUTPUT\n", arguments[0]);
        return 2;
    }
    fs::path content = fs::path(arguments[1]) / "content", output = arguments[2], kept = output.string() + ".kept";
    std::string tool = fs::path(arguments[0]).filename().string().substr(std::string_view("bake_").size());
    std::string shared = TextsIn(fs::path(arguments[1]) / "tools/bake" / tool, nullptr);
    if (sharedEnding)
        shared += TextsIn(content, sharedEnding);
    shared = HashOf(shared);

    std::vector<fs::path> recipes;
    for (const auto& entry : fs::recursive_directory_iterator(content))
        if (entry.path().extension() == ending)
            recipes.push_back(entry.path());
    // The same order on every machine; large ones first, as a piece of music takes as long as a hundred steps.
    std::sort(recipes.begin(), recipes.end(), [](const fs::path& a, const fs::path& b) {
        return std::pair(fs::file_size(b), a) < std::pair(fs::file_size(a), b);
    });
    fs::remove_all(output);
    fs::create_directories(output);
    fs::create_directories(kept);

    std::vector<std::string> hashes(recipes.size());
    std::atomic<size_t> next = 0;
    std::atomic<int> status = 0;
    auto work = [&] {
        for (size_t i = next++; i < recipes.size(); i = next++)
            try {
                const fs::path& path = recipes[i];
                std::string text = Files::Read(path.string()).value_or("");
                fs::path name = path.stem(), folder = output / fs::relative(path.parent_path(), content);
                hashes[i] = HashOf(Concat(shared, name.string(), "\n", text));
                fs::path made = kept / hashes[i];
                if (!fs::exists(made)) {
                    fs::path unfinished = Concat(made.string(), ".", i);
                    fs::remove_all(unfinished);
                    fs::create_directories(unfinished);
                    bake(ParseNode(text, path.string()), (unfinished / name).string());
                    std::error_code wasMadeTwice;
                    fs::rename(unfinished, made, wasMadeTwice);
                }
                Link(made, folder);
            } catch (const std::exception& error) {
                std::fprintf(stderr, "%s: %s\n", recipes[i].c_str(), error.what());
                status = 1;
            }
    };
    std::vector<std::jthread> workers;
    for (unsigned i = 0; i < std::max(1u, std::thread::hardware_concurrency()); i++)
        workers.emplace_back(work);
    workers.clear();

    for (const auto& entry : fs::directory_iterator(kept))
        if (std::find(hashes.begin(), hashes.end(), entry.path().filename().string()) == hashes.end())
            fs::remove_all(entry.path());
    return status;
}

void WriteBaked(const std::string& path, std::string_view bytes)
{
    fs::create_directories(fs::path(path).parent_path());
    std::ofstream file(path, std::ios::binary);
    file.write(bytes.data(), std::streamsize(bytes.size()));
    if (!file.flush())
        throw ContentError(Concat(path, " can't be written"));
}

} // namespace engine
