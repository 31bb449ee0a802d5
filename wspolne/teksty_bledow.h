// Failures that the interface shows in the user's language. It knows them by these very texts, with
// {0} and {1} in place of what changes: a reworded one needs its translation reworded, too.
#pragma once
namespace muravel::teksty_bledow {

inline constexpr const char* za_malo_do_synchronizacji =
    "Synchronizing needs at least two files with sound.";
inline constexpr const char* klip_bez_dzwieku = "One of the clips has no audio that could be read.";
inline constexpr const char* nic_nie_wybrano = "Select at least one track";
inline constexpr const char* nic_do_eksportu = "There is nothing to export.";

// File name, reason.
inline constexpr const char* nie_otwarto =
    "Cannot open “{0}”. The file may be damaged, incomplete, open in another program, or only in "
    "OneDrive and not downloaded.\n"
    "Supported: WAV, AIFF, CAF, MP3, M4A, MOV, MP4, MKV, FLAC with AAC, MP3, PCM, ALAC, FLAC, "
    "Opus, Vorbis or AC-3 sound.\n"
    "Reason: {1}";
// File name, codec.
inline constexpr const char* nieznany_kodek =
    "The sound in “{0}” uses the {1} codec, which this computer cannot decode.\n"
    "Supported sound: AAC, MP3, PCM, ALAC, FLAC, Opus, Vorbis, AC-3. Convert the file, for example "
    "to MP4 with AAC sound.";
// File name.
inline constexpr const char* bez_dzwieku =
    "„{0}” has no audio. The app uses audio to calculate cuts.";

inline constexpr const char* zamkniety_pek = "The keyring is locked.";

// The order in which a failure's text is compared with them.
inline constexpr const char* wszystkie[] = {za_malo_do_synchronizacji,
                                            klip_bez_dzwieku,
                                            nic_nie_wybrano,
                                            nic_do_eksportu,
                                            nie_otwarto,
                                            nieznany_kodek,
                                            bez_dzwieku,
                                            zamkniety_pek};

}  // namespace muravel::teksty_bledow
