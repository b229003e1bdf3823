// The commands of the menu "Hromadné" for the income of doctoral students. Each goes through the list, a study in one
// transaction, and ends with a report that names the students under what happened to them.
#include "common/text/text_functions.h"
#include "domain/documents/delivery/doctoral_decisions_and_reviews.h"
#include "domain/documents/delivery/document_state.h"
#include "domain/fees/scholarship_claims.h"
#include "domain/letters/dispatcher/letters_dispatcher.h"
#include "domain/rules/dead_people.h"
#include "domain/rules/study_codes.h"
#include "domain/rules/study_values_at_date.h"
#include "programs/student/scholarships/current_scholarship_month.h"
#include "programs/student/scholarships/doctoral_decisions.h"
#include "programs/student/window/main_window.h"
#include "programs/student/window/study_commands.h"
#include "shell/faculty_parameters.h"
#include "shell/list_walk.h"
#include "shell/message_window.h"
#include "shell/progress_window.h"
#include "shell/rights.h"

namespace {

struct Section {
  QString Heading;
  QStringList Lines = {};
  void Name(Dataset& study, const QString& remark = {}) {
    const QString line = KeyAndName(study) + remark;
    if (Lines.isEmpty() || Lines.last() != line) Lines << line;
  }
};

// A study whose step fails is taken back and named in the given section.
WalkEnd Walk(const QString& caption, Section& failed, ListWalk walk, const WalkStep& step) {
  walk.Key = "SIDENT";
  walk.StopAtFault = false;
  walk.Name = KeyAndName;
  FStudent->ShowListTab();
  TFPokrok::The().StartAtOnce(caption);
  const WalkEnd end = WalkInProgressWindow(FStudent->QStudVyber, walk, step);
  failed.Lines += end.Faults;
  return end;
}

void Report(const WalkEnd& end, const QString& counts, std::initializer_list<const Section*> sections) {
  QString text = (end.Why == WalkEnd::Finished ? "Akce ukončena.\r\n" : "Akce byla přerušena.\r\n") + counts;
  for (const Section* section : sections) {
    if (!section->Lines.isEmpty()) text += "\r\n" + section->Heading + "\r\n" + section->Lines.join("\r\n") + "\r\n";
  }
  ShowMsg(text, { .Alignment = Align::Left, .AsMemo = true });
}

QueryRows DecisionsOf(Dataset& study, const QString& rest) {
  return Rows(BuildDecisionsSelect() + "where r.SIDENT = :STUDY " + rest, { { "STUDY", study["SIDENT"].AsInt() } });
}

bool MayChange(Dataset& study, Dataset& decision) {
  return !decision["VYPRAVENO"].AsFlag() && decision["PLATNE"].AsFlag() && CurrentRights.akDP == 1 &&
         study["SDRUH"].Text() == "D";
}

bool Reevaluate(Dataset& decision) {
  return KontrolaHodnoceniOR({ .Study = decision["SIDENT"].AsInt(),
                               .Id = decision["ID"].AsInt(),
                               .Year = decision["SKR"].Text(),
                               .Grade = decision["HODNOCENI"].Text() });
}

void RequireRightToWrite() {
  if (CurrentRights.akDP != 1) RefuseCommand("Nemáte právo měnit doktorský studijní příjem.");
}

// ---- evaluations

const QString kNewGrade = "U následujících studentů došlo k novému nastavení hodnocení:";

// The decisions leave in September, before the board has judged everybody. A and B bring the same amount.
bool IsJudgedOtherwiseSince(Dataset& decision) {
  const int year = decision["SKR"].AsInt();
  if (year < GetFacultyParams().pmAktSkr) return false;  // it grants nothing any more
  const QString decided = decision["HODNOCENI"].Text(), now = GradeByBoard(decision["SIDENT"].Text(), year);
  return !now.isEmpty() && now != decided && !(IsOneOf(now, "AB") && IsOneOf(decided, "AB"));
}

void CheckEvaluations() {
  RequireRightToWrite();
  if (!AskYesNo("Skutečně si přejete provést hromadnou kontrolu hodnocení OR pro vyfiltrované studenty?")) return;
  Section none{ "Pro následující studenty nebylo nalezeno žádné rozhodnutí ke kontrole:" };
  Section late{ "Následující studenti mají od vypravení rozhodnutí jiné hodnocení OR, zvažte nové rozhodnutí:" };
  Section dispatched{ "Následující studenti mají pouze vypravena rozhodnutí:" };
  Section failed{ "U následujících studentů došlo k chybě při kontrole:" };
  Section changed{ kNewGrade };
  Section* outcome = nullptr;
  const ListWalk walk{ .Stored = [&](Dataset& study) {
    if (outcome) outcome->Name(study);
  } };
  const WalkEnd end = Walk("Hromadná kontrola hodnocení OR", failed, walk, [&](Dataset& study) {
    QueryRows latest = DecisionsOf(study, "order by r.ID desc");
    outcome = latest.Empty()                 ? &none
              : latest["VYPRAVENO"].AsFlag() ? (IsJudgedOtherwiseSince(latest) ? &late : &dispatched)
              : Reevaluate(latest)           ? &changed
                                             : nullptr;
  });
  Report(end, {}, { &late, &none, &dispatched, &failed, &changed });
}

// ---- incomes

// False when the study has it already.
bool InsertIncome(int study, const DeclaredIncome& income, const QString& institution) {
  QVariantMap values{ { "STUDY", study },
                      { "INSTITUTION", institution },
                      { "SINCE", income.From },
                      { "AMOUNT", income.Amount ? SqlMoney(*income.Amount) : QVariant() } };
  const QVariant there = Value(R"(
    select count(*) from DP_FINANCE
     where SIDENT = :STUDY and upper(INSTITUCE) = upper(:INSTITUTION) and trunc(ODKDY) = :SINCE
       and nvl(CASTKA, -1) = nvl(:AMOUNT, -1))",
                               values);
  if (there.toInt() > 0) return false;
  values.insert({ { "UNTIL", income.To }, { "WHO", CurrentUserId.toInt() } });
  Change(R"(
    insert into DP_FINANCE (ID, SIDENT, INSTITUCE, ODKDY, DOKDY, CASTKA, KDO, KDY)
    values (0, :STUDY, :INSTITUTION, :SINCE, :UNTIL, :AMOUNT, :WHO, sysdate))",
         values);
  return true;
}

// The clerk may have corrected the amount that was loaded before, or the day in the request.
bool HasIncomeMeanwhile(int study, const DeclaredIncome& income, const QString& institution) {
  return Value(R"(
           select count(*) from DP_FINANCE
            where SIDENT = :STUDY and INSTITUCE = :INSTITUTION and trunc(ODKDY) <= nvl(:UNTIL, ODKDY)
              and nvl(DOKDY, :SINCE) >= :SINCE)",
               { { "STUDY", study }, { "INSTITUTION", institution }, { "SINCE", income.From }, { "UNTIL", income.To } })
             .toInt() > 0;
}

void LoadIncomes() {
  if (!AskYesNo(
          "Skutečně si přejete provést hromadné načtení příjmů pro vyfiltrované studenty?\r\nNačteny budou pouze instituce, které nejsou pro daného studenta doposud načteny, nebo mají jiná data."))
    return;
  Section notLoaded{ "Pro následující studenty nedošlo k načtení příjmu:" };
  Section state{
    "Pro následující studenty nedošlo k načtení příjmu, protože nemají buď studium, nebo rozhodnutí DSP v adekvátním stavu:"
  };
  Section none{ "Pro následující studenty nebylo nalezené žádné rozhodnutí, ke kterému by byly načteny příjmy:" };
  Section noStart{
    "Pro následující studenty nedošlo k úplnému načtení příjmu, protože nemají u nich vyplněný termín začátku:"
  };
  Section notApproved{
    "Pro následující studenty nedošlo k úplnému načtení příjmu, protože nemají u nich potvrzené schválení:"
  };
  // Also one that a clerk has deleted meanwhile comes back.
  Section loaded{ "Příjmy byly načteny těmto studentům:" };
  Section another{
    "Následujícím studentům přibyl další příjem od instituce, od které už v té době jiný mají, zkontrolujte je:"
  };
  const WalkEnd end = Walk("Hromadné načtení příjmů z žádosti", notLoaded, {}, [&](Dataset& study) {
    QueryRows latest = DecisionsOf(study, "and r.ID_ZADOSTI is not null order by r.ID desc");
    if (latest.Empty()) return none.Name(study);
    if (!MayChange(study, latest)) return state.Name(study);
    Change("lock table DP_FINANCE in share row exclusive mode");
    bool inserted = false;
    for (const DeclaredIncome& income : ReadRequestIncomes(latest["ID_ZADOSTI"].AsInt())) {
      const QString institution =
          Value("select min(KOD) from INSTITUCE where upper(KOD) = upper(:CODE)", { { "CODE", income.Institution } })
              .toString();
      if (income.From.isNull()) {
        noStart.Name(study);
      } else if (!income.Approved) {
        notApproved.Name(study);
      } else if (institution.isEmpty()) {
        notLoaded.Name(study, ": neznámý kód instituce");
      } else if (!income.NoNumber.isEmpty()) {
        notLoaded.Name(study, ": částka " + Quoted(income.NoNumber) + " není číslo, upravte ji v prvcích žádosti");
      } else {
        const bool had = HasIncomeMeanwhile(study["SIDENT"].AsInt(), income, institution);
        if (!InsertIncome(study["SIDENT"].AsInt(), income, institution)) continue;
        inserted = true;
        (had ? another : loaded).Name(study);
      }
    }
    if (inserted && !MarkForRecomputation(latest["ID"].AsInt())) throw LeftOut{ "rozhodnutí bylo mezitím vypraveno" };
  });
  Report(end, {}, { &notLoaded, &another, &state, &none, &noStart, &notApproved, &loaded });
}

// ---- surcharges

bool WereSurchargesEdited(Dataset& decision) {
  const char sql[] = "select count(*) from DP_DOPLATEK where IDROZHODNUTI = :ID and nvl(CASTKA, 0) <> nvl(VYPLATIT, 0)";
  return Value(sql, { { "ID", decision["ID"].AsInt() } }).toInt() > 0;
}

// The system has no formula for the surcharges. The batch brings the evaluations up to date and names the decisions
// that wait for the clerk; it confirms none of them.
void RecomputeSurcharges() {
  if (!AskYesNo("Skutečně si přejete provést hromadný přepočet DSP pro vyfiltrované studenty?")) return;
  Section byHand{ "Systém doplatky nepočítá, u následujících studentů doplatky zadejte ručně:" };
  Section changed{ kNewGrade };
  Section nothing{ "Pro následující studenty nebylo nalezeno rozhodnutí k přepočitání:" };
  Section edited{
    "Pro následující studenty nebyl přepočet proveden, protože u nich byla zjištěna ruční editace doplatku:"
  };
  Section none{ "Pro následující studenty nebylo nalezeno žádné rozhodnutí tohoto typu:" };
  Section failed{
    "U následujících studentu došlo k chybě při kontrole hodnoceni OR a nebyl u nich proveden přepočet:"
  };
  const WalkEnd end = Walk("Hromadné přepočítání doplatků DSP", failed, {}, [&](Dataset& study) {
    QueryRows decisions = DecisionsOf(study, "order by r.ID desc");
    if (decisions.Empty()) return none.Name(study);
    const QString grade = decisions["HODNOCENI"].Text();
    if (!decisions["VYPRAVENO"].AsFlag() && CurrentRights.akDP == 1 && Reevaluate(decisions)) {
      decisions.Refresh();
      // Each year all get their first grade, or the same one anew.
      if (IsOneOf(grade, "ABCD") && decisions["HODNOCENI"].Text() != grade) changed.Name(study);
    }
    bool any = false;
    for (Dataset& decision : decisions) {
      if (!MayChange(study, decision) || decision["CASTKA"].IsNull()) continue;
      any = true;
      (WereSurchargesEdited(decision) ? edited : byHand).Name(study);
    }
    if (!any) nothing.Name(study);
  });
  Report(end, "Celkem přepočitáno doplatků: 0\r\n", { &changed, &byHand, &nothing, &edited, &none, &failed });
}

// ---- proposals

// The newest decision of the year with legal force, and the newest one without it, of those that have begun by the last
// month. One that has no letter yet, or a cancelled one, grants nothing.
QList<int> ActiveDecisions(Dataset& study, int year, const QString& lastMonth) {
  QList<int> ids;
  for (Dataset& row :
       Rows(QString(R"(
         select max(ID) ID
           from (select r.ID, case when %1 then 'A' else 'N' end IN_FORCE
                   from DP_ROZHODNUTI r join DORUCOVANI d on d.ID = r.ID_ROZHODNUTI
                  where r.SIDENT = :STUDY and r.SKR = :YEAR and nvl(r.OBDOBIOD, :UNTIL) <= :UNTIL and %2)
          group by IN_FORCE)")
                .arg(InLegalForce("d"), NotCancelled("d")),
            { { "STUDY", study["SIDENT"].AsInt() }, { "YEAR", QString::number(year) }, { "UNTIL", lastMonth } },
            "Nelze zjistit ID rozhodnutí o DSP"))
    ids << row["ID"].AsInt();
  return ids;
}

// Until September it may still be the decision of the former academic year, with its type.
QList<int> DecisionsFor(Dataset& study, int year, const QString& formerType, DspProposals& proposals) {
  const QList<int> ofYear = ActiveDecisions(study, year, proposals.ToMonth);
  if (!ofYear.isEmpty() || formerType.isEmpty()) return ofYear;
  const QList<int> former = ActiveDecisions(study, year - 1, proposals.ToMonth);
  if (former.size() != 1) return {};
  DspProposals ofFormer = proposals;
  ofFormer.Decision = former.first();
  ofFormer.Type = formerType;
  ofFormer.ToMonth = std::min(ofFormer.ToMonth, QString::number(year) + "09");
  if (MonthsOfProposals(ofFormer).isEmpty()) return {};
  proposals = ofFormer;
  return former;
}

QString FirstMonthOf(int decision) {
  return Value("select OBDOBIOD from DP_ROZHODNUTI where ID = :ID", { { "ID", decision } }).toString();
}

QString MonthTexts(QStringList months) {
  std::ranges::transform(months, months.begin(), MonthText);
  return months.join(", ");
}

// The months before the current one are closed for proposals, so the clerk sees to them.
void NameUnpaidMonths(Dataset& study, const DspProposals& proposals, Section& closed) {
  const QStringList left = MonthsLeftUnpaid(proposals);
  const QStringList without = left.isEmpty() ? left
                                             : MonthsWithoutStudy(study["SIDENT"].AsInt(), left) +
                                                   MonthsOfOtherForm(study["SIDENT"].AsInt(), left);
  QStringList unpaid;
  for (const QString& month : left) {
    if (!without.contains(month)) unpaid << month;
  }
  if (!unpaid.isEmpty()) closed.Name(study, ": " + MonthTexts(unpaid));
}

// They were made before the student interrupted or changed his form, and are paid unless a clerk sees to them.
QString ProposedInVain(Dataset& study, const QStringList& months) {
  QStringList proposed;
  for (Dataset& row : Rows(R"(
         select distinct nvl(ROKMESOD, ROKMES) MONTH from WSTIP
          where WIDENT = :STUDY and WDP is null and TYPSTIP in (select TYPSTIP from DP_MFVS)
          order by 1)",
                           { { "STUDY", study["SIDENT"].AsInt() } }))
    if (months.contains(row["MONTH"].Text())) proposed << row["MONTH"].Text();
  return proposed.isEmpty() ? QString() : ", dřívější návrhy na " + MonthTexts(proposed) + " ale zůstaly";
}

// What a run of "Hromadné generování návrhů stipendií DSP" has found, and its step for one study.
struct ProposalRun {
  int Year = 0;
  QString FormerType = {};      // of the scholarships of the former academic year
  DspProposals Proposals = {};  // without a decision

  Section Several{ "Studia s více aktivními rozhodnutími (negenerovaly se návrhy): " };
  Section None{ "Studia bez aktivních rozhodnutí (negenerovaly se návrhy): " };
  Section Failed{ "Chyba hromadného generování návrhu DSP: " };
  Section Followed{ "Studia, jejichž dosud nevyplacené návrhy se změnily podle platných rozhodnutí: " };
  Section Interrupted{ "Přerušená nebo končící studia (na měsíce bez studia se návrhy negenerovaly): " };
  Section OtherForm{ "Studia, na jejichž měsíce po změně prezenční formy se návrhy negenerovaly: " };
  Section ByHand{
    "Studia, která na některé měsíce už mají toto stipendium přiznané ručně (návrhy se pro ně negenerovaly): "
  };
  Section Closed{ "Studia s nevyplacenými měsíci, které jsou už uzavřeny (návrhy se pro ně negenerovaly): " };

  // Who has ended since is still due the month that he studied to its end.
  bool MayBeDue(Dataset& study) const {
    if (study["SDRUH"].Text() != "D") return false;
    if (IsEnded(study["SSTAV"].AsLetter()))
      return MonthsWithoutStudy(study["SIDENT"].AsInt(), { Proposals.FromMonth }).isEmpty();
    if (IsDead(study["SOIDENT"].AsInt())) throw LeftOut{ kPersonDied };  // until the end of his study is entered
    return true;
  }

  void LeaveOutMonths(Dataset& study, DspProposals& proposals) {
    proposals.Without = MonthsWithoutStudy(study["SIDENT"].AsInt(), MonthsOfProposals(proposals));
    if (!proposals.Without.isEmpty()) Interrupted.Name(study, ProposedInVain(study, proposals.Without));
    const QStringList later = MonthsOfOtherForm(study["SIDENT"].AsInt(), MonthsOfProposals(proposals));
    if (!later.isEmpty()) OtherForm.Name(study, ": " + MonthTexts(later) + ProposedInVain(study, later));
    proposals.Without += later;
    const QStringList granted = MonthsGrantedByHand(proposals);
    if (!granted.isEmpty()) ByHand.Name(study, ": " + MonthTexts(granted));
    proposals.Without += granted;
  }

  // Those of the decision before this one, too: this one may have come late, or the student had both for a while.
  void NameMonthsBefore(Dataset& study, DspProposals proposals) {
    const QString first = FirstMonthOf(proposals.Decision);
    proposals.FromMonth = "199001";
    const QList<int> former = DecisionsFor(study, Year, FormerType, proposals);
    if (former.size() != 1) return;
    proposals.Decision = former.first();
    proposals.FromMonth = first;
    NameUnpaidMonths(study, proposals, Closed);
  }

  // How many were inserted; none: the study has not the one decision that they follow.
  std::optional<int> Propose(Dataset& study) {
    if (FollowDoctoralDecisions(study["SIDENT"].AsInt()) > 0) Followed.Name(study);
    std::optional<int> inserted;
    DspProposals proposals = Proposals;
    QList<int> decisions = DecisionsFor(study, Year, FormerType, proposals);
    // Part-time students and those who are away have none, and would hide whose decision was forgotten.
    if (decisions.isEmpty() && study["SFST"].Text() == "D" && study["SSTAV"].Text() != "P") None.Name(study);
    while (decisions.size() == 1) {
      proposals.Decision = decisions.first();
      LeaveOutMonths(study, proposals);
      NameUnpaidMonths(study, proposals, Closed);
      inserted = inserted.value_or(0) + InsertDspProposals(proposals);
      // The open months before it are those of the decision before it.
      const QDate first = FirstDayOfMonth(FirstMonthOf(proposals.Decision));
      proposals.ToMonth = first.addMonths(-1).toString("yyyyMM");
      if (proposals.ToMonth < proposals.FromMonth) {
        NameMonthsBefore(study, proposals);
        return inserted;
      }
      decisions = DecisionsFor(study, Year, FormerType, proposals);
    }
    if (decisions.size() > 1) Several.Name(study);
    return inserted;
  }
};

void GenerateProposals() {
  RequireRightToWrite();
  DspProposals proposals{ .FromMonth = RequireScholarshipMonth() };
  // The faculty's year is raised when all have advanced, maybe after October is paid, and put back for latecomers.
  const int year = std::max(GetFacultyParams().pmAktSkr, FirstDayOfMonth(proposals.FromMonth).addMonths(-9).year());
  proposals.Type = DefaultDspScholarshipType(CurrentFaculty, year);
  if (proposals.Type.isEmpty())
    RefuseCommand("Není definován defaultní typ stipendií DSP pro rok " + QString::number(year));
  const QString question = "Vyfiltrovaným PGS se vygenerují návrhy stipendií DSP pro rok %1/%2. Souhlasíte?";
  bool oneMonth = false;
  if (!AskYesNoOnce(question.arg(year).arg(year + 1), "Jen pro období " + MonthText(proposals.FromMonth), oneMonth))
    return;
  if (oneMonth) proposals.ToMonth = proposals.FromMonth;

  ProposalRun run{ .Year = year,
                   .FormerType = DefaultDspScholarshipType(CurrentFaculty, year - 1),
                   .Proposals = proposals };
  int withOne = 0, withoutNew = 0;
  std::optional<int> inserted;
  const ListWalk walk{ .Before = [&](Dataset& study) { return run.MayBeDue(study); },
                       .Stored =
                           [&](Dataset&) {
                             withOne += inserted.has_value();
                             withoutNew += inserted == 0;
                           } };
  const WalkEnd end = Walk("Hromadné generování návrhů stipendií DSP", run.Failed, walk,
                           [&](Dataset& study) { inserted = run.Propose(study); });
  const QString counts =
      "\r\nPočet studií s právě jedním rozhodnutím (generovaly se návrhy): %1\r\nZ toho studií, kde se nevygenerovalo žádné nové stipendium: %2\r\n";
  Report(end, counts.arg(withOne).arg(withoutNew),
         { &run.Several, &run.None, &run.Interrupted, &run.OtherForm, &run.ByHand, &run.Closed, &run.Followed,
           &run.Failed });
}

}  // namespace

static const StudentCommands commands([](TFStudent& f) {
  f.mniHromadneNacteniPrijmu.OnClick = [](TComponent*) { LoadIncomes(); };
  f.mniHromadnkontrolahodnocenOR1.OnClick = [](TComponent*) { CheckEvaluations(); };
  f.mniHromPrepocitDoplatkuDSP.OnClick = [](TComponent*) { RecomputeSurcharges(); };
  f.MHromGenerWStipDSP.OnClick = [](TComponent*) { GenerateProposals(); };
  f.mniHromGenerRozhDSP.OnClick = [](TComponent*) {
    RequireRightToWrite();
    RequireStudy();
    // The dialog asks for the values of its template. Each letter follows the rules of its own.
    const QVariant newest =
        Value("select SIDENT from DP_ROZHODNUTI where ID = (select max(ID) from DP_ROZHODNUTI where SIDENT in (" +
              ListedStudiesSql() + "))");
    HromadnePIS({ .Code = DoctoralDecisionOf(newest.toString()).Code, .WholeList = true });
  };
});
