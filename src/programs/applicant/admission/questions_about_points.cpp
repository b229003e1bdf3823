#include "programs/applicant/admission/questions_about_points.h"

#include <QScopedValueRollback>

#include "common/feature_switches.h"
#include "common/sql/sql_conditions.h"
#include "common/sql/statements.h"
#include "domain/applicants/applicant_records.h"
#include "domain/applicants/exam_summary.h"
#include "domain/applicants/exam_terms.h"
#include "domain/applicants/stored_result.h"
#include "domain/documents/delivery/code_list_texts.h"
#include "domain/documents/delivery/document_state.h"
#include "domain/letters/invitations/invitation.h"
#include "domain/rules/admission_parameters.h"
#include "domain/rules/admission_result_codes.h"
#include "domain/rules/application_result.h"
#include "platform/house.h"
#include "platform/one_of.h"
#include "programs/applicant/admission/listed_applications.h"
#include "programs/applicant/admission/school_points.h"
#include "programs/applicant/tests/points_and_grades.h"
#include "programs/applicant/tests/written_test_scoring.h"
#include "shell/faculty_parameters.h"
#include "shell/organisation_settings.h"

// The faculty's day for those who did not come may already be that of the next admission.
bool IsTooEarlyToDecide(Dataset& application) {
  const QString result = application["UVPR"].Text();
  return (result == "90" && !HaveStudiesBegun(application) &&
          Clock().date() < GetFacultyParams(application["UFAK"].Text()).uchD90) ||
         (AtInstallation(Settings().InstallationC) && !IsAdmittingResult(result));
}

// On an application p and its field f: what the term that the part has in the field says there.
static QString OfTerm(int part, QString TermColumns::*column) {
  QString choice = "decode(f.TERM" + QString::number(part);
  for (int term = 1; term <= kExamTerms; ++term)
    choice += ", " + QString::number(term) + ", p." + GetTermColumns(term).*column;
  return choice + ")";
}

// A part that the field has no more may have kept its term, and only foreigners sit the test of Czech.
static QString LacksPart(int part) {
  QString held;
  if (ExamPartsAreCoded) {
    held = R"(
       and exists (select 1 from UZKCASTI
                    where KOD = f.UZKCAST%1
                      and (nvl(TYP, '-') <> 'J'
                           or (select OOBC from OSOBA where OIDENT = p.UOIDENT) not in ('203', '703'))))";
  }
  return QString("p.UZK%1 is null and nvl(p.UZK%1UZN, 'N') <> 'A' and %2 < sysdate" + held)
      .arg(QString::number(part), OfTerm(part, &TermColumns::Date));
}

// The points of one day, committee or later round may be forgotten though others of the field have theirs. On a
// substitute day one or two of each field sit together. Of a few in all nobody may have come; and who has a full result
// there did not need the part.
static QString NobodyHasPointsOfTerm(const QString& points, const QString& day, const QString& room) {
  constexpr int kFew = 2;
  QStringList conditions;
  for (const char* of : { "p.UFID", "p.UFAK" }) {
    const QString term = QString(
                             "%3 || '/' || p.USKR || '/' || nvl(p.UBEH, '1') || '/' || "
                             "to_char(%1, 'YYYYMMDD') || '/' || %2")
                             .arg(day, room, of);
    conditions << QString(R"(%1 in (
         select %1 from PRIHLASKA p join FDOPARAM f on f.FID = p.UFID
          where %2 < sysdate and nvl(p.UZASTAVENEPRIJRIZ, 'N') <> 'A' and nvl(p.%3UZN, 'N') <> 'A' and %4
          group by %1
         having count(*) > %5 and count(p.%3) = 0 and count(decode(p.UVPR, '10', 1, '30', 1)) = 0))")
                      .arg(term, day, points, OfPresentAdmission("p."))
                      .arg(kFew);
  }
  return conditions.join(" or ");
}

static QString OfProtocol(int part) {
  return PointsInProtocol("p.UIDENT", "p.USKR", "'" + QString::number(part) + "'");
}

// Committees enter the points in their protocols, and answer sheets are read in late, after the office has taken over
// the others.
static QString AreNotTakenOver(int part) {
  return R"(coalesce(p.UREZC1, p.UREZC2, p.UREZC3, p.UREZC4) is null and p.UREZTXT2 in (select CTESTU from NUCHTEST)
       or )" +
         OfProtocol(part) + " is not null";
}

// If he had all points of the parts that he lacks, either of the recognised or of the others, or those that the
// committee has corrected since (PROTOKOL1 and so on). A part that only must be passed has none.
static bool MightPassWithPoints(Dataset& application, bool recognised) {
  if (AdmissionParams.LoadedFid != application["UFID"].Text()) LoadParamsOfApplication(application);
  const TAdmissionParams& field = AdmissionParams;
  EvaluatedApplication inputs = InputsOf(application);
  const QString result = EvaluateAdmission(inputs, field).Result;
  bool lacksPoints = false, climbs = recognised;  // where the order admits
  for (int part = 1; part <= kExamParts; ++part) {
    if (!field.Counted[part] || inputs.Recognised[part] != recognised) continue;
    const Field* corrected = application.FindField("PROTOKOL" + QString::number(part));
    if (inputs.Points[part] && corrected && !field.Percentile && corrected->AsNumber() > *inputs.Points[part]) {
      lacksPoints = climbs = true;
      inputs.Points.Set(part, corrected->AsNumber());
    }
    if (inputs.Points[part] || IsOneOf(field.Types[part], "AMNXFIJ")) continue;
    lacksPoints = true;
    inputs.Points.Set(part, MostPointsOf(part));
  }
  const bool ranked = climbs && field.ByOrder && !result.startsWith('9');  // else he has missed another part, too
  return lacksPoints && (ranked || EvaluateAdmission(inputs, field).Result != result);
}

// If he had these points, by their columns, from which parts of the examination may be computed.
static bool WouldChange(Dataset& application, const QVariantMap& won) {
  if (won.isEmpty()) return false;
  if (AdmissionParams.LoadedFid != application["UFID"].Text()) LoadParamsOfApplication(application);
  const QString result = EvaluateAdmission(InputsOf(application), AdmissionParams).Result;
  const auto back = qScopeGuard([&] { application.Cancel(); });
  for (const auto& [column, points] : won.asKeyValueRange()) application[column].Set(points);
  if (LimitsHoldFor(application)) FillDerivedPoints(application);
  return AdmissionParams.ByOrder || EvaluateAdmission(InputsOf(application), AdmissionParams).Result != result;
}

// The field, academic year and round in which an application competes. `table`: "p." before the columns.
static QString RoundOf(const QString& table) {
  return QString("%1UFID || '/' || %1USKR || '/' || nvl(%1UBEH, '1')").arg(table);
}

// Nobody need have an average of his school, and who has none gets no points for it. Where four of five of the field
// have theirs, it has been forgotten. One that is computed from the leaving examination is 0 then.
static QString LacksAverage(bool selects) {
  const auto lacks = [](const QString& table) {
    return QString(
               "(%1UZK8 is null or %1UZK8 = 0 and %1UPRS6 is null) and nvl(%1UZK8UZN, 'N') <> 'A' and nvl(%1UZASTAVENEPRIJRIZ, 'N') <> 'A'")
        .arg(table);
  };
  const QString examined = selects ? "" : "q.UVPR not in ('90', '91') and ";  // who did not come may have sent nothing
  return lacks("p.") + " and " + RoundOf("p.") + " in (select " + RoundOf("q.") + " from PRIHLASKA q where " +
         examined + OfPresentAdmission("q.") + " group by " + RoundOf("q.") + " having 5 * count(case when " +
         lacks("q.") + " then 1 end) <= count(*))";
}

static bool MightPassWithAverage(Dataset& application, bool selects) {
  if (AdmissionParams.LoadedFid != application["UFID"].Text()) LoadParamsOfApplication(application);
  const TAdmissionParams& field = AdmissionParams;
  if (!field.Counted[8] || !(IsOneOf(field.Types[8], "AMX") || DerivedParts(application).contains(8))) return false;
  EvaluatedApplication inputs = InputsOf(application);
  // Nobody gets a decision without the average that decides alone.
  if (!Examines(field, inputs.Citizenship) && !selects) return false;
  for (int part = 1; part <= kExamParts && selects; ++part) {  // who has not come to the first round does not go on
    const bool sits = field.Counted[part] && field.FirstRoundFlags[part] && !IsOneOf(field.Types[part], "AMNX");
    if (sits && !inputs.Points[part] && !inputs.Recognised[part]) return false;
  }
  inputs.Points.Set(8, MostPointsOf(8));
  const QString result = EvaluateAdmission(inputs, field).Result;
  return selects || result == "10" || (field.ByOrder && result == "30");
}

// Nobody stayed away from a part to which he was not invited, also when he has the points of others from another
// application, or when his letter named another day. One letter may call him to what he sits for several. Where most of
// the field have no invitation, they are called in another way.
static QString WasNotInvited() {
  const QString sent = R"(
         from DORUCOVANI d join PRIHLASKA a on a.UIDENT = d.UIDENT
        where d.TYPSOUBORU in ()" +
                       QuoteList(kExaminationInvitations.join(',')) + ") and d.DATUMODESLANI is not null and " +
                       NotCancelled("d");
  QStringList called, terms, named, missed;
  for (int term = 1; term <= kExamTerms; ++term) {
    const QString date = GetTermColumns(term).Date;
    called << "q." + date;
    terms << "a." + date;
    named << "nvl(trunc(j." + date + "), date '1900-01-01')";
  }
  for (int part = 1; part <= kExamParts; ++part) {
    missed << QString(R"(%1 and not exists (select 1%2
          and a.UOIDENT = p.UOIDENT and a.UFAK = p.UFAK and a.USKR = p.USKR
          and (a.UIDENT <> p.UIDENT and %3 in (%4)
               or a.UIDENT = p.UIDENT
                  and not exists (select 1
                                    from ZZZL_PRIHLASKA j
                                    join LMT_MASTER m on m.MASTER_ID = j.MASTER_ID
                                    left join LMT_MASTER n on n.MASTER_ID = j.NEXT_MASTER_ID
                                   where j.UIDENT = a.UIDENT and m.CAS <= d.KDY and (n.CAS is null or n.CAS > d.KDY)
                                     and trunc(%3) not in (%5)))))")
                  .arg(LacksPart(part), sent, OfTerm(part, &TermColumns::Date), terms.join(", "), named.join(", "));
  }
  return "(" + missed.join(" or ") + ") and " + RoundOf("p.") + " in (select " + RoundOf("q.") +
         " from PRIHLASKA q where coalesce(" + called.join(", ") +
         ") is not null and nvl(q.UZASTAVENEPRIJRIZ, 'N') <> 'A' and " + OfPresentAdmission("q.") + " group by " +
         RoundOf("q.") +
         " having 2 * count(case when q.UOIDENT || '/' || q.USKR not in (select a.UOIDENT || '/' || a.USKR" + sent +
         ") then 1 end) < count(*))";
}

// Those who would be refused as things are, and of whom the condition is true.
static QueryRows RefusedSoFar(const QSet<QString>& listed, const QString& condition, const QString& columns) {
  return Rows("select p.*" + columns + R"(
      from PRIHLASKA p join FDOPARAM f on f.FID = p.UFID
     where p.UVPR in ('20', '21', '30', '90', '91') and nvl(p.UZASTAVENEPRIJRIZ, 'N') <> 'A' and nvl(p.UNELZEPR, 'N') <> 'A' and ()" +
                  condition + ") and " + BetweenListed("p.UIDENT", listed) + " and " + OpenFileCondition("p.") +
                  " and not " + DecisionDispatched("p.UIDENT") + " order by p.UFID",
              {}, "Nepodařilo se zjistit, zda jsou zadány body ze všech zkoušek");
}

bool ConfirmMissingPoints(Dataset& list, bool selects) {
  QStringList missing;
  QString protocols;
  for (int part = 1; part <= kExamParts; ++part) {
    const QString number = QString::number(part), points = "UZK" + number;
    protocols += ", " + OfProtocol(part) + " PROTOKOL" + number;
    missing << QString(R"(
       %1 and (p.UFID || '/' || p.USKR || '/' || nvl(p.UBEH, '1') not in
               (select UFID || '/' || USKR || '/' || nvl(UBEH, '1') from PRIHLASKA where %2 is not null) or %3 or %4))")
                   .arg(LacksPart(part), points,
                        NobodyHasPointsOfTerm(points, OfTerm(part, &TermColumns::Date),
                                              OfTerm(part, &TermColumns::Room)),
                        AreNotTakenOver(part));
    // Who was absent elsewhere is refused whatever he gets here.
    missing << "p.UVPR in ('20', '30') and p." + points + " < " + OfProtocol(part);
  }
  const QSet<QString> listed = KeysOfListed(list);
  if (listed.isEmpty()) return true;
  const QScopedValueRollback params(AdmissionParams, {});  // those in use are of the application in the window
  QSet<QString> without;
  const auto add = [&](const QString& condition, const QString& columns, const std::function<bool(Dataset&)>& matters) {
    for (Dataset& application : RefusedSoFar(listed, condition, columns)) {
      const QString key = application["UIDENT"].Text();
      if (listed.contains(key) && (selects || !IsTooEarlyToDecide(application)) && matters(application)) without << key;
    }
  };
  const auto mightPass = [](Dataset& application) {
    // Some faculties refuse for too few points before they look whether a part is missing.
    const bool forPoints = QStringList{ "20", "30" }.contains(application["UVPR"].Text());
    return !forPoints || MightPassWithPoints(application, false);
  };
  add(missing.join(" or "), protocols, mightPass);
  // National tests have several terms, and each is read in for the persons before it is taken over into applications.
  add("(p.UOIDENT, p.USKR) in (select SCOIDENT, SCSKR from SCIOTEST)", {},
      [more = MorePointsFromTests()](Dataset& application) { return WouldChange(application, more(application)); });
  if (SameCode(Settings().FacultyCodeE, CurrentFaculty)) {
    // A right answer or a sheet may have been corrected since the points were computed.
    add("p.UREZTXT2 in (select CTESTU from NUCHTEST)", {}, [keys = LoadTestKeys()](Dataset& application) {
      return WouldChange(application, MorePointsFromSheet(application, keys));
    });
  }
  add(LacksAverage(selects), {}, [&](Dataset& application) { return MightPassWithAverage(application, selects); });
  if (!selects) add(WasNotInvited(), {}, mightPass);
  const QString consequence = selects ? "Výběr by tyto uchazeče pominul."
                                      : "Rozhodnutí by tyto uchazeče nepřijala, jako by se nedostavili nebo neuspěli.";
  return AskAboutApplicants(
      list, without,
      "Počet uchazečů, kterým chybějí body z části zkoušky, která už proběhla: %1\r\n%2\r\n\r\nBody zůstaly v protokolu nebo v načteném testu, z oboru či termínu je zatím nikdo nemá, není zadán průměr ze školy, nebo uchazeči neodešla pozvánka. " +
          consequence + " Chcete přesto pokračovat");
}

// Points of the application that are more than those of its protocol, which it never had: the committee has corrected
// them since they were taken over.
static QVariantMap LoweredByCommittee(Dataset& application) {
  QVariantMap lowered;
  for (int part = 1; part <= kExamParts; ++part) {
    const QString number = QString::number(part), column = "UZK" + number;
    const Field& corrected = application["PROTOKOL" + number];
    if (corrected.IsNull() || application[column + "UZN"].AsFlag() ||
        application[column].AsNumber() <= corrected.AsNumber())
      continue;
    if (Value("select 1 from ZZZL_PRIHLASKA where UIDENT = :ID and " + column + " = :POINTS",
              { { "ID", application["UIDENT"].Value() }, { "POINTS", corrected.Value() } })
            .isNull())
      lowered[column] = corrected.Value();
  }
  return lowered;
}

bool ConfirmLoweredPoints(Dataset& list) {
  const QSet<QString> listed = KeysOfListed(list);
  if (listed.isEmpty()) return true;
  QString protocols;
  QStringList lower;
  for (int part = 1; part <= kExamParts; ++part) {
    protocols += QString(", %1 PROTOKOL%2").arg(OfProtocol(part)).arg(part);
    lower << QString("p.UZK%1 > %2").arg(part).arg(OfProtocol(part));
  }
  const bool byTests = SameCode(Settings().FacultyCodeE, CurrentFaculty);
  if (byTests) lower << "p.UREZTXT2 in (select CTESTU from NUCHTEST)";
  const TestKeys keys = byTests ? LoadTestKeys() : TestKeys();
  const QScopedValueRollback params(AdmissionParams, {});  // those in use are of the application in the window
  QSet<QString> lowered;
  for (Dataset& application :
       Rows("select p.*" + protocols + R"(
      from PRIHLASKA p join FDOPARAM f on f.FID = p.UFID
     where p.UVPR = '10' and nvl(f.PERCENTIL, 'N') <> 'A' and nvl(p.UZASTAVENEPRIJRIZ, 'N') <> 'A' and ()" +
                lower.join(" or ") + ") and " + BetweenListed("p.UIDENT", listed) + " and " + OpenFileCondition("p.") +
                " and not " + DecisionDispatched("p.UIDENT") + " order by p.UFID",
            {}, "Nepodařilo se zjistit, zda mají přijatí body podle protokolů")) {
    const QString key = application["UIDENT"].Text();
    if (!listed.contains(key)) continue;
    if (WouldChange(application, LoweredByCommittee(application)) ||
        (byTests && WouldChange(application, FewerPointsFromSheet(application, keys))))
      lowered << key;
  }
  return AskAboutApplicants(
      list, lowered,
      "Počet přijatých uchazečů, kterým oprava v protokolu nebo testu snížila body, a v přihlášce zůstaly původní: %1\r\n%2\r\n\r\nS opravenými by přijati být nemuseli. Chcete přesto pokračovat");
}

static const QString kOrderFailure = "Nepodařilo se zjistit, zda přijetí odpovídá pořadí";

namespace {
struct Admitted {          // of one field, academic year and round
  int Places = 0;          // that are taken
  int Examined = 0;        // of those; the others are exceptions, which say nothing of whom the examination admits
  int Waiting = 0;         // of the examined, for their letter
  double LastPlace = 0;    // in the order
  double LeastPoints = 0;  // of the examined
  QDateTime FirstLetter = {};
};
}  // namespace

static QHash<QString, Admitted> AdmittedOfRounds(const QString& fields) {
  QHash<QString, Admitted> admitted;
  for (Dataset& round : Rows(QString(R"(
         select KOLO, count(*) OBSAZENO, count(PRIJAT) PRIJATI, count(PRIJAT) - count(DOPIS) CEKAJI,
                max(UPORADI) POSLEDNI, nvl(min(nvl2(UPORADI, UZK, null)), min(UZK)) NEJMENE, min(DOPIS) DOPIS
           from (select %1 KOLO, decode(UVPR, '10', 1) PRIJAT, decode(UVPR, '10', UPORADI) UPORADI,
                        decode(UVPR, '10', UZK) UZK,
                        (select min(nvl(d.KDY, d.DATUMODESLANI)) from DORUCOVANI d
                          where d.UIDENT = q.UIDENT and q.UVPR = '10' and d.TYPSOUBORU in ('ROZH', 'POZVZAP')
                            and %2) DOPIS
                   from PRIHLASKA q
                  where q.UFID in %4 and UVPR in ('10', '40', '50', '71', '79', '89') and %3)
          group by KOLO)")
                                 .arg(RoundOf("q."), NotCancelled("d"), OfPresentAdmission("q."), fields),
                             {}, kOrderFailure))
    admitted[round["KOLO"].Text()] = { .Places = round["OBSAZENO"].AsInt(),
                                       .Examined = round["PRIJATI"].AsInt(),
                                       .Waiting = round["CEKAJI"].AsInt(),
                                       .LastPlace = round["POSLEDNI"].AsNumber(),
                                       .LeastPoints = round["NEJMENE"].AsNumber(),
                                       .FirstLetter = round["DOPIS"].AsDate() };
  return admitted;
}

// His examination was later than the first letters, or his committee gave its points later. While others wait for
// their letter, the office has admitted for this run.
static bool IsLatecomer(Dataset& refused, const Admitted& admitted) {
  return admitted.Waiting == 0 && admitted.FirstLetter.isValid() && !refused["UZK"].IsNull() &&
         (refused["ZNAMO"].IsNull() || refused["ZNAMO"].AsDate() > admitted.FirstLetter);
}

// Whether his refusal would claim what is not true: that all who were admitted stood before him, and took all places.
static bool IsPassedOver(Dataset& refused, const Admitted& admitted) {
  const auto number = [&](const char* column) { return refused[column].AsNumber(); };
  const double limit = number("MINPRIJAT");
  const bool byOrder = refused["PRIJUCHPORADI"].Text() == "T", late = IsLatecomer(refused, admitted);
  // Without a limit and an order, as for doctoral studies, somebody chooses, at one faculty also among those who reach
  // the limit. He may have been forgotten for all, or for those whose points came after the first letters.
  const bool chosen =
      limit == 0 ? !byOrder : number("UZK") >= limit && SameCode(Settings().TwoPartFaculty, refused["UFAK"].Text());
  if (admitted.Examined == 0) return limit == 0 || chosen;
  if (chosen && late) return true;
  if (!byOrder) return false;
  const int places = limit == 0 ? refused["MAXUCH"].Text().trimmed().toInt() : 0;
  if (!refused["UPORADI"].IsNull()) return number("UPORADI") < admitted.LastPlace || number("MISTO") <= places;
  // Nobody is ranked, or he is not since his points were entered or put right. A latecomer may get one of the free
  // places.
  return number("UZK") > admitted.LeastPoints || (late && admitted.Places < places);
}

// The admitted are counted apart: a server without statistics would count them anew for each refused applicant.
bool ConfirmPassedOver(Dataset& list) {
  const QSet<QString> listed = KeysOfListed(list);
  if (listed.isEmpty()) return true;
  const QString fields = "(select UFID from PRIHLASKA where " + BetweenListed("UIDENT", listed) + ")";
  const QHash<QString, Admitted> admitted = AdmittedOfRounds(fields);
  const QString refusals =
      QString(R"(
         select p.UIDENT, p.UFAK, p.UZK, p.UPORADI, nvl(p.UPORADI2, p.UPORADI) MISTO, %1 KOLO,
                f.MINPRIJAT, f.PRIJUCHPORADI, f.MAXUCH, case when %2 then 'A' end NEPOSOUZEN,
                (select min((select m.CAS from LMT_MASTER m where m.MASTER_ID = j.MASTER_ID))
                   from ZZZL_PRIHLASKA j where j.UIDENT = p.UIDENT and j.UVPR = '30') ZNAMO
           from NUCHA p
           join FDOPARAM f on f.FID = p.UFID and nvl(f.DVOUOBOR, '1') <> '2'
          where p.UVPR = '30' and %3 and %4 and not %5 and %6)")
          .arg(RoundOf("p."), AwaitsTheOffice("p."), OfPresentAdmission("p."), OpenFileCondition("p."),
               DecisionDispatched("p.UIDENT"), BetweenListed("p.UIDENT", listed));
  QSet<QString> passedOver;
  for (Dataset& refused : Rows(refusals, {}, kOrderFailure)) {
    if (refused["NEPOSOUZEN"].AsFlag() || IsPassedOver(refused, admitted[refused["KOLO"].Text()]))
      passedOver << refused["UIDENT"].Text();
  }
  return AskAboutApplicants(
      list, passedOver,
      "Počet nepřijatých uchazečů, kteří se podle pořadí vejdou mezi přijaté, nebo v jejich oboru z čekajících na rozhodnutí není přijat nikdo" +
          QString(AtUniversity() ? "" : ", nebo je obor bez přijímací zkoušky") +
          ": %1\r\n%2\r\n\r\nChcete přesto pokračovat");
}

// Whoever gives such a part its points afterwards may forget one. Some faculties take it for a part that was missed.
bool ConfirmRecognisedParts(Dataset& list) {
  QStringList parts;
  for (int part = 1; part <= kExamParts; ++part) parts << QString("UZK%1UZN = 'A' and UZK%1 is null").arg(part);
  const QSet<QString> listed = KeysOfListed(list);
  if (listed.isEmpty()) return true;
  const QScopedValueRollback params(AdmissionParams, {});  // those in use are of the application in the window
  QSet<QString> withoutPoints;
  for (Dataset& application :
       Rows("select * from PRIHLASKA p where UVPR in ('20', '30', '90', '91') and (" + parts.join(" or ") + ") and " +
                BetweenListed("UIDENT", listed) + " and " + OfPresentAdmission() + " and " + OpenFileCondition() +
                " and not " + DecisionDispatched("p.UIDENT") + " order by UFID",
            {}, "Nepodařilo se zjistit, zda mají uznané části zkoušky body")) {
    const QString key = application["UIDENT"].Text();
    if (listed.contains(key) && !IsTooEarlyToDecide(application) && MightPassWithPoints(application, true))
      withoutPoints << key;
  }
  return AskAboutApplicants(
      list, withoutPoints,
      "Počet nepřijatých uchazečů, kteří nemají body za uznanou část zkoušky, takže se jim započetla nula: %1\r\n%2\r\n\r\nS body by mohli být přijati. Chcete přesto pokračovat");
}
