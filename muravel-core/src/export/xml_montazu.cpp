/*
 * Turns a timeline into FCP7 XML for fcp7 and into FCPXML for any other format, then saves the
 * text.
 */
#include "export/xml_montazu.h"

#include "platforma/pliki.h"

namespace muravel {

void zapisz_xml_montazu(const MontazEksportu& montaz, FormatXml format,
                        const std::filesystem::path& plik) {
  zapisz_calosc(plik, format == FormatXml::fcp7 ? xml_fcp7(montaz) : xml_fcpxml(montaz));
}

}  // namespace muravel
