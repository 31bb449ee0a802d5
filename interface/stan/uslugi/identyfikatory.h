// Names by which the maker's service tells apart what it gets.
#pragma once
#include <string>

namespace muravel::interfejs {

std::string odciskKomputera();                // of this computer, the same as uploads carry
std::string losowyNumer(std::size_t bajtow);  // two hexadecimal digits each

}  // namespace muravel::interfejs
