// Scripts, self-tests and benches that run inside the live editor: its own model, screen and core.
// The environment chooses them (przelaczniki.h); what they find they print.
#pragma once

namespace muravel::interfejs {

class Edytor;

// For every new editor. Returns at once; what it starts ends with the editor.
void uruchomBenche(Edytor& edytor);

}  // namespace muravel::interfejs
