#include "domain/documents/dispatch/outdated_letters.h"

#include <QScopedValueRollback>

#include "common/program_kind.h"
#include "common/sql/statements.h"
#include "common/text/dates_and_holidays.h"
#include "domain/appeals/appeal_record.h"
#include "domain/appeals/appeal_rules.h"
#include "domain/applicants/stored_result.h"
#include "domain/documents/delivery/doctoral_decisions_and_reviews.h"
#include "domain/documents/delivery/document_state.h"
#include "domain/documents/delivery/ended_study.h"
#include "domain/documents/dispatch/dispatch_type_rules.h"
#include "domain/documents/dispatch/outgoing_document.h"
#include "domain/documents/dispatch/stated_columns.h"
#include "domain/fees/fee_letters.h"
#include "domain/letters/admission/decision_statements.h"
#include "domain/letters/admission/result_notification.h"
#include "domain/letters/calls/going_on.h"
#include "domain/letters/dispatcher/letter_conditions.h"
#include "domain/letters/invitations/invitation.h"
#include "domain/requests/request_rules.h"
#include "domain/requests/review_request_rules.h"
#include "domain/rules/admission_parameters.h"
#include "domain/rules/admission_result_codes.h"
#include "domain/rules/application_result.h"
#include "platform/house.h"
#include "platform/one_of.h"
#include "shell/faculty_parameters.h"
#include "shell/organisation_settings.h"

namespace {

const QStringList kRestsOnAdmission = kEnrolmentInvitations + QStringList{ "SMLOUVA", "STUDPOTV" };
const QStringList kAnswersToRequests{ "ROZHUP", "ROZHNT", "ROZHMO" };    // of applicants
const QStringList kFarewells{ "SDELZS", "NEZP01", "NEZP02", "PREK01" };  // to who has left
// Every letter names the study that it is about, except these: what tells of the person alone or of a past day, and the
// answers to students' requests, which may themselves change the study before they leave.
const QStringList kNamesNoStudy{ "INFOS",  "INFOR",  "PRODLVIZ", "PRSE",   "VYZVRL", "ZKPOTV", "2_SLPO",
                                 "PROT",   "VYZVOO", "STORNO",   "ROZS",   "ROZSP",  "ROZPUP", "ROZPOP",
                                 "ROZOPR", "ROZUP",  "USNEIS",   "SDELSZ", "SDELZZ" };

const QString kAdmittedSince = "uchazeč byl mezitím přijat",
              kExaminationLost = "student už nemá splněný předmět, na kterém stojí";

// A letter of the student program is about his study, also where it speaks of the admission.
bool NamesFormerStudy(const OutgoingDocument& document) {
  static const StatedColumns application{
    {}, "PRIHLASKA", Moved({ "UFID", "UDRUH", "UFST", "USTUPR", "UOBOR", "UCZV", "UVYJAZYK" }), {}
  };
  static const StatedColumns study{ {}, "STUDIUM", Moved({ "SFID", "SDRUH", "SFST", "SSTUPR", "SOBOR", "SCZV" }), {} };
  return !kNamesNoStudy.contains(document.Type) && HasChanged(WorksOnApplications() ? application : study, document.Id);
}

// Nobody could make it anew: a notice of a cancellation, the decision that has ended the study, that on a scholarship
// of a former student, that on a fee which is paid.
bool IsMadeOnlyOnce(const OutgoingDocument& document) {
  return document.Type == "STORNO" || !Value(R"(
            select 1 from DORUCOVANI d join STUDIUM s on s.SIDENT = d.SIDENT left join POPLATKY p on p.ID = d.POPLATEKID
             where d.ID = :ID and (d.TYPSOUBORU in ('ROZUKS', 'ROZS04') and s.SSTAV in ('A', 'Z') or d.TYPSOUBORU = 'ROZP' and p.STAV = 'F'))",
                                             { { "ID", document.Id } })
                                           .isNull();
}

// A name or a birth date that was corrected, or has changed. Whoever has married and moved gets again what came back.
bool NamesFormerPerson(const OutgoingDocument& document) {
  static const StatedColumns person{
    {}, "OSOBA", "d.DATUMODESLANI is null and " + Moved({ "OPRIJMENI", "OJMENO", "OPOHL", "ODATNAR" }), {}
  };
  return HasChanged(person, document.Id) && !IsMadeOnlyOnce(document);
}

// The decision names its day, points, places and limits, which its row keeps. The limits of another admission year say
// nothing of it, and two schools name only the day.
QString WhyFormerDecision(const OutgoingDocument& document) {
  const QString kept = Value("select POZNAMKA from DORUCOVANI where ID = :ID", { { "ID", document.Id } }).toString();
  QueryRows application = Rows("select * from NUCHA where UIDENT = :ID", { { "ID", document.To.Ident } });
  if (kept.isEmpty() || application.Empty()) return {};
  const bool first = document.Type == "ROZH";
  const char* const column = first ? "UDROZH" : document.Type == "ROZHD" ? "UDVPRDOPLNOVACI" : "UDVPRPREZKUM";
  const QString day = kept.section(' ', 0, 0);
  if (day != "-" && day != DateToText(application[column].AsDay())) return "datum rozhodnutí se od té doby změnilo";
  const bool figures = !AtInstallation(Settings().InstallationB) && !AtInstallation(Settings().InstallationC);
  if (!first || !figures) return {};
  const QScopedValueRollback params(AdmissionParams);  // of the application in the window
  const DecisionFacts facts = DecisionFactsOf(application, false);
  return LimitsHoldFor(application) && FiguresOfDecision(facts) != kept.section(' ', 1)
             ? "body, pořadí nebo limity, které uvádí, se od té doby změnily"
             : "";
}

// His documents were missing at their deadline, and have come since. Before it the letter admits him all the same, as
// it always does at one installation.
bool RefusesForDocumentsThatCame(const OutgoingDocument& document) {
  const Addressee& to = document.To;
  if (document.Type != "ROZH" || document.Positive != "N" || !to.Admitted() ||
      !IsAdmittingResult(to.Admission.Result) || AtInstallation(Settings().InstallationC))
    return false;
  return !Value("select 1 from DORUCOVANI d where ID = :ID and KDY >= " + DeadlineForDocuments("d.UIDENT"),
                { { "ID", document.Id } })
              .isNull();
}

// By the supplementary procedure or on appeal. He may owe his documents still.
bool RefusesWhoIsAdmittedSince(const OutgoingDocument& document) {
  const AdmissionResult& now = document.To.Admission;
  return document.Positive == "N" && IsAdmittedLater(now.Supplementary, now.Review);
}

// Elsewhere than at the university a refusal leaves on paper, and stays unsent here. Only admissions leave from here,
// and at one installation every letter is one. The university compares in DecisionMatchesAdmission.
bool IsFormerRefusalOnPaper(const OutgoingDocument& document) {
  return !AtUniversity() && !AtInstallation(Settings().InstallationC) && document.Type == "ROZH" &&
         RefusesWhoIsAdmittedSince(document);
}

// A proof was rejected since. The university compares in DecisionMatchesAdmission.
bool AdmitsWithDocumentsThatAreLost(const OutgoingDocument& document) {
  static const StatedColumns admission{ {}, "PRIHLASKA", "(j.UPRIJAT = 'A' and nvl(r.UPRIJAT, 'N') <> 'A')", {} };
  return !AtUniversity() && document.Type == "ROZH" && document.Positive == "A" && HasChanged(admission, document.Id);
}

// By the day that the invitation names.
bool AsksForDocumentsTooLate(const OutgoingDocument& document) {
  QueryRows application = Rows("select USKR, UBEH from PRIHLASKA where UIDENT = :ID", { { "ID", document.To.Ident } });
  return !application["USKR"].IsNull() && LastDayForDocuments(application) < Clock().date();
}

// It keeps its day as it was typed, which may lack the year.
bool CallsForDocumentsTooLate(const OutgoingDocument& document) {
  if (document.Type != "VYZVPR" || document.Dispatched) return false;
  const QVariant typed = Value("select POZNAMKA from DORUCOVANI where ID = :ID", { { "ID", document.Id } });
  const QDate last = DateOf(typed.toString());
  return last.isValid() && last < Clock().date();
}

// Of the request or appeal that the letter decides. None while it has no result, or one that such a letter never says.
std::optional<bool> DecidedInFavour(const OutgoingDocument& document) {
  if (document.Type == "ROZHOD") {
    QueryRows appeal = ValidAppeal(document.To.Ident);
    const bool stated = !appeal["UPDVYSLEDEK"].IsNull() && WhyNoAppealDecision(appeal).isEmpty();
    return stated ? std::optional(appeal["UPVYSLEDEK"].AsFlag()) : std::nullopt;
  }
  const QString result =
      Value(
          "select case when z.PREZKUM = 'A' and z.VYSLEDEKPR = 'S' then z.VYSLEDEKPR else z.VYSLEDEKZ end"  // on appeal
          " from UZADOSTI z, DORUCOVANI d where d.ID = :ID and z.ID = d.ID_ZADOSTI and " +
              RequestInForce("z"),
          { { "ID", document.Id } })
          .toString();
  return IsOneOf(result, "SZ") ? std::optional(result == kGranted) : std::nullopt;
}

// A faculty's own resolution has no appeal at the rectorate behind it, unless it has handed the appeal over since.
bool GoesOnWithAppeal(const QString& application) {
  QueryRows appeal = ValidAppeal(application);
  if (!appeal.Empty()) return ResultOfAppeal(appeal) != "S";
  return Rows("select UPREZKUMPREDAN from UCHA_ODVOLANI where UIDENT = :ID",
              { { "ID", application } })["UPREZKUMPREDAN"]
      .AsFlag();
}

// Who is invited after that wants to sit it all the same.
QString WhyExcusedMeanwhile(const OutgoingDocument& document) {
  const QDateTime made = Rows("select KDY from DORUCOVANI where ID = :ID", { { "ID", document.Id } })["KDY"].AsDate();
  if (!made.isValid()) return {};
  if (IsExaminationWaived(document.To.Ident, made)) return "přijímací zkouška byla prominuta";
  const bool toRegularTerm = !document.Type.endsWith("NT");
  return toRegularTerm && IsSubstituteTermGranted(document.To.Ident, made) ? "byl povolen náhradní termín zkoušky" : "";
}

bool NamesFormerGroup(const OutgoingDocument& invitation) {
  static const StatedColumns group{ {}, "PRIHLASKA", Moved({ "UKOM" }), {} };
  return NamesExamGroup(invitation.To.Faculty, invitation.Type) && HasChanged(group, invitation.Id);
}

// Nobody is called to mend what is mended, or to mend or comment after the day of the decision.
QString WhyCalledInVain(const OutgoingDocument& document) {
  const auto decided = [&] {
    QueryRows appeal = ValidAppeal(document.To.Ident);
    if (appeal.Empty()) return HasEndedAtFaculty(document.To.Ident);
    const bool dated = !document.Dispatched && !appeal["UPDVYSLEDEK"].IsNull();
    return dated || appeal["UPZVEREJNIT"].AsFlag() || !WhyAppealHasEnded(appeal).isEmpty();
  };
  const QString tooLate = "o odvolání už bylo rozhodnuto";
  if (document.Type == "VYZVOP") return decided() ? tooLate : "";
  QueryRows request = Rows(R"(
      select z.TYP, nvl(z.VYSLEDEKZ, 'X') VYSLEDEKZ, case when z.TYP <> 'P' or not )" +
                               MendedByAnother("z") + R"(
                  then z.VADADUVODY || z.VADAPLNAMOC || z.VADAPODPIS || z.VADAPREDODV || z.VADADUPLICITA end VADY
        from UZADOSTI z, DORUCOVANI d
       where d.ID = :ID and z.ID = d.ID_ZADOSTI)",
                           { { "ID", document.Id } });
  if (request.Empty()) return {};
  if (document.Type == "VYZVOPR") return request["VYSLEDEKZ"].Text() == "X" ? "" : "o žádosti už bylo rozhodnuto";
  if (!request["VADY"].Text().contains('A')) return "vady odvolání už byly odstraněny";
  return request["TYP"].Text() == "P" && decided() ? tooLate : "";
}

// Of the student's request that the letter answers; it may also have been cancelled or deleted.
bool AnswersOtherwise(const OutgoingDocument& document) {
  return !Value(R"(
            select 1 from DORUCOVANI d left join SPREZKUMY p on p.ID = d.ID_SPREZKUMY
             where d.ID = :ID and d.ID_SPREZKUMY is not null
               and (p.STAV = :CANCELLED or d.KLADNEROZH <> nvl()" +
                    VerdictOn("p") + ", '-'))",
                { { "ID", document.Id }, { "CANCELLED", kRequestCancelled } })
              .isNull();
}

QString WhyCalledToPayTooSoon(const OutgoingDocument& document) {
  QueryRows fee = Rows("select KDY, p.* from DORUCOVANI d join POPLATKY p on p.ID = d.POPLATEKID where d.ID = :ID",
                       { { "ID", document.Id } });
  if (fee.Empty()) return {};
  const QString why = WhyReviewComesFirst(fee["ID"].AsInt(), fee["KDY"].AsDate());
  return why.isEmpty() ? WhyPaymentComesFirst(fee, fee["KDY"].AsDay()) : why;
}

// Of the call that the notice of a missed enrolment names. Another one that left since has given him another day.
bool NamesFormerCall(const OutgoingDocument& document) {
  return !Value(R"(
            select 1 from DORUCOVANI d join STUD2VYZVA v on d.POZNAMKA = 'IDVYZVY_' || v.SVID
             where d.ID = :ID and (v.SVSTAV = 'S' or )" +
                    CalledAnewSince("d", "v") + ")",
                { { "ID", document.Id } })
              .isNull();
}

QString WhyStudyGoesOn(const OutgoingDocument& document) {
  if (document.Type != "VYZVY" && document.Type != "ROZUKS") return {};
  const QDateTime made = Rows("select KDY from DORUCOVANI where ID = :ID", { { "ID", document.Id } })["KDY"].AsDate();
  return made.isValid() ? WhyGoesOnSinceLetter(document.To.Ident.toInt(), made) : QString();
}

// The certificate of a qualification that was made by an examination.
bool HasLostItsExamination(const OutgoingDocument& document) {
  return !Value(R"(
            select 1 from KVALIFIKACE
             where QTYP = :TYPE and QSIDENT = :STUDY
               and not exists (select 1 from ZKOUS where ZIDENT = QSIDENT and ZPOVINN = QPOVINN and ZSPLCELK = 'S'))",
                { { "TYPE", document.Type }, { "STUDY", document.To.Ident } })
              .isNull();
}

// With the end of a study go the scholarships of the months to come. A doctoral decision that was put right may have
// got a letter of another type. One that the office has written itself has never had a scholarship.
bool HasLostItsScholarship(const OutgoingDocument& document) {
  return !Value(R"(
            select 1 from DORUCOVANI d
             where d.ID = :ID
               and (not )" +
                    WrittenByOffice("d") +
                    R"( or exists (select 1 from ZZZL_STIP where SIDENT = d.SIDENT and IDROZH = d.ID))
               and not exists (select 1 from STIP where IDROZH = d.ID)
               and not exists (select 1 from STIPARCH where IDROZH = d.ID)
               and not exists (select 1 from DP_ROZHODNUTI where ID_ROZHODNUTI = d.ID))",
                { { "ID", document.Id } })
              .isNull();
}

// Whoever has paid after all, or whose mark of the stop was taken back.
bool AdmissionGoesOnAfterAll(const OutgoingDocument& resolution) {
  return !Value(R"(
            select 1 from DORUCOVANI d join PRIHLASKA a on a.UIDENT = d.UIDENT
             where d.ID = :ID and nvl(a.UZASTAVENEPRIJRIZ, 'N') <> 'A'
               and (d.TYPSOUBORU = 'USNENP' and a.UPLATBA in (select KOD from ZPUSOBPLATBY where ZAPLACENO = 'A')
                    or exists (select 1 from ZZZL_PRIHLASKA j where j.UIDENT = a.UIDENT and j.UZASTAVENEPRIJRIZ = 'A')))",
                { { "ID", resolution.Id } })
              .isNull();
}

// What a call or an invitation asks for may be done, or its day over, when it comes back.
OutgoingDocument FirstOf(const OutgoingDocument& repetition) {
  const QString sql = R"(
      select min(o.ID) from DORUCOVANI d
        join DORUCOVANI o on o.%1IDENT = d.%1IDENT and o.TYPSOUBORU = d.TYPSOUBORU
                         and decode(o.DOCYID, d.DOCYID, 0, 1) + decode(o.ULOZISTEID, d.ULOZISTEID, 0, 1) = 0
       where d.ID = :ID)";
  OutgoingDocument first = ReadOutgoingDocument(Value(sql.arg(AgendaLetter()), { { "ID", repetition.Id } }).toInt());
  first.Dispatched = false;
  return first;
}

// A review lowers a fee by a decision of its own, which leaves this one as it was.
bool AssessesFormerSum(const OutgoingDocument& decision) {
  static const StatedColumns sum{ {},
                                  "POPLATKY",
                                  "decode(j.ACASTKA, r.ACASTKA, 0, 1) = 1 and not exists (select 1 from POPREZKUM"
                                  " where POPID = r.ID and (ROZREKTORA is not null or DROZHODNUTI is not null))",
                                  {} };
  return HasChanged(sum, FirstOf(decision).Id);
}

// Also when the clerk will not collect it, or the study has stopped since. What is paid was assessed all the same.
bool AssessesVoidFee(const OutgoingDocument& decision) {
  static const StatedColumns study{ {}, "STUDIUM", HasStoppedBeforeFee(), {} };
  return !Value(R"(
            select 1 from DORUCOVANI d join POPLATKY p on p.ID = d.POPLATEKID
             where d.ID = :ID and (p.STAV in ('N', 'O', 'V', 'X') or p.STAV = 'F' and p.SP1STAV = 'X'))",
                { { "ID", decision.Id } })
              .isNull() ||
         HasChanged(study, FirstOf(decision).Id);
}

bool InvitesToFormerEnrolment(const OutgoingDocument& document) {
  static const StatedColumns enrolment{ {}, "PRIHLASKA", EnrolmentMoved(), {} };
  return kEnrolmentInvitations.contains(document.Type) && HasChanged(enrolment, FirstOf(document).Id);
}

// The appeal that the resolution has stopped. One that came later is another.
bool AppealGoesOnAfterAll(const OutgoingDocument& resolution) {
  QueryRows appeal = ValidAppeal(resolution.To.Ident);
  return !appeal.Empty() && ResultOfAppeal(appeal) != "S" && appeal["UPDPRIJETI"].AsDay().isValid() &&
         appeal["UPDPRIJETI"].AsDay() <= DayOfDocument(resolution.Id);
}

// By the supplementary procedure or on appeal, with a result that was taken back since.
bool AdmitsByFormerResult(const OutgoingDocument& decision) {
  static const StatedColumns supplementary{
    {}, "PRIHLASKA", "(j.UVPRDOPLNOVACI = 'A' and nvl(r.UVPRDOPLNOVACI, 'X') <> 'A')", {}
  };
  static const StatedColumns onAppeal{
    {}, "PRIHLASKA", "(j.UVPRPREZKUM in ('D', 'P', 'R') and nvl(r.UVPRPREZKUM, 'X') not in ('D', 'P', 'R'))", {}
  };
  if (decision.Type != "ROZHD" && decision.Type != "ROZH2") return false;
  return HasChanged(decision.Type == "ROZHD" ? supplementary : onAppeal, FirstOf(decision).Id);
}

bool RestsOnLostAdmission(const OutgoingDocument& document) {
  return kRestsOnAdmission.contains(document.Type) && !document.To.Admitted() && !PodkladyDodany(document.To.Admission);
}

// What came back is sent again as it was. But nobody is called once more to pay, enrol or bring what he has since, or
// hears that his study ends or an admission is stopped which goes on, or that he is refused when he has been admitted
// since, or gets the former answer to his request or a scholarship that has changed. Whoever is admitted keeps his
// invitation to enrol.
QString WhyNotSentAgain(const OutgoingDocument& document) {
  static const QStringList asFirst = kExaminationInvitations + kFarewells +
                                     QStringList{ "POZVPROM", "VYZVYZ", "VYZVYP", "VYZVY",   "ROZUKS", "VYZVOV",
                                                  "VYZVPR",   "VYZVOO", "VYZVOP", "VYZVOPR", "VYZVP1", "VYZVP2" };
  if (document.Dispatched) return {};
  if (WorksOnApplications() && RestsOnLostAdmission(document)) return "uchazeč není přijat";
  if (InvitesToFormerEnrolment(document)) return "termín zápisu se od té doby změnil";
  if (QStringList{ "USNENP", "USNEPP", "USNEZP", "USNEZR" }.contains(document.Type))
    return AdmissionGoesOnAfterAll(document) ? "přijímací řízení už není zastaveno" : "";
  if (QStringList{ "VYZVP1", "VYZVP2" }.contains(document.Type)) {
    QueryRows fee = Rows("select p.* from POPLATKY p join DORUCOVANI d on d.POPLATEKID = p.ID where d.ID = :ID",
                         { { "ID", document.Id } });
    if (!fee.Empty() && !WhyNoFeeCall(fee).isEmpty()) return "poplatek byl mezitím uhrazen nebo zrušen";
  }
  if (asFirst.contains(document.Type)) {
    const OutgoingDocument first = FirstOf(document);
    return first.Repeats() ? "" : WhyOutdated(first);
  }
  if (document.Type == "USNEZPO") return AppealGoesOnAfterAll(document) ? "řízení o odvolání už není zastavené" : "";
  if (document.Type == "PRSE" && HasLostItsExamination(document)) return kExaminationLost;
  if (AdmitsByFormerResult(document)) return "výsledek, podle kterého uchazeče přijímá, se od té doby změnil";
  if (QStringList{ "ROZH", "ROZHD", "ROZHOD" }.contains(document.Type)) {
    if (RefusesWhoIsAdmittedSince(document)) return kAdmittedSince;
    const bool onAppeal =
        document.Type == "ROZHOD" && !document.Positive.isEmpty() && !ValidAppeal(document.To.Ident).Empty();
    const bool stands = !onAppeal || DecidedInFavour(document) == std::optional(document.Positive == "A");
    return stands ? "" : "výsledek odvolání se od té doby změnil";
  }
  if (document.Type == "ROZP" && AssessesFormerSum(document)) return "částka poplatku se od té doby změnila";
  if (document.Type == "ROZP")
    return AssessesVoidFee(document) ? "poplatek byl mezitím zrušen, nebo studium skončilo před jeho obdobím" : "";
  if ((document.Type == "ROZS04" || IsDoctoralDecision(document.Type)) && HasLostItsScholarship(FirstOf(document)))
    return "stipendium se od té doby změnilo, nebo bylo zrušeno";
  const bool answers = kAnswersToRequests.contains(document.Type) && !document.Positive.isEmpty();
  const std::optional<bool> granted = answers ? DecidedInFavour(document) : std::nullopt;
  if (AnswersOtherwise(document) || (granted && *granted != (document.Positive == "A")))
    return "výsledek žádosti se od té doby změnil";
  return {};
}

QString WhyOutdatedForApplicant(const OutgoingDocument& document) {
  const QString& type = document.Type;
  const bool rests = kRestsOnAdmission.contains(type);
  if (RestsOnLostAdmission(document)) return "uchazeč není přijat";
  const bool calls = type == "VYZVOO" || type == "VYZVOP" || type == "VYZVOPR";
  if (const QString why = calls ? WhyCalledInVain(document) : ""; !why.isEmpty()) return why;
  if (rests && !document.Dispatched && AwaitsItsResult(document.To.Ident))
    return "výsledek přijímacího řízení nebo podklady je nutno přepočítat";
  if (kEnrolmentInvitations.contains(type) && AsksForDocumentsTooLate(document))
    return "lhůta pro doložení podkladů už uplynula";
  const bool waits = IsAdmissionDecision(type) && !document.Dispatched;
  if (const QString why = waits ? WhyFormerDecision(document) : ""; !why.isEmpty()) return why;
  if (waits && RefusesForDocumentsThatCame(document)) return "uchazeč už chybějící podklady dodal";
  if (waits && AdmitsWithDocumentsThatAreLost(document)) return "uchazeč není přijat";
  if (waits && IsFormerRefusalOnPaper(document)) return kAdmittedSince;
  if (kExaminationInvitations.contains(type)) {
    if (const QString why = WhyExcusedMeanwhile(document); !why.isEmpty()) return why;
    if (NamesFormerGroup(document)) return "skupina u přijímací zkoušky se od té doby změnila";
  }
  if (type == "USNEZPO" && GoesOnWithAppeal(document.To.Ident)) return "řízení o odvolání už není zastavené";
  if ((type == "ROZHOD" || type == "ROZHO2") && document.Positive == "X") return "odvolání se od té doby změnilo";
  if (document.Positive == "X") return "žádost se od té doby změnila";
  if ((type == "ROZHOD" || kAnswersToRequests.contains(type)) && !document.Positive.isEmpty()) {
    const std::optional<bool> granted = DecidedInFavour(document);
    if (!granted || *granted != (document.Positive == "A")) return "výsledek se od té doby změnil";
  }
  return {};
}

// A supervisor or consultant who was replaced while his decree waited.
bool AppointsFormerTeacher(const OutgoingDocument& decree) {
  return !Value("select 1 from ZAM2STUDIUM where SIDENT = :STUDY and JMENOVANI = :ID and DDO < trunc(sysdate)",
                { { "STUDY", decree.To.Ident }, { "ID", decree.Id } })
              .isNull();
}

QString WhyOutdatedForStudent(const OutgoingDocument& document) {
  const QString& type = document.Type;
  if (IsForEmployee(type) && AppointsFormerTeacher(document)) return "funkce, do které jmenuje, už skončila";
  if (kFarewells.contains(type)) {
    const QString reason = type == "SDELZS" ? kLeftByDeclaration : NezpKindCode(type);
    if (!HasStudyState({ .Study = document.To.Ident, .State = "Z", .SubState = reason }))
      return "student studium nezanechal, nebo z jiného důvodu";
    if (NamesFormerCall(document)) return "výzva, na kterou odkazuje, byla stornována, nebo po ní odešla další";
  } else if (type == "ROZS04") {
    if (document.Positive == "X") return "stipendium se od té doby změnilo";
    if (HasLostItsScholarship(document)) return "stipendium bylo mezitím zrušeno";
  } else if (type == "PRSE") {
    if (HasLostItsExamination(document)) return kExaminationLost;
  } else if (type == "VYZVP1" || type == "VYZVP2") {
    if (const QString why = WhyCalledToPayTooSoon(document); !why.isEmpty()) return why;
  } else if (AnswersOtherwise(document)) {
    return document.Positive == "X" ? "žádost se od té doby změnila" : "výsledek se od té doby změnil";
  } else if (IsDoctoralDecision(type) && HasLostItsScholarship(document)) {
    return "rozhodnutí má už jinou písemnost";
  }
  return {};
}

}  // namespace

QString WhyOutdated(const OutgoingDocument& document) {
  if (document.Repeats()) return WhyNotSentAgain(document);
  if (const QString why = document.Dispatched ? QString() : WhyNoLongerTrue(document); !why.isEmpty()) return why;
  if (CallsForDocumentsTooLate(document)) return "den, do kterého mají být podklady doloženy, už uplynul";
  if (const QString why = WorksOnApplications() ? WhyOutdatedForApplicant(document) : WhyOutdatedForStudent(document);
      !why.isEmpty())
    return why;
  if (NamesFormerPerson(document)) return "jméno, pohlaví nebo datum narození, které uvádí, se od té doby změnily";
  if (NamesFormerStudy(document)) return "obor, forma nebo jazyk studia se od té doby změnily";
  const QString why = WhyStatedOtherwise(document.Type, document.Id);
  return why.isEmpty() ? WhyStudyGoesOn(document) : why;
}

bool NamesFormerAddress(const OutgoingDocument& document) {
  static const StatedColumns person{ {},
                                     "OSOBA",
                                     Moved({ "OULICE", "OCPORI", "OBYT", "OMESTO", "OPSC", "OSTAT", "OULICEP",
                                             "OCPORIP", "OBYTP", "OMESTOP", "OPSCP", "OSTATP" }),
                                     {} };
  // Students choose among the addresses of their person, applicants name one in their application. Whoever has a data
  // box (S) is written to at his permanent address (T).
  static const StatedColumns choice{
    {},
    "OSOBA",
    "(replace(j.OJAKAADR, 'S', 'T') <> replace(r.OJAKAADR, 'S', 'T') or r.OJAKAADR = 'K' and " +
        Moved({ "OKOLEJ", "OKOLPOKOJ" }) + ")",
    {}
  };
  static const StatedColumns application{
    {}, "PRIHLASKA", Moved({ "UUJAKAADR", "UULICEP2", "UCPORIP2", "UBYTP2", "UMESTOP2", "UPSCP2", "USTATP2" }), {}
  };
  return HasChanged(person, document.Id) || HasChanged(WorksOnApplications() ? application : choice, document.Id);
}
