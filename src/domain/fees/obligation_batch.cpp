/*
 * Computes and stores the study fees that fall due soon, one study after another. Run first reads
 * the fees that may be wrong or were cancelled, names those of ended and exempt studies, and then
 * hands the remaining studies to Process. There the obligation is computed first, since the search
 * for a period, the price and the symbols all read what it leaves in TStudP. UlozVetu then stores
 * one period per call under a table lock until none is due. A failure travels as Skipped up to
 * Run, which records it and goes on, or ends the run when EndsRun is set.
 */
#include "domain/fees/obligation_batch.h"

#include "common/program_kind.h"
#include "common/sql/sql_conditions.h"
#include "common/sql/statements.h"
#include "common/text/dates_and_holidays.h"
#include "domain/codelists/code_list_metadata.h"
#include "domain/fees/fee_balance.h"
#include "domain/fees/fee_letters.h"
#include "domain/fees/fee_relief.h"
#include "domain/fees/fee_symbols_and_dates.h"
#include "domain/fees/fee_texts_and_currency.h"
#include "domain/fees/obligation_rule.h"
#include "domain/fees/price_list.h"
#include "domain/fees/stored_study_periods.h"
#include "domain/rules/studied_days.h"
#include "domain/rules/study_codes.h"
#include "domain/rules/study_values_at_date.h"
#include "platform/house.h"
#include "shell/organisation_settings.h"
#include "shell/session_state.h"

namespace {

constexpr int kReviewDays = 60, kAnswerDays = 30;  // before the due date
// With each period that the register closes the day of origin may move by a day.
constexpr int kOriginDrift = 7;

const QString kMakeInvalid = "nemá-li platit, nastavte mu stav neplatný";
const QString kReturnPayment = kMakeInvalid + " a vraťte úhradu";

// Thrown, not returned: it may leave from deep inside UlozVetu, and as it does not derive from
// Error, the handler for Error there lets it pass.
struct Skipped {  // the study gets no fee in this run
  QString Item, Text;
  bool EndsRun = false;
};

// The highest number given so far. Whoever draws one has locked the table, so only fees newer than the one stored last
// can hold a higher one.
struct Counter {
  // Stays at the last number read, not the one handed out, so a fee that fails to be stored uses
  // up no number.
  int Highest = 0;
  int SeenFee = 0;
};

// WhyNotOwed weighs these marks against the newly computed obligation; they are read once for the
// whole run.
struct ComputedFee {  // that may not be owed any more
  QString Type = {};
  QDate From = {};
  bool Paid = false;
  bool ByHand = false;  // a clerk has taken it over, or the student has interrupted
  bool Waited = false;  // who has returned had interrupted for all of its period
};

struct CancelledFee {  // by a decision, and void since; of who studied when it was made
  QString Id, Type;
  QDate From, Made;
};

class Batch {
 public:
  explicit Batch(const ObligationBatch& options) : options_(options) {}
  ObligationOutcome Run();

 private:
  QString LiveStudyFees() const;
  bool JeZaznam(const TStudP& study, const QDate& day) const;
  void ReadDoubtfulFees();
  void ReadCancelledFees();
  void FindMistakenFees(const TStudP& study);
  void NameFeesNotOwed(const TStudP& study);
  void NameFeeNotOwed(int study, const QDate& from, const QString& why, bool paid = false);
  void NameFeesAfterEnd();
  void NameFeesOfExempt();
  void Process(TStudP& study);
  void Price(TStudP& study);
  QString Symbol(const TStudP& study, PaymentSymbol what) const;
  bool FindNextPeriod(TStudP& study) const;
  int DrawOrderNumber(const QString& faculty);
  QString MakeFeeReferenceNumber(const TStudP& study);
  QVariantMap FeeRow(const TStudP& study, const QDateTime& now) const;
  bool UlozVetu(TStudP& study);

  // A reference, so the options must outlive the batch; RunObligationBatch keeps it for a single
  // call.
  const ObligationBatch& options_;
  // The next two members are computed from this one, so their order of declaration matters. One
  // reading of the clock also keeps a run that passes midnight on a single day.
  const QDateTime start_ = Clock();
  const QDate today_ = start_.date();
  const QDate horizon_ = today_.addDays(ParDPredLim + ParPrezerva);  // periods that begin by then are stored
  QVariant collection_;
  // The study for which an error was recorded last. Run compares it with the present study to
  // learn whether anything went wrong in this run.
  int lastErrorStudy_ = 0;
  FeePrice price_;
  std::multimap<int, ComputedFee> doubtful_;    // by study: the open ones, and paid ones that may have to be returned
  std::multimap<int, CancelledFee> cancelled_;  // by study
  // The "0" keeps the SQL list from being empty, which would be a syntax error. Process therefore
  // takes a size of 1 as "none found".
  QStringList mistaken_ = { "0" };              // of the present study: cancelled, and computed from wrong data
  QSet<int> troubled_;                          // studies with problems of earlier runs
  std::map<QString, Counter> orderNumbers_;     // by faculty
  Counter referenceNumbers_;
  ObligationOutcome outcome_;
};

// Ended studies, with state A or Z, are not among these states, and exempt ones are shut out too.
// Their leftover fees are handled by NameFeesAfterEnd and NameFeesOfExempt.
QueryRows StudiesThatMayOwe() {
  Where studies(R"(
    SDRUH in ('B', 'M', 'N') and SSTAV in ('S', 'O', 'D', 'R', 'U', 'V', 'P') and SFINANCE not in ('2', '6', '10')
    and SFST in ('D', 'E')
    and nvl(SNEPOPLATKY, 'N') <> 'A')");
  if (WorksForOneFaculty()) AddCondition(studies, { "SFAK = :FAK", { { "FAK", CurrentFaculty } } });
  if (AtInstallation(Settings().InstallationE)) AddCondition(studies, "SVYJAZYK = 'CZE'");
  return Rows(
      "select " + FeePayerSource() + " where " + studies.Text + " order by SFAK, SSTUPR, SPRIJMENI, SJMENO, SIDENT",
      studies.Values, "Nepodařilo se otevřít hlavní výběrový dotaz do tabulky STUD");
}

// Both end days belong to the leave, and a leave without a validity mark counts as valid.
bool IsParentOnDate(const TStudP& study, const QDate& day) {
  const char leave[] = R"(
    select RID from OSOBA2RODIC
     where ROIDENT = :PERSON and :ON_DAY between RODOD and RODDO and nvl(PLATNY, 'A') <> 'N')";
  return !Rows(leave, { { "PERSON", study.oident.toInt() }, { "ON_DAY", day } }).Empty();
}

// By the plans for him he interrupts on that day, or has left. Who is to graduate may yet fail. Some faculties carry
// out a plan weeks after its day; an older one is forgotten.
bool IsToStopBy(const TStudP& study, const QDate& day) {
  // A plan without an end covers any day from its start on. On 15 March a plan that starts on 15
  // February still counts, one from 14 February does not.
  const char planned[] = R"(
    select SIDENT from (select SIDENT, SNSTAV STATE, SDNSTAV SINCE, SDONSTAV UNTIL from STUDIUM
                        union all
                        select BSIDENT, BSTAV, BSTAVOD, BSTAVDO from BUDSSTAV)
     where SIDENT = :STUDY and STATE in ('P', 'Z') and :ON_DAY between SINCE and nvl(UNTIL, :ON_DAY)
       and SINCE >= add_months(trunc(sysdate), -1))";
  return !Rows(planned, { { "STUDY", study.sid }, { "ON_DAY", day } }).Empty();
}

// An invalid or removed fee is computed anew, unless a decision has let it off.
QString Batch::LiveStudyFees() const {
  // The caller has to bind :STUDY. Fees listed in mistaken_ are treated as if they did not exist,
  // so their days look free and can be charged again. The text depends on the present study and
  // must not be kept for the next one.
  return "(STAV not in ('O', 'N', 'V') or " + LetOffFees() + ") and ID not in (" + mistaken_.join(", ") + ") and " +
         FeesForDaysOfStudy();
}

// True when a live fee covers the day, its first and last day included. A failed query must not
// pass for "no fee", which would store a second one, so it gives up this study instead.
bool Batch::JeZaznam(const TStudP& study, const QDate& day) const {
  try {
    return !Rows("select ID from POPLATKY where " + LiveStudyFees() + " and :ON_DAY between PLATNOSTOD and PLATNOSTDO",
                 { { "STUDY", study.sid }, { "ON_DAY", day } })
                .Empty();
  } catch (const DbError& error) {
    throw Skipped{ "POPLATKY - počet záznamů", "Chyba při dotazu do DB - " + error.Text };
  }
}

// Must run before UlozVetu, because FeeRow takes the letter and the point from price_. A failing
// query ends the whole run, while a price that is simply not set up costs this study alone.
void Batch::Price(TStudP& study) {
  const auto priced = [&](int year) {
    const SymbolOrder order{ .KeepTypeSymbol = false, .OrderNo = study.poradi, .Month = today_ };
    try {
      return ZjistiPoplatek(PriceQueryOf(study, QString::number(year), study.typ), true, order).value_or(FeePrice());
    } catch (const DbError& error) {
      throw Skipped{ "ZjistiPoplatek", error.Text, true };
    }
  };
  price_ = priced(FeesAcademicYear);
  // Prices of the new academic year may not be entered yet; those of the year before serve
  // instead. An amount of zero or less counts as no price.
  if (price_.Amount <= 0) price_ = priced(FeesAcademicYear - 1);
  if (price_.Amount <= 0 || price_.VariableSymbol.isEmpty()) {
    const QString text =
        "Nenalezena výše poplatku/VARS pro nastavený rok: %1 ani %2. Fakulta: %3, stud. program: %4, obor: %5";
    throw Skipped{ "CASTKA/VARS",
                   text.arg(FeesAcademicYear).arg(FeesAcademicYear - 1).arg(study.fak, study.stupr, study.obor) };
  }
  study.castka = price_.Amount;
  study.mena = price_.Currency;
}

// An empty specific symbol is accepted, an empty variable one is not. The query uses `poradi`, so
// a variable symbol asked for before the order number is drawn would carry the old number.
QString Batch::Symbol(const TStudP& study, PaymentSymbol what) const {
  SymbolQuery query = SymbolQueryOf(study, QString::number(FeesAcademicYear), study.typ);
  query.OrderNo = QString::number(study.poradi);
  const QString symbol = GetPaymentSymbols(query, what);
  if (symbol == kNoSymbol || (symbol.isEmpty() && what == PaymentSymbol::Variable)) {
    throw Skipped{ "VARS/SPECSYMB", QString("nepodařilo se zjistit %1 symbol poplatku")
                                        .arg(what == PaymentSymbol::Variable ? "variabilní" : "specifický") };
  }
  return symbol;
}

// Leaves in `platnostod` the start of a period that is due and not stored yet; false when there is none, or when the
// student is a parent on that day or is to stop by then.
bool Batch::FindNextPeriod(TStudP& study) const {
  // If 1 March is covered and the last live fee ends on 31 August, the start moves to 1 September.
  // It goes behind the latest end of all live fees, so a gap between stored periods is not filled.
  if (JeZaznam(study, study.platnostod)) {
    const QDate paidUntil = Value("select max(PLATNOSTDO) from POPLATKY where " + LiveStudyFees(),
                                  { { "STUDY", study.sid } }, "chyba při dotazu na existující poplatky")
                                .toDate();
    // The stored periods already reach beyond the horizon, so nothing is due. This is also what
    // ends the loop in Process.
    if (paidUntil > horizon_) return false;
    study.platnostod = paidUntil.addDays(1);
  }
  // Tested on the moved start, since a leave or a planned interruption may cover the new day and
  // not the old one.
  return !IsParentOnDate(study, study.platnostod) && !IsToStopBy(study, study.platnostod);
}

// Numbers run by faculty, and the query looks no further back than the first of the month. The
// caller must hold the lock on POPLATKY until the fee is committed, or two runs could draw the
// same number.
int Batch::DrawOrderNumber(const QString& faculty) {
  Counter& counter = orderNumbers_[faculty];
  const QVariant highest =
      Value("select max(PORADI) from POPLATKY where ID > :SEEN and ZALOZENA >= :SINCE and " + kStudyFeeTypes +
                " and exists (select 1 from STUDIUM where SIDENT = PIDENT and SFAK = :FAK)",
            { { "SEEN", counter.SeenFee }, { "SINCE", QDate(today_.year(), today_.month(), 1) }, { "FAK", faculty } },
            "nepodařilo se zjistit pořadí");
  // With 41 remembered and 44 found among the newer fees, 45 is returned. When no newer fee
  // exists, the maximum is null, reads as 0, and the remembered number stands.
  counter.Highest = std::max(counter.Highest, highest.toInt());
  return counter.Highest + 1;
}

// An empty result means that the fee bears no reference number; UlozVetu then leaves the counter
// alone.
QString Batch::MakeFeeReferenceNumber(const TStudP& study) {
  if (!AtInstallation(Settings().InstallationE) || study.typ == "SDE2") return {};
  // The slashes are part of the key: in "00041/2010/..." the six characters from the sixth on are
  // "/2010/", and the five before them are the number. Changing the width of either part breaks
  // the search for the highest one.
  const QString year = QString("/%1/").arg(today_.year());
  for (Dataset& fee :
       Rows("select CISJED from POPLATKY where ID > :SEEN and substr(CISJED, 6, 6) = :OF_YEAR and " + kStudyFeeTypes,
            { { "SEEN", referenceNumbers_.SeenFee }, { "OF_YEAR", year } },
            "Nepodařilo se otevřít dotaz na číslo jednací.")) {
    referenceNumbers_.Highest = std::max(referenceNumbers_.Highest, fee["CISJED"].Text().left(5).toInt());
  }
  return QString::number(referenceNumbers_.Highest + 1).rightJustified(5, '0') + year +
         GetCodeListColumn("FAK", study.fak, "NAZEV");
}

// Reads what earlier steps left behind: the obligation, the price and the symbols in `study`, and
// price_. The reference number is missing here and is added by UlozVetu.
QVariantMap Batch::FeeRow(const TStudP& study, const QDateTime& now) const {
  const QDate due = GetFeeDueDate({ .FeeType = study.typ, .ValidFrom = study.platnostod, .Origin = today_ });
  const QVariant amount = SqlMoney(study.castka);
  // The last day belongs to the period, hence the minus one: 183 days from 1 March end on 30
  // August. The two deadlines count back from the due date: for 30 September they are 1 August and
  // 31 August.
  return { { "PIDENT", study.sid },
           { "FAKULTA", study.fak },
           { "TYP", study.typ },
           { "TYP306", study.typ306 },
           { "VYROZUMENI", QString(study.vyrozumen) },
           { "ZALOZENA", start_ },
           { "ROZHODNUTI", today_ },
           { "VZNIK", study.vznik },
           { "PLATNOSTOD", study.platnostod },
           { "PLATNOSTDO", study.platnostod.addDays(qint64(GetFeePeriodLength(study.typ)) - 1) },
           { "CASTKA", amount },
           { "ACASTKA", amount },
           { "SP1CASTKA", amount },
           { "MENA", study.mena },
           { "VARS", study.vars },
           { "SPECSYMB", study.specsymb },
           { "IDSBERU", collection_ },
           { "PORADI", study.poradi },
           { "ASPLATNOST", due },
           { "SP1SPLATNOST", due },
           { "SP1SPLATNOSTR", due },
           { "PISMENO", price_.Letter },
           { "BOD", price_.Point },
           { "STAV", "S" },
           { "SUMADNI", study.dni },
           { "DELKASTUD", study.delka },
           { "ABSOLVOVANE", study.coAbs },
           { "SP1STAV", "S" },
           { "SP1TYP", "A" },
           { "SP1ZADOSTDO", due.addDays(-kReviewDays) },
           { "SP1ODPOVEDDO", due.addDays(-kAnswerDays) },
           { "DKDO", CurrentLogin },
           { "DDT", now },
           { "SEMESTR", "0" } };
}

// Stores the next period with its snapshot, if one is due.
bool Batch::UlozVetu(TStudP& study) {
  // All checks and draws happen inside the transaction, so that they still hold when the fee is
  // written.
  try {
    DbTransaction together;
    // Must come before anything is read from POPLATKY. Until the commit nobody else can insert a
    // fee, so neither the free period nor the highest numbers can change.
    Change("lock table POPLATKY in share row exclusive mode");
    const QVariant state = Value("select SSTAV from STUDIUM where SIDENT = :STUDY", { { "STUDY", study.sid } });
    if (IsEnded(state.toString()) || !FindNextPeriod(study)) return false;  // the run takes long, and others work
    // The number has to be drawn before the variable symbol is made from it.
    if (AtUniversity()) study.poradi = DrawOrderNumber(study.fak);
    study.vars = Symbol(study, PaymentSymbol::Variable);
    const QDateTime now = GetServerDateTime();
    QVariantMap row = FeeRow(study, now);
    row["CISJED"] = MakeFeeReferenceNumber(study);
    const int fee = InsertWithKey("POPLATKY", row, "nezdařil se zápis do tabulky POPLATKY");
    // Before the commit, so that a fee is never kept without its snapshot.
    ulozArchiv(study, fee, now);
    together.Commit();
    // Set after the commit alone: Process takes a negative `pid` as "nothing was stored".
    study.pid = fee;
    // The new fee itself is read at the next draw.
    orderNumbers_[study.fak].SeenFee = fee - 1;
    // One less than the new fee, because the search asks for greater IDs and has to find this fee
    // as well.
    if (!row["CISJED"].toString().isEmpty()) referenceNumbers_.SeenFee = fee - 1;
  } catch (const Error& error) {
    // Errors of the database end the run. Skipped from Symbol or JeZaznam is not caught here and
    // costs just this study.
    throw Skipped{ "UlozVetu", error.Text, true };
  }
  ++outcome_.Stored;
  return true;
}

// A part of a consolidation fee is still to be paid with it.
static const QString kOwedInConsolidation =
    "(STAV = 'K' and KONSOLIDACE_ID in (select ID from POPLATKY where TYP = 'XKONSOL' and STAV = 'S'))";

// Collects for all studies at once the fees that have a snapshot and are open, owed within a
// consolidation, or paid. Paid ones are taken when their period has not ended, or when an
// interruption or a leave that still lasts covers their start. Being listed is no verdict yet: it
// makes Process compute the study even if its fees already reach the horizon, and WhyNotOwed
// decides.
void Batch::ReadDoubtfulFees() {
  for (Dataset& fee : Rows(R"(
         select PIDENT, TYP, PLATNOSTOD, STAV, SP1TYP,
                (select 'A' from STUDIUM r where r.SIDENT = p.PIDENT and )" +
                           kInterruptedBeforeReturn + R"() WAITED
           from POPLATKY p
          where TYP like 'S%' and PLATNOSTOD is not null and ID in (select POP_ID from POPSIMSA)
            and (STAV = 'S' or )" +
                           kOwedInConsolidation + " or " + kPaidFee +
                           R"(
                    and (PLATNOSTDO >= trunc(sysdate)
                         or exists (select 1 from STUDIUM left join OSOBA2RODIC on ROIDENT = SOIDENT
                                     where SIDENT = PIDENT
                                       and (SSTAV = 'P' and SDSTAV <= PLATNOSTOD
                                            or PLATNOSTOD between RODOD and RODDO and RODDO >= trunc(sysdate)
                                               and nvl(PLATNY, 'A') <> 'N')))))"))
    doubtful_.emplace(fee["PIDENT"].AsInt(), ComputedFee{ .Type = fee["TYP"].Text(),
                                                          .From = fee["PLATNOSTOD"].AsDay(),
                                                          .Paid = fee["STAV"].Text() == "F",
                                                          .ByHand = fee["SP1TYP"].Text() != "A",
                                                          .Waited = fee["WAITED"].AsFlag() });
  // Read before this run records any problem, so it holds earlier ones alone. Run forgets them for
  // a study that now passes without an error.
  for (Dataset& problem : Rows("select distinct IDSTUD from POPCHYBY")) troubled_ << problem["IDSTUD"].AsInt();
}

// These are let off by a decision, so LiveStudyFees counts them as live and their days are not
// charged again. FindMistakenFees takes out those whose period was wrong from the start.
void Batch::ReadCancelledFees() {
  for (Dataset& fee : Rows(R"(
         select PIDENT, POPLATKY.ID, TYP, PLATNOSTOD, ZALOZENA from POPLATKY join POPREZKUM on POPID = POPLATKY.ID
          where TYP like 'S%' and STAV in ('N', 'V', 'X', 'O') and PLATNOSTDO >= trunc(sysdate)
            and VYROZUMENI = 'S' and ROZREKTORA = 'Z' and )" +
                           LetOffFees()))
    cancelled_.emplace(fee["PIDENT"].AsInt(), CancelledFee{ fee["ID"].Text(), fee["TYP"].Text(),
                                                            fee["PLATNOSTOD"].AsDay(), fee["ZALOZENA"].AsDay() });
}

// The rule counts the day of origin back from today as if every day since had been studied.
static int DaysNotStudiedSince(const QDate& day, const TStudP& study, int& lastErrorStudy) {
  // Today is counted in, so the span runs to tomorrow: from 1 March to 30 March it is 30 days, and
  // with 20 of them studied the answer is 10. A day in the future gives 0.
  const QDate tomorrow = Clock().date().addDays(1);
  if (day >= tomorrow) return 0;
  // The count needs to know how the student stood on the first day, which may differ from his
  // present state.
  const bool away = GetStudyValueAtDate(study.sid, StudyValue::State, day) == "P";
  StudyPeriods periods;
  return int(day.daysTo(tomorrow)) - CountStudiedDays(periods,
                                                      { .Study = study.sid,
                                                        .FromDate = day,
                                                        .StateDate = study.stavod,
                                                        .InitialState = away ? "P" : "S",
                                                        .CurrentState = study.vyrozumen },
                                                      lastErrorStudy);
}

// By the data of today, and not because of an interruption since the day that is told.
static bool BeginsBeforeOrigin(const TStudP& study, const QString& type, const QDate& from, const QDate& since,
                               int& lastErrorStudy) {
  // A fee from 1 March with 10 days not studied reaches 18 March with the drift. An origin on 20
  // March is therefore a real difference, one on 18 March is not. An unknown origin or another
  // type of fee never gives true, and the plain comparison of days stands first to spare the
  // look-up in the history.
  return type == study.typ && !study.vznik.isNull() && from < study.vznik &&
         from.addDays(DaysNotStudiedSince(since, study, lastErrorStudy) + kOriginDrift) < study.vznik;
}

// The first reason that fits wins, and an empty text means that the fee still stands. The reason
// becomes the end of a sentence in NameFeeNotOwed, so it has to start in lower case.
static QString WhyNotOwed(const TStudP& study, const ComputedFee& fee, int& lastErrorStudy) {
  const bool interrupted = study.stav == 'P' && !study.stavod.isNull() && fee.From >= study.stavod &&
                           (study.stavdo.isNull() || fee.From <= study.stavdo);
  if (interrupted) return "studium je na jeho začátku přerušeno";
  if (!fee.ByHand && BeginsBeforeOrigin(study, fee.Type, fee.From, fee.From, lastErrorStudy))
    return "povinnost vzniká až " + DateToText(study.OwesFrom);
  if (fee.Waited && !fee.Paid) return "studium bylo po celé toto období přerušeno";
  // Fees in the hands of a clerk are questioned for interruptions alone; his decision about origin
  // and parenthood is respected.
  if (fee.ByHand) return {};
  return IsParentOnDate(study, fee.From) ? "student je na jeho začátku rodičem" : QString();
}

// After a correction of the history the rule would not make some fees any more. Whether they go is for the clerk to
// say.
void Batch::NameFeesNotOwed(const TStudP& study) {
  const auto [first, last] = doubtful_.equal_range(study.sid);
  for (auto fee = first; fee != last; ++fee) {
    const QString why = WhyNotOwed(study, fee->second, lastErrorStudy_);
    if (!why.isEmpty()) NameFeeNotOwed(study.sid, fee->second.From, why, fee->second.Paid);
  }
}

// A fee that was cancelled because its period was wrong lets nobody off the days of the right one.
void Batch::FindMistakenFees(const TStudP& study) {
  const auto [first, last] = cancelled_.equal_range(study.sid);
  for (auto entry = first; entry != last; ++entry) {
    const CancelledFee& fee = entry->second;
    // No right fee could begin on a day when the student had interrupted or was on leave.
    const bool away =
        GetStudyValueAtDate(study.sid, StudyValue::State, fee.From) == "P" || IsParentOnDate(study, fee.From);
    // A fee is made ahead of its period. If it was made on 1 February for 1 March, ten days of
    // interruption in February have moved the origin since, and they do not make the fee wrong.
    // The count therefore starts at the earlier of the two days.
    if (away || BeginsBeforeOrigin(study, fee.Type, fee.From, std::min(fee.From, fee.Made), lastErrorStudy_))
      mistaken_ << fee.Id;
  }
}

void Batch::NameFeeNotOwed(int study, const QDate& from, const QString& why, bool paid) {
  // Recording the error also moves lastErrorStudy_, which keeps Run from forgetting it again at
  // the end of the same study.
  outcome_.Problems = true;
  SaveFeeError({ .Item = "POPLATKY",
                 .Text = QString(paid ? "" : "ne") + "uhrazený poplatek na období od " + DateToText(from) +
                         " by se teď nevyměřil: " + why + (paid ? "; " + kReturnPayment : QString()),
                 .Study = study },
               lastErrorStudy_);
}

// The check of instalments voids only what is open and not left to a clerk. What becomes of the others is for him to
// say.
void Batch::NameFeesAfterEnd() {
  Where ended = "SSTAV in ('A', 'Z')";
  if (WorksForOneFaculty()) AddCondition(ended, { "SFAK = :FAK", { { "FAK", CurrentFaculty } } });
  // These studies never reach the loop in Run, where old errors are otherwise forgotten. They are
  // cleared here and the ones that still hold are written anew below.
  Change("delete from POPCHYBY where IDSTUD in (select SIDENT from STUDIUM where " + ended.Text + ")", ended.Values);
  // Added after the deletion, because these conditions name columns of POPLATKY, which the
  // subquery on STUDIUM there does not have.
  AddCondition(ended, { R"(
    TYP like 'S%' and PLATNOSTDO >= :TODAY and PLATNOSTOD > SDSTAV
    and (nvl(SP1STAV, 'Z') = 'Z' and )" +
                            kPaidFee +
                            R"(
         or STAV = 'S' and SP1TYP = 'M' and nvl(SP2TYP, 'M') = 'M' or )" +
                            kOwedInConsolidation + ")",
                        { { "TODAY", today_ } } });
  for (Dataset& fee :
       Rows("select PIDENT, PLATNOSTOD, POPLATKY.STAV from POPLATKY join STUDIUM on SIDENT = PIDENT where " +
                ended.Text + " order by PIDENT, ID",
            ended.Values)) {
    outcome_.Problems = true;
    const bool paid = fee["STAV"].Text() == "F";
    SaveFeeError({ .Item = "POPLATKY",
                   .Text = QString(paid ? "" : "ne") + "uhrazený poplatek na období od " +
                           DateToText(fee["PLATNOSTOD"].AsDay()) +
                           " začíná až po konci studia: " + (paid ? kReturnPayment : kMakeInvalid),
                   .Study = fee["PIDENT"].AsInt() },
                 lastErrorStudy_);
  }
}

// The run passes over students who do not pay for their study any more.
void Batch::NameFeesOfExempt() {
  Where exempt = "SSTAV not in ('A', 'Z') and (SNEPOPLATKY = 'A' or SFINANCE in ('2', '6', '10'))";
  if (WorksForOneFaculty()) AddCondition(exempt, { "SFAK = :FAK", { { "FAK", CurrentFaculty } } });
  Change("delete from POPCHYBY where IDSTUD in (select SIDENT from STUDIUM where " + exempt.Text + ")", exempt.Values);
  // Periods that have already begun are left alone. Without a date of the financing the comparison
  // is of the start with itself, so the fee is named as well.
  AddCondition(exempt, { "TYP like 'S%' and (STAV = 'S' or " + kPaidFee +
                             ") and PLATNOSTOD > :TODAY and PLATNOSTOD >= nvl(SDFINANCE, PLATNOSTOD)",
                         { { "TODAY", today_ } } });
  for (Dataset& fee :
       Rows("select PIDENT, PLATNOSTOD, POPLATKY.STAV from POPLATKY join STUDIUM on SIDENT = PIDENT where " +
                exempt.Text + " order by PIDENT, POPLATKY.ID",
            exempt.Values))
    NameFeeNotOwed(fee["PIDENT"].AsInt(), fee["PLATNOSTOD"].AsDay(),
                   "student tyto poplatky neplatí (označení u studia, nebo financování)", fee["STAV"].Text() == "F");
}

void Batch::Process(TStudP& study) {
  if (study.dzapis.isNull()) throw Skipped{ "SDSTUPR", "není vyplněno datum zápisu do stud. programu" };
  // JeZaznam reads this list through LiveStudyFees, so the entries of the previous study must go
  // first.
  mistaken_ = { "0" };
  const bool covered = JeZaznam(study, horizon_);
  // The usual case in a repeated run: the horizon is covered and nothing is in doubt, so the
  // costly computation is spared.
  if (covered && !doubtful_.contains(study.sid) && !cancelled_.contains(study.sid)) return;
  // Fills `vznik`, `typ` and `OwesFrom`, on which the next two calls rest.
  ComputeObligation(study, lastErrorStudy_, options_.BySims);
  NameFeesNotOwed(study);
  FindMistakenFees(study);
  // The fee that covered the horizon may have just been found mistaken, so the question is asked
  // again without it.
  if (covered && (mistaken_.size() == 1 || JeZaznam(study, horizon_))) return;
  // A computation that failed leaves the day empty and has recorded its own error; no fee may be
  // made from it.
  if (study.vznik.isNull()) throw Skipped{ "POPLATKY", "výpočet dne vzniku povinnosti platit poplatek za studium" };
  // A first look without the lock, which spares the price and the symbols when nothing is due.
  // UlozVetu repeats it under the lock.
  if (study.platnostod > horizon_ || !FindNextPeriod(study)) return;
  Price(study);
  study.specsymb = Symbol(study, PaymentSymbol::Specific);
  // A student may be behind by several periods. Each stored fee covers its start, so the next call
  // moves on to the period after it.
  while (UlozVetu(study)) {
  }
  if (study.pid < 0 || !AtUniversity() || study.druh != "N" || (study.typ != "SDE" && study.typ != "SDEABS")) return;
  try {
    OR042007(study);
  } catch (const Error& error) {
    throw Skipped{ "OR042007", error.Text, true };
  }
}

ObligationOutcome Batch::Run() {
  collection_ = LastCollectionId();
  ReadDoubtfulFees();
  ReadCancelledFees();
  NameFeesAfterEnd();
  NameFeesOfExempt();
  QueryRows studies = StudiesThatMayOwe();
  for (Dataset& row : studies) {
    // An interruption is no error: the fees stored so far stay, and the outcome counts them.
    if (options_.Progress && !options_.Progress(QString("Poplatky: %1 / %2").arg(row.Row() + 1).arg(row.Count())))
      break;
    TStudP study = LoadFeeStudyData(row);
    try {
      Process(study);
      // Old errors go when this run has recorded none for the study, be it in Process or in the
      // computation below it.
      if (lastErrorStudy_ != study.sid && troubled_.contains(study.sid)) ForgetFeeErrors(study.sid);
    } catch (const Skipped& skipped) {
      outcome_.Problems = true;
      SaveFeeError({ .Item = skipped.Item, .Text = skipped.Text, .Study = study.sid }, lastErrorStudy_);
      // The error is saved before the run is stopped, so that it can be found at the study
      // afterwards.
      if (skipped.EndsRun)
        throw Error("Výpočet poplatků byl zastaven u studia " + QString::number(study.sid) + ".\r\n" + skipped.Text);
    }
  }
  return outcome_;
}

}  // namespace

ObligationOutcome RunObligationBatch(const ObligationBatch& batch) { return Batch(batch).Run(); }
