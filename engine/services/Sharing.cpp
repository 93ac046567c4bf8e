/*
 * Shares a file by writing a copy under a free name in "Shared", then opens a dialog that shows
 * the copy's full path.
 */
#include "engine/services/Sharing.h"

#include <filesystem>

#include "engine/core/Log.h"
#include "engine/data/Files.h"
#include "engine/services/Application.h"
#include "engine/ui/Dialogs.h"

std::unique_ptr<Sharing> Sharing::MakeLocal() { return std::make_unique<LocalSharing>(); }

static std::string FreeSharedName(std::string_view subject, const std::string& extension) {
    std::string_view stem = Files::IsPlainName(subject) ? subject : "Shared";
    // Earlier copies are kept: if "Shared/Report 1.txt" exists, the next one becomes
    // "Shared/Report 2.txt".
    for (int number = 1;; number++) {
        std::string name = Format("Shared/{0} {1}{2}", stem, number, extension);
        if (!Files::Exists(name)) return name;
    }
}

void LocalSharing::Offer(std::string_view file, std::string_view subject, std::string_view) {
    auto content = Files::Read(file);
    std::string copy = FreeSharedName(subject, std::filesystem::path(file).extension());
    // A file that can't be read and a copy that can't be written end alike, with a warning and no
    // dialog.
    if (!content || !Files::Write(copy, *content)) {
        LOG_WARNING("{0} cannot be shared", file);
        return;
    }
    Application::Later([place = Files::Join(Files::Folder(), copy)] {
        Dialogs::Show({.templateName = "Interface/SharedCard", .message = place});
    });
}
