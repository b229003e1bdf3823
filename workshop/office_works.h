// What an office does on a day: ./dev office plays random rows of this table.
#pragma once

struct OfficeWork {
  const char* Window;   // main window; "" = the outside world changes the database by Entries
  const char* What;     // as one would tell a colleague
  const char* Command;  // a component of the main window, or "FPisemnosti.btnDorucitPis" of one docked into it
  // By window, one a line: "FObDat: eFidKod={1|11}; eDatum={day}". The main window's own line is for its edit mode; one
  // with the name "before" is done in the main window first. {a|b} is one of these; {day}, {later} and {number} are
  // chosen, too. :KEY in a statement is the record.
  const char* Entries;
  bool All = false;  // over the list of all records that the office is busy with
};

const std::vector<OfficeWork>& OfficeWorks();
