// Asks for a year, for commands that mark or move examinations and for yearly outputs.
#pragma once

struct YearQuestion {
  QString Caption = "Zadejte rok:";
  int Year = 0;                    // proposed
  bool OffersColumn = false;       // which year of an examination is meant
  bool OffersMoveOptions = false;  // for a move of examinations into the year
};
struct YearAnswer {
  int Year = 0;
  bool MovedYear = false;  // ZSKR2, else ZSKR
  bool AlsoUntaught = false, AlsoCancelled = false;
};
std::optional<YearAnswer> AskYearDialog(const YearQuestion& question);  // none = cancelled
