// The lines that an AI client and the interface exchange: the client's arrive on standard input,
// the interface's leave through a handle that the program kept for them.
#pragma once
#include "muravel-ffi/src/bridge/strumien.h"

namespace muravel::api {

void mcp_kanal(std::string uchwyt);  // decimal
void mcp_wyslij(std::string linia);
// Returns at once. The last item has no line: the client has gone.
void mcp_czytaj(Strumien<LiniaMcp> linie);

}  // namespace muravel::api
