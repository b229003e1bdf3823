// The data boxes that the programs know (DATSCHR) and their links to persons (DATSCHR2OSOBA), as the records service
// and the clerks fill them. A link is A confirmed automatically, P confirmed by a clerk, X waiting for one, Z rejected.
#pragma once

class Dataset;
struct SpslAnswer;

struct VerifiedDataBox {
  bool Valid = false;
  QString Box = {};      // when it is valid; for a letter on an appeal perhaps that of a representative
  QString Message = {};  // why not
  bool OfAnother = false;
  bool Unanswered = false;  // the person may have one: the register failed, or a clerk has yet to verify what it found
  explicit operator bool() const { return Valid; }
};
// Asks the service about one box of a study (S) or application (U); an empty box is the recorded one. Shows nothing.
// It is asked for a letter of this type.
VerifiedDataBox VerifyDataBox(const QString& box, QChar agenda, const QString& ident, const QString& documentType = {});
bool HasVerifiedDataBox(const QString& person);  // a confirmed link to an active box
QString VerifiedBoxOf(const QString& person);    // that of a natural person, as the lists show it; empty = none

// The box itself, unless it was rejected as somebody else's: then the person's confirmed one, or none.
QString UsableDataBox(const QString& box, const QString& person);
void ReplaceRejectedDataBox(const QString& person);  // in his own record, from which the records service takes it

// Of the person in the list's row, as the register writes it. Foreigners have no birth number.
QString BirthDateInRegister(Dataset& list);
// Stores what a search found for the person in the list's row. The answer is the letter that the person ends with,
// or empty; there is none when the service's answer has another shape.
std::optional<QString> ParseFindDataBoxAnswer(Dataset& list, const SpslAnswer& answer);

// The clerk's decision: the box with this index, from 1, gets the letter and the others "Z"; -1 gives it to all.
struct DataBoxDecision {
  QString Person = {};
  QStringList Boxes = {};
  int Index = -1;
  QString Letter = {};
};
void SetDataBoxVerification(const DataBoxDecision& decision);
void UpdatePersonAddressChoice(const QString& person, bool valid);

enum class DataBoxCheck { Confirmed, RequestedToday, RequestedNow };
void SaveDataBoxCheckRow(const QString& person, DataBoxCheck check);  // in OSOBA_KONTROLA_DS
