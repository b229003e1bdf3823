// Gives all listed applications the fees that they lack: for the admission, and for the recognition of foreign
// education.
#include "common/sql/locked_row.h"
#include "common/sql/row_helpers.h"
#include "domain/applicants/applicant_procedures.h"
#include "domain/applicants/applicant_records.h"
#include "domain/applicants/exam_summary.h"
#include "domain/fees/admission_fee.h"
#include "domain/fees/application_fee_mail.h"
#include "domain/fees/fee_balance.h"
#include "domain/fees/fee_context.h"
#include "domain/fees/fee_symbols_and_dates.h"
#include "domain/fees/price_list.h"
#include "domain/requests/request_rules.h"
#include "domain/rules/application_result.h"
#include "programs/applicant/record/payment_notice.h"
#include "programs/applicant/window/applicant_window.h"
#include "programs/applicant/window/list_commands.h"
#include "shell/faculty_parameters.h"
#include "shell/list_walk.h"
#include "shell/message_window.h"
#include "shell/progress_window.h"
#include "shell/session_state.h"
#include "shell/text_list_window.h"

static const QString kLocked = "přihláška je uzamčena pro úpravy",
                     kFormer = "přihláška je z dřívějšího přijímacího řízení, nezaložen";

// The step gets the application as it is now and returns what became of it. Its row stays locked meanwhile, so that two
// clerks do not both find the fee missing.
static void FillFees(
    TFUchazec& f, const QString& what, const std::function<QString(Dataset& application)>& step,
    const std::function<void()>& announce = [] {}) {
  QStringList lines;
  TFPokrok::The().StartAtOnce("Doplnit chybějící poplatek za " + what);
  const WalkEnd end = WalkInProgressWindow(f.QUchaVyber, { .InTransaction = false }, [&](Dataset& row) {
    QStringList outcome;
    try {
      DbTransaction together;
      LockedRow application("PRIHLASKA", row["UIDENT"].Value());
      outcome << step(application);
      together.Commit();
      announce();
    } catch (const Error& error) {
      outcome << error.Text.simplified();
    }
    lines << row["CJMENO"].Text() + " (" + row["UIDENT"].Text() + "): " + outcome.join("; ");
  });
  lines << end.Faults;
  if (end.Why != WalkEnd::Finished) lines << "Zpracování bylo přerušeno.";
  ShowTextList({ lines, "Průběh doplňování poplatků za " + what, 500, 600, true, true });
}

// Perhaps by a clerk who knew that he owes none.
static QString NameRemoved(const QVariant& application, const QString& type) {
  const QVariant removed = Value("select 1 from POPLATKY where PIDENT = :ID and TYP like :TYPE and STAV = 'O'",
                                 { { "ID", application }, { "TYPE", type } });
  return removed.isNull() ? QString() : "; POZOR, dřívější poplatek mu byl odstraněn";
}

// A clerk makes it valid again in its detail.
static bool HasOnlyVoidFee(int application) {
  return Value("select 1 from POPLATKY where PIDENT = :ID and TYP like 'UPRIZ%' and STAV not in ('N', 'O', 'X')",
               { { "ID", application } })
      .isNull();
}

static void FillAdmissionFees(TFUchazec& f) {
  if (!AskYesNo("Opravdu chcete VŠEM vyfiltrovaným uchazečům doplnit chybějící poplatek za PŘ", true)) return;
  int informed = 0;  // who hears by mail of the fee that the last step has made
  const auto charge = [&](Dataset& application) -> QString {
    const int key = application["UIDENT"].AsInt();
    informed = 0;
    if (HasAdmissionFee(key))
      return HasOnlyVoidFee(key) ? "už existuje, ale neplatný, nezaložen" : "už existuje, nezaložen";
    if (!KeepsAdmissionFees(application["UFAK"].Text())) return "fakulta tyto poplatky nevede, nezaložen";
    if (IsApplicantFileElsewhere(application["USPIS"].Text())) return kLocked;
    if (application["UZASTAVENEPRIJRIZ"].AsFlag()) return "přijímací řízení je zastavené, nezaložen";
    LoadParamsOfApplication(application);
    if (!LimitsHoldFor(application)) return kFormer;
    if (IsAdmissionFeePaid(application["UPLATBA"].Text())) return "přihláška je vedena jako zaplacená, nezaložen";
    if (IsFeeWaived(application["UIDENT"].Text())) return "poplatek byl prominut, nezaložen";
    const QString birthNumber =
        Value("select ORODC from OSOBA where OIDENT = :ID", { { "ID", application["UOIDENT"].Value() } }).toString();
    const QString outcome =
        GenerateAdmissionFee(application, { key, application["UCJ"].Text(), birthNumber, false }).Outcome;
    if (!outcome.contains(" - OK")) return outcome;
    if (GetFacultyParams(application["UFAK"].Text()).uchZaplMail) informed = key;
    return outcome + NameRemoved(key, "UPRIZ%");
  };
  FillFees(f, "PŘ", charge, [&] {
    const QVariant payment = Value("select UPLATBA from PRIHLASKA where UIDENT = :ID", { { "ID", informed } });
    if (informed) SendApplicationFeeMail(DruhMailuPlatby(payment.toString(), true), informed);
  });
}

// ---- recognition of foreign education

// A fee that is given up lets its applicant off, unless it was given up because the procedure is stopped.
static const QString kFeeCounts = R"(
  p.STAV not in ('O', 'N')
  and not (p.STAV = 'F' and nvl(p.SP1STAV, '-') = 'X' and nvl(a.UZASTAVENEPRIJRIZ, 'N') = 'A'))";

// The person's records of education that cost a fee, each with its fee if it has one. Each faculty recognises for
// itself, and each year anew. Those without a fee may need none: the recognition is free, paid or cancelled.
static QString ChargeableEducation(const QString& feeCounts) {
  return R"(
    select v.PID VZD_ID, v.PUIDENT, p.ID POP_ID, nvl(a.UZASTAVENEPRIJRIZ, 'N') ZASTAVENE_PR
      from VZDELANIPRED v
      join PRIHLASKA a on a.UIDENT = v.PUIDENT
      join VZDZAHRDOKLAD d on d.KOD = v.PDOKLAD and d.JEPOPLATEK = 'A'
      left join POPLATKY p on p.PIDENT = v.PUIDENT and p.TYP = 'XNOSTRI' and )" +
         feeCounts + R"( where a.UOIDENT = :OSOBA and a.UFAK = :FAKULTA and a.USKR = :SKR
       and (p.ID is not null or nvl(v.PUHRADA, 'N') not in ('A1', 'A2', 'B') and nvl(v.PVYSL, 'X') <> 'S'))";
}

static QString InsertRecognitionFee(Dataset& row) {
  const QString type = "XNOSTRI", year = row["USKR"].Text();
  const TStudP payer = LoadFeeStudyData(row["UIDENT"].AsInt());
  PriceQuery query = PriceQueryOf(payer, year, type);
  query.Institute = row["UAGENTURA"].Text();
  const FeePrice price = ZjistiPoplatek(query, false).value_or(FeePrice());
  const SymbolQuery symbols = SymbolQueryOf(payer, year, type);
  const QString variable = GetPaymentSymbols(symbols, PaymentSymbol::Variable);
  const QString specific = GetPaymentSymbols(symbols, PaymentSymbol::Specific);
  QStringList missing;
  if (price.Amount <= 0) missing << "castka";
  if (price.Currency.isEmpty()) missing << "mena";
  if (variable.isEmpty() && specific.isEmpty()) missing << "VS+SS";
  if (variable == kNoSymbol || specific == kNoSymbol) missing << "VS/SS=???";
  if (!missing.isEmpty()) return "chybi hodnota pro zalozeni poplatku (" + missing.join(", ") + ")";

  const QDateTime now = GetServerDateTime();
  QVariantMap fee{ { "PIDENT", payer.sid }, { "FAKULTA", payer.fak },    { "TYP", type },
                   { "PODTYP", "U" },       { "TYP306", "N" },           { "STAV", "S" },
                   { "SP1STAV", "S" },      { "SP1TYP", "A" },           { "VYROZUMENI", "U" },
                   { "VARS", variable },    { "SPECSYMB", specific },    { "PISMENO", price.Letter },
                   { "BOD", price.Point },  { "MENA", price.Currency },  { "ROK", year },
                   { "SEMESTR", "0" },      { "PREDANOPRAVNIKUM", "N" }, { "ZALOZENA", now },
                   { "DDT", now },          { "DKDO", CurrentLogin } };
  for (const char* column : { "CASTKA", "ACASTKA", "SP1CASTKA" }) fee[column] = SqlMoney(price.Amount);
  for (const char* column : { "VZNIK", "PLATNOSTOD", "PLATNOSTDO" }) fee[column] = now.date();
  for (const char* column : { "ASPLATNOST", "SP1SPLATNOST", "SP1SPLATNOSTR" }) fee[column] = now.date().addDays(14);
  try {
    InsertValues("POPLATKY", fee, "doplnovani poplatku za nostrifikaci");
  } catch (const DbError& error) {
    throw Error("chyba pri zakladani poplatku za nostrifikace: " + error.Text);
  }
  return MoneyText(price.Amount) + ' ' + price.Currency + " - poplatek doplnen" + NameRemoved(payer.sid, type);
}

static void AppendNote(const QVariant& application, const QString& note, const QString& caption) {
  Change(R"(
    update PRIHLASKA
       set UPOZN = case when UPOZN is null then :NOTE else UPOZN || :BREAK || :NOTE end, UKDO = :KDO, UDT = sysdate
     where UIDENT = :ID)",
         { { "NOTE", note }, { "BREAK", "\r\n" }, { "KDO", CurrentLogin }, { "ID", application } }, caption);
}

// The fee and its record of education leave the stopped procedure for the row's application, which is of the same year.
static QString MoveRecognitionFee(Dataset& row) {
  const QVariant target = row["UIDENT"].Value();
  QueryRows other =
      Rows(ChargeableEducation("p.STAV <> 'O'") + " and a.UIDENT <> :ID and p.ID is not null order by v.PID desc",
           { { "OSOBA", row["UOIDENT"].Value() },
             { "FAKULTA", row["UFAK"].Value() },
             { "ID", target },
             { "SKR", row["USKR"].Value() } },
           "chyba dotazu na XNOSTRI");
  if (other.Empty() || row["UZASTAVENEPRIJRIZ"].AsFlag())
    return "poplatek za nostrifikaci zastaveneho PR, nenalezeno aktivni PR pro prevod nebo error";
  try {
    DbTransaction together;
    UpdateFee(other["POP_ID"].AsInt(), { { "PIDENT", target } }, "xnostri: chyba updatu 1");
    Change("update VZDELANIPRED set PUIDENT = :TARGET, PKDO = :KDO, PDT = sysdate where PID = :ID",
           { { "TARGET", target }, { "KDO", CurrentUserId }, { "ID", other["VZD_ID"].Value() } },
           "xnostri: chyba updatu 2");
    AppendNote(other["PUIDENT"].Value(), "poplatek za nostrifikaci preveden k prihlasce uident=" + row["UIDENT"].Text(),
               "xnostri: chyba updatu 3");
    AppendNote(target,
               "poplatek za nostrifikaci preveden od prihlasky uident=" + other["PUIDENT"].Text() + " (zastavene PR)",
               "xnostri: chyba updatu 4");
    together.Commit();
  } catch (const Error& error) {
    throw Error("poplatek za nostrifikaci u zastaveneho PR, ERROR, nepreveden: " + error.Text);
  }
  return "poplatek za nostrifikaci u zastaveneho PR, preveden k nezastavenemu PR";
}

static void FillRecognitionFees(TFUchazec& f) {
  if (!AskYesNo(
          "Opravdu chcete VŠEM vyfiltrovaným uchazečům doplnit chybějící poplatek za nostrifikaci (pokud ho mají mít)",
          true))
    return;
  // A record with a fee comes first, so that nobody is charged twice.
  const QString lookUp = ChargeableEducation(kFeeCounts) + " order by nvl2(p.ID, 0, 1), 4 desc, v.PID desc";
  QSet<QStringList> seen;  // by person, faculty and year
  FillFees(f, "nostrifikaci", [&](Dataset& row) -> QString {
    const QStringList who{ row["UOIDENT"].Text(), row["UFAK"].Text(), row["USKR"].Text() };
    const QVariantMap keys{ { "OSOBA", row["UOIDENT"].Value() }, { "FAKULTA", who[1] }, { "SKR", who[2] } };
    if (seen.contains(who)) return "osoba uz byla zkontrolovana";
    if (IsApplicantFileElsewhere(row["USPIS"].Text())) return kLocked;
    const LockedRow payer("OSOBA", keys["OSOBA"]);        // a colleague may stand at another application of his
    if (!row["UZASTAVENEPRIJRIZ"].AsFlag()) seen << who;  // else another application of his may take the fee over
    QueryRows education = Rows(lookUp, keys);
    if (education.Empty()) return "nema zpoplatnenou zadost o nostrifikaci";
    if (!education["POP_ID"].IsNull())
      return education["ZASTAVENE_PR"].AsFlag() ? MoveRecognitionFee(row) : "poplatek za nostrifikaci ma uz zalozen";
    if (row["UZASTAVENEPRIJRIZ"].AsFlag()) return "přijímací řízení je zastavené, nezaložen";
    // The record may be another application's, and the look-up does not see a fee that an earlier run gave this one.
    seen << who;
    const QVariant charged = Value(R"(
      select 1 from POPLATKY p join PRIHLASKA a on UIDENT = PIDENT
       where UOIDENT = :OSOBA and UFAK = :FAKULTA and USKR = :SKR and TYP = 'XNOSTRI' and )" +
                                       kFeeCounts,
                                   keys);
    if (!charged.isNull()) return "poplatek za nostrifikaci ma uz zalozen";
    LoadParamsOfApplication(row);
    return LimitsHoldFor(row) ? InsertRecognitionFee(row) : kFormer;
  });
}

static const ApplicantCommands commands([](TFUchazec& f) {
  f.MDoplnChybejiciPoplPR.OnClick = Refreshing(FillAdmissionFees, "Prázdný výběr.");
  f.MDoplnPoplNostri.OnClick = Refreshing(FillRecognitionFees, "Prázdný výběr.");
});
