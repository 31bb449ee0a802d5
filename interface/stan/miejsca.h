// Where projects and work files are kept, as the user chose it.
#pragma once
namespace muravel::interfejs {

void zastosujMiejsca();  // tells the core; a failure leaves the default places

}  // namespace muravel::interfejs
