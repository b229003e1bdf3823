// What the clerk types where the defaults of a window do not do: in alphabetical order of the windows.
#include "workshop/office_hand.h"

const std::vector<OfficeEntry>& OfficeEntries() {
  static const std::vector<OfficeEntry> entries = {
    { "MStEdit", "FStudent", "MemoSPOZN=Přinesl potvrzení" },
  };
  return entries;
}
