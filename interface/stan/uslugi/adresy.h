// Every address that the window calls on the network, or opens in a browser.
#pragma once
#include <QSslCertificate>
#include <QUrl>
#include <string>

namespace muravel::interfejs {

struct Adresy {
  QUrl aktualizacje;              // the feed of updates; installers come from the same host
  std::string kluczAktualizacji;  // what they are signed with: an Ed25519 public key in base64
  QUrl stan;                      // the status document, which may hold a warning for everybody
  QUrl konto;                     // reports, events, changes, deletion: paths below "/v1/"
  QUrl prywatnosc;                // the policy, for people to read

  // Who may vouch for these hosts, beside the authorities that the system trusts.
  QList<QSslCertificate> zaufane = {};
};

// Where the user finds the speech model that brings words.
inline constexpr const char* stronaParakeeta =
    "https://huggingface.co/istupakov/parakeet-tdt-0.6b-v3-onnx";

// The program's own. Tests put those of a local server in their place.
Adresy& adresy();

}  // namespace muravel::interfejs
