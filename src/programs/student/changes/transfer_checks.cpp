/*
 * Looks for a reason against a transfer and returns the first one found as text for the user; an
 * empty text lets it pass. WhyNot goes from the rules for a continued study through financing and
 * the asked day to the academic year, and later checks are skipped once one objects. The year
 * check may put a question to the user, so it stands last and is reached only when nothing else is
 * in the way. Old values come from the caller's Dataset, while history, other studies and the
 * calendar are looked up as needed. No field of the study is set here.
 */
#include "programs/student/changes/transfer_checks.h"

#include "common/sql/statements.h"
#include "common/text/text_functions.h"
#include "domain/rules/dead_people.h"
#include "domain/rules/study_codes.h"
#include "domain/rules/study_field_rules.h"
#include "domain/rules/study_history.h"
#include "programs/student/changes/transfer_of_one_study.h"
#include "shell/message_window.h"
#include "shell/organisation_settings.h"

// Upper case matters, because WhyNotContinued compares the result with SVYJAZYK letter by letter:
// "eng" becomes "ENG", and a missing language counts as "CZE".
QString LanguageOf(const StudyTransfer& transfer) { return DefaultIfEmpty(transfer.Params.Language.toUpper(), "CZE"); }

namespace {

class TransferChecks {
 public:
  TransferChecks(const StudyTransfer& asked, Dataset& study, const QString& name)
      : asked_(asked), date_(asked.Date), before_(study), name_(name) {}
  QString WhyNot();

 private:
  QString Was(const char* column) { return before_[column].Text(); }
  QDate WasOn(const char* column) { return before_[column].AsDay(); }
  QString WhyNotContinued();
  QString WhyNotFinanced();
  QString WhyNotAtDate();
  QString WhyNotInYear();

  const StudyTransfer& asked_;
  const QDate date_;
  // A reference to the caller's row, not a copy: it must stand on the study being judged while the
  // checks run.
  Dataset& before_;
  const QString name_;
};

}  // namespace

QString TransferChecks::WhyNotContinued() {
  // Only the first character of the old kind is compared, and studies with a numeric kind are
  // exempt from the rule.
  if (!HasNumericKind(before_) && asked_.To.Kind != Was("SDRUH").left(1))
    return "Při převodu na nově akreditovaný studijní program nelze měnit druh studia";
  // A change on the transfer day itself already refuses. An empty date sorts before every valid
  // one in Qt, so a study that never changed its field passes.
  if (WasOn("SDOBOR") >= date_) return "Studium má změnu oboru k/po datu převodu";
  if (asked_.To.Form != Was("SFST") && WasOn("SDDRUHFST") >= date_)
    return "Studium má změnu formy studia k/po datu převodu";
  if (LanguageOf(asked_) != Was("SVYJAZYK") && WasOn("SDVYJAZYK") >= date_)
    return "Studium má změnu jazyka výuky k/po datu převodu";
  // Here the comparison is strict, unlike those above: a state that began on the transfer day is
  // accepted, one from the day after is not.
  return WasOn("SDSTAV") > date_ ? "Studium má datum aktuálního studijního stavu po datu převodu" : "";
}

QString TransferChecks::WhyNotFinanced() {
  const QString financing = Was("SFINANCE"), field = asked_.To.Field;
  // Passing this test is not the end for financing 12: the last line of the method still examines
  // the new field.
  if (financing == "12" && !AllowsFinancing12(Was("SROKP").toInt(), asked_.To.Kind, asked_.Codes.Programme))
    return "Nelze použít nový druh studia nebo obor u druhu financování 12";
  // Financing 13 is decided here alone: the new field must be the one from the settings. Under
  // other financing the last line refuses a field that would require 13.
  if (financing == "13") return field == Settings().Financing13FieldCode ? "" : "Nelze měnit obor u financování 13";
  return RequiresFinancing13(Was("SFAK"), field, WasOn("SDSTUPR")) ? "Nelze změnit obor na " + field : QString();
}

QString TransferChecks::WhyNotAtDate() {
  const QString state = Was("SSTAV").left(1);
  if (state.isEmpty() || state == "X") return "stud. stav je X nebo není vyplněn";
  if (IsDead(before_["SOIDENT"].AsInt())) return kPersonDied;
  // An ended study is refused only if it ended by the transfer day. With an end on 30 June, a
  // transfer on 1 June gets past this line and one on 30 June does not.
  if (IsEnded(state) && WasOn("SDSTAV") <= date_)
    return (state == "A" ? "Absolvoval" : "Zanechal") + QString(" před zadaným datem");
  if (WasOn("SDSTUPR") >= date_)
    return "Datum převodu musí být větší než datum zápisu do stud. programu (" + Was("SDSTUPR") + ")";
  // The null test is needed: an empty date would count as earlier than date_ and refuse every
  // study without a planned state.
  if (!WasOn("SDNSTAV").isNull() && WasOn("SDNSTAV") <= date_) {
    return "Datum převodu musí být menší než datum NOVÉHO studijního stavu.\r\nPokud chcete provést převod k zadanému datu, nejprve u studenta proveďte postup do nového ak. roku.";
  }
  // The new study could not begin in it.
  if (!asked_.Continues && IsOneOf(state, "PV") && !WasOn("SDOSTAV").isNull() && WasOn("SDOSTAV") <= date_)
    return "Přerušení nebo výjezd na stáž skončily před datem převodu. Nejprve opravte studijní stav.";
  // One state row lacking its year of study or academic year is enough to refuse. Without history
  // the count is 0 and the study passes.
  const QVariant incomplete = Value(
      "select count(*) from PLATNA_HISTORIE where HIDENT = :STUDY and HTAB = 'S' and HTYP = 'S'"
      " and (HSKR is null or HROC is null)",
      { { "STUDY", before_["SIDENT"].AsInt() } }, "Chyba při zjišťování dat z historie.");
  if (incomplete.toInt() > 0)
    return "V průběhu studia jsou neúplné údaje o předchozích studijních stavech (neuveden ročník nebo akademický rok)";
  QString twin;
  const bool duplicate = CheckDuplicateProgramme({ .Faculty = asked_.To.Faculty,
                                                   .Programme = asked_.Codes.Programme,
                                                   .Kind = asked_.To.Kind,
                                                   .Person = before_["SOIDENT"].AsInt(),
                                                   .Study = before_["SIDENT"].AsInt(),
                                                   .Enrolled = date_,
                                                   .Message = &twin });
  // An empty answer would mean that the transfer may go on, so a refusal without a message gets a
  // default text.
  return duplicate ? DefaultIfEmpty(twin, "Nepodařilo se ověřit jiná studia osoby") : QString();
}

QString TransferChecks::WhyNotInYear() {
  const QDate end = GetCalendarDate({ .Column = "\"DO\"",
                                      .Event = "AKADSEM",
                                      .Year = Was("SSKR").toInt(),
                                      .Faculty = Was("SFAK"),
                                      .Condition = "SEM = '2'" })
                        .value_or(QDate());
  // Must come before the comparison below, where a null end would make every day look like one of
  // the next year.
  if (end.isNull())
    return "Nezjištěn konec akad. roku " + Was("SSKR") + ". Doplňte oba semestry AKADSEM v harmonogramu.";
  if (date_ <= end) return {};
  const QString question =
      " - V případě provedení převodu bude u studia uveden akad. rok (převzatý ze stávajícího studia), neodpovídající datu převodu dle harmonogramu akad. roku.\r\nChcete převod opravdu provést";
  // If the year ends on 31 August, a transfer on 15 September is open to confirmation for states
  // A, P, U and Z. State S is refused without a question, and answering no leads to the same
  // refusal.
  if (IsOneOf(Was("SSTAV").left(1), "APUZ") && AskYesNo(name_ + question, true)) return {};
  return "Datum převodu spadá do nového akad. roku. Před převodem je třeba provést přípravu a postup studenta do tohoto nového akad. roku.";
}

QString TransferChecks::WhyNot() {
  QString why = asked_.Continues ? WhyNotContinued() : QString();
  for (const auto check :
       { &TransferChecks::WhyNotFinanced, &TransferChecks::WhyNotAtDate, &TransferChecks::WhyNotInYear }) {
    if (why.isEmpty()) why = (this->*check)();
  }
  return why;
}

QString WhyNotTransferred(const StudyTransfer& transfer, Dataset& study, const QString& name) {
  return TransferChecks(transfer, study, name).WhyNot();
}
