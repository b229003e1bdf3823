// The lines above the grid of a bulk filling that tell whose row the cursor stands on.
#pragma once
#include "platform/ui/forms.h"

class FilledRecords;

struct RecordHeader {  // a base of the window
  UI(TLabel, lCeleJmeno, LidNarozen, LidFST, LidEtapa)
  UI(TLabel, EidSskr, LidStav, LidRocnik, LidObor, LidSpec, LidKruh, LidPristi)

  RecordHeader();
  Item HeaderLines();
  void ShowBulkFillRecordHeader(FilledRecords& records);

 private:
  void ShowStates(FilledRecords& study);
};
