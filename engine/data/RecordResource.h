#pragma once

#include "engine/core/Reflection.h"
#include "engine/data/Resource.h"

// For kinds of resources whose files hold their described fields as JSON:
//   static const ResourceLoader<Font> FONTS(".font", &ReadResource<Font>);
template <class T>
std::shared_ptr<Resource> ReadResource(const std::string& bytes, const std::string&) {
    auto made = std::make_shared<T>();
    auto read = [&](const Json& json, Reading& reading) {
        TypeInfo::Of<T>().Read(made.get(), json, reading);
    };
    return ReadRecordText(bytes, read) ? made : nullptr;
}
