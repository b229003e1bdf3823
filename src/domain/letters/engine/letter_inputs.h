// What every generator of a letter is given. The dispatcher fills it from the list and the print dialog; what only one
// letter needs stands in a structure beside its generator.
#pragma once
#include <QImage>

#include "platform/data/dataset.h"

// The study or application that a letter is for: the current row of a list. Columns are named without the agenda's
// letter ("FAK" is SFAK or UFAK). What the list lacks is read from the record itself, with one statement.
class LetterPerson {
 public:
  LetterPerson(Dataset& row) : row_(&row) {}
  // A main window's list may be hours old. This one reads the record first, and takes from the list what only it has.
  static LetterPerson AsItIsNow(Dataset& row);
  bool Exists() const;  // a colleague may have deleted the record
  Dataset& Row() const { return readsAnew_ ? Record() : *row_; }
  Field* Find(const QString& column) const;         // null when the record has no such column
  QString operator[](const QString& column) const;  // trimmed; empty when the record has no such column
  bool IsWoman() const { return (*this)["POHL"].startsWith('2'); }
  QChar Gender() const { return IsWoman() ? '2' : '1'; }  // as DeclinePersonWord takes it
  QString Name() const { return ((*this)["JMENO"] + " " + (*this)["PRIJMENI"]).trimmed(); }
  QString Born() const;  // dd.mm.yyyy, also of a foreigner without a birth number

 private:
  Dataset& Record() const;
  QString Key() const;
  Dataset* row_;
  bool readsAnew_ = false;
  mutable std::shared_ptr<Dataset> record_;
  mutable QString recordKey_;
};

enum class SignerKind { Nobody = -1, Dean = 0, Named = 1, Referent = 2 };

struct LetterSigner {
  SignerKind Kind = SignerKind::Dean;
  QString Name = {}, Function = {}, FunctionEn = {};  // of a named person
  // Who answers for the text; the signatory's name then gets " v. r.". "NULL" = nobody, "ELTOKEN" = the key's holder.
  QString AdministeredBy = {};
};

struct LetterInputs {
  LetterPerson Person;
  QString Code = {};  // of the document
  bool English = false, OfRectorate = false;
  QString ReferenceNumber = {};
  LetterSigner Signer = {};
  QImage Logo = {};    // null: that of the faculty in the head
  QString Stamp = {};  // the time of the run, printed at the foot; empty = now
};
