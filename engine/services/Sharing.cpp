#include "engine/services/Sharing.h"

#include "engine/core/Log.h"
#include "engine/data/Files.h"

void Sharing::Offer(std::string_view file, std::string_view subject, std::string_view) {
    if (Files::Exists(file))
        LOG_INFO("\"{0}\" cannot be sent from this device. It lies in {1}", subject,
                 Files::Join(Files::Folder(), file));
    else
        LOG_WARNING("There is no {0} to share", file);
}
