/*
 * Charges a fee to one listed study or application at a time and logs what happened. Generate
 * reads the payer anew, copies the entries of the run, fills their gaps from the price list and
 * the symbols, and calls Insert, which makes the decisive checks under a lock and stores the row.
 * NoFee ends the work on one record with a remark, while HasSimilarFee leads to a question and
 * perhaps another try. The answers, the counters and the log last from record to record, and
 * Summary puts the counters into words.
 */
#include "domain/fees/bulk_fee_run.h"

#include "common/feature_switches.h"
#include "common/program_kind.h"
#include "common/sql/locked_row.h"
#include "common/text/dates_and_holidays.h"
#include "common/text/text_functions.h"
#include "domain/applicants/applicant_records.h"
#include "domain/fees/fee_context.h"
#include "domain/fees/fee_lists.h"
#include "domain/fees/fee_symbols_and_dates.h"
#include "domain/fees/price_list.h"
#include "domain/requests/study_requests.h"
#include "domain/rules/admission_result_codes.h"
#include "domain/rules/application_result.h"
#include "domain/rules/dead_people.h"
#include "domain/rules/state_exam_result.h"
#include "domain/rules/study_codes.h"
#include "domain/rules/study_history.h"
#include "domain/rules/visiting_students.h"
#include "platform/house.h"
#include "platform/one_of.h"
#include "shell/message_window.h"
#include "shell/organisation_settings.h"
#include "shell/role_reach.h"
#include "shell/session_state.h"

namespace {
// An admission year up to this one counts as missing; 1991 is the first that passes.
constexpr int kBeforeFirstYear = 1990;

// Thrown as the ordinary way out for one record. Generate logs the remark, and Lacks makes the run
// count as one with errors.
struct NoFee {  // for this record
  QString Remark;
  bool Lacks = false;  // he should have one, once the clerk has seen to what is missing
};

struct HasSimilarFee {  // the user is asked outside of the transaction
  SimilarFee Fee;
};
}  // namespace

QString BulkFeeRecordSource() {
  return (WorksOnApplications() ? "UPRIJMENI PRIJMENI, UJMENO JMENO, USPIS, null SSTCISLO, null ROKP, "
                                : "SPRIJMENI PRIJMENI, SJMENO JMENO, SSTCISLO, SROKP ROKP, ") +
         FeePayerSource();
}

// For kind R the period runs from the start of semester 1 to the end of semester 2; otherwise both
// days are those of the given semester. Days already filled in are kept, and the calendar is not
// read for them.
FeePeriod NaplnPlatnosti(FeePeriod period, const QString& faculty, const QString& kind, int year, int semester) {
  const auto day = [&](const char* column, int ofYear) {
    const Where in("SEM = :SEM", { { "SEM", QString::number(kind == "R" ? ofYear : semester) } });
    const std::optional<QDate> found = GetCalendarDate({ column, "AKADSEM", year, faculty, in });
    if (!found) throw Error("Nepodařilo se přečíst Harmonogram.");
    return *found;
  };
  if (period.From.isNull()) period.From = day("OD", 1);
  if (period.Until.isNull()) period.Until = day("DDO", 2);
  return period;
}

// What holds for the whole university is mostly not what the faculty will ask for.
static bool HadOwnPrice(PriceQuery query) {
  // With 2024 asked for, true means that 2024 has no entry of its own and 2023 had one.
  if (FindPriceListEntry(query)) return false;
  query.Year = QString::number(query.Year.toInt() - 1);
  return FindPriceListEntry(query).has_value();
}

static void FillFromPriceList(BulkFeeEntries& fee, const TStudP& payer, const QString& year) {
  const auto require = [](bool there, const char* what) {
    if (!there) throw NoFee{ QString(what) + ". Poplatek NEBYL založen!", true };
  };
  // The price comes from the given year, but the period further down from fee.Year, so a price of
  // 2021 can go with a period in 2024.
  const PriceQuery query = PriceQueryOf(payer, year, fee.Type);
  const std::optional<PriceListEntry> entry = FindCommonPriceListEntry(query);
  if (!entry) throw NoFee{ "!! v ceníku není záznam", true };
  // A typed amount is in the typed currency, and the price in its own.
  if (!fee.Price) require(fee.Currency.isEmpty() || fee.Currency == entry->Currency, "měna neodpovídá ceně v ceníku");
  // Has to come before the price is filled in, for an empty price is the sign that none was typed.
  if (!fee.Price && HadOwnPrice(query)) fee.LacksPriceOf = year;
  if (!fee.Price) fee.Price = entry->Price;
  // Paying nothing is a valid answer of the list, so it is not marked as lacking.
  if (fee.Price == Money(0)) throw NoFee{ "podle ceníku neplatí. Poplatek NEBYL založen!" };
  if (fee.Currency.isEmpty()) fee.Currency = entry->Currency;
  require(fee.Due.isValid() || entry->DueDays, "splatnost není vyplněna a nebylo možné ji zjistit z ceníku");
  // DueDays can be read without a test, as the check above lets an empty due day through only when
  // they are there.
  if (fee.Due.isNull()) fee.Due = fee.Origin.addDays(*entry->DueDays);
  // Neither N nor S with semester 0 says which days to look up, so both must have been typed.
  const bool periodUnknown = entry->Period == "N" || (entry->Period == "S" && fee.Semester == 0);
  require(!periodUnknown || (fee.From.isValid() && fee.Until.isValid()),
          "platnost OD nebo DO není vyplněna a není určena periodicita nebo je nastavena na semestr a ten není určen");
  const FeePeriod period =
      NaplnPlatnosti({ fee.From, fee.Until }, payer.fak, entry->Period, fee.Year.toInt(), fee.Semester);
  fee.From = period.From;
  fee.Until = period.Until;
  if (fee.Letter.isEmpty() && !fee.NoLetter) fee.Letter = entry->Letter;
  if (fee.Point.isEmpty() && !fee.NoPoint) fee.Point = entry->Point;
  require(fee.Price.has_value(), "nenalezena částka dle nastavení");
  require(!fee.Currency.isEmpty(), "nenalezena měna dle nastavení");
  require(fee.From.isValid(), "nenalezena platnost OD dle nastavení");
  require(fee.Until.isValid(), "nenalezena platnost DO dle nastavení");
  // One day may be typed and the other come from the calendar, so they can cross.
  require(fee.From <= fee.Until, "období poplatku končí dříve, než začíná");
}

static void AdjustSymbols(Dataset& record, BulkFeeEntries& fee) {
  const QString faculty = record["SFAK"].Text();
  if (fee.VariableSymbol.startsWith("XX", Qt::CaseInsensitive)) {
    fee.VariableSymbol = MakeFeeVariableSymbol(faculty, fee.VariableSymbol, 'X', {});
  }
  if (WorksOnApplications()) return;
  const bool selfPayer = AtUniversity() && record["SFINANCE"].Text() == "6";
  // Two faculties matter: that of the user decides whether these rules apply, and that of the
  // study whether the variable symbol is kept. Coming second, this also replaces a symbol just
  // made from an XX pattern.
  if (selfPayer && !Settings().FeeSelfPayerExcludedUserFaculties.Contains(CurrentFaculty)) {
    fee.SpecificSymbol.clear();
    if (!Settings().FeeSelfPayerKeepSymbolFaculties.Contains(faculty))
      fee.VariableSymbol = LoadFeeStudyData(record).idos;
  }
}

bool BulkFeeRun::FindSymbols(Dataset& record, BulkFeeEntries& fee, const QString& year) {
  const SymbolQuery query = SymbolQueryOf(LoadFeeStudyData(record), year, fee.Type);
  if (UsesIndexNumbers() && !WorksOnApplications())
    fee.VariableSymbol = record["SSTCISLO"].Text();
  else if (fee.AsksVariableSymbol)
    fee.VariableSymbol = GetPaymentSymbols(query, PaymentSymbol::Variable);
  if (fee.AsksSpecificSymbol) fee.SpecificSymbol = GetPaymentSymbols(query, PaymentSymbol::Specific);
  // kNoSymbol and an empty symbol differ: the first ends this record after both gaps are logged,
  // the second only leads to a question.
  if (fee.VariableSymbol == kNoSymbol) Log << "   nenalezen VS dle nastavení.";
  if (fee.SpecificSymbol == kNoSymbol) Log << "   nenalezen SS dle nastavení.";
  if (fee.VariableSymbol == kNoSymbol || fee.SpecificSymbol == kNoSymbol) return false;
  if (fee.VariableSymbol.isEmpty() || fee.SpecificSymbol.isEmpty()) {
    Log << "   VS a/nebo SS je prazdný";
    // Asked until it is accepted once in the run; a refusal throws Abort instead of passing over
    // the record.
    if (!emptySymbolsAccepted_ && !AskYesNo("VS a/nebo SS je prazdný, je to tak v pořádku", true)) throw Abort();
    emptySymbolsAccepted_ = true;
  }
  // Comes after the test for empty symbols, because clearing the specific one here is intended and
  // needs no question.
  AdjustSymbols(record, fee);
  return true;
}

static bool ChargesFormerStudents() { return AtInstallation(Settings().InstallationC); }

// The single fee offers no other types.
static void RequireTypeFor(Dataset& record, const QString& type) {
  if (!IsFeatureOn(Feature::FeeTypeChoice)) return;
  Where allowed = FeeTypesFor(record);
  AddEqual(allowed, "KOD", type);
  if (Rows("select KOD from POTYPX where " + allowed.Text, allowed.Values).Empty())
    throw NoFee{ "tento typ poplatku není pro jeho studium určen. Poplatek NEBYL založen!" };
}

static void RequireChargeable(Dataset& record) {
  if (WorksOnApplications() && IsApplicantFileElsewhere(record["USPIS"].Text())) throw NoFee{ "spis neni otevren" };
}

// A course is listed with all who have applied for it. Who was refused, has withdrawn or does not come owes nothing.
// The refusal for his documents leaves the result that would have admitted him.
static void RequireParticipant(Dataset& application) {
  const QString result = application["UVPR"].Text();
  const bool byResult = !result.isEmpty() && IsRefusingResult(result) && !IsUndecided(application);
  // A mark in UPRIJAT outweighs both signs of a refusal, and a refusing result counts only once
  // the application is decided.
  const bool refused = !application["UPRIJAT"].AsFlag() && (byResult || IsRefusalMade(application["UIDENT"].Text()));
  if (refused || application["UZASTAVENEPRIJRIZ"].AsFlag() || StaysAway(application))
    throw NoFee{ "uchazeč není přijat nebo nenastoupí. Poplatek NEBYL založen!" };
  // The list of the next run holds last year's participants, too.
  const QVariant state =
      Value("select SSTAV from STUDIUM where SIDENT = :STUDY", { { "STUDY", application["USIDENT"].Value() } });
  if (IsEnded(state.toString()) && !ChargesFormerStudents())
    throw NoFee{ "studium v kurzu už skončilo. Poplatek NEBYL založen!" };
}

// He has left before the time that the fee is for, or interrupts in it; or he is to stop before it, or has asked to; or
// by then his stay from abroad is over, or his state examination passed.
static QString WhyNotCharged(Dataset& study, const BulkFeeEntries& fee) {
  // A reason does not stop the fee: Insert stores it and logs the reason as a warning. Days are
  // compared with the period of the fee, not with today.
  const QDate since = study["SDSTAV"].AsDay(), until = study["SDOSTAV"].AsDay();
  if (IsEnded(study["SSTAV"].Text()) && since <= fee.From) return "studium skončilo " + DateToText(since);
  // The interruption counts when it overlaps the period. For a fee from February to June, one from
  // September to January does not, one that lasts until March does, and one without an end does if
  // it began by June.
  if (study["SSTAV"].Text() == "P" && since <= fee.Until && (until.isNull() || until >= fee.From))
    return "studium je přerušené" + (until.isNull() ? QString() : " do " + DateToText(until));
  if (IsOneOf(study["SNSTAV"].Text(), "APZ") && study["SDNSTAV"].AsDay() <= fee.From)
    return "studium má být od " + DateToText(study["SDNSTAV"].AsDay()) + " přerušené nebo ukončené";
  if (IsVisiting(study) && until.isValid() && until < fee.From) return "stáž končí " + DateToText(until);
  const int key = study["SIDENT"].AsInt();
  if (const QDate passed = AwaitsGraduationSince(key); passed.isValid() && passed <= fee.From)
    return "státní zkoušku má splněnou od " + DateToText(passed);
  const QString planned = WhyStopsBy(key, fee.From);
  return planned.isEmpty() ? WhyRequestComesFirst(key, Treated::Charged) : planned;
}

// The price was taken from the list once for all, who may study in several programmes. Empty: it is his, too.
static QString OwnPrice(const TStudP& payer, const BulkFeeEntries& fee) {
  // Also empty when PriceListOf names no year to compare with, or when the list has no price for
  // this study.
  const std::optional<FeePrice> own =
      fee.PriceListOf.isEmpty() ? std::nullopt : ZjistiPoplatek(PriceQueryOf(payer, fee.PriceListOf, fee.Type), false);
  return !own || (own->Amount == *fee.Price && own->Currency == fee.Currency)
             ? QString()
             : MoneyText(own->Amount) + " " + own->Currency;
}

// The amount and the due day each go into three columns. Bank pairing counts the debt from ACASTKA
// and proposes a fee only while STAV and SP1STAV are both S, so a new fee must start with these.
// The price must be filled in by now.
static QVariantMap RowOfFee(Dataset& record, const BulkFeeEntries& fee) {
  const QVariant price = SqlMoney(*fee.Price);
  return { { "PIDENT", record["SIDENT"].Value() },
           { "FAKULTA", record["SFAK"].Value() },
           { "TYP", fee.Type },
           { "CASTKA", price },
           { "VARS", fee.VariableSymbol.trimmed() },
           { "SPECSYMB", fee.SpecificSymbol.trimmed() },
           { "ZALOZENA", Clock() },
           { "VYROZUMENI", QString(LoadFeeStudyData(record).vyrozumen) },
           { "VZNIK", fee.Origin },
           { "PODTYP", "H" },
           { "TYP306", "N" },
           { "PLATNOSTOD", fee.From },
           { "PLATNOSTDO", fee.Until },
           { "STAV", "S" },
           { "SP1STAV", "S" },
           { "SP1TYP", "M" },
           { "ROK", fee.Year },
           { "PISMENO", fee.Letter },
           { "BOD", fee.Point },
           { "ROKPOPCENY", fee.PriceYear },
           { "SEMESTR", QString::number(fee.Semester) },
           { "SP1SPLATNOST", fee.Due },
           { "SP1SPLATNOSTR", fee.Due },
           { "SP1CASTKA", price },
           { "ASPLATNOST", fee.Due },
           { "ACASTKA", price },
           { "MENA", fee.Currency },
           { "PREDANOPRAVNIKUM", "N" },
           { "DKDO", CurrentLogin },
           { "DDT", Clock() },
           { "DNABYTIPRAVNIMOCI", fee.InForce },
           { "SP1ROZHDORU", fee.Delivered } };
}

// What the search for an earlier fee gets to compare. Symbols and due day are left out, so a
// second run that differs just in these looks the same to it.
static ChargedFee ChargedOf(const BulkFeeEntries& fee) {
  return { .Type = fee.Type,
           .Year = fee.Year,
           .Semester = QString::number(fee.Semester),
           .Currency = fee.Currency,
           .Amount = *fee.Price,
           .From = fee.From,
           .Until = fee.Until };
}

static QString RemarkOn(const SimilarFee& similar, const BulkFeeEntries& fee) {
  return QString("poplatek tohoto typu už má%1, vznikl %2 (%3)")
      .arg(similar.OfOtherStudy ? " u jiného svého studia" : "", DateToText(similar.Origin),
           DefaultIfEmpty(similar.OtherPrice, MoneyText(*fee.Price) + " " + fee.Currency));
}

void BulkFeeRun::Insert(Dataset& record, const BulkFeeEntries& fee) {
  const QVariant payer = record["SIDENT"].Value();
  DbTransaction together;
  LockedRow now = LockedPayer(payer);  // a colleague may be charging the same list
  RequireChargeable(now);
  const bool course = WorksOnApplications() && fee.Type == "XCZVZ";
  if (course) RequireParticipant(now);
  if (WorksOnApplications() && now["UZASTAVENEPRIJRIZ"].AsFlag())
    throw NoFee{ "přijímací řízení je zastavené. Poplatek NEBYL založen!" };
  if (!IsInReachOfRole(payer)) throw NoFee{ OutOfReach + ". Poplatek NEBYL založen!" };
  if (!WorksOnApplications() && !ChargesFormerStudents() && IsOneOf(now["SSTAV"].Text(), "AZ"))
    throw NoFee{ "studium mezitím skončilo. Poplatek NEBYL založen!" };
  if (IsDead(now[AgendaLetter() + QString("OIDENT")].AsInt())) throw NoFee{ kPersonDied + ". Poplatek NEBYL založen!" };
  const EarlierFee earlier = FindEarlierFee(payer, ChargedOf(fee));
  // A certain match ends here without a question; one that is only similar is left to the user.
  if (earlier.HasIt) {
    ++(earlier.OnlyVoid ? OnlyVoid : Had);
    throw NoFee{ earlier.OnlyVoid ? "POZOR, stejný poplatek má, ale neplatný. Další NEBYL založen!"
                                  : "stejný poplatek už má. Další NEBYL založen!" };
  }
  // Nothing is written yet, and the throw leaves the transaction, so the payer is not kept locked
  // while the user thinks.
  if (const SimilarFee* similar = PerhapsForSameThing(earlier.Similar)) throw HasSimilarFee{ *similar };
  const QString stops = WorksOnApplications() ? QString() : WhyNotCharged(now, fee);
  const QString ownPrice = OwnPrice(LoadFeeStudyData(record), fee);
  InsertValues("POPLATKY", RowOfFee(record, fee));
  // Must stay in this transaction: FlagBeforeCourseFees finds the earlier flag by the closeness of
  // the two times.
  if (course) Change("update PRIHLASKA set UPLATBA = 'N' where UIDENT = :ID", { { "ID", payer } });
  together.Commit();
  ++Done;
  // Goes to the last line so far, so it must come before the warnings. All of them wait for the
  // commit, so the log does not tell of a fee that failed.
  Log.last() += " - OK";
  Leaving += !stops.isEmpty();
  if (!stops.isEmpty()) Log << "   POZOR, " + stops;
  OtherPrice += !ownPrice.isEmpty();
  if (!ownPrice.isEmpty()) Log << "   POZOR, podle ceníku je pro jeho studium " + ownPrice;
  CommonPrice += !fee.LacksPriceOf.isEmpty();
  if (!fee.LacksPriceOf.isEmpty())
    Log << "   POZOR, fakulta nemá v ceníku cenu pro rok " + fee.LacksPriceOf + ", použila se cena univerzity";
  Removed += earlier.Removed;
  if (earlier.Removed) Log << "   POZOR, stejný poplatek mu byl odstraněn nebo zneplatněn";
  // Similar fees that are left here were told or taken to be for other things, so the new one is
  // stored and just needs a look.
  if (earlier.Similar.empty()) return;
  ++Doubtful;
  Log << "   POZOR, " + RemarkOn(earlier.Similar[0], fee);
}

// Some latecomers have paid for another course shortly before this one, or after it, so an answer says nothing of the
// days about it. What is older by months than a fee for another thing is for another one, too.
std::optional<bool> BulkFeeRun::IsForOtherThing(const SimilarFee& fee) const {
  constexpr int kMonths = 90;
  // An exact answer goes first. Otherwise, if a fee with Origin on day 200 was told to be for
  // another thing, those up to day 110 are taken so, too, provided OfOtherStudy agrees; one of day
  // 111 is still asked about. No value means that the user must be asked.
  if (const auto told = forOtherThing_.find(fee); told != forOtherThing_.end()) return told->second;
  const bool old = std::ranges::any_of(forOtherThing_, [&fee](const auto& answer) {
    const auto& [told, other] = answer;
    return other && told.OfOtherStudy == fee.OfOtherStudy && fee.Origin.addDays(kMonths) <= told.Origin;
  });
  return old ? std::optional(true) : std::nullopt;
}

// One that is told to be for the same thing rather than one that is still to be asked about. Null: all are for others.
const SimilarFee* BulkFeeRun::PerhapsForSameThing(const std::vector<SimilarFee>& similar) const {
  const SimilarFee* unknown = nullptr;
  for (const SimilarFee& fee : similar) {
    const std::optional<bool> forOther = IsForOtherThing(fee);
    // An unknown answer is not equal to false, so just a given no matches. The pointer leads into
    // the caller's list, which must outlive it.
    if (forOther == false) return &fee;
    if (!forOther && !unknown) unknown = &fee;
  }
  return unknown;
}

// Where the days are those of the run, only the user knows whether it is for latecomers, for another course, or a fee
// of each month.
bool BulkFeeRun::MayChargeAgain(const QString& whoHasIt, const SimilarFee& similar) {
  const auto [told, isNew] = forOtherThing_.try_emplace(similar);
  // A fee that was told to be for the same thing comes back here with the next person, who is then
  // refused without a question.
  if (isNew)
    told->second = AskYesNo(whoHasIt + ".\r\nMají další dostat i ti, kteří ho mají z tohoto dne ve stejné výši", true);
  Had += !told->second;
  return told->second;
}

// The window may be open for long, and meanwhile a colleague has moved somebody to a field with another price.
void BulkFeeRun::Generate(Dataset& listed) {
  QueryRows now = Rows("select " + BulkFeeRecordSource() + " where " + PayerColumn("IDENT") + " = :PAYER",
                       { { "PAYER", listed["SIDENT"].Value() } });
  Dataset& record = now.Empty() ? listed : now;  // of one that is gone the insertion tells
  const QString name = record["PRIJMENI"].Text() + " " + record["JMENO"].Text();
  Log << name + " (" + record["SIDENT"].Text() + ")";
  // A copy, so that the price and symbols of one person do not reach the next.
  BulkFeeEntries fee = entries_;
  QString year = fee.PriceYear.isEmpty() ? fee.Year : fee.PriceYear;
  try {
    RequireChargeable(record);
    if (fee.ByAdmissionYear) {
      if (record["ROKP"].AsInt() <= kBeforeFirstYear) {
        throw NoFee{ "chybí nebo je špatně vyplněn rok přijetí do studia. Poplatek nebude vygenerován.", true };
      }
      year = record["ROKP"].Text();
      if (fee.PriceYearIsAdmissionYear) fee.PriceYear = year;
    }
    // Those who had ended when the list was read are passed over with just their name in the log;
    // those who ended since get a remark from Insert.
    if (IsOneOf(listed["SSTAV"].Text(), "AZ") && !ChargesFormerStudents()) return;
    RequireTypeFor(record, fee.Type);
    // In the other case the price must have been filled in before, because Insert reads it without
    // a test.
    if (fee.ByAdmissionYear) FillFromPriceList(fee, LoadFeeStudyData(record), year);
    if (!FindSymbols(record, fee, year)) throw NoFee{ "poplatek NEBYL založen", true };
    // Ends because each round stores the fee, throws, or records one more answer, which Insert
    // takes into account in the next round.
    for (bool stored = false; !stored;) {
      try {
        Insert(record, fee);
        stored = true;
      } catch (const HasSimilarFee& similar) {
        const QString remark = RemarkOn(similar.Fee, fee);
        if (!MayChargeAgain(name + ": " + remark, similar.Fee)) throw NoFee{ remark + ". Další NEBYL založen!" };
      }
    }
  } catch (const NoFee& none) {
    HadErrors = HadErrors || none.Lacks;
    Log << "   " + none.Remark;
  } catch (const Error& error) {
    HadErrors = true;
    Log << "   chyba při vkládání poplatku: " + JoinLines(error.Text);
  }
}

QString BulkFeeRun::Summary() const {
  QString doubts;
  if (Doubtful) doubts = QString("Podobný poplatek už měli: %1. ").arg(Doubtful);
  if (Leaving) doubts += QString("Přerušují nebo končí, nebo o to požádali: %1. ").arg(Leaving);
  if (OtherPrice) doubts += QString("Podle ceníku je pro jejich studium jiná částka: %1. ").arg(OtherPrice);
  if (CommonPrice)
    doubts += QString("Fakulta nemá v ceníku jejich cenu, použila se cena univerzity: %1. ").arg(CommonPrice);
  if (Removed) doubts += QString("Stejný poplatek jim byl dříve odstraněn nebo zneplatněn: %1. ").arg(Removed);
  if (OnlyVoid) doubts += QString("Stejný poplatek mají neplatný, a další nedostali: %1. ").arg(OnlyVoid);
  // The lines of those counted in Had do not hold that word, so their number follows after the
  // hint. One person can be in several of the counts above.
  if (!doubts.isEmpty()) doubts += "Zkontrolujte je, v záznamu mají slovo POZOR. ";
  if (Had) doubts += QString("Stejný poplatek už měli, a další nedostali: %1.").arg(Had);
  return doubts;
}
