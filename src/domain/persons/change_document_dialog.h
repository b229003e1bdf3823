// Asks on which document a change of personal data rests, and from when the change holds. The person window asks before
// it saves tracked items or another birth number.
#pragma once

struct ChangeDocumentQuestion {
  QStringList Items = {};  // what has changed, one a line; none = the birth number
  QString Preset = {};     // a code of DOKLAD
  QDate Previous = {};     // the latest change of these items so far
};
struct ChangeDocument {
  QString Code = {};
  QDate Since = {};
  bool IsCorrection() const { return Code == "E"; }  // the data were wrong, not changed: their dates stay
};
// None: the user left. Without the switch of change dates only the document is asked for, and the date is today.
std::optional<ChangeDocument> AskChangeDocument(const ChangeDocumentQuestion& question);
