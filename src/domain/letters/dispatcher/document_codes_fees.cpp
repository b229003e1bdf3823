// The document codes about money: notices and decisions on fees, the study contract, and decisions on scholarships.
#include "common/program_kind.h"
#include "common/sql/statements.h"
#include "common/sql/transactions.h"
#include "common/text/dates_and_holidays.h"
#include "common/text/text_functions.h"
#include "domain/codelists/code_list_metadata.h"
#include "domain/documents/delivery/document_state.h"
#include "domain/fees/fee_context.h"
#include "domain/fees/fee_letters.h"
#include "domain/fees/price_list.h"
#include "domain/fees/scholarship_claims.h"
#include "domain/letters/dispatcher/document_codes.h"
#include "domain/letters/student/fee_decision.h"
#include "domain/letters/student/fee_notices.h"
#include "domain/letters/student/study_contract.h"
#include "domain/rules/state_exam_result.h"
#include "domain/rules/study_codes.h"
#include "shell/message_window.h"
#include "shell/organisation_settings.h"

static void PrepareFeeNotice(LetterRun& run) {
  RequireCaller(run, !run.Request.Fee.Id.isEmpty(), "poplatku");
  OfferRemembered(run);
  run.Options.Fee.Delivered = run.Request.Fee.DecisionDelivered;
}

static void DrawFeeNotice(const Letter& letter, const LetterInputs& inputs) {
  const LetterOptions& options = letter.Options;
  if (!GenerateVYZVP(inputs, { .Fee = letter.FeeId,
                               .Instalment = letter.Run.Request.Fee.Instalment,
                               .DueDate = letter.Run.Request.Fee.DueDate,
                               .DaysToPay = options.Days,
                               .DecisionDelivered = options.Fee.Delivered,
                               .ReceiptMail = options.Fee.Email }))
    throw Abort();
}

static void PrepareFeeDecision(LetterRun& run) {
  RequireCaller(run, run.List.FindField("ID") && run.List.FindField("ROZHODNUTI"), "poplatku");
  if (!run.Request.WholeList) run.Options.Date = DateToText(run.List["ROZHODNUTI"].AsDay());
  run.Dialog.ShowPdfButton = GetCodeListColumn("TPISEMNOSTI", "ROZP", "NEPLATNOST") != "T";
}

// The decision says that its academic year has begun and that the student studies in it.
static bool AcceptsComingYear(const Letter& letter, const QString& year) {
  const QDate begins = Value("select min(OD) from HAR where ENUM = 'AKADSEM' and SKR = :YEAR and FAK = :SCHOOL",
                             { { "YEAR", year }, { "SCHOOL", InstallationCode } })
                           .toDate();
  if (!begins.isValid() || DateOf(letter.Options.Date) >= begins) return true;
  std::optional<bool>& early = letter.Run.DecidesEarly;
  if (!early) {
    early = AskYesNo("Akademický rok poplatku začíná až " + DateToText(begins) + ", rozhodnutí ze dne " +
                         letter.Options.Date + " však uvádí, že už započal. Opravdu ho chcete vytvořit",
                     true);
  }
  return *early;
}

// The decision calls the fee the published one. The price list may have been corrected since the fee was made, or the
// student has passed into another programme. What somebody has decided at the fee itself is not asked about.
static bool AcceptsOtherPrice(const Letter& letter, Dataset& fee) {
  if (fee["CASTKA"].AsMoney() != fee["ACASTKA"].AsMoney() || letter.Person["BEH"] == "2") return true;
  const std::optional<FeePrice> listed = FindPublishedPrice(letter.Person, fee);
  if (!listed || (listed->Amount == fee["ACASTKA"].AsMoney() && listed->Currency == fee["MENA"].Text())) return true;
  std::optional<bool>& other = letter.Run.DecidesPrice;
  if (!other) {
    other =
        AskYesNo(letter.Label() + "má poplatek " + MoneyText(fee["ACASTKA"].AsMoney()) + " " + fee["MENA"].Text() +
                     ", podle ceníku je pro toto studium " + MoneyText(listed->Amount) + " " + listed->Currency +
                     ". Rozhodnutí ho uvede jako zveřejněný. Opravdu chcete vytvořit tato i další taková rozhodnutí",
                 true);
  }
  return *other;
}

// The office has written the decision itself. Put in from a file, it may name no fee. One on paper has only its days
// there. Those of delivery and legal force may stem from the run that charged the fee.
static bool WasDecidedElsewhere(const Letter& letter) {
  return !Value(R"(
            select 1 from POPLATKY p
             where p.ID = :ID
               and (p.SP1ROZHODES is not null
                    or exists (select 1 from DORUCOVANI d
                                where d.SIDENT = p.PIDENT and d.TYPSOUBORU = 'ROZP' and d.POPLATEKID is null
                                  and d.DATUMODESLANI is not null and d.KDY >= p.ZALOZENA and )" +
                    CameAsFile("d") + " and " + NotCancelled("d") + "))",
                { { "ID", letter.FeeId } })
              .isNull();
}

static bool RenewsOldDecisions(LetterRun& run) {
  if (!run.RenewsOld) {
    run.RenewsOld =
        AskYesNo(run.Options.Bulk ? "Byly nalezeny nevypravené písemnosti starší 100 dnů. Přejete si je přegenerovat?"
                                  : "Byla nalezena, nevypravená písemnost starší 100 dnů. Přejete si ji přegenerovat?");
  }
  return *run.RenewsOld;
}

// The decision says that the study continues. Where that is doubtful, or nobody owes the fee, it is made one by one.
static QString WhyDecidedOneByOne(const Letter& letter, Dataset& fee) {
  const QDate ended = IsEnded(letter.Person["STAV"]) ? DateOf(letter.Person["DSTAV"]) : QDate();
  if (ended.isValid() && ended < DateOf(letter.Options.Date))
    return "studium skončilo " + DateToText(ended) + ", dřív než se o poplatku rozhoduje";
  const auto holds = [&](const QString& condition) { return HoldsOfFee(letter.FeeId.toInt(), condition); };
  if (holds(kStoppedBeforeFee))
    return "studium skončilo dřív, než se student na období poplatku zapsal, nebo je po celé toto období přerušené";
  const QDate passed = AwaitsGraduationSince(letter.Ident.toInt());
  if (passed.isValid() && passed <= fee["PLATNOSTOD"].AsDay())
    return "státní zkoušku má splněnou od " + DateToText(passed) + ", zadejte absolvování";
  if (holds(kMissedEnrolment)) return "student nemá datum zápisu na období poplatku";
  return holds(kNoLongerSelfPayer) ? "student už není samoplátce" : QString();  // a scholar, or in a Czech programme
}

static void CheckFeeDecision(Letter& letter) {
  letter.FeeId = letter.Run.List["ID"].Text();
  const auto refusal = [&](const QString& why) { return LetterRefused{ why + ". ID poplatku = " + letter.FeeId }; };
  QueryRows fee = Rows(R"(
    select p.TYP, p.STAV, p.ROK, p.ROKPOPCENY, p.CASTKA, p.ACASTKA, p.MENA, p.ROZHODNUTI, p.CISJED, p.PLATNOSTOD,
           count(d.DATUMODESLANI) as SENT,
           max(case when d.DATUMODESLANI is null then sysdate - d.KDY end) as AGE
      from POPLATKY p
      left join DORUCOVANI d on (d.POPLATEKID = p.ID or d.SIDENT = p.PIDENT and d.CJ = p.CISJED) and d.TYPSOUBORU = 'ROZP'
                            and nvl(d.STAV, '-') <> 'S' and nvl(d.STORNO, 'N') <> 'A'
     where p.ID = :ID
     group by p.TYP, p.STAV, p.ROK, p.ROKPOPCENY, p.CASTKA, p.ACASTKA, p.MENA, p.ROZHODNUTI, p.CISJED, p.PLATNOSTOD)",
                       { { "ID", letter.FeeId } });
  if (fee["TYP"].Text() != "XSAMO") throw refusal("není možné vygenerovat - nesprávný typ poplatku");
  if (IsOneOf(fee["STAV"].Text(), "FNXOV"))
    throw refusal("není možné vygenerovat - poplatek je ve stavu " + GetCodeName("POSTAV", fee["STAV"].Text()));
  if (!fee["ROZHODNUTI"].IsNull()) letter.Options.Date = DateToText(fee["ROZHODNUTI"].AsDay());
  letter.ReferenceNumber = fee["CISJED"].Text();
  if (letter.Options.Bulk) {
    const QString why = WhyDecidedOneByOne(letter, fee);
    if (!why.isEmpty()) throw refusal("není možné vygenerovat - " + why);
  }
  if (letter.Run.Preview()) return;
  if (fee["SENT"].AsInt() > 0 || (letter.Options.Bulk && WasDecidedElsewhere(letter)))
    throw refusal("není možné znovu vygenerovat - již bylo odesláno");
  // He may yet come, or come back, and pays for the year then.
  const QString state = letter.Person["STAV"];
  if (letter.Options.Bulk && IsOneOf(state, "NPX") && DateOf(letter.Person["DSTAV"]) <= DateOf(letter.Options.Date))
    throw refusal("není možné vygenerovat - stav studia je " + Quoted(GetCodeName("STAV", state)) +
                  ", rozhodnutí však uvádí, že studium trvá");
  if (fee["AGE"].AsNumber() > 100 && !RenewsOldDecisions(letter.Run))
    throw refusal("přegenerování písemnosti přerušeno referentem");
  if (!AcceptsComingYear(letter, fee["ROK"].Text()))
    throw refusal("není možné vygenerovat - akademický rok ještě nezačal");
  if (!AcceptsOtherPrice(letter, fee)) throw refusal("není možné vygenerovat - podle ceníku je poplatek jiný");
  letter.Run.KeptDays += letter.Options.Date != letter.Run.Options.Date;
}

static void KeepFeeDecision(const Letter& letter) {
  Change("update POPLATKY set ROZHODNUTI = nvl(ROZHODNUTI, :DAY), CISJED = :CJ where ID = :ID",
         { { "DAY", DateOf(letter.Options.Date) }, { "CJ", letter.ReferenceNumber }, { "ID", letter.FeeId } });
}

// The layout reads the day and the number from the fee, which keeps them only once the letter is stored.
static void DrawFeeDecision(const Letter& letter, const LetterInputs& inputs) {
  const DbTransaction takenBack;
  KeepFeeDecision(letter);
  GenerateROZP(inputs, { .Fee = letter.FeeId,
                         .Place = letter.Options.Place.Czech,
                         .PlaceEn = letter.Options.Place.English,
                         .CopyNo = letter.Copy,
                         .TwoCopies = letter.Options.Counterpart });
}

static void DrawContract(const Letter& letter, const LetterInputs& inputs) {
  const auto& contract = letter.Options.Contract;
  LetterInputs czechLogo = inputs;
  czechLogo.Logo = LetterLogo(letter, false);
  if (!GenerateSMLOUVA(czechLogo,
                       { contract.Files.Czech, contract.Files.English, contract.Form, contract.Discount, inputs.Logo }))
    throw LetterRefused{ "- nemá rozhodnutí o přijetí" };
}

// Granted scholarships (t) with the decisions (d) on the same one in any month of the academic year.
static const QString kDecidedInYear = R"(
      from STIP t
      join (select SIDENT, TYPSTIP, CASTKA, ROKMES, IDROZH from STIP
            union all select SIDENT, TYPSTIP, CASTKA, ROKMES, IDROZH from STIPARCH) s
        on s.SIDENT = t.SIDENT and s.TYPSTIP = t.TYPSTIP and s.CASTKA = t.CASTKA
       and trunc((to_number(s.ROKMES) - 9) / 100) = trunc((to_number(t.ROKMES) - 9) / 100)
      join DORUCOVANI d on d.ID = s.IDROZH
     where t.SIDENT = :STUDY and )";

// Decisions that name no scholarship: the office has written one itself and put it in from a file, or an interruption
// has deleted the newest month, to which it belonged. A correction takes the month from one that states another sum.
static const QString kDecidedWithoutMonth = R"(
      from STIP t
      join DORUCOVANI d on d.SIDENT = t.SIDENT and d.TYPSOUBORU = 'ROZS04'
       and trunc((to_number(to_char(d.KDY, 'YYYYMM')) - 9) / 100) = trunc((to_number(t.ROKMES) - 9) / 100)
       and not exists (select 1 from STIP where IDROZH = d.ID) and not exists (select 1 from STIPARCH where IDROZH = d.ID)
       and not exists (select 1 from ZZZL_STIP j
                        where j.MASTER_ID = (select max(MASTER_ID) from ZZZL_STIP where SIDENT = d.SIDENT and IDROZH = d.ID)
                          and (j.TYPSTIP <> t.TYPSTIP or j.CASTKA <> t.CASTKA))
     where )";

// Where the scholarship is granted month by month, the decision may stand with a former one of the academic year.
static void AskAboutFormerMonths(Letter& letter) {
  const QString ofThis = "t.STIPID = :ID and d.DATUMODESLANI is not null and " + NotCancelled("d");
  const QDate sent = Value("select max(SENT) from (select d.DATUMODESLANI as SENT" + kDecidedInYear + ofThis +
                               " union all select d.DATUMODESLANI" + kDecidedWithoutMonth + ofThis + ")",
                           { { "ID", letter.RecordId }, { "STUDY", letter.Ident } })
                         .toDate();
  if (sent.isNull()) return;
  std::optional<bool>& again = letter.Run.DecidesAgain;
  if (!again) {
    again = AskYesNo(letter.Label() + "už má rozhodnutí o stejném stipendiu, odeslané " + DateToText(sent) +
                         ".\r\nMá se vytvořit další i těm, kteří ho v tomto akademickém roce dostali",
                     true);
  }
  if (!*again) throw LetterRefused{ "- rozhodnutí o stejném stipendiu už bylo odesláno " + DateToText(sent) };
}

// A run makes one decision for each person. He may have another type, or another sum, besides.
static void NameUndecided(const Letter& letter) {
  QueryRows other = Rows(R"(
    select y.NAZEV, o.CASTKA
      from STIP o join TSTIP y on y.KOD = o.TYPSTIP and y.STIPX = 'A' join STIP chosen on chosen.STIPID = :ID
     where o.SIDENT = :STUDY and nvl(o.VYPLATIT, 'A') <> 'N' and )" +
                             kScholarshipOfThisYear.arg("o") + R"(
       and (o.TYPSTIP <> chosen.TYPSTIP or o.CASTKA <> chosen.CASTKA)
       and o.STIPID not in (select t.STIPID)" +
                             kDecidedInYear + NotCancelled("d") + ") order by o.STIPID",
                         { { "ID", letter.RecordId }, { "STUDY", letter.Ident } });
  if (other.Empty()) return;
  letter.Run.Faults << letter.Label() + "- má i " + other["NAZEV"].Text() + " " + MoneyText(other["CASTKA"].AsMoney()) +
                           " Kč bez rozhodnutí, vytvořte je tlačítkem \"Rozhodnutí\" ve stipendiích studenta";
}

// A caller that names the scholarship has checked it. One that is paid for several months has a row for each, and its
// decision belongs to the newest.
static void CheckMeritScholarship(Letter& letter) {
  if (!letter.Options.Bulk && !letter.RecordId.isEmpty()) return;
  QueryRows study = Rows(QString(R"(
    select nvl(SSTIP, 'N') as SSTIP, STIPID, nvl2(d.ID, 'A', 'N') as DECIDED,
           case when nvl(t.VYPLATIT, 'A') <> 'N'
                  or t.TYPSTIP in (select KOD from TSTIP where VYPLATIT = 'N') then 'A' end as PAID
      from STUDIUM s
      left join STIP t on t.SIDENT = s.SIDENT and t.TYPSTIP in (select KOD from TSTIP where STIPX = 'A')
                      and %2
      left join DORUCOVANI d on d.ID = t.IDROZH and d.DATUMODESLANI is not null and %1
     where s.SIDENT = :ID
     order by PAID nulls last, STIPID desc)")
                             .arg(NotCancelled("d"), kScholarshipOfThisYear.arg("t")),
                         { { "ID", letter.Ident } });
  if (study["SSTIP"].Text() == "N") throw LetterRefused{ "- nemá nárok na prospěchové stipendium" };
  if (study["STIPID"].IsNull()) throw LetterRefused{ "- neznámá výše stipendia" };
  // The office has stopped it for him, as after the check of limits. Some types are never paid from here.
  if (letter.Options.Bulk && !study["PAID"].AsFlag()) throw LetterRefused{ "- stipendium se mu nemá vyplatit" };
  letter.RecordId = study["STIPID"].Text();
  if (letter.Options.Bulk) NameUndecided(letter);
  if (study["DECIDED"].AsFlag()) throw LetterRefused{ "- rozhodnutí o stipendiu už bylo odesláno" };
  if (letter.Options.Bulk) AskAboutFormerMonths(letter);
}

// Without a date the year decides.
static bool NewDspRulesApply(const QDate& received, const QString& academicYear) {
  return AtUniversity() && (received.isValid() ? received >= QDate(2026, 10, 1) : academicYear.toInt() > 2025);
}

static bool HasOtherDecision(const QString& study, const QString& decision, const QString& condition) {
  return !Value(
              "select 1 from DP_ROZHODNUTI r join DORUCOVANI d on d.ID = r.ID_ROZHODNUTI "
              "where r.SIDENT = :STUDY and r.ID <> :DECISION and " +
                  NotCancelled("d") + " and " + condition,
              { { "STUDY", study }, { "DECISION", decision } })
              .isNull();
}

// Elsewhere than at the university nobody records the dispatch or the legal force of what has left on paper: a month is
// enough for its delivery and an appeal.
bool HasUndispatchedOtherDspDecision(const QString& study, const QString& decision) {
  const QString waits = AtUniversity() ? "" : " and d.KDY >= add_months(sysdate, -1)";
  return HasOtherDecision(study, decision, "d.DATUMODESLANI is null" + waits);
}

// One that came back undelivered is waited for only while its repetition is under way.
bool HasDspDecisionWithoutLegalForce(const QString& study, const QString& decision) {
  const QString mayBeAppealed = AtUniversity() ? "1 = 1" : R"(
    (d.DATUMPRAVNIMOCI is not null
     or coalesce(d.DATUMVYPRAVENI, d.DATUMDORUCENI, sysdate) >= add_months(sysdate, -1)))";
  const QString open = "d.DATUMODESLANI is not null and not " + InLegalForce("d") + " and " + mayBeAppealed;
  return HasOtherDecision(study, decision, open + R"(
    and (d.DATUMNEDORUCENI is null
         or exists (select 1 from DORUCOVANI r
                     where r.SIDENT = d.SIDENT and r.DATUMODESLANI is not null and r.DATUMNEDORUCENI is null
                       and r.SPSLVYPRAVENIIDENT like 'PISEMNOST-%-' || to_char(d.ID) || '-v%')))");
}

static QueryRows NewestDoctoralDecision(const QString& study) {
  return Rows(QString(R"(
    select r.ID, r.ID_ZADOSTI, r.OBDOBIOD, r.PREPOCITAT, r.HODNOCENI, z.OBDRZENO, z.SKR,
           case when z.TYP = 'E' or to_char(nvl(z.OBDRZENO, z.DSTAV), 'YYYYMM') < r.SKR || '10' then 'A' end as BEGINS_YEAR,
           case when d.DATUMVYPRAVENI is not null or d.DATUMODESLANI is not null and %1 then 'A' end as SENT,
           case when s.SFST <> 'D' and r.OBDOBIOD >= nvl(to_char(s.SDDRUHFST, 'YYYYMM'), r.OBDOBIOD) then 'A' end
             as PART_TIME,
           (select min(ID) from DP_DOPLATEK where IDROZHODNUTI = r.ID) as DOPLATEK,
           (select max(f.ID) from DP_ROZHODNUTI f
             where f.SIDENT = r.SIDENT and f.ID < r.ID and f.ID_ROZHODNUTI is null
               and not exists (select 1 from DP_ROZHODNUTI n
                                where n.SIDENT = r.SIDENT and n.ID > f.ID and n.ID_ROZHODNUTI is not null)) as OVERTAKEN,
           (select max(f.ID) from DP_ROZHODNUTI f join DORUCOVANI o on o.ID = f.ID_ROZHODNUTI
             where f.ID < r.ID and f.SIDENT = r.SIDENT and f.SKR = r.SKR
               and (f.ID_ZADOSTI = r.ID_ZADOSTI or z.TYP <> 'E') and %2) as CHANGED
      from DP_ROZHODNUTI r join STUDIUM s on s.SIDENT = r.SIDENT
      left join DORUCOVANI d on d.ID = r.ID_ROZHODNUTI left join SPREZKUMY z on z.ID = r.ID_ZADOSTI
     where r.ID = (select max(ID) from DP_ROZHODNUTI where SIDENT = :ID))")
                  .arg(NotCancelled("d"), NotCancelled("o")),
              { { "ID", study } });
}

static void PrepareDoctoralDecision(LetterRun& run) {
  const LetterRequest& request = run.Request;
  run.Dialog.ShowPdfButton =
      request.WholeList || !HasDspDecisionWithoutLegalForce(run.Person()["IDENT"], request.RecordId);
  if (request.Code.endsWith('Z'))  // the preview shows this one
    run.Options.Template.RecordId = NewestDoctoralDecision(run.Person()["IDENT"])["ID"].Text();
}

// The next decision of the year on the same request, as when the student's income is another, changes the former one.
// Each academic year begins with a first one, also where the student has not asked anew, or only for a change of the
// former year's.
static QString CodeOfDoctoralDecision(Dataset& decision) {
  const QString code = NewDspRulesApply(decision["OBDRZENO"].AsDay(), decision["SKR"].Text()) ? "ROZSPHD" : "ROZS12";
  return decision["BEGINS_YEAR"].AsFlag() && decision["CHANGED"].IsNull() ? code : code + 'Z';
}

LetterRequest DoctoralDecisionOf(const QString& study) {
  QueryRows decision = NewestDoctoralDecision(study);
  if (decision.Empty()) return { .Code = "ROZS12" };
  return { .Code = CodeOfDoctoralDecision(decision), .RequestId = decision["ID_ZADOSTI"].Text() };
}

// Unless the caller names the decision, it is the study's newest one.
static void CheckDoctoralDecision(Letter& letter) {
  if (!letter.Options.Bulk && !letter.RecordId.isEmpty()) return;
  QueryRows decision = NewestDoctoralDecision(letter.Ident);
  const auto refuse = [](bool refused, const QString& why) {
    if (refused) throw LetterRefused{ "- " + why };
  };
  letter.RecordId = decision["ID"].Text();
  letter.RequestId = decision["ID_ZADOSTI"].Text();
  refuse(decision.Empty(), "nemá vygenerované rozhodnutí stran DSP");
  refuse(decision["DOPLATEK"].IsNull(), "nemá vygenerované doplatky");
  refuse(decision["SENT"].AsFlag(), "nemá rozhodnutí s nevypravenou písemností");
  // It would never get a letter any more, nor grant its months.
  refuse(!decision["OVERTAKEN"].IsNull(),
         "má i dřívější rozhodnutí bez písemnosti, ponechte jen to, které má teď odejít");
  refuse(decision["PREPOCITAT"].Text() != "N", "má rozhodnutí určené k přepočtu");
  refuse(!IsOneOf(decision["HODNOCENI"].Text(), "ABCD"), "nemá nastavené hodnocení OR");
  const QString lastMonth = DateOf(letter.Person["DSTAV"]).toString("yyyyMM");
  refuse(IsEnded(letter.Person["STAV"]) && !lastMonth.isEmpty() && decision["OBDOBIOD"].Text() > lastMonth,
         "studium skončilo dřív, než rozhodnutí začíná platit");
  refuse(decision["PART_TIME"].AsFlag(), "v měsíci, od kterého rozhodnutí platí, už nestuduje prezenčně");
  refuse(HasUndispatchedOtherDspDecision(letter.Ident, letter.RecordId),
         "má nevypravené jiné DSP rozhodnutí, není možné vygenerovat další rozhodnuti");
  refuse(HasDspDecisionWithoutLegalForce(letter.Ident, letter.RecordId),
         "existuje rozhodnutí s nenabytou právní mocí, není možné vygenerovat další rozhodnuti");
  letter.Code = CodeOfDoctoralDecision(decision);
}

// The decision often waits for the legal force of the former one, which meanwhile goes on to be paid.
static void NamePaidMeanwhile(const Letter& letter) {
  const QString paid = NamePaidOtherwise(letter.RecordId.toInt(), PaidMonths::SinceConfirmed);
  if (paid.isEmpty()) return;
  if (letter.Run.Collects())
    letter.Run.Faults << letter.Label() + "- rozhodnutí vytvořeno. " + paid;
  else
    ShowMsg(paid);
}

void AddFeeAndScholarshipCodes(LetterCodes& codes) {
  codes["VYZVP1"] = codes["VYZVP2"] = { .Kind = LetterKind::FeeNotice,
                                        .Traits = kRegistered,
                                        .Handler = HandlerRule::WithoutUser,
                                        .Word = "Výzva",
                                        .Prepare = PrepareFeeNotice,
                                        .Layout = DrawFeeNotice };
  codes["VYZVP2"].Traits |= kOneVersion;
  codes["ROZP"] = { .Kind = LetterKind::FeeDecision,
                    .Traits = kRegistered | kGoesOn,
                    .Handler = HandlerRule::Parameter,
                    .Title = "Tisk rozhodnutí o vyměření poplatku za studium v cizím jazyce",
                    .Prepare = PrepareFeeDecision,
                    .Check = CheckFeeDecision,
                    .Layout = DrawFeeDecision,
                    .Stored = KeepFeeDecision };
  codes["SMLOUVA"] = { .Kind = LetterKind::Contract,
                       .Traits = kUnsigned | kOneVersion | kGoesOn | kFinePage,
                       .Layout = DrawContract,
                       .Typed = [](const LetterOptions& options) {
                         return options.Contract.Discount ? "sleva" : QString();
                       } };
  codes["ROZS04"] = { .Traits = kRegistered, .Check = CheckMeritScholarship, .Typed = TypedInTemplate };
  for (const char* code : { "ROZS12", "ROZS12Z", "ROZSPHD", "ROZSPHDZ" })
    codes[code] = { .Traits = kRegistered,
                    .Prepare = PrepareDoctoralDecision,
                    .Check = CheckDoctoralDecision,
                    .Stored = NamePaidMeanwhile,
                    .Typed = TypedInTemplate };
}
