// Timelines for other editing programs.
#pragma once
#include "export/montaz_eksportu.h"

#include <filesystem>
#include <string>

namespace muravel {

std::string xml_fcp7(const MontazEksportu& montaz);    // xmeml 5
std::string xml_fcpxml(const MontazEksportu& montaz);  // FCPXML 1.13

enum class FormatXml { fcp7, fcpxml };

// The file is complete or stays what it was.
void zapisz_xml_montazu(const MontazEksportu& montaz, FormatXml format,
                        const std::filesystem::path& plik);

}  // namespace muravel
