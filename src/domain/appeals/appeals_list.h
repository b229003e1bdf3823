// The applicant program's window "Odvolání": the appeals that the filter of PREZKUMY selects, and the work on them.
#pragma once

struct AppealsListHost {                   // the main window's reminder of appeals that wait for their transfer
  std::function<void()> Opened = {};       // it may look now
  std::function<void()> Transferred = {};  // what it has counted holds no more
};
bool ShowAppealsList(const AppealsListHost& host = {});  // true: the user wants to narrow the filter first
