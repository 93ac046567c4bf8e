#pragma once

#include <string>

// Opens the page, or tells the player its address where there is no browser.
void ShowWebPage(const std::string& address);
