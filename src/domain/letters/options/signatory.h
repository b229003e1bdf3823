// Who signs letters, decisions and calls: the officer of a faculty on the day of the print. Whoever prints reads
// SignatoryData after a choice or a load.
#pragma once

struct TUdaje {
  // Name with titles; function in Czech and English, and its code.
  QString Jmeno = {}, Fce = {}, FceA = {}, FceKod = {};
  QString Oident = {}, FOd = {}, FDo = {};  // the person, and his term
  QString Pohl = {};                        // "M" or "F"
};
inline TUdaje SignatoryData;

struct SignatoryQuery {
  QString Faculty = {};
  QChar Kind = '1';         // "1" heads, "2" their deputies, "0" both
  QString PrintDate = {};   // empty = today
  QString PersonId = "-1";  // "-1" is the first one; only for heads
};
bool LoadSignatory(const SignatoryQuery& query);
// The deputy who signs on that day. Nobody when there are several: then the user chooses.
TUdaje OnlyDeputy(const QString& faculty, const QString& printDate);

struct SignatoryCheck {
  QString Faculty = {}, PersonId = {};
  QString PrintDate = {};              // empty = now
  QString TermFrom = {}, TermTo = {};  // both given: only this term counts
  bool Representing = false;           // a representing person out of office is refused without a question
};
bool CheckSignatory(const SignatoryCheck& check);  // whether printing may go on with this person

struct SignatoryChoice {
  QString Faculty = {};
  QChar Kind = '1';
  QString PrintDate = {}, EndDate = {};
  QString PreselectIds = {};  // "*11*12*"
  QString Caption = {};
};
bool ChooseSignatory(const SignatoryChoice& choice);  // a head who is the only one is taken without a question
