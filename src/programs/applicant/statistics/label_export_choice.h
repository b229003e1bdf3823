// "Parametry tisku": which term of the entrance examination goes into the file for the labels.
#pragma once

struct LabelExportItem {
  int Term = 0;       // 1 to 5; 0 = the one of the part below
  QString Part = {};  // UZKCASTI.KOD
};
std::optional<LabelExportItem> AskLabelExportItem();
