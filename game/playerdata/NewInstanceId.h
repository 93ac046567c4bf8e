#pragma once

#include <string>

// The item's id and 32 random digits: nobody else has it.
std::string NewInstanceId(const std::string& itemId);
