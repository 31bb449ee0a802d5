// The program as a server of the Model Context Protocol, for AI assistants: `muravel --mcp`.
#pragma once
#include <string>
#include <vector>

namespace muravel::interfejs {

// Serves the client on standard input and on the handle that "--mcp-kanal=" names, and ends the
// process when the input ends. Returns at once: the work begins with the event loop.
void uruchomMcp(std::vector<std::string> argumenty);

}  // namespace muravel::interfejs
