#include "export/xml_montazu.h"

#include "platforma/pliki.h"

namespace muravel {

void zapisz_xml_montazu(const MontazEksportu& montaz, FormatXml format,
                        const std::filesystem::path& plik) {
  NowaTresc tresc(plik);
  zapisz_calosc(tresc, format == FormatXml::fcp7 ? xml_fcp7(montaz) : xml_fcpxml(montaz));
}

}  // namespace muravel
