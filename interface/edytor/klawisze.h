// What the keyboard does in the editor. Every action has a shortcut, and the user can give it
// another one; those are kept with the settings.
#pragma once
#include <QKeyEvent>
#include <QString>
#include <map>
#include <span>

#include "interface/model/model_edytora.h"

namespace muravel::interfejs {

// A key with its modifiers. Alt doesn't count; Meta counts as Ctrl. `k` is stored: for printable
// keys the character without Shift, in lower case, for others a number of its own. Where another
// alphabet is typed, a letter counts as the Latin one on the same key.
struct Skrot {
  std::int64_t k = 0;
  bool shift = false, ctrl = false;

  static std::optional<Skrot> zZdarzenia(const QKeyEvent& klawisz);  // nothing: only a modifier
  QString opis() const;                                              // "Ctrl+⇧Z"
  friend bool operator==(const Skrot&, const Skrot&) = default;
};

// Keys that the editor keeps for itself: an action that got one would never run.
enum class KlawiszEdytora { sciagawka, eksport, ustawienia, kamera };
std::optional<KlawiszEdytora> klawiszEdytora(const QKeyEvent& klawisz);

enum class Grupa { odsluch, narzedzie, fragment };

struct Akcja {
  std::string_view id;
  std::string_view etykieta;  // for T
  Grupa grupa;
  Skrot domyslny;
  void (*wykonaj)(ModelEdytora&);  // null: it opens the window of "save as"
  Skrot zapasowe[3] = {};          // where the default is taken; none: whatever is free
};
std::span<const Akcja> akcje();
const Akcja& akcja(std::string_view id);

class Keymap {
 public:
  static Keymap& wspolny();
  Keymap();

  Zmiany zmiany;

  Skrot skrot(const Akcja& akcja) const;
  bool czyDomyslny(const Akcja& akcja) const { return skrot(akcja) == akcja.domyslny; }
  bool zmienione() const;
  const Akcja* akcjaDla(Skrot skrot) const;  // null: none has it

  // Whoever had the shortcut gets the old one of this action.
  void ustaw(const Akcja& akcja, Skrot skrot);
  void przywroc(const Akcja& akcja) { ustaw(akcja, akcja.domyslny); }
  void przywrocWszystkie();
  // What became of the last key: that it was another action's, or can't be had.
  const QString& komunikatZamiany() const { return komunikat_; }

  // While an action waits for its new shortcut, every key goes to `obsluzNagrywanie`.
  const Akcja* nagrywana() const { return nagrywana_; }
  void nagrywaj(const Akcja* akcja);  // null: no more
  bool obsluzNagrywanie(const QKeyEvent& klawisz);
  void zapomnijKomunikat() { komunikat_.clear(); }

 private:
  void odsunOdKolizji(const Akcja& akcja);
  void zapisz() const;

  std::map<std::string_view, Skrot> wlasne_;
  const Akcja* nagrywana_ = nullptr;
  QString komunikat_;
};

// Runs what the key stands for. False: nothing in the editor wants it.
bool wykonajKlawisz(ModelEdytora& model, const QKeyEvent& klawisz,
                    const std::function<void()>& zapiszJako);

void przelaczTekst(ModelEdytora& model);  // the transcript opens or closes

QString klawiszAkcji(std::string_view id);  // the one that it has now
// A hint that ends with the key of an action, "blade (B)", with the one that it has now.
QString zKlawiszem(const QString& dymek, std::string_view id);

}  // namespace muravel::interfejs
