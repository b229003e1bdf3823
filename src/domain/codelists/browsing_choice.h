// The picker of a code list as a viewer of a few given codes.
#pragma once

struct BrowseChoice {
  QString Table = {}, Faculty = {}, Caption = {};  // Caption: empty = title of the table
  QStringList Codes = {};                          // in: chosen already; out: chosen when the user confirmed
  bool Adds = false;                               // those chosen already stay, whatever the user does
};
bool PickCodeBrowsing(BrowseChoice& choice);  // the picker over these codes, with buttons to the next and previous one
