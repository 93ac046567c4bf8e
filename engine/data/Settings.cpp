/*
 * Keeps the settings in memory as JSON values by key and writes them as one JSON object. Each call
 * goes through one shared store, which reads the file on first use and again when the data folder
 * has become another one. Setters only change the memory and mark it as changed; saving writes the
 * whole text, and only when that mark is set.
 */
#include "engine/data/Settings.h"

#include <map>
#include <utility>

#include "engine/core/Log.h"
#include "engine/data/Files.h"
#include "engine/data/Json.h"

static constexpr std::string_view SETTINGS_FILE = "Settings.json";

namespace {
struct Store {
    std::string folder;  // the data folder that these belong to; empty before they were read
    std::map<std::string, Json, std::less<>> values;
    bool changed = false;

    void Read() {
        folder = Files::Folder();
        values.clear();
        changed = false;
        Files::Load(SETTINGS_FILE, [this](std::string_view text) {
            // A text that is no JSON object is refused before any value is taken from it, so it
            // leaves nothing half read. If a key occurs twice, the later member wins.
            auto json = Json::Parse(text);
            if (!json || !json->IsObject()) return false;
            for (auto& member : json->AsMembers()) values[member.key] = member.value;
            return true;
        });
    }
    std::string Text() const {
        Json json = Json::Object();
        for (auto& [key, value] : values) json.Append(key, value);
        return json.Write(true);
    }
    void Set(std::string_view key, Json value) {
        // A new key starts as an empty Json here. Setting what is already held leaves the mark
        // alone, so it causes no write.
        Json& held = values[std::string(key)];
        changed |= !(held == value);
        held = std::move(value);
    }
    const Json& Get(std::string_view key) const {
        // Static, because a reference to it is returned.
        static const Json NOTHING;
        auto found = values.find(key);
        return found == values.end() ? NOTHING : found->second;
    }
};

Store& TheStore() {
    static Store& store = *new Store;
    // The folder is empty at first, so the first call reads once a data folder is named. Reading
    // replaces all values, so those of two folders never mix.
    if (store.folder != Files::Folder()) store.Read();
    return store;
}
}  // namespace

std::string Settings::GetText(std::string_view key, std::string_view otherwise) {
    return TheStore().Get(key).AsText(otherwise);
}

int Settings::GetInteger(std::string_view key, int otherwise) {
    auto& value = TheStore().Get(key);
    // A number beyond the range of int gives the fallback instead of being cut: with 32 bits,
    // 3000000000 does.
    return value.IsInteger() && std::in_range<int>(value.AsInteger()) ? int(value.AsInteger()) : otherwise;
}

float Settings::GetNumber(std::string_view key, float otherwise) {
    return TheStore().Get(key).AsFloat(otherwise);
}

void Settings::SetText(std::string_view key, std::string_view value) { TheStore().Set(key, value); }
void Settings::SetInteger(std::string_view key, int value) { TheStore().Set(key, value); }
void Settings::SetNumber(std::string_view key, float value) { TheStore().Set(key, value); }
bool Settings::Has(std::string_view key) { return TheStore().values.contains(key); }

void Settings::Remove(std::string_view key) {
    auto& store = TheStore();
    auto found = store.values.find(key);
    if (found == store.values.end()) return;
    store.values.erase(found);
    store.changed = true;
}

bool Settings::Save() {
    auto& store = TheStore();
    if (!store.changed) return true;
    if (!Files::Save(SETTINGS_FILE, store.Text())) return false;
    // Only after a success; otherwise the next Save tries again.
    store.changed = false;
    return true;
}

void Settings::SaveInBackground() {
    // The mark stays set, so a later Save still writes and reports whether it worked.
    if (auto& store = TheStore(); store.changed) Files::SaveInBackground(SETTINGS_FILE, store.Text());
}

void Settings::Reload() { TheStore().Read(); }
