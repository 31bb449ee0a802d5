// Timelines for other editing programs.
#pragma once
#include "export/montaz_eksportu.h"

#include <string>

namespace muravel {

std::string xml_fcp7(const MontazEksportu& montaz);    // xmeml 5
std::string xml_fcpxml(const MontazEksportu& montaz);  // FCPXML 1.13

}  // namespace muravel
