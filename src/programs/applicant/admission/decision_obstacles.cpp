#include "programs/applicant/admission/decision_obstacles.h"

#include "common/sql/statements.h"
#include "common/text/dates_and_holidays.h"
#include "domain/applicants/exam_summary.h"
#include "domain/applicants/exam_terms.h"
#include "domain/codelists/code_list_metadata.h"
#include "domain/documents/delivery/document_state.h"
#include "domain/documents/dispatch/stated_columns.h"
#include "domain/documents/output/letter_finishing.h"
#include "domain/letters/admission/result_notification.h"
#include "domain/rules/admission_parameters.h"
#include "domain/rules/admission_result_codes.h"
#include "domain/rules/application_result.h"
#include "domain/rules/study_codes.h"
#include "platform/house.h"
#include "platform/one_of.h"
#include "shell/faculty_parameters.h"
#include "shell/organisation_settings.h"

// A letter that admitted him may still wait for his documents. He is not refused for them on its day, on which he could
// bring them yet.
static bool WasAdmittedOn(const QDate& day, Dataset& application) {
  const bool documented = application["UVZDELANI"].AsFlag() && application["UPODKLADY"].AsFlag();
  QDate deadline = GetFacultyParams(application["UFAK"].Text()).uchDPodklady;
  if (deadline.year() > application["USKR"].AsInt())  // perhaps already that of the next admission
    deadline = std::min(deadline, LastDayForDocuments(application));
  return IsAdmittingResult(application["UVPR"].Text()) && !documented && !DocumentsAreAwaited(application) &&
         day < deadline && !AtInstallation(Settings().InstallationC);
}

// An earlier letter may have refused him before he was excused. His decision does not precede an examination that he
// has sat, but of a part that he has missed it speaks as on its former day.
static bool WasExaminedAfter(const QDate& day, Dataset& application) {
  LoadParamsOfApplication(application);
  bool sat = false;
  for (int part = 1; part <= kExamParts; ++part) {
    const QString term = GetTermColumns(AdmissionParams.Terms[part]).Date;
    if (!AdmissionParams.Counted[part] || term.isEmpty()) continue;
    if (application[term].AsDay() <= day || application[term].AsDay() > Clock().date()) continue;
    sat = !application["UZK" + QString::number(part)].IsNull();
    if (!sat) break;
  }
  return sat;
}

// Whoever was refused and gets a place later is not admitted on the day of his refusal, which may have left on paper.
// Another day was entered with the new result.
static bool WasDecidedOtherwiseOn(const QDate& day, Dataset& application) {
  const int letter = FindUnsentStoredDocument("ROZH", application["UIDENT"].Text());
  const QString named = Value("select POZNAMKA from DORUCOVANI where ID = :ID", { { "ID", letter } }).toString();
  return named.section(' ', 0, 0) == DateToText(day) && SaysOpposite(letter);
}

// The decision of that day has left and was cancelled.
static bool WasCancelledSince(const QDate& day, Dataset& application) {
  return !Value(
              "select 1 from DORUCOVANI d where d.UIDENT = :ID and d.TYPSOUBORU = 'ROZH'"
              " and d.DATUMODESLANI is not null and instr(d.POZNAMKA, :DAY) = 1 and not " +
                  NotCancelled("d"),
              { { "ID", application["UIDENT"].Value() }, { "DAY", DateToText(day) } })
              .isNull();
}

bool IsDayOfFormerLetter(const QDate& day, Dataset& application) {
  return WasAdmittedOn(day, application) || WasExaminedAfter(day, application) ||
         WasDecidedOtherwiseOn(day, application) || WasCancelledSince(day, application);
}

// He has been admitted, and the documents that he owes now were asked for by that letter. At the university the
// decisions of the later procedures admit everybody, and are not marked.
static bool HasPositiveDecision(const PlannedDecision& decision) {
  const QString admits = AtUniversity() ? "(d.KLADNEROZH = 'A' or d.TYPSOUBORU <> 'ROZH')" : "d.KLADNEROZH = 'A'";
  return !Value(R"(
            select 1 from DORUCOVANI d
             where d.UIDENT = :ID and d.TYPSOUBORU = :KIND and d.DATUMODESLANI is not null and )" +
                    admits + " and " + NotCancelled("d"),
                { { "ID", decision["UIDENT"] }, { "KIND", QString(decision.Code).replace("POZVZAP", "ROZH") } })
              .isNull();
}

// What the office must put right for the refusal to say why; empty = it does. The list of documents of an earlier
// admission is gone, and some fields have none, or the office misses what is not on it.
static QString WhatReasonLacks(const PlannedDecision& decision) {
  const DecisionFacts& facts = decision.Facts;
  // Later letters and those of one installation have reasons of their own, and another one need not list documents.
  if (decision.Code != "ROZH" || AtInstallation(Settings().InstallationC) || GivesReason(facts) ||
      (AtInstallation(Settings().InstallationB) && facts.LacksDocuments()))
    return {};
  if (!facts.LacksDocuments())
    return "z výsledku přijímacího řízení " + facts.Result +
           " a bodů neplyne důvod nepřijetí, opravte je, nebo důvod doplňte";
  return (LimitsHoldFor(decision.Application) ? "podle povinných příloh oboru nic nechybí"
                                              : "povinné přílohy oboru už patří k dalšímu přijímacímu řízení") +
         QString(", napište do poznámky k podkladům, co chybí, např. \"nepředložil výpis z rejstříku trestů\"");
}

// Elsewhere than at the university each result of an appeal gets a letter. But one installation's refuses only those
// whom the rector has refused, another's nobody, and at the others it is the dean's first decision once more. Whose
// decision was annulled waits for a new one. Nor is anybody refused anew, when his first decision was cancelled, who
// was admitted on appeal.
static bool ContradictsAppeal(const PlannedDecision& decision) {
  const QString result = decision["UVPRPREZKUM"];
  if (decision.IsInvitation() || decision.Kind == DecisionKind::Supplementary) return false;
  if (decision.Kind == DecisionKind::FirstInstance)
    return !decision.Preview && IsOneOf(result, "DR") && !decision.Facts.Admits();
  const bool admits = AtInstallation(Settings().InstallationB)
                          ? result != "N"
                          : result == "D" || AtInstallation(Settings().InstallationC) ||
                                decision["UVPRDOPLNOVACI"] == "A" || decision.Facts.Admits();
  return result == "Z" || admits != IsOneOf(result, "DPR");
}

// His documents came with the appeal. The decision that it contests refused him for them, on paper.
static bool IsContested(const PlannedDecision& decision) {
  return !AtUniversity() && !decision.Preview && !decision.IsInvitation() &&
         decision.Kind == DecisionKind::FirstInstance && decision["UPREZKUM"] == "A" && decision.Facts.Admits() &&
         IsRefusalMade(decision["UIDENT"]);
}

// By a deadline that nobody has renewed everybody would be refused who may still bring his documents. One
// installation refuses nobody for them.
static QDate FormerDeadline(const PlannedDecision& decision) {
  const DecisionFacts& facts = decision.Facts;
  if (AtInstallation(Settings().InstallationC) || decision.Code != "ROZH" || IsRefusingResult(facts.Result) ||
      facts.Admits())
    return {};
  const QDate last = LastDayForDocuments(decision.Application), applied = decision.Application["UDPRIHL"].AsDay();
  const QDate deadline = GetFacultyParams(facts.Faculty).uchDPodklady;
  const bool former =
      deadline.year() < decision.Application["USKR"].AsInt() || deadline < applied;  // as in the second round
  return former && (last >= Clock().date() || last < applied) ? deadline : QDate();
}

// By a deadline that is left empty, or is that of the next admission already, whoever never brought his documents would
// be admitted when the day that the letters name is over.
static bool HasLaterDeadline(const PlannedDecision& decision) {
  const DecisionFacts& facts = decision.Facts;
  const QDate last = LastDayForDocuments(decision.Application);
  return AtUniversity() && decision.Code == "ROZH" && IsDegreeStudy(decision.Application["UDRUH"].AsLetter()) &&
         facts.LacksDocuments() && facts.Admits() && last < Clock().date() &&
         last.year() < GetFacultyParams(facts.Faculty).uchDPodklady.year();
}

// The dialog offers the faculty's day for the first decisions also when those of a substitute term are made, those that
// refuse for missing documents, or those on appeals.
static QString WhyNotOfItsDay(const PlannedDecision& decision) {
  const QDate day = DateOf(decision.Date);
  if (!day.isValid() || day >= Clock().date()) return {};
  const QString earlier = "datum písemnosti " + DateToText(day) + " je dřívější než ";
  if (decision.Kind == DecisionKind::Review && day < decision.Application["UPDPRIJETI"].AsDay())
    return earlier + "odvolání, opravte ho";
  if (WasExaminedAfter(day, decision.Application)) return earlier + "zkouška, kterou uchazeč vykonal, opravte ho";
  return decision.Code == "ROZH" && WasAdmittedOn(day, decision.Application)
             ? earlier + "lhůta pro doložení podkladů, opravte ho"
             : QString();
}

QString WhyNotNow(const PlannedDecision& decision) {
  if (const QString day = WhyNotOfItsDay(decision); !day.isEmpty()) return day;
  if (const QDate last = LastDayForDocuments(decision.Application); decision.IsInvitation() && last < Clock().date())
    return "pozvánku k zápisu nelze vytvořit, podklady bylo nutné doložit do " + DateToText(last);
  if (decision.IsInvitation() && HasPositiveDecision(decision)) return "rozhodnutí o přijetí už bylo odesláno";
  if (const QString lacks = WhatReasonLacks(decision); !lacks.isEmpty()) return lacks;
  if (ContradictsAppeal(decision))
    return "písemnost by odporovala výsledku odvolání: " + GetCodeName("VPRP", decision["UVPRPREZKUM"]);
  if (IsContested(decision)) return "proti rozhodnutí o nepřijetí, které už odešlo, je podané odvolání";
  if (HasLaterDeadline(decision))
    return "chybí podklady, ale lhůta pro jejich doložení v parametrech fakulty není vyplněná nebo patří k dalšímu přijímacímu řízení, nejprve ji opravte";
  const QDate former = FormerDeadline(decision);
  return former.isValid() ? "lhůta pro doložení podkladů " + DateToText(former) +
                                " v parametrech fakulty patří k dřívějšímu přijímacímu řízení, nejprve ji opravte"
                          : QString();
}

bool SaysOpposite(int letter) {
  const QString refuses = "case when %1.UVPR in ('20', '21', '30', '31', '32', '90', '91') then 1 else 0 end";
  const StatedColumns opposite{ {}, "PRIHLASKA", refuses.arg("j") + " <> " + refuses.arg("r"), {} };
  return HasChanged(opposite, letter);
}

static bool WasDecidedByOppositeResult(const QString& application) {
  const QString newest = R"(
      select max(ID) from DORUCOVANI d
       where UIDENT = :ID and TYPSOUBORU = 'ROZH' and DATUMODESLANI is not null and )";
  return SaysOpposite(Value(newest + NotCancelled("d"), { { "ID", application } }).toInt());
}

// His points, result or documents were put right after it had left. Until it is cancelled he gets no other one. An
// appeal and the supplementary procedure have letters of their own.
QString ContradictingDecision(const PlannedDecision& decision) {
  const QString refusal = "rozhodnutí o nepřijetí", admission = "rozhodnutí o přijetí";
  const bool later = IsAdmittedLater(decision["UVPRDOPLNOVACI"], decision["UVPRPREZKUM"]);
  if (decision.Kind != DecisionKind::FirstInstance || later) return {};
  if (!AtUniversity() && WasDecidedByOppositeResult(decision["UIDENT"]))
    return IsAdmittingResult(decision["UVPR"]) ? refusal : admission;
  if (decision["UPRIJAT"] == "A") return IsRefusalSent(decision["UIDENT"]) ? refusal : "";
  return HasPositiveDecision(decision) ? admission : "";
}
