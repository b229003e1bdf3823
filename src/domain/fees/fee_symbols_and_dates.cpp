/*
 * Supplies what a new fee needs to be paid: its variable or specific symbol and its due date. A
 * symbol is the student's index number at two installations and otherwise comes from a function in
 * the database, which gets the details of payer and fee. Due dates follow one of two paths, by the
 * type of fee: admission fees look at the field's deadline, others count from the start of their
 * validity. The failure of a symbol is returned as kNoSymbol and not thrown, so callers must test
 * for it.
 */
#include "domain/fees/fee_symbols_and_dates.h"

#include "common/program_kind.h"
#include "common/sql/sql_execution.h"
#include "common/sql/statements.h"
#include "common/sql/transactions.h"
#include "common/text/dates_and_holidays.h"
#include "domain/fees/fee_context.h"
#include "platform/house.h"
#include "platform/one_of.h"
#include "shell/message_window.h"
#include "shell/organisation_settings.h"
#include "shell/session_state.h"

// Days to pay an admission fee when no deadline of the field applies.
constexpr int kAdmissionDays = 14;

// Sets the date to today and leaves out what a study does not supply, such as the semester and the
// order number; a caller who needs these must add them.
SymbolQuery SymbolQueryOf(const TStudP& payer, const QString& year, const QString& feeType) {
  return { .Faculty = payer.fak,
           .Purpose = feeType,
           .PayerId = QString::number(payer.sid),
           .Kind = payer.druh,
           .BirthNumber = payer.rc,
           .PersonNumber = payer.idos,
           .Year = year,
           .Programme = payer.stupr,
           .Form = payer.fst,
           .Field = payer.obor,
           .Institute = payer.ustav,
           .Language = payer.jazyk,
           .Cid = payer.czv,
           .Financing = payer.finance,
           .Date = Clock().date() };
}

bool UsesIndexNumbers() { return AtInstallation(Settings().InstallationC) || AtInstallation(Settings().InstallationD); }

QString GetPaymentSymbols(const SymbolQuery& query, PaymentSymbol what) {
  // Only the variable symbol of a study can be an index number. A student who has none yet goes on
  // to the database function like everybody else.
  if (what == PaymentSymbol::Variable && WorksOnStudies() && UsesIndexNumbers()) {
    const QVariant number =
        Value("select SSTCISLO from STUDIUM where SIDENT = :ID", { { "ID", query.PayerId.toInt() } });
    if (!number.isNull()) return number.toString();
  }
  // Any program other than these two passes an empty text.
  const QString program = RunningProgram == 'S' ? "STUD" : RunningProgram == 'U' ? "UCHA" : "";
  const QVariantMap values = { { "P_FAK", query.Faculty },
                               { "P_KDE", program },
                               { "P_PROCO", query.Purpose },
                               { "P_CO", what == PaymentSymbol::Variable ? "VS" : "SS" },
                               { "P_WUIDENT", query.PayerId },
                               { "P_UDRUH", query.Kind },
                               { "P_RODC", query.BirthNumber },
                               { "P_VQCO", query.PersonNumber },
                               { "P_SKR", query.Year },
                               { "P_SEM", query.Semester },
                               { "P_COBORU", query.ProgrammeField },
                               { "P_STUPR", query.Programme },
                               { "P_FST", query.Form },
                               { "P_OBOR", query.Field },
                               { "P_USTAV", query.Institute },
                               { "P_PORADI", query.OrderNo },
                               { "P_DATUM1", query.Date },
                               { "P_CJ", query.ReferenceNumber },
                               { "P_FINANCE", query.Financing },
                               { "P_JAZYK", query.Language },
                               { "P_CID", query.Cid } };
  ParamList params;
  for (const auto& [name, value] : values.asKeyValueRange()) params[name].Value = value;
  try {
    const MayFail withoutSymbol;
    MainSession().Call("STDOWNER.VRAT_VSSS", params);
  } catch (const Error& error) {
    // The message is optional, but the answer is kNoSymbol either way.
    if (query.ShowErrors) ShowMsg("Chyba: " + FormatOraErrorText(error.Text));
    return kNoSymbol;
  }
  return params["RESULT"].Value.toString();
}

// Deadlines bind only at the university and for these four kinds of study; elsewhere a DUPLATIDO
// that is filled in is ignored.
static bool FollowsDeadline(Dataset& field) { return AtUniversity() && IsOneOf(field["DRUH"].Text(), "BDMN"); }

// An invalid date means that no deadline applies, and the caller must then choose another day.
QDate DueByDeadline(Dataset& field) {
  const QDate deadline = field["DUPLATIDO"].AsDay();
  return FollowsDeadline(field) && deadline.isValid() ? deadline.addDays(kDaysAfterDeadline) : QDate();
}

static QDate AdmissionDueDate(const DueDateQuery& query) {
  const QDate today = Clock().date();
  QueryRows field = Rows("select DRUH, DUPLATIDO from FDOPARAM where FID = :FID", { { "FID", query.FieldId.toInt() } });
  if (const QDate due = DueByDeadline(field); due.isValid()) return due;
  // Without a deadline, the kinds that would follow one count from the origin of the fee if it is
  // known, so an origin of 1 March gives 15 March. The others count from today, whatever the
  // origin.
  return (FollowsDeadline(field) && !query.Origin.isNull() ? query.Origin : today).addDays(kAdmissionDays);
}

QDate GetFeeDueDate(const DueDateQuery& query) {
  // Comes first because admission fees need no start of validity, whose absence leaves other fees
  // without a due date.
  if (query.FeeType.startsWith("UPRIZ")) return AdmissionDueDate(query);
  if (query.ValidFrom.isNull()) return {};
  if (AtInstallation(Settings().InstallationB)) return query.ValidFrom.addDays(ParPosunSpla);
  // One month less a day, so validity from 1 October gives 31 October before SkipBack is applied.
  return AddMonthsAndDays(query.ValidFrom, { .Months = 1, .Day = -1, .SkipBack = true });
}
