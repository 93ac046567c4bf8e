#include "engine/services/HostedRecords.h"

#include "engine/core/Text.h"

std::string ServiceError::Report() const {
    std::string report =
        Format("{0} ({1}, http {2}): {3}", ApiEndpoint, ToText(Error), HttpCode, ErrorMessage);
    for (auto& [field, problems] : ErrorDetails) report += "\n" + field + ": " + Join(problems, ", ");
    return report;
}
