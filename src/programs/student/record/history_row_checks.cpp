// "OK" in the window of a history row: its checks, and the columns that its fields become.
#include "common/sql/statements.h"
#include "common/text/text_functions.h"
#include "domain/codelists/code_list_bindings.h"
#include "domain/codelists/code_list_combos.h"
#include "domain/codelists/code_list_metadata.h"
#include "domain/validation/date_year_checks.h"
#include "domain/validation/study_record_checks.h"
#include "domain/validation/value_checks.h"
#include "programs/student/record/history_editor.h"
#include "programs/student/record/history_row_window.h"
#include "shell/faculty_parameters.h"

using Kinds = HistoryKind;

static const QString kNotHistory = "Aktuální údaje nepatří do \"Historie\".";

static QString DayText(const QDate& day) { return day.toString("dd.MM.yyyy"); }

// Checks year, study year and date in that order and stops at the first refusal. For states,
// individual plans and points it also asks for confirmation when the entry reaches into the
// present.
bool THistEdit::CheckHeader() {
  constexpr int kEarliestYear = 1930;
  const bool ofPast = Kind == Kinds::State || Kind == Kinds::Isp || Kind == Kinds::Points;
  const int now = GetFacultyParams(study_["SFAK"].Text()).pmAktSkr;
  // An unchanged year is not checked again, so an old row with an unusual year can still be
  // corrected elsewhere.
  if (const CheckedItem year{ EditSkr, "Akad. rok" }; TrimEntry(EditSkr) != Stored("HSKR")) {
    if (!(ofPast ? CheckAcademicYearRange(year, { kEarliestYear, now }) : CheckAcademicYear(year))) return false;
    if (ofPast && EditSkr.Text().toInt() == now &&
        !ConfirmEditValue(EditSkr, kNotHistory + "\r\nOpravdu chcete zadat akademický rok: " + EditSkr.Text()))
      return false;
  }
  // A stored row without a date has held from the beginning, and may stay so.
  const QDate before = row_ ? (*row_)["HDATUM"].AsDay() : QDate();
  if (!CheckStudyYear({ EditRoc, "Ročník" }, study_["SFID"].Text()) ||
      !CheckDateEdit({ EditDatum, LDatum.Text(), !row_ || before.isValid() }))
    return false;
  const QDate since = EnteredDate(EditDatum).date();
  // For a state with a new date FaultOfFormerState has the last word; it already refuses a day on
  // or after the present state, so the question below is not needed.
  if (Kind == Kinds::State && since != before) {
    const QString fault = FaultOfFormerState(study_, since);
    return fault.isEmpty() || Refuse({ EditDatum }, fault);
  }
  // The day of the present state itself passes without a question; only a later one has to be
  // confirmed.
  return !ofPast || since == before || !stateDate_.isValid() || since <= stateDate_ ||
         ConfirmEditValue(EditDatum, kNotHistory +
                                         "\r\nOpravdu chcete zadat datum větší než datum\r\naktuálního stud. stavu: " +
                                         DayText(stateDate_));
}

bool THistEdit::CheckValidTo() {
  const bool changed = TrimEntry(EditDo) != Stored("HINFO");
  // An unchanged end date of a state passes even if it would fail the checks below; for the other
  // kinds it must still be a proper date.
  if (!EditDo.Visible() || (!changed && Kind == Kinds::State)) return true;
  if (!CheckDateEdit({ EditDo, "do kdy" })) return false;
  if (!changed || EditDo.Text().isEmpty()) return true;
  // The order can be compared here because CheckHeader has already checked EditDatum.
  if (!CheckDateOrder({ EditDatum, "Datum od" }, EditDo)) return false;
  return !stateDate_.isValid() || EnteredDate(EditDo).date() <= stateDate_ ||
         ConfirmEditValue(EditDo, kNotHistory +
                                      " Opravdu chcete zadat \"datum do\" větší než datum aktuálního st. stavu: " +
                                      DayText(stateDate_));
}

bool THistEdit::CheckState() {
  RefuseExpiredStay();
  if (!CheckComboSelected(CBstav, "studijní stav") || !CheckValidTo()) return false;
  if (ChosenState() != 'V') return true;
  // The study's SFINANCE decides which flag the chosen code must carry in STAZ: "11" asks for
  // STAZIN, anything else for STAZOUT.
  const Where direction(study_["SFINANCE"].Text() == "11" ? "STAZIN = 'A'" : "STAZOUT = 'A'");
  if (!CodeExists({ .Table = "STAZ", .Code = GetComboCode("STAZ", CBduvod), .Condition = direction }))
    return Refuse({ CBduvod }, "Vyplňte správný typ stáže");
  return CheckCodeListBinding(BTStat, "stát stáže");
}

bool THistEdit::ValidateHistoryKind() {
  const QString faculty = study_["SFAK"].Text();
  // The code list comes from the facts of the kind; an empty faculty is passed for banks and
  // districts, which are not looked up by faculty.
  const auto isCode = [this](const QString& label, const QString& ofFaculty) {
    return CheckCode({ editObor, label, true }, { FactsOf(Kind).CodeList, ofFaculty });
  };
  switch (Kind) {
    case Kinds::State:
      return CheckState();
    case Kinds::Isp:
      return CheckComboSelected(CBstav, "důvod ISP") && CheckValidTo();
    case Kinds::Field:
      // Field and form of study are checked for a new row only; a stored row passes at once.
      return row_ ||
             CheckFieldOfStudy({ editObor, "Obor", true },
                               { .Faculty = faculty, .Kind = study_["SDRUH"].Text(), .Form = study_["SFST"].Text() },
                               UsedFor::Anything);
    case Kinds::Form:
      return row_ || CheckComboSelected(CBstav, "forma studia");
    case Kinds::Referent:
      return isCode("Referent", faculty);
    case Kinds::Bank:
      return isCode("Banka", {});
    case Kinds::District:
      return isCode("Okres", {});
    case Kinds::Points:
      return CheckComboSelected(CBstav, "plněni povinností");
    case Kinds::Payment:
      return CheckIntValueRange({ EHodnota, "Platba v Kč" }, -99999, 99999);
    default:
      return true;
  }
}

// A former value of the person must have begun before the present one.
bool THistEdit::CheckAgainstPersonalDataDate() {
  static const QMap<QString, QString> dates = {
    { "MS", "ODOBC" }, { "MQ", "ODOBCQ" }, { "MT", "ODTRVCR" }, { "ZK", "ODADR" }
  };
  // The key joins the type letter and the subtype: type "M" with subtype "S" gives "MS" and so
  // ODOBC. A new row has no stored HTYP yet and takes the second of the kind's letters, as
  // ColumnsOfKind does.
  const QString column = dates.value((row_ ? Stored("HTYP") : QString(FactsOf(Kind).Letters[1])) + Subtype());
  if (column.isEmpty()) return true;
  // A column name cannot be a bound value, so it is joined into the text; it can only be one of
  // the four in the map.
  const QDate present =
      Value("select " + column + " from OSOBA where OIDENT = :ID", { { "ID", study_["SOIDENT"].Value() } }).toDate();
  if (present.isNull()) {
    return Refuse(
        { EditDatum },
        "Záznam nelze vložit do průběhu studia, protože aktuální hodnota na záložce osobní údaje dosud nebyla měněna, je platná \"odjakživa\".");
  }
  const QString tooLate =
      "Datum platnosti \"od\" v průběhu studia nesmí být větší než datum platnosti \"od\" na záložce osobní údaje (%1).\r\n\r\nZkontrolujte zadávané datum, případně nejprve upravte údaj na záložce osobní údaje a poté znovu vložte záznam do průběhu studia.";
  // The former value must begin at least a day earlier: with a present date of 1 September, 31
  // August passes and 1 September is refused. An invalid entered date passes too, as a null QDate
  // sorts before every valid one.
  return present > EnteredDate(EditDatum).date() || Refuse({ EditDatum }, tooLate.arg(DayText(present)));
}

// Collects the columns to be written; a column left out of the map keeps its stored value. Table
// and type are set for a new row only, except that a note may change its table.
QVariantMap THistEdit::ColumnsOfKind() {
  const QString letters = FactsOf(Kind).Letters;
  QVariantMap columns{ { "HPODTYP", Subtype() } };
  if (!row_) columns.insert({ { "HTAB", letters.left(1) }, { "HTYP", letters.mid(1, 1) } });
  if (EPozn.Visible()) columns["HPOZN"] = EPozn.Text();
  if (Kind == Kinds::Insurance) return columns;
  // HTAB decides in StoreRow whose key the row gets: "O" takes the person's, "S" the study's.
  if (Kind == Kinds::Note) columns["HTAB"] = chbOsobni.Checked() ? "O" : "S";
  // The first value is brought to 19 characters, so the second part starts at the same place in
  // every row. This replaces a note taken from EPozn above.
  if (Kind == Kinds::Admission)
    columns["HPOZN"] = "SŠ prům.: " + PadOrCut(EHodnota.Text(), 19) + " Přij.: " + EZkousky.Text();
  if (Kind == Kinds::Points || Kind == Kinds::Payment) columns["HINFO"] = EHodnota.Text();
  if (Kind == Kinds::Form && !row_) columns["HINFO"] = GetComboCode("FST", CBstav);
  // HINFO may be set more than once from here on; the last visible field wins.
  if (editObor.Visible()) columns["HINFO"] = editObor.Text();
  if (EditDo.Visible()) columns["HINFO"] = EditDo.Text();
  // Code and country share one column: code "A" with country "SK" becomes "A*SK", and without a
  // visible country just "A".
  if (CBduvod.Visible())
    columns["HINFO"] = GetComboCode(reasonList_, CBduvod) + (EStat.Visible() ? "*" + EStat.Text() : "");
  return columns;
}

void THistEdit::BtnOKClick(TComponent*) {
  // The header comes first, because the later checks rely on the date it has checked.
  if (!CheckHeader() || !ValidateHistoryKind() || !CheckAgainstPersonalDataDate()) return;
  QVariantMap columns = ColumnsOfKind();
  columns.insert({ { "HSKR", EditSkr.Text() }, { "HROC", EditRoc.Text() } });
  const QDate since = EnteredDate(EditDatum).date();
  // The date is left out when the day is the same, so that a time stored with it is not
  // overwritten by a bare day.
  if (!row_ || since != (*row_)["HDATUM"].AsDay()) columns["HDATUM"] = since;
  // A failed write throws here, before ModalResult is set, so the window stays open with what was
  // typed.
  Store(columns);
  ModalResult = mrOk;
}
