/*
 * Checks the appeal part of the application in edit before it is accepted. Run decides which of
 * three situations applies (admitted, appeal filed, no appeal filed) and calls the check for it;
 * if that passes and the rectorate has a valid record, the entries are also compared with its
 * published result. A failed check names the entry to correct and gives false. The last comparison
 * may also write the published result and date into the application, after asking the user.
 */
#include "programs/applicant/admission/appeal_result_checks.h"

#include <QScopedValueRollback>

#include "common/sql/statements.h"
#include "common/text/text_functions.h"
#include "domain/appeals/appeal_record.h"
#include "domain/appeals/appeal_rules.h"
#include "domain/applicants/exam_summary.h"
#include "domain/codelists/code_list_metadata.h"
#include "domain/rules/admission_result_codes.h"
#include "domain/rules/application_result.h"
#include "domain/validation/value_checks.h"
#include "programs/applicant/record/edited_application.h"
#include "shell/message_window.h"

static QString NameOf(const QString& result) { return Quoted(GetCodeName("VPRP", result)); }

namespace {
// The fields are filled when the object is made and stay as they were, so one object serves one
// run. They are initialised in the order of declaration: f_ must come before the labels, and the
// single labels before entryLabels_, which is put together from them.
class AppealChecks : EditedApplication {
 public:
  bool Run();

 private:
  bool IsBlank() const;
  QString WhatEndsIt() const;
  TControl& FirstFilled() const;
  bool CheckOfAdmitted() const;
  bool CheckStoppedForAdmission() const;
  bool CheckFiled() const;
  bool CheckBesideSupplementaryAdmission() const;
  bool CheckNotFiled() const;
  bool CheckAgainstRectorate() const;

  TFUchazec& f_ = Window;
  // An empty result is treated as 'X', so the checks need to know just one value for an undecided
  // appeal.
  const QString result_ = DefaultIfEmpty(Now("UVPRPREZKUM"), "X");
  const bool filed_ = Flag("UPREZKUM"), dated_ = !Now("UDVPRPREZKUM").isEmpty();
  const bool documented_ = Flag("UVZDELANI") && Flag("UPODKLADY");
  // A new application is not looked up at all.
  const bool atRectorate_ = !IsNew && !ValidAppeal(Now("UIDENT")).Empty();
  const QString filedLabel_ = Quoted(f_.chbUPrezkum.Caption()), receiptLabel_ = Quoted(f_.LUPDPrijeti.Caption());
  const QString dateLabel_ = Quoted(f_.LUDVPRPrezkum.Caption()), resultLabel_ = Quoted(f_.LUVPRPrezkum.Caption());
  const QString entryLabels_ = receiptLabel_ + ", " + dateLabel_ + ", " + Quoted(f_.LUPrezkumPozn.Caption());
};
}  // namespace

// The note and the date of receipt count, too: an unticked appeal with nothing but a note left is
// not blank.
bool AppealChecks::IsBlank() const {
  return !filed_ && !dated_ && result_ == "X" && Now("UPDPRIJETI").isEmpty() && Now("UPREZKUMPOZN").isEmpty();
}

// The records service brings appeals, so that nobody unticks one here. The rectorate gives back what it has.
QString AppealChecks::WhatEndsIt() const {
  if (!filed_ || f_.chbUPrezkum.Enabled() || Flag("UPREZKUMPREDAN")) return {};
  return "\r\n\r\nPřišlo-li odvolání dřív než rozhodnutí děkana, označte žádost o něm jako \"Předčasné odvolání\".";
}

// Picks the control to which a refusal leads the user. A ticked box that is disabled is passed
// over, as he could not untick it; with a date of receipt filled in, he is led there instead. The
// result comes last and also stands in when only the note is filled.
TControl& AppealChecks::FirstFilled() const {
  if (filed_ && f_.chbUPrezkum.Enabled()) return f_.chbUPrezkum;
  if (!Now("UPDPRIJETI").isEmpty()) return f_.EditUPDPrijeti;
  if (dated_) return f_.EditUDVPRPrezkum;
  return f_.cbUVPRPrezkum;
}

// Somebody admitted by the dean must have no trace of an appeal. Entries left in the application
// are refused with the steps that clear them; if these are blank, a valid record at the rectorate
// is still reported.
bool AppealChecks::CheckOfAdmitted() const {
  if (IsBlank()) {
    return !atRectorate_ ||
           ShowMsg(
               "Existuje platné odvolání. V případě kladného rozhodnutí děkana je potřeba ho z odvolání vymazat.\r\n\r\n. Kontaktujte VESK.");
  }
  return Refuse(
      { FirstFilled() },
      "V případě kladného rozhodnutí děkana nemůže být podáno odvolání.\r\n\r\n1. odškrtněte položku " + filedLabel_ +
          "\r\n2. vymažte položky " + entryLabels_ + "\r\n3. položku " + resultLabel_ + " nastavte na " + NameOf("X") +
          (atRectorate_ ? "\r\n4. Dále je potřeba smazat platný záznam v odvoláních. Kontaktujte VESK." : "") +
          WhatEndsIt());
}

// Who has withdrawn his appeal may be admitted, too, wherever its proceedings were stopped.
bool AppealChecks::CheckBesideSupplementaryAdmission() const {
  // The flag of handing over decides which results fit. Handed over, it must be one of I, M, N, S
  // or Z and have a date; otherwise D, P or S will do, and the date for D and P is required later
  // in CheckFiled.
  if (Flag("UPREZKUMPREDAN") ? IsOneOf(result_, "IMNSZ") && dated_ : IsOneOf(result_, "DPS")) return true;
  const QString handed = Quoted(f_.chbUPrezkumPredan.Caption());
  return Refuse({ f_.cbUVPRPrezkum },
                QStringList{ "Je-li uchazeč přijat v doplňovacím řízení a bylo zároveň podáno odvolání, musí být:", "",
                             "buď položka " + handed + " odškrtnutá",
                             "a položka " + resultLabel_ + " ve stavu" + NameOf("D") + " nebo " + NameOf("S"),
                             "nebo položka " + handed + " zaškrtnutá",
                             "a položka " + resultLabel_ + " ve stavu " + NameOf("I") + ", " + NameOf("N") + " nebo " +
                                 NameOf("S") }
                    .join("\r\n"));
}

// His appeal was stopped for the admission that is taken back now, as both cannot stand. Nobody would hand it over.
bool AppealChecks::CheckStoppedForAdmission() const {
  // The question is asked only if the supplementary admission was 'A' and is now taken away while
  // the result was and remains 'S' without a handover. If the user has just chosen 'S' himself,
  // the stored result differs and nothing is asked.
  if (Before("UVPRDOPLNOVACI") != "A" || Flag("UVPRDOPLNOVACI") || result_ != "S" || Before("UVPRPREZKUM") != "S" ||
      Flag("UPREZKUMPREDAN"))
    return true;
  return Ask({ f_.cbUVPRPrezkum }, "Uchazeč už nebude přijat v doplňovacím řízení, ale položka " + resultLabel_ +
                                       " zůstává ve stavu " + NameOf("S") +
                                       ". Odvolání by se rektorátu nepředalo.\r\n\r\nOpravdu má zůstat zastavené");
}

// The order matters: each step returns at the first problem, so the user gets one message at a
// time, and the later steps can count on a decision with its date and on a date of receipt.
bool AppealChecks::CheckFiled() const {
  if (Now("UVPR") == "90") {
    const bool againstStop = IsAppealAgainstStop(Now("UIDENT"));
    // While the admission stays stopped, nobody is admitted on appeal.
    if (againstStop && Flag("UZASTAVENEPRIJRIZ") && IsOneOf(result_, "XNIS"))
      return CheckFilled(f_.EditUPDPrijeti, receiptLabel_);
    return Refuse({ f_.chbUPrezkum },
                  "Nebylo vydáno rohodnutí děkana v 1. stupni.\r\nPoložka " + filedLabel_ + " nemůže být zaškrtnutá." +
                      (againstStop ? "\r\n\r\nOdvolání směřovalo proti zastavení přijímacího řízení. Má-li řízení "
                                     "pokračovat, označte žádost o něm jako \"Předčasné odvolání\"."
                                   : WhatEndsIt()));
  }
  if (Now("UDROZH").isEmpty())
    return Refuse({ f_.EditUDRozh }, "Pro podání odvolání je třeba vyplnit " + dateLabel_ + WhatEndsIt());
  // The conditions run from left to right and stop at the first failure. The supplementary
  // admission is examined only when it is granted and StoodBesideAppeal() does not hold.
  if (!CheckFilled(f_.EditUPDPrijeti, receiptLabel_) ||
      (Flag("UVPRDOPLNOVACI") && !StoodBesideAppeal() && !CheckBesideSupplementaryAdmission()) ||
      !CheckStoppedForAdmission())
    return false;
  // A colleague may have handed it over while this decision was being typed.
  if (result_ == "D" && Before("UVPRPREZKUM") == "X" && Flag("UPREZKUMPREDAN") && atRectorate_)
    return Refuse({ f_.cbUVPRPrezkum }, "Odvolání je předané rektorátu, fakulta o něm už nerozhoduje.");
  // The handover can be withdrawn as long as UPCJ of the valid record is empty; once it is filled,
  // the tick has to stay.
  if (Before("UPREZKUMPREDAN") == "A" && !Flag("UPREZKUMPREDAN") && !ValidAppeal(Now("UIDENT"))["UPCJ"].IsNull())
    return Refuse({ f_.chbUPrezkumPredan }, "Rektorát už odvolání zpracovává, jeho předání nelze vzít zpět.");
  // The results D and P need a date, and X must not have one. For the others the date is left open
  // here: N passes with or without it.
  if (IsOneOf(result_, "DP")) return CheckFilled(f_.EditUDVPRPrezkum, dateLabel_);
  return result_ != "X" || !dated_ ||
         Refuse({ f_.EditUDVPRPrezkum }, "Položka " + dateLabel_ + " musí být prázdná, je-li položka " + resultLabel_ +
                                             " ve stavu " + NameOf("X"));
}

// The record at the rectorate is tested first, because clearing the entries would be the wrong
// advice while it exists.
bool AppealChecks::CheckNotFiled() const {
  if (atRectorate_) {
    return Refuse({ f_.chbUPrezkum },
                  "Existuje platný záznam v odvoláních. Položka " + filedLabel_ + " musí být zaškrtnuta.");
  }
  return IsBlank() ||
         Refuse({ FirstFilled() }, "Pokud nebylo podáno odvolání, musí být:\r\n1. položky " + entryLabels_ +
                                       " prázdné\r\n2. položka " + resultLabel_ + " nastavena na " + NameOf("X"));
}

// Compares the application with the published result and offers to take that over. It passes if
// nothing is published, if both agree, or after the values have been copied; a refusal by the user
// fails the whole check.
bool AppealChecks::CheckAgainstRectorate() const {
  QueryRows record =
      Rows("select " + kPublishedResultOfAppeal + R"( VYSLEDEK, UPDVYSLEDEK
      from UPREZKUM p
     where UPUIDENT = :ID and UPSKR = :SKR and nvl(UPNEPLATNY, 'N') <> 'A' and UPZVEREJNIT = 'A')",
           { { "ID", Row["UIDENT"].Value() }, { "SKR", Now("USKR") } }, "Chyba při kontrole výsledku odvolání");
  if (record.Empty()) return true;  // nothing is published yet
  const QString published = record["VYSLEDEK"].Text();
  // After an annulment the faculty decides again, on a day of its own; the rectorate's record does not follow.
  if (published == "Z" && IsOneOf(result_, "MP")) return true;
  // Result and date are compared separately, so that the question names and the copying touches
  // only what differs. With the result N against a published Z and equal dates, just the result is
  // offered.
  const bool otherResult = published != result_;
  const bool otherDate = record["UPDVYSLEDEK"].AsDay() != Row["UDVPRPREZKUM"].AsDay(), both = otherResult && otherDate;
  if (!otherResult && !otherDate) return true;
  QString question = QString(both          ? "Výsledek a datum "
                             : otherResult ? "Výsledek "
                                           : "Datum ") +
                     "odvolání v přihlášce se neshoduje s " + (both ? "hodnotami " : "hodnotou ") +
                     "v odvoláních:\r\n\r\n";
  if (otherResult) question += "výsledek: " + NameOf(published) + "\r\n";
  if (otherDate) question += "datum rozhodnutí: " + record["UPDVYSLEDEK"].Text() + "\r\n";
  if (!Ask({ f_.cbUVPRPrezkum }, question + "\r\nMám převzít " + (both ? "hodnoty " : "hodnotu ") + "z odvolání"))
    return false;
  // Tested before anything is written, so that a refusal leaves the application unchanged. A
  // published D needs both document flags, the same ones that Run looks at for an admission.
  if (otherResult && published == "D" && !documented_) {
    return Refuse({ f_.cbUVPRPrezkum }, "!!! Data nelze převzít:\r\nPro výsledek odvolání " + NameOf("D") +
                                            " musí být zaškrtnuto \"Doložil vzdělání\" a \"Dodal podklady\"");
  }
  const QScopedValueRollback notTyped(ApplicationEdit.Untouched, QStringList());  // a user could not choose it
  if (otherResult) Row["UVPRPREZKUM"].Set(published);
  if (otherDate) Row["UDVPRPREZKUM"].Set(record["UPDVYSLEDEK"].Value());
  // result_ still holds the value from before the takeover, so the result is read anew here.
  PovolDatumRozhodnutiOdvolani(Now("UVPRPREZKUM"));
  return true;
}

bool AppealChecks::Run() {
  LoadParamsOfApplication(Row);
  // Who has passed and was refused for his documents may appeal.
  const bool stays = Before("UPREZKUM") == "A" || Before("UPRIJAT") != "A";  // else his documents have admitted him
  // A refusal that has been sent counts by itself; one that is merely made counts only while stays
  // holds. The results before the edit are used: with a stored '10', a sent refusal and a filed
  // appeal, the application goes to CheckFiled and not to CheckOfAdmitted.
  const bool refused = filed_ && IsAdmittingResult(Before("UVPR")) &&
                       (IsRefusalSent(Now("UIDENT")) || (stays && IsRefusalMade(Now("UIDENT"))));
  // An admitting result alone is not enough: the documents must be there or still be awaited.
  // Otherwise the application is checked like one that was not admitted.
  const bool admitted = !refused && IsAdmittingResult(Now("UVPR")) && (documented_ || DocumentsAreAwaited(Row));
  const bool passed = admitted ? CheckOfAdmitted() : filed_ ? CheckFiled() : CheckNotFiled();
  // The comparison comes last, because it may change the entries and should start from ones that
  // already agree with each other.
  return passed && (!atRectorate_ || CheckAgainstRectorate());
}

// A new object is made for every call, so the checks see the entries as they are at that moment.
bool KontrolaOdvolani() { return AppealChecks().Run(); }
