/*
 * Reads files straight out of ZIP archives through libzip. Open makes a bundle, which enters
 * itself in a shared list, and then reads each entry once to prove it whole. Holding searches that
 * list in the order of opening and gives the first bundle that has the path.
 */
#include "engine/data/Bundle.h"

#include <zip.h>

#include <vector>

#include "engine/core/Log.h"

static constexpr size_t LARGEST = 256 << 20;  // bytes of all its files: no download may fill the memory

// Made on first use and never destroyed, so a bundle that dies while the program exits can still
// take itself off the list.
static std::vector<const Bundle*>& OpenBundles() {
    static auto& open = *new std::vector<const Bundle*>;
    return open;
}

Bundle::Bundle(zip* archive) : archive(archive) { OpenBundles().push_back(this); }

Bundle::~Bundle() {
    std::erase(OpenBundles(), this);
    zip_discard(archive);
}

std::unique_ptr<Bundle> Bundle::Open(const std::string& file) {
    zip* archive = zip_open(file.c_str(), ZIP_RDONLY, nullptr);
    if (!archive) return {};
    std::unique_ptr<Bundle> bundle(new Bundle(archive));
    // Each file is checked now, while a damaged bundle can still be fetched again.
    size_t size = 0;
    for (zip_int64_t i = 0; i < zip_get_num_entries(archive, 0); i++) {
        const char* name = zip_get_name(archive, i, 0);
        auto bytes = name ? bundle->Read(name) : nullptr;
        // The size adds up over the entries: two files of 200 MB pass alone but fail together.
        // Returning here destroys the bundle, which closes the archive and leaves the list.
        if (!bytes || (size += bytes->size()) > LARGEST) return {};
    }
    return bundle;
}

const Bundle* Bundle::Holding(std::string_view path) {
    for (const Bundle* bundle : OpenBundles())
        if (bundle->Holds(path)) return bundle;
    return nullptr;
}

bool Bundle::Holds(std::string_view path) const {
    return zip_name_locate(archive, std::string(path).c_str(), 0) >= 0;
}

bool Bundle::HoldsScenes() const {
    for (zip_int64_t i = 0; i < zip_get_num_entries(archive, 0); i++)
        if (const char* name = zip_get_name(archive, i, 0);
            name && std::string_view(name).starts_with("scenes/"))
            return true;
    return false;
}

std::shared_ptr<const std::string> Bundle::Read(std::string_view path) const {
    std::unique_ptr<zip_file_t, decltype(&zip_fclose)> file(zip_fopen(archive, std::string(path).c_str(), 0),
                                                            zip_fclose);
    if (!file) return {};
    auto bytes = std::make_shared<std::string>();
    char piece[1 << 14];
    // A file that reaches LARGEST drops out of the loop and counts as damaged.
    while (bytes->size() < LARGEST) {
        zip_int64_t count = zip_fread(file.get(), piece, sizeof piece);  // the last one checks the sum
        if (count == 0) return bytes;
        if (count < 0) break;
        bytes->append(piece, count);
    }
    LOG_WARNING("{0} is damaged in its bundle", path);
    return {};
}
