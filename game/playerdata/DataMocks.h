#pragma once

#include <map>
#include <optional>
#include <string>
#include <string_view>

// The copies of the title data and of the catalog that come with the game.
class DataMocks {
public:
    static DataMocks& Instance();

    const std::map<std::string, std::string>& GetTitleData();  // name -> JSON text
    const std::string& GetCatalogData();

private:
    void GetJsonFromResource(const std::string& title, const std::string& path);
    std::map<std::string, std::string> titleData;
    std::optional<std::string> catalog;
};
