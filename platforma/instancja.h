// One running program for each user, and the way to it for those that are started later.
#pragma once
#include <filesystem>
#include <string_view>

namespace muravel {

// False while another process has it. The system takes it back when this process ends, however it
// ends. A BladSystemu when the file can't be made.
bool zajmij_do_konca_procesu(const std::filesystem::path& plik);

// The folder through which later starts reach the user's window: XDG_RUNTIME_DIR has it. Who was
// started without that variable, as AI clients start programs, learns from the user's data where
// the window is.
std::filesystem::path folder_okna();
void zapamietaj_folder_okna(const std::filesystem::path& folder);  // as far as that can be written
inline constexpr const char* gniazdo_okna = "okno";                // in that folder

// What became of bytes for another program.
enum class Przekazanie {
  odebrane,
  nikogo,          // nobody listens there, or who did has ended
  bez_odpowiedzi,  // somebody does, and didn't take them within 5 s
};

// Gives the bytes to whoever listens at this socket, if it belongs to the same user. It has taken
// them once it closes the connection.
Przekazanie przekaz(const std::filesystem::path& gniazdo, std::string_view bajty);

// Whether the process at the other end of a local socket belongs to the user of this one.
bool ten_sam_uzytkownik(int gniazdo);

}  // namespace muravel
