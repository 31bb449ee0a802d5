#include "muravel-ffi/src/api/wysylka.h"

#include "upload/korekty.h"

namespace muravel::api {

std::string podpis_korekt(std::filesystem::path korekty) { return muravel::podpis_korekt(korekty); }

}  // namespace muravel::api
