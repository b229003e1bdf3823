#include "domain/letters/dispatcher/admission_conditions.h"

#include <QScopedValueRollback>

#include "common/feature_switches.h"
#include "common/sql/statements.h"
#include "common/text/dates_and_holidays.h"
#include "common/text/text_functions.h"
#include "domain/applicants/admission_evaluation.h"
#include "domain/applicants/admission_finality.h"
#include "domain/applicants/applicant_procedures.h"
#include "domain/applicants/applicant_records.h"
#include "domain/applicants/exam_summary.h"
#include "domain/applicants/exam_terms.h"
#include "domain/applicants/stored_result.h"
#include "domain/documents/delivery/document_state.h"
#include "domain/documents/dispatch/dispatch_type_rules.h"
#include "domain/letters/admission/result_notification.h"
#include "domain/requests/request_rules.h"
#include "domain/rules/admission_parameters.h"
#include "domain/rules/admission_result_codes.h"
#include "domain/rules/application_result.h"
#include "domain/rules/study_codes.h"
#include "platform/house.h"
#include "platform/one_of.h"
#include "shell/faculty_parameters.h"
#include "shell/organisation_settings.h"

// Whoever sends the resolution may forget to mark the application. A mark that was taken back, a fee that was paid
// after all or an appeal let the admission go on.
QString WhyStoppedByResolution(Dataset& application) {
  if (DefaultIfEmpty(application["UVPRPREZKUM"].Text(), "X") != "X") return {};
  QueryRows resolution = Rows(
      R"(
    select d.DATUMODESLANI from DORUCOVANI d
     where d.UIDENT = :ID and d.TYPSOUBORU in ('USNENP', 'USNEPP', 'USNEZP', 'USNEZR') and d.DATUMODESLANI is not null
       and (d.TYPSOUBORU <> 'USNENP' or :PAID = 0)
       and not exists (select 1 from ZZZL_PRIHLASKA j where j.UIDENT = d.UIDENT and j.UZASTAVENEPRIJRIZ = 'A') and )" +
          NotCancelled("d"),
      { { "ID", application["UIDENT"].Value() }, { "PAID", int(IsAdmissionFeePaid(application["UPLATBA"].Text())) } });
  return resolution.Empty() ? QString()
                            : "usnesení o zastavení přijímacího řízení bylo odesláno " +
                                  DateToText(resolution["DATUMODESLANI"].AsDay());
}

// Whoever has a study is called by its office.
DaysForDocuments DaysInLetters(Dataset& application) {
  DaysForDocuments last;
  for (Dataset& sent : Rows(R"(
    select TYPSOUBORU, POZNAMKA from DORUCOVANI d
     where (UIDENT = :ID or SIDENT = :STUDY) and TYPSOUBORU in ('POZVZAP', 'VYZVPR')
       and )" + DayOfLeaving("d") +
                                " is not null and " + NotCancelled("d"),
                            { { "ID", application["UIDENT"].Value() }, { "STUDY", application["USIDENT"].Value() } })) {
    if (sent["TYPSOUBORU"].Text() == "POZVZAP")
      last.Invited = LastDayForDocuments(application);
    else
      last.Called = std::max(last.Called, DateOf(sent["POZNAMKA"].Text()));
  }
  return last;
}

QString WhyNotExamined(Dataset& application) {
  if (IsGivenByHand(application["UVPR"].Text())) return "uchazeč je přijat bez přijímací zkoušky";
  if (application["UNELZEPR"].AsFlag()) return "uchazeč nesplnil podmínku přijetí";
  if (application["UVPRPREZKUM"].Text() == "Z") return {};  // the examination may be held again
  if (const QString why = WhyResultStands(application); !why.isEmpty()) return why;
  if (AtUniversity() || IsUndecided(application)) return {};
  LoadParamsOfApplication(application);  // last year's refusals have left on paper, or were not made here
  return !LimitsHoldFor(application) ? "přihláška je z dřívějšího přijímacího řízení" : "";
}

namespace {

using Condition = QString (*)(const AdmissionLetter& letter);  // what speaks against it

QString AdmissionIsNotStopped(const AdmissionLetter& letter) {  // it ended by a resolution
  return letter.Application["UZASTAVENEPRIJRIZ"].AsFlag() ? "přijímací řízení je zastavené" : "";
}

QString NoResolutionWasSent(const AdmissionLetter& letter) { return WhyStoppedByResolution(letter.Application); }

// ---- invitations to the examination

QString IsToBeExamined(const AdmissionLetter& letter) { return WhyNotExamined(letter.Application); }

QString IsAhead(const AdmissionLetter& letter) {  // each examination that the letter names
  const bool late =
      std::ranges::any_of(InvitedExams(letter.Application, letter.Parts, false), [&](const InvitedExam& exam) {
        const QString column = GetTermColumns(exam.Slot).Date;
        const QDate day = column.isEmpty() ? QDate() : letter.Application[column].AsDay();
        return day.isValid() && day < Clock().date();
      });
  return late ? "termín zkoušky už uplynul" : "";
}

// To the second round only those who have passed the first, and not so well that the second is waived. Whoever has not
// sat it yet may be invited to both.
QString MayGoOn(const AdmissionLetter& letter) {
  Dataset& application = letter.Application;
  const std::vector<InvitedExam> exams = InvitedExams(application, letter.Parts, false);
  const TAdmissionParams& field = AdmissionParams;
  if (exams.empty() || !LimitsHoldFor(application) || std::ranges::any_of(exams, &InvitedExam::FirstRound)) return {};
  const AdmissionEvaluation result = EvaluateAdmission(InputsOf(application), field);
  if (result.Result == "10" && field.MinAdmitFirstRound > 0 && result.FirstRound >= field.MinAdmitFirstRound)
    return "druhé kolo zkoušky je prominuto, v prvním získal dost bodů";
  if (field.MinPointsFirstRound <= 0) return {};
  bool sat = false, past = false;
  for (int part = 1; part <= kExamParts; ++part) {
    if (!field.Counted[part] || !field.FirstRoundFlags[part]) continue;
    const QString exam = "UZK" + QString::number(part), term = GetTermColumns(field.Terms[part]).Date;
    sat = sat || !application[exam].IsNull() || application[exam + "UZN"].AsFlag();
    past = past || (!term.isEmpty() && !application[term].IsNull() && application[term].AsDate() < Clock());
  }
  if (!sat) return past ? "nemá body z prvního kola zkoušky" : "";
  return result.FirstRound && *result.FirstRound < field.MinPointsFirstRound ? "neuspěl v prvním kole zkoušky" : "";
}

// Whoever has too few points in a part that is over is refused whatever he wins in those to come.
QString MayStillPass(const AdmissionLetter& letter) {
  constexpr double kAnyNumber = 1e6;
  Dataset& application = letter.Application;
  if (application["UVPRPREZKUM"].Text() == "Z") return {};  // its points may be won anew
  LoadParamsOfApplication(application);
  if (!LimitsHoldFor(application)) return {};
  EvaluatedApplication best = InputsOf(application);
  for (int part = 1; part <= kExamParts; ++part) {
    const QString term = GetTermColumns(AdmissionParams.Terms[part]).Date;
    const bool ahead = !term.isEmpty() && application[term].AsDay() >= Clock().date();
    if (ahead || !best.Points[part]) best.Points.Set(part, kAnyNumber);
  }
  return EvaluateAdmission(best, AdmissionParams).Result == "20" ? "v předchozí části zkoušky nezískal dost bodů" : "";
}

// ---- decisions

QString ResultIsComputed(const AdmissionLetter& letter) {
  return AwaitsItsPoints(letter.Application) ? "výsledek přijímacího řízení neodpovídá bodům, nejprve ho přepočítejte"
                                             : "";
}

QString ResultFollowsLimits(const AdmissionLetter& letter) {
  return FollowsFormerLimits(letter.Application)
             ? "výsledek přijímacího řízení neodpovídá bodům, nejprve ho přepočítejte"
             : "";
}

QString DocumentsAreCounted(const AdmissionLetter& letter) {
  Dataset& application = letter.Application;
  return application["UPODKLADYPREPOCITAT"].AsFlag() &&
                 PodkladyDodany({ .Result = application["UVPR"].Text(),
                                  .Supplementary = application["UVPRDOPLNOVACI"].Text(),
                                  .Review = application["UVPRPREZKUM"].Text() })
             ? "nejprve přepočítejte \"Dodal podklady\", schválení příloh se změnilo"
             : "";
}

// One faculty keeps the points without the interview in the eighth column, and hears nobody who has too few of them.
bool IsNotHeard(Dataset& application) {
  const Field& written = application["UZK8"];
  return SameCode(Settings().SevenPartFaculty, application["UFAK"].Text()) && !written.IsNull() &&
         written.AsNumber() < AdmissionParams.MinPointsFirstRound;
}

// He has sat it: his points are there, and the percentile that counts is computed from them outside.
bool HasNoPercentileYet(Dataset& application, int part) {
  constexpr int kPercentiles = 4;
  const bool otherUse = AtInstallation(Settings().InstallationD);  // the average of the former study
  return AdmissionParams.Percentile && part <= kPercentiles && !otherUse &&
         !application["UBODY" + QString::number(part)].IsNull();
}

// The committee may have entered them after those of the others had been taken over.
bool HasPointsInProtocol(Dataset& application, const QString& part) {
  return !Value("select " + PointsInProtocol(":ID", ":SKR", ":PART") + " from DUAL",
                { { "ID", application["UIDENT"].Value() }, { "SKR", application["USKR"].Value() }, { "PART", part } })
              .isNull();
}

// Whoever has applied since a decision on the other application left, or has got a later term, sits the part once more.
bool SitsAnew(Dataset& application, Dataset& other) {
  if (other["ODESLANO"].IsNull()) return false;
  const QDate left = other["ODESLANO"].AsDay();
  bool called = false;
  for (int term = 1; term <= kExamTerms; ++term) {
    const Field& day = application[GetTermColumns(term).Date];
    called = called || (!day.IsNull() && day.AsDay() > left);
  }
  return called || application["UDPRIHL"].IsNull() || application["UDPRIHL"].AsDay() > left;
}

// He has sat the part, but its points have not come here, as when he was entered twice and has become one person since.
// A certificate counts for the other application alone, and who has chosen another subject does not sit the part.
bool HasPointsOf(const QStringList& missing, Dataset& application, Dataset& other) {
  if (SitsAnew(application, other) || SameCode(Settings().ChosenSubjectFaculty, other["UFAK"].Text())) return false;
  for (int part = 1; part <= kExamParts; ++part) {
    const QString number = QString::number(part), points = "UZK" + number;
    if (missing.contains(other["UZKCAST" + number].Text()) && !other[points + "UZN"].AsFlag() &&
        (!other[points].IsNull() || HasPointsInProtocol(other, number)))
      return true;
  }
  return false;
}

// A part that several fields have in common is sat once, while the request for a substitute term and that term may
// stand in one of his applications only.
QString AwaitsCommonPart(Dataset& application, const QStringList& missing) {
  if (ExamPartsAreCoded && missing.isEmpty()) return {};
  for (Dataset& other :
       Rows(R"(
    select a.*, f.UZKCAST1, f.UZKCAST2, f.UZKCAST3, f.UZKCAST4, f.UZKCAST5, f.UZKCAST6, f.UZKCAST7, f.UZKCAST8,
           )" + DayOfDispatch("a.UIDENT") +
                R"( ODESLANO,
           (select count(*) from FDOPARAM own where own.FID = :FID and own.SPOLZPR = f.SPOLZPR) SPOLECNA
      from PRIHLASKA a join FDOPARAM f on f.FID = a.UFID
     where a.UOIDENT = :PERSON and a.UIDENT <> :OWN and a.UFAK = :FAK and a.USKR = :SKR and )" +
                ExaminationRound("a.UBEH", "a.UOBOR") + " = " + ExaminationRound(":RUN", ":FIELD") + R"(
       and nvl(a.UZASTAVENEPRIJRIZ, 'N') <> 'A' order by a.UIDENT)",
            { { "FID", application["UFID"].Value() },
              { "PERSON", application["UOIDENT"].Value() },
              { "OWN", application["UIDENT"].Value() },
              { "FAK", application["UFAK"].Value() },
              { "SKR", application["USKR"].Value() },
              { "RUN", application["UBEH"].Text() },
              { "FIELD", application["UOBOR"].Text() } })) {
    bool shares = !ExamPartsAreCoded && other["SPOLECNA"].AsInt() > 0, entered = false, ahead = false;
    for (int part = 1; part <= kExamParts && ExamPartsAreCoded; ++part)
      shares = shares || missing.contains(other["UZKCAST" + QString::number(part)].Text());
    if (!shares || IsGivenByHand(other["UVPR"].Text())) continue;
    const QString key = other["UIDENT"].Text();
    if (HasPointsOf(missing, application, other))
      return "společnou část zkoušky skládal v přihlášce " + key + ", doplňte z ní body";
    if (IsApplicantFileElsewhere(other["USPIS"].Text())) continue;
    for (int term = 1; term <= kExamTerms; ++term) {
      if (!IsSubstituteTerm(other, term)) continue;
      entered = true;
      ahead = ahead || other[GetTermColumns(term).Date].AsDate() > Clock();
    }
    if (ahead) return "přijímací zkouška uchazeče teprve čeká";
    if (!entered && IsSubstituteTermGranted(key))
      return "v přihlášce " + key + " má povolený náhradní termín společné zkoušky, zadejte ho s označením \"NT\"";
    if (!entered && IsSubstituteTermAwaited(key))
      return "o jeho žádosti o náhradní termín společné zkoušky v přihlášce " + key + " ještě není rozhodnuto";
  }
  return {};
}

// By the parts to which he has not been called yet: interviews get their terms after the written test, and who sat that
// on a substitute day is easily passed over. Where most of those who were heard have no term either, it was arranged
// outside, and he did not come.
bool MightPassPartsAhead(Dataset& application, const QList<int>& parts) {
  if (parts.isEmpty()) return false;
  QStringList held;
  for (const int part : parts) {
    held
        << QString(
               "2 * count(%1) - count(case when %1 is not null or %2 is not null and nvl(%2UZN, 'N') <> 'A' then 1 end) CAST%3")
               .arg(GetTermColumns(AdmissionParams.Terms[part]).Date, "UZK" + QString::number(part))
               .arg(part);
  }
  QueryRows others = Rows(
      "select " + held.join(", ") + " from PRIHLASKA where UFID = :FID and USKR = :SKR and nvl(UBEH, '1') = :ROUND",
      { { "FID", application["UFID"].Value() },
        { "SKR", application["USKR"].Value() },
        { "ROUND", DefaultIfEmpty(application["UBEH"].Text(), "1") } });
  EvaluatedApplication inputs = InputsOf(application);
  for (const int part : parts) {
    if (others["CAST" + QString::number(part)].AsInt() >= 0) inputs.Points.Set(part, MostPointsOf(part));
  }
  return QStringList{ "10", "30" }.contains(EvaluateAdmission(inputs, AdmissionParams).Result);
}

// He has too few points in the first round, but lacks a part of it with which he might have enough.
bool MightPassFirstRound(Dataset& application) {
  EvaluatedApplication inputs = InputsOf(application);
  if (!LimitsHoldFor(application) || EvaluateAdmission(inputs, AdmissionParams).Result != "20") return false;
  for (int part = 1; part <= kExamParts; ++part) {
    if (AdmissionParams.FirstRoundFlags[part] && !inputs.Points[part] && !inputs.Recognised[part])
      inputs.Points.Set(part, MostPointsOf(part));
  }
  return EvaluateAdmission(inputs, AdmissionParams).Result != "20";
}

// The decision tells him that he did not come. A part of the examination that he lacks is missed once its term has
// passed; until then, as with a substitute term, it is too early. The faculty's day for such decisions says nothing
// of those who applied after it. Whoever was never called did not stay away, though others of his field were, or
// nobody yet, or the dean had waived it for all who had applied before him. Nor did he whose own examination the
// dean has waived, or who still waits for the substitute term that he was granted, or for an answer to his request
// for either. The first round counts the points without a part that is missing, and some faculties do so in all; the
// decision on them waits for its term, too. Others have points from elsewhere, as the average of the secondary school,
// so that who has sat nothing gets the result of somebody who missed a part.
QString StayedAway(const AdmissionLetter& letter) {
  Dataset& application = letter.Application;
  const QString key = application["UIDENT"].Text();
  QString result = application["UVPR"].Text();
  if (!QStringList{ "20", "21", "30", "90", "91" }.contains(result) || application["UNELZEPR"].AsFlag()) return {};
  LoadParamsOfApplication(application);
  if (result == "20") {
    if (!MightPassFirstRound(application)) return {};
    result = "21";
  }
  if (result == "30" && IsNotHeard(application)) return {};
  bool ahead = false, called = false, missed = false, substitute = false, invitedAnew = false, unranked = false,
       sat = false, tested = false, ownPartOpen = false;
  QStringList terms, common;
  QList<int> uncalled;  // parts that he lacks without a term
  const QString citizenship = InputsOf(application).Citizenship;
  const char* given = NeedsTestOfCzech(citizenship) ? "AMNX" : "AMNXJ";  // without his coming
  for (int part = 1; part <= kExamParts; ++part) {
    if (!AdmissionParams.Counted[part] || IsOneOf(AdmissionParams.Types[part], given)) continue;
    const QString exam = "UZK" + QString::number(part), term = GetTermColumns(AdmissionParams.Terms[part]).Date;
    const bool recognised = application[exam + "UZN"].AsFlag();  // for which nobody comes
    const bool national = !AdmissionParams.ScioCodes[part].isEmpty();
    const bool settled = !application[exam].IsNull() || recognised;
    (national ? tested : sat) |= settled && !recognised;
    ownPartOpen |= !national && !settled;
    called = called || (settled && !recognised) || (!term.isEmpty() && !application[term].IsNull());
    if (settled || term.isEmpty()) continue;
    terms << term + " is not null";
    if (AdmissionParams.CommonFlags[part]) common << AdmissionParams.Codes[part];
    if (application[term].IsNull()) {
      if (!national && !IsOneOf(AdmissionParams.Types[part], "FIJ")) uncalled << part;
      continue;
    }
    unranked = unranked || HasNoPercentileYet(application, part);
    (application[term].AsDate() <= Clock() ? missed : ahead) = true;
    const bool isSubstitute = IsSubstituteTerm(application, AdmissionParams.Terms[part]);
    substitute = substitute || isSubstitute;
    invitedAnew = invitedAnew || (isSubstitute && application[term].AsDate() > Clock());
  }
  sat = sat || (tested && !ownPartOpen);  // the national tests are over before the faculty calls to its own parts
  if (unranked) return "ze zkoušky má body, ale ještě ne percentil";
  // Before the faculty's day for them, those with the result 90 do not get this far.
  const QDate resultsEntered = GetFacultyParams(application["UFAK"].Text()).uchD90;
  const bool hasSatNothing = Examines(AdmissionParams, citizenship) && (result == "90" || (result == "21" && !sat));
  if (invitedAnew || (!missed && (ahead || (hasSatNothing && (application["UDPRIHL"].AsDay() > resultsEntered ||
                                                              (result == "21" && Clock().date() < resultsEntered))))))
    return "přijímací zkouška uchazeče teprve čeká";
  if ((!terms.isEmpty() || result.startsWith('9')) && IsExaminationWaived(key))
    return "přijímací zkouška byla prominuta, doplňte výsledek";
  if (result == "30") return {};
  if (!terms.isEmpty() && !substitute && IsSubstituteTermGranted(key))
    return "má povolený náhradní termín přijímací zkoušky, zadejte ho s označením \"NT\"";
  if (!terms.isEmpty() && !substitute && IsSubstituteTermAwaited(key))
    return "o jeho žádosti o náhradní termín přijímací zkoušky ještě není rozhodnuto";
  if (const QString why = terms.isEmpty() || substitute ? QString() : AwaitsCommonPart(application, common);
      !why.isEmpty())
    return why;
  if (!terms.isEmpty() && (result != "21" || !sat) && IsExaminationWaiverAwaited(key))
    return "o jeho žádosti o upuštění od přijímací zkoušky ještě není rozhodnuto";
  if (terms.isEmpty() || missed || !LimitsHoldFor(application)) return {};
  const QString withoutTerm = "uchazeč nedostal termín přijímací zkoušky";
  if (!called) {
    QueryRows others = Rows("select count(case when " + terms.join(" or ") + R"( then 1 end) S_TERMINEM,
           count(decode(UVPR, '40', 1, '71', 1, '79', 1)) PROMINUTO, count(UZK) S_BODY
      from PRIHLASKA where UFID = :FID and USKR = :SKR)",
                            { { "FID", application["UFID"].Value() }, { "SKR", application["USKR"].Value() } });
    if (others["S_TERMINEM"].AsInt() > 0) return withoutTerm;
    const bool waivedForAll = others["PROMINUTO"].AsInt() > 0 && others["S_BODY"].AsInt() == 0;
    if (waivedForAll) return "přijímací zkouška se v oboru nekonala, doplňte výsledek";
  }
  return MightPassPartsAhead(application, uncalled) ? withoutTerm : "";
}

// Where there is no examination nobody can have missed it. The office admits all at once and may not have reached those
// who applied late, unless they lack documents that they can no longer bring.
QString HasResultWithoutExam(const AdmissionLetter& letter) {
  Dataset& application = letter.Application;
  if (!application["UVPR"].Text().startsWith('9') || application["UNELZEPR"].AsFlag()) return {};
  LoadParamsOfApplication(application);
  const bool course = !IsDegreeStudy(application["UDRUH"].AsLetter());
  if ((!course && !LimitsHoldFor(application)) || Examines(AdmissionParams, InputsOf(application).Citizenship))
    return {};
  const bool documented = application["UVZDELANI"].AsFlag() && application["UPODKLADY"].AsFlag();
  const bool former =  // as in the second round
      GetFacultyParams(application["UFAK"].Text()).uchDPodklady < application["UDPRIHL"].AsDay();
  return course || documented || former || DocumentsAreAwaited(application)
             ? "obor je bez přijímací zkoušky, zadejte výsledek přijímacího řízení"
             : "";
}

// Who was called or invited to bring his documents has until the day that the letter names, also behind the faculty's
// own deadline.
QString HadHisTime(const AdmissionLetter& letter) {
  Dataset& application = letter.Application;
  if (letter.Code != "ROZH" || (application["UVZDELANI"].AsFlag() && application["UPODKLADY"].AsFlag())) return {};
  const bool refuses = !AtInstallation(Settings().InstallationC);  // which admits also without them
  const bool lacksDocuments =
      refuses && IsAdmittingResult(application["UVPR"].Text()) && !DocumentsAreAwaited(application);
  if (!lacksDocuments && !application["UNELZEPR"].AsFlag()) return {};
  const DaysForDocuments last = DaysInLetters(application);
  const QDate today = Clock().date();
  if (last.Called.isValid() && last.Called >= today)
    return "podle výzvy může podklady doložit do " + DateToText(last.Called);
  return lacksDocuments && last.Invited.isValid() && last.Invited >= today
             ? "podle pozvánky k zápisu může podklady doložit do " + DateToText(last.Invited)
             : "";
}

// The invitation to enrol says that he has passed. When a limit or his points were changed since, either the change is
// wrong, or the invitation is cancelled first. That the programme is full or not opened after all says nothing of him.
QString WasNotInvitedToEnrol(const AdmissionLetter& letter) {
  Dataset& application = letter.Application;
  const bool byPoints = QStringList{ "20", "21", "30", "90", "91" }.contains(application["UVPR"].Text());
  if (letter.Code != "ROZH" || !byPoints || application["UNELZEPR"].AsFlag()) return {};
  const QVariant invited =
      Value("select max(d.DATUMODESLANI) from DORUCOVANI d where d.UIDENT = :ID and d.TYPSOUBORU = 'POZVZAP' and " +
                NotCancelled("d"),
            { { "ID", application["UIDENT"].Value() } });
  return invited.isNull() ? QString()
                          : "podle pozvánky k zápisu odeslané " + DateToText(invited.toDate()) +
                                " uspěl, opravte výsledek, nebo pozvánku nejprve stornujte";
}

// Whoever was refused is not admitted by the documents that the invitation asks for.
QString WasNotRefused(const AdmissionLetter& letter) {
  return letter.Code == "POZVZAP" && IsRefusalSent(letter.Application["UIDENT"].Text())
             ? "rozhodnutí o nepřijetí už bylo odesláno a není stornované"
             : "";
}

// It names the day, which a new term or an empty one puts right. The fifth term may be that of an examination.
QString EnrolmentIsAhead(const AdmissionLetter& letter) {
  Dataset& application = letter.Application;
  const QDate day = application["UDAT5"].AsDay();
  if (!letter.Code.startsWith("POZVZAP") || application["UMIS5"].IsNull() || !day.isValid() || day >= Clock().date())
    return {};
  LoadParamsOfApplication(application);
  for (int part = 1; part <= kExamParts; ++part) {
    if (AdmissionParams.Terms[part] == 5) return {};
  }
  return "termín zápisu už uplynul " + DateToText(day);
}

const std::vector<Condition>& ConditionsOf(const QString& code) {
  static const std::vector<Condition> none,
      invitation{ AdmissionIsNotStopped, NoResolutionWasSent, IsToBeExamined, IsAhead, MayGoOn, MayStillPass },
      decision{ AdmissionIsNotStopped, NoResolutionWasSent, ResultIsComputed,     ResultFollowsLimits,
                DocumentsAreCounted,   StayedAway,          HasResultWithoutExam, HadHisTime,
                WasNotInvitedToEnrol,  WasNotRefused,       EnrolmentIsAhead },
      later{ AdmissionIsNotStopped, ResultIsComputed, DocumentsAreCounted, EnrolmentIsAhead };
  if (kExaminationInvitations.contains(code)) return invitation;
  if (QStringList{ "ROZH", "POZVZAP" }.contains(code)) return decision;
  return QStringList{ "ROZHD", "ROZH2", "POZVZAPD", "POZVZAP2" }.contains(code) ? later : none;
}

// The day that the faculty's parameters offer may be left from the former admission, and is not meant for autumn's
// courses. Those are also decided before their applications are entered, on a day that the office types, and who is
// admitted outside the procedure is entered some days later.
QString IsOlderThanApplication(const AdmissionLetter& letter) {
  const QDate date = DateOf(letter.Date), applied = letter.Application["UDPRIHL"].AsDay();
  if (!date.isValid() || date.addMonths(1) >= applied) return {};
  const bool offered = date == GetFacultyParams(letter.Application["UFAK"].Text()).uchDTiskRozh;
  if (!offered && !IsDegreeStudy(letter.Application["UDRUH"].AsLetter())) return {};
  return "datum písemnosti " + DateToText(date) + " je dřívější než přihláška (" + DateToText(applied) +
         "), opravte ho";
}

}  // namespace

QString WhyUntrue(const AdmissionLetter& letter) {
  const QScopedValueRollback params(AdmissionParams);  // of the application in the window
  for (const Condition condition : ConditionsOf(letter.Code)) {
    if (const QString why = condition(letter); !why.isEmpty()) return why;
  }
  return IsOlderThanApplication(letter);
}
