#include "programs/applicant/admission/listed_applications.h"

#include <QScopedValueRollback>

#include "common/feature_switches.h"
#include "common/program_kind.h"
#include "common/sql/sql_dialect.h"
#include "common/sql/statements.h"
#include "domain/agenda/agenda_list.h"
#include "domain/applicants/applicant_records.h"
#include "domain/applicants/exam_summary.h"
#include "domain/applicants/exam_terms.h"
#include "domain/applicants/stored_result.h"
#include "domain/documents/delivery/code_list_texts.h"
#include "domain/documents/delivery/document_state.h"
#include "domain/fees/payment_records.h"
#include "domain/filters/batch_dialog.h"
#include "domain/letters/dispatcher/admission_conditions.h"
#include "domain/letters/invitations/invitation.h"
#include "domain/rules/admission_parameters.h"
#include "domain/rules/admission_result_codes.h"
#include "domain/rules/application_result.h"
#include "platform/house.h"
#include "platform/one_of.h"
#include "programs/applicant/admission/school_points.h"
#include "programs/applicant/record/application_before_post.h"
#include "programs/applicant/window/list_commands.h"
#include "shell/faculty_parameters.h"
#include "shell/message_window.h"
#include "shell/organisation_settings.h"
#include "shell/session_state.h"

Event OpeningBatch(const std::function<TForm&()>& window, const std::function<void()>& start, const QString& refusal) {
  return WithApplication(
      [=](TFUchazec&) {
        if (!BroughtToFront(window())) start();
      },
      refusal);
}

QString NameOfListedApplicant(Dataset& listed) {
  return "Uchazeč: " + listed["UPRIJMENI"].Text() + " " + listed["UJMENO"].Text();
}

void WriteListedApplication(Dataset& listed, const QString& columns, const QVariantMap& values) {
  QVariantMap all = values;
  all.insert({ { "LOGIN", CurrentLogin }, { "ID", listed["UIDENT"].Value() } });
  const int written = Change("update PRIHLASKA set UDT = sysdate, UKDO = :LOGIN, " + columns +
                                 " where UIDENT = :ID and " + OpenFileCondition(),
                             all, "Nepodařil se zápis do databáze");
  if (written == 0) throw LeftOut{ "přihlášku mezitím někdo uzavřel nebo smazal" };
}

void ChangeListedApplication(Dataset& listed, const std::function<void(Dataset& application)>& change) {
  if (!ChangeApplication(listed["UIDENT"].AsInt(), change)) throw LeftOut{ "přihláška je uzamčena pro úpravy" };
}

static bool ConfirmOutdatedResultsOf(const QString& applications) {
  const int outdated =
      Value("select count(*) from NUCHA where UVPRPREPOCITAT = 'A' and " + OpenFileCondition() + " and " + applications,
            {}, "Nepodařilo se zjistit, zda jsou výsledky přepočítány")
          .toInt();
  return outdated == 0 ||
         AskYesNo(
             QString(
                 "Počet přihlášek, u nichž je nutno přepočítat výsledek přijímacího řízení: %1\r\nJejich celkové body nemusí odpovídat zkouškám. Chcete přesto pokračovat")
                 .arg(outdated),
             true);
}

bool ConfirmOutdatedResults() { return ConfirmOutdatedResultsOf(ShownListCondition()); }

bool ConfirmOutdatedResultsOfYear() {
  const QString ofFaculty = WorksForOneFaculty() ? " and UFAK = " + SqlLiteral(CurrentFaculty) : QString();
  return ConfirmOutdatedResultsOf(OfPresentAdmission() + ofFaculty);
}

QString OfPresentAdmission(const QString& table) {
  const TParamsF& faculty = GetFacultyParams();
  return QString("%1USKR >= decode(nvl(%1UBEH, '1'), '2', '%2', '%3')")
      .arg(table)
      .arg(faculty.uchSkR2)
      .arg(faculty.uchSkR);
}

bool ConfirmOutdatedPlaces() {
  if (!GetFacultyParams().uchPoradi) return true;
  const int outdated = Value(R"(
    select count(*) from NUCHA
     where UZK is not null and UPORADI is null and UFID || '/' || USKR || '/' || nvl(UBEH, '1') in
           (select UFID || '/' || USKR || '/' || nvl(UBEH, '1') from PRIHLASKA where UPORADI is not null) and )" +
                                 OpenFileCondition() + " and " + ShownListCondition(),
                             {}, "Nepodařilo se zjistit, zda pořadí odpovídá bodům")
                           .toInt();
  return outdated == 0 ||
         AskYesNo(
             QString(
                 "Počet přihlášek, které po změně bodů nemají pořadí: %1\r\nPořadí ostatních jim nemusí odpovídat, vygenerujte ho znovu. Chcete přesto pokračovat")
                 .arg(outdated),
             true);
}

static QSet<QString> KeysOf(Dataset& list) {
  QSet<QString> keys;
  for (int row = 0; row < list.Count(); ++row) {
    const Dataset::RowScope scope(list, row);
    keys << list["UIDENT"].Text();
  }
  return keys;
}

// A condition on the key of an application, so that a short list needs few rows. `listed` is not empty.
static QString BetweenListed(const QString& key, const QSet<QString>& listed) {
  const auto number = [](const QString& one) { return one.toLongLong(); };
  const auto [first, last] = std::ranges::minmax(listed, {}, number);
  return QString("%1 between %2 and %3").arg(key).arg(number(first)).arg(number(last));
}

bool IsTooEarlyToDecide(Dataset& application) {
  const QString result = application["UVPR"].Text();
  return (result == "90" && Clock().date() < GetFacultyParams(application["UFAK"].Text()).uchD90) ||
         (AtInstallation(Settings().InstallationC) && !IsAdmittingResult(result));
}

// Names those of the list whom the question is about. True at once where it has none of them.
static bool AskAboutListed(Dataset& list, const QSet<QString>& concerned, const QString& question) {
  constexpr qsizetype kNamed = 10;
  QStringList names;
  for (int row = 0; row < list.Count() && !concerned.isEmpty(); ++row) {
    const Dataset::RowScope scope(list, row);
    if (concerned.contains(list["UIDENT"].Text()))
      names << list["UPRIJMENI"].Text() + " " + list["UJMENO"].Text() + " (" + list["UIDENT"].Text() + ")";
  }
  return names.isEmpty() ||
         AskYesNo(question.arg(names.size())
                      .arg(names.mid(0, kNamed).join("\r\n") + (names.size() > kNamed ? "\r\n..." : "")),
                  true);
}

// The points of one day, committee or later round may be forgotten though others of the field have theirs. Of a few who
// were to sit together nobody may have come; and who has a full result there did not need the part.
static QString NobodyHasPointsOfTerm(const QString& points, const QString& day, const QString& room) {
  constexpr int kFew = 2;
  const QString term = QString(
                           "p.UFID || '/' || p.USKR || '/' || nvl(p.UBEH, '1') || '/' || "
                           "to_char(decode(%1), 'YYYYMMDD') || '/' || decode(%2)")
                           .arg(day, room);
  return QString(R"(%1 in (
         select %1 from PRIHLASKA p join FDOPARAM f on f.FID = p.UFID
          where decode(%2) < sysdate and nvl(p.UZASTAVENEPRIJRIZ, 'N') <> 'A' and nvl(p.%3UZN, 'N') <> 'A' and %4
          group by %1
         having count(*) > %5 and count(p.%3) = 0 and count(decode(p.UVPR, '10', 1, '30', 1)) = 0))")
      .arg(term, day, points, OfPresentAdmission("p."))
      .arg(kFew);
}

// Committees enter the points in their protocols, and answer sheets are read in late, after the office has taken over
// the others. A part that has partial exams gets its points once all of these have theirs.
static QString AreNotTakenOver(int part) {
  return QString(
             R"(coalesce(p.UREZC1, p.UREZC2, p.UREZC3, p.UREZC4) is null and p.UREZTXT2 in (select CTESTU from NUCHTEST)
       or (p.UIDENT, p.USKR) in (
         select UIDENT, USKR from NUCHZKOUS where UZKCIS = '%1' group by UIDENT, USKR
         having max(decode(ZKCAST, 0, BODY)) is not null
             or max(ZKCAST) > 0 and count(decode(ZKCAST, 0, null, 1)) = count(decode(ZKCAST, 0, null, BODY))))")
      .arg(part);
}

static QString PointsInProtocol(int part) {
  return QString(R"((select z.BODY from NUCHZKOUS z
                      where z.UIDENT = p.UIDENT and z.USKR = p.USKR and z.UZKCIS = '%1' and z.ZKCAST = 0))")
      .arg(part);
}

// Of a part of the field whose parameters are in use.
static double MostPointsOf(int part) {
  constexpr double kAnyNumber = 1e6;
  return AdmissionParams.MaxPartPoints[part] > 0 ? AdmissionParams.MaxPartPoints[part] : kAnyNumber;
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
  return lacksPoints && ((climbs && field.ByOrder) || EvaluateAdmission(inputs, field).Result != result);
}

// Nobody need have an average of his school, and who has none gets no points for it. Where four of five of the field
// have theirs, it has been forgotten. One that is computed from the leaving examination is 0 then.
static QString LacksAverage(bool selects) {
  const QString field = "%1UFID || '/' || %1USKR || '/' || nvl(%1UBEH, '1')";
  const QString lacks =
      "(%1UZK8 is null or %1UZK8 = 0 and %1UPRS6 is null) and nvl(%1UZK8UZN, 'N') <> 'A' and nvl(%1UZASTAVENEPRIJRIZ, 'N') <> 'A'";
  const QString examined = selects ? "" : "q.UVPR not in ('90', '91') and ";  // who did not come may have sent nothing
  return lacks.arg("p.") + " and " + field.arg("p.") + " in (select " + field.arg("q.") + " from PRIHLASKA q where " +
         examined + OfPresentAdmission("q.") + " group by " + field.arg("q.") + " having 5 * count(case when " +
         lacks.arg("q.") + " then 1 end) <= count(*))";
}

static bool MightPassWithAverage(Dataset& application, bool selects) {
  if (AdmissionParams.LoadedFid != application["UFID"].Text()) LoadParamsOfApplication(application);
  const TAdmissionParams& field = AdmissionParams;
  if (!field.Counted[8] || !(IsOneOf(field.Types[8], "AMX") || DerivedParts(application).contains(8))) return false;
  const bool decidesAlone = field.CountedExams + field.CountF + field.CountI + field.CountJ == 0;
  if (decidesAlone && !selects) return false;  // nobody gets a decision without it
  EvaluatedApplication inputs = InputsOf(application);
  for (int part = 1; part <= kExamParts && selects; ++part) {  // who has not come to the first round does not go on
    const bool sits = field.Counted[part] && field.FirstRoundFlags[part] && !IsOneOf(field.Types[part], "AMNX");
    if (sits && !inputs.Points[part] && !inputs.Recognised[part]) return false;
  }
  inputs.Points.Set(8, MostPointsOf(8));
  const QString result = EvaluateAdmission(inputs, field).Result;
  return selects || result == "10" || (field.ByOrder && result == "30");
}

// Nobody stayed away from an examination to which he was not invited. Where most of the field have no invitation, they
// are called in another way.
static QString WasNotInvited() {
  const QString field = "%1UFID || '/' || %1USKR || '/' || nvl(%1UBEH, '1')";
  const QString uninvited = R"(%1UOIDENT || '/' || %1USKR not in (
         select a.UOIDENT || '/' || a.USKR from DORUCOVANI d join PRIHLASKA a on a.UIDENT = d.UIDENT
          where d.TYPSOUBORU in ()" +
                            QuoteList(kExaminationInvitations.join(',')) + ") and d.DATUMODESLANI is not null and " +
                            NotCancelled("d") + ")";
  QStringList days, held;
  for (int term = 1; term <= kExamTerms; ++term) {
    days << "%1" + GetTermColumns(term).Date;
    held << "p." + GetTermColumns(term).Date + " < sysdate";
  }
  const QString called = "coalesce(" + days.join(", ") + ") is not null and nvl(%1UZASTAVENEPRIJRIZ, 'N') <> 'A'";
  return "p.UVPR in ('21', '90', '91') and coalesce(p.UZK1, p.UZK2, p.UZK3, p.UZK4, p.UZK5, p.UZK6, p.UZK7) is null and (" +
         held.join(" or ") + ") and " + QString(uninvited).replace("%1", "p.") + " and " +
         QString(field).replace("%1", "p.") + " in (select " + QString(field).replace("%1", "q.") +
         " from PRIHLASKA q where " + QString(called).replace("%1", "q.") + " and " + OfPresentAdmission("q.") +
         " group by " + QString(field).replace("%1", "q.") + " having 2 * count(case when " +
         QString(uninvited).replace("%1", "q.") + " then 1 end) < count(*))";
}

// Those who would be refused as things are, and of whom the condition is true.
static QueryRows RefusedSoFar(const QSet<QString>& listed, const QString& condition, const QString& columns = {}) {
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
    protocols += ", " + PointsInProtocol(part) + " PROTOKOL" + number;
    QString day = "f.TERM" + number, room = day;
    for (int term = 1; term <= kExamTerms; ++term) {
      const QString column = ", " + QString::number(term) + ", p.";
      day += column + GetTermColumns(term).Date;
      room += column + GetTermColumns(term).Room;
    }
    // A part that the field has no more may have kept its term.
    const QString held = ExamPartsAreCoded ? " and f.UZKCAST" + number + " is not null" : "";
    missing << QString(R"(
       p.%1 is null and nvl(p.%1UZN, 'N') <> 'A' and decode(%2) < sysdate
       and (p.UFID || '/' || p.USKR || '/' || nvl(p.UBEH, '1') not in
            (select UFID || '/' || USKR || '/' || nvl(UBEH, '1') from PRIHLASKA where %1 is not null) or %4 or %5)%3)")
                   .arg(points, day, held, NobodyHasPointsOfTerm(points, day, room), AreNotTakenOver(part));
    // Who was absent elsewhere is refused whatever he gets here.
    missing << "p.UVPR in ('20', '30') and p." + points + " < " + PointsInProtocol(part);
  }
  const QSet<QString> listed = KeysOf(list);
  if (listed.isEmpty()) return true;
  const QScopedValueRollback params(AdmissionParams, {});  // those in use are of the application in the window
  QSet<QString> without;
  for (Dataset& application : RefusedSoFar(listed, missing.join(" or "), protocols)) {
    // Some faculties refuse for too few points before they look whether a part is missing.
    const bool forPoints = QStringList{ "20", "30" }.contains(application["UVPR"].Text());
    const QString key = application["UIDENT"].Text();
    if (listed.contains(key) && (selects || !IsTooEarlyToDecide(application)) &&
        (!forPoints || MightPassWithPoints(application, false)))
      without << key;
  }
  for (Dataset& application : RefusedSoFar(listed, LacksAverage(selects))) {
    const QString key = application["UIDENT"].Text();
    if (listed.contains(key) && (selects || !IsTooEarlyToDecide(application)) &&
        MightPassWithAverage(application, selects))
      without << key;
  }
  if (!selects) {
    for (Dataset& application : RefusedSoFar(listed, WasNotInvited())) {
      const QString key = application["UIDENT"].Text();
      if (listed.contains(key) && !IsTooEarlyToDecide(application)) without << key;
    }
  }
  const QString consequence = selects ? "Výběr by tyto uchazeče pominul."
                                      : "Rozhodnutí by tyto uchazeče nepřijala, jako by se nedostavili nebo neuspěli.";
  return AskAboutListed(
      list, without,
      "Počet uchazečů, kterým chybějí body z části zkoušky, která už proběhla: %1\r\n%2\r\n\r\nBody zůstaly v protokolu nebo v načteném testu, z oboru či termínu je zatím nikdo nemá, není zadán průměr ze školy, nebo uchazeči neodešla pozvánka. " +
          consequence + " Chcete přesto pokračovat");
}

QSet<QString> AskWhoWasInvited(Dataset& list, const QString& type) {
  QString same = "decode(j.UFID, p.UFID, 1) = 1";
  for (int term = 1; term <= kExamTerms; ++term) {
    const TermColumns columns = GetTermColumns(term);
    for (const QString& column : { columns.Date, columns.Room })
      same += QString(" and decode(j.%1, p.%1, 1) = 1").arg(column);
  }
  // Whoever has brought his documents since gets his decision, and no other invitation to enrol.
  if (type.startsWith("POZVZAP")) same += " and 'N' in (nvl(p.UVZDELANI, 'N'), nvl(p.UPODKLADY, 'N'))";
  const QSet<QString> listed = KeysOf(list);
  if (listed.isEmpty()) return {};
  QSet<QString> invited;
  for (Dataset& application : Rows(R"(
    select d.UIDENT
      from DORUCOVANI d
      join PRIHLASKA p on p.UIDENT = d.UIDENT
      join ZZZL_PRIHLASKA j on j.UIDENT = p.UIDENT
      join LMT_MASTER m on m.MASTER_ID = j.MASTER_ID
      left join LMT_MASTER n on n.MASTER_ID = j.NEXT_MASTER_ID
     where d.TYPSOUBORU = :TYPE and d.DATUMODESLANI is not null
       and m.CAS <= d.KDY and (n.CAS is null or n.CAS > d.KDY) and )" +
                                       same + " and " + OfPresentAdmission("p.") + " and " + NotCancelled("d") +
                                       " and " + BetweenListed("d.UIDENT", listed),
                                   { { "TYPE", type } }, "Nepodařilo se zjistit, kdo už byl pozván"))
    invited << application["UIDENT"].Text();
  invited.intersect(listed);
  if (invited.isEmpty() ||
      AskYesNo(
          QString(
              "Počet uchazečů, kteří už pozvánku dostali a od té doby se jim termíny nezměnily: %1\r\nPo odpovědi Ne se vynechají. Chcete ji vytvořit znovu i jim")
              .arg(invited.size()),
          true))
    return {};
  return invited;
}

bool ConfirmPassedOver(Dataset& list) {
  // One faculty admits nobody by his points alone, so that a limit does not tell that the bulk admission took place. Of
  // whose points were put right after the ranking only they can tell, since he has no place.
  const QVariantMap values{ { "BY_HAND", Settings().TwoPartFaculty } };
  QSet<QString> better;
  for (Dataset& application : Rows(R"(
         select p.UIDENT
           from NUCHA p
           join FDOPARAM f on f.FID = p.UFID and nvl(f.DVOUOBOR, '1') <> '2'
           left join (select UFID, USKR, nvl(UBEH, '1') BEH, max(UPORADI) POSLEDNI, min(nvl2(UPORADI, UZK, null)) NEJMENE
                        from PRIHLASKA where UVPR = '10' group by UFID, USKR, nvl(UBEH, '1')) a
             on a.UFID = p.UFID and a.USKR = p.USKR and a.BEH = nvl(p.UBEH, '1')
          where p.UVPR = '30'
            and (f.PRIJUCHPORADI = 'T' and (p.UPORADI < a.POSLEDNI or p.UPORADI is null and p.UZK > a.NEJMENE
                                            or a.UFID is null and nvl(f.MINPRIJAT, 0) = 0)
                 or a.UFID is null and p.UFAK = :BY_HAND and p.UZK >= f.MINPRIJAT) and )" +
                                       OfPresentAdmission("p.") + " and " + OpenFileCondition("p.") + " and not " +
                                       DecisionDispatched("p.UIDENT"),
                                   values, "Nepodařilo se zjistit, zda přijetí odpovídá pořadí"))
    better << application["UIDENT"].Text();
  return AskAboutListed(
      list, better,
      "Počet nepřijatých uchazečů, kteří mají ve svém oboru lepší pořadí než některý z přijatých, nebo v něm není přijat nikdo: %1\r\n%2\r\n\r\nChcete přesto pokračovat");
}

// Whoever gives such a part its points afterwards may forget one.
bool ConfirmRecognisedParts(Dataset& list) {
  QStringList parts;
  for (int part = 1; part <= kExamParts; ++part) parts << QString("UZK%1UZN = 'A' and UZK%1 is null").arg(part);
  const QSet<QString> listed = KeysOf(list);
  if (listed.isEmpty()) return true;
  const QScopedValueRollback params(AdmissionParams, {});  // those in use are of the application in the window
  QSet<QString> withoutPoints;
  for (Dataset& application :
       Rows("select * from PRIHLASKA p where UVPR in ('20', '30') and (" + parts.join(" or ") + ") and " +
                BetweenListed("UIDENT", listed) + " and " + OfPresentAdmission() + " and " + OpenFileCondition() +
                " and not " + DecisionDispatched("p.UIDENT") + " order by UFID",
            {}, "Nepodařilo se zjistit, zda mají uznané části zkoušky body")) {
    const QString key = application["UIDENT"].Text();
    if (listed.contains(key) && MightPassWithPoints(application, true)) withoutPoints << key;
  }
  return AskAboutListed(
      list, withoutPoints,
      "Počet nepřijatých uchazečů, kteří nemají body za uznanou část zkoušky, takže se jim započetla nula: %1\r\n%2\r\n\r\nS body by mohli být přijati. Chcete přesto pokračovat");
}

// On an attachment: he has handed it in, and nobody has decided on it, or somebody has taken that back.
static const QString kUnjudged = "nvl(a.UPSCHVALENO, 'N') = 'N' and a.UPSTORNO is null";

// The reason that the others of the list get may be that they have handed in nothing. Where somebody has supplied all
// his documents, it is another one.
bool ConfirmReasonWithUnjudged(Dataset& list) {
  const QString failure = "Nepodařilo se zjistit, zda jsou posouzeny předložené podklady";
  if (Value("select count(*) from NUCHA where UPODKLADY = 'A' and " + ShownListCondition(), {}, failure).toInt() > 0)
    return true;
  QSet<QString> waiting;
  for (Dataset& application : Rows(R"(
         select p.UIDENT
           from PRIHLASKA p
           join UPPRILOHA a on a.UPUIDENT = p.UIDENT and a.UPSKR = p.USKR
           join FDOP2PRILOHY on FPID = p.UFID and FPTYP = a.UPPAPLIKACE and FPPOVINNA <> '0'
          where nvl(p.UPODKLADY, 'N') <> 'A' and nvl(p.UNELZEPR, 'N') <> 'A'
            and nvl(p.UVPR, '90') not in ('10', '40', '50', '71', '79', '89') and )" +
                                       kUnjudged + " and " + OfPresentAdmission("p.") + " and " +
                                       OpenFileCondition("p.") + " and not " + DecisionDispatched("p.UIDENT"),
                                   {}, failure))
    waiting << application["UIDENT"].Text();
  return AskAboutListed(
      list, waiting,
      "Počet uchazečů, jejichž předložené povinné přílohy zatím nikdo neposoudil: %1\r\n%2\r\n\r\nDůvod nepřijetí by dostali i oni. Chcete přesto pokračovat");
}

// The proof of the former education may be asked of nobody when he applies. Nor need the university's own graduates
// submit their diplomas, as the invitation to enrol tells them. What is handed in for one application counts for the
// others of the kind once it is approved, and so does what the study office gets from those who were transferred
// without it. Where the education is ticked by hand, that may be forgotten after a diploma was compared with its
// original; foreign education that the faculty assesses awaits its result. One faculty admits by the documents alone.
bool ConfirmUnjudgedDocuments(Dataset& list, bool invites) {
  const QString diploma = "decode(o.UDRUH, 'B', 'DSS', 'M', 'DSS', 'N', 'DVS', 'D', 'DVS')";
  const QSet<QString> listed = KeysOf(list);
  if (listed.isEmpty() || (invites && !SameCode(Settings().DocumentsFaculty, CurrentFaculty))) return true;
  QSet<QString> waiting;
  for (Dataset& application : Rows(R"(
    select p.UIDENT, p.UFAK, p.USKR, p.UBEH, p.USIDENT, p.UVPR, min(s.DEN) PREDLOZENO
      from PRIHLASKA p
      join (select o.UIDENT, a.UPPDVLOZENI DEN
              from UPPRILOHA a
              join PRIHLASKA w on w.UIDENT = nvl(a.UPUIDENT, (select min(UIDENT) from PRIHLASKA where USIDENT = a.UPSIDENT))
                              and (w.USKR = a.UPSKR or a.UPUIDENT is null)
              join PRIHLASKA o on o.UOIDENT = w.UOIDENT and o.USKR = w.USKR
                              and (o.UIDENT = w.UIDENT
                                   or o.UFAK = w.UFAK and o.UDRUH = w.UDRUH
                                      and a.UPPAPLIKACE in (select KOD from TYPYPRILOH where SPOLFAKDRUH = 'T'))
             where (a.UPPAPLIKACE in (select FPTYP from FDOP2PRILOHY where FPID = o.UFID and FPPOVINNA <> '0')
                    or nvl(o.UVZDELANI, 'N') <> 'A'
                       and a.UPPAPLIKACE = )" +
                                       diploma + R"()
               and )" + kUnjudged + R"(
               and not exists (select 1 from UPPRILOHA other
                                where other.UPUIDENT = o.UIDENT and other.UPSKR = o.USKR
                                  and other.UPPAPLIKACE = a.UPPAPLIKACE and other.UPSCHVALENO = 'A'
                                  and other.UPSTORNO is null)
            union all
            select o.UIDENT, a.UPPDVLOZENI
              from UPPRILOHA a
              join PRIHLASKA o on o.UIDENT = a.UPUIDENT and o.USKR = a.UPSKR
             where nvl(o.UVZDELANI, 'N') <> 'A' and a.UPPAPLIKACE = )" +
                                       diploma + R"(
               and a.UPSCHVALENO = 'A' and nvl(a.UPOVERENO, 'N') <> 'N' and a.UPSTORNO is null
               and nvl(o.UABSSS_ZAHRDOKLAD, '-') <> '25' and nvl(o.UABSVS_ZAHRDOKLAD, '-') <> '60'
            union all
            select o.UIDENT, nvl((select z.DZADOST from UZADOSTI z where z.ID = v.PIDZADOSTI), v.PDT)
              from VZDELANIPRED v
              join PRIHLASKA o on o.UOIDENT = v.PUOIDENT and o.UFAK = v.PUFAK and o.USKR = v.PUSKR
             where nvl(v.PVYSL, 'X') = 'X' and nvl(o.UVZDELANI, 'N') <> 'A'
               and (nvl(v.PUHRADA, 'N') <> 'N'
                    or exists (select 1 from PRIHLASKA own join POPLATKY on PIDENT = own.UIDENT
                                where own.UOIDENT = v.PUOIDENT and own.UFAK = v.PUFAK and own.USKR = v.PUSKR
                                  and TYP = 'XNOSTRI' and STAV = 'F')
                    or exists (select 1 from PRIHLASKA own
                                where own.UOIDENT = v.PUOIDENT and own.UFAK = v.PUFAK and own.USKR = v.PUSKR and )" +
                                       HasUnpairedPayment("own.UIDENT", "TYP = 'XNOSTRI'") + R"())
            union all
            select o.UIDENT, g.SDSTAV
              from PRIHLASKA o
              join STUDIUM g on g.SOIDENT = o.UOIDENT and g.SSTAV = 'A'
             where o.UDRUH in ('N', 'D') and nvl(o.UVZDELANI, 'N') <> 'A'
               and g.SDRUH in (decode(o.UDRUH, 'D', 'M', 'B'), 'M', 'N', 'D')) s
        on s.UIDENT = p.UIDENT
     where (p.UVPR in ('10', '40', '50', '71', '79', '89')
            or p.UVPR = '21' and p.UFAK = :BY_DOCUMENTS and nvl(p.UNELZEPR, 'N') <> 'A')
       and (nvl(p.UPODKLADY, 'N') <> 'A' or nvl(p.UVZDELANI, 'N') <> 'A')
       and )" + OpenFileCondition("p.") +
                                       " and not " + DecisionDispatched("p.UIDENT") + " and " +
                                       BetweenListed("p.UIDENT", listed) +
                                       " group by p.UIDENT, p.UFAK, p.USKR, p.UBEH, p.USIDENT, p.UVPR",
                                   { { "BY_DOCUMENTS", Settings().DocumentsFaculty } },
                                   "Nepodařilo se zjistit, zda jsou posouzeny předložené podklady")) {
    const QDate deadline = GetFacultyParams(application["UFAK"].Text()).uchDPodklady, today = Clock().date();
    const QDate submitted = application["PREDLOZENO"].AsDay();
    const QString key = application["UIDENT"].Text();
    if (!listed.contains(key) || !submitted.isValid()) continue;
    if (application["UVPR"].Text() == "21") waiting << key;  // refused before any deadline
    if (invites || !deadline.isValid() || deadline > today) continue;
    const DaysForDocuments given = DaysInLetters(application);
    const QDate byLetters = std::max(given.Called, given.Invited);  // until then nobody is refused
    if (!(byLetters.isValid() && byLetters >= today) && submitted <= std::max(deadline, byLetters)) waiting << key;
  }
  return AskAboutListed(
      list, waiting,
      "Počet uchazečů, kteří předložili povinné podklady včas, nebo tu vystudovali předchozí stupeň, a nikdo to zatím neposoudil: %1\r\n%2\r\n\r\nRozhodnutí by tyto uchazeče pro chybějící podklady nepřijala. Chcete přesto pokračovat");
}

QStringList ListShare::GroupOf(Dataset& listed) const {
  QStringList group;
  for (const QString& column : watched_) group << column + "=" + listed[column].Text();
  return group;
}

bool ListShare::Begin(const ListWalk& walk, Dataset& list, const QStringList& entries) {
  watched_ = walk.StopAtChangeOf;
  const bool goesOn = open_ && !walk.FromFirst && entries == entries_ && GroupOf(list) == group_;
  if (!goesOn) Taken = 0;
  entries_ = entries;
  open_ = false;
  return goesOn;
}

void ListShare::Reach(Dataset& listed) {
  group_ = GroupOf(listed);
  reached_ = listed["UIDENT"].Text();
}

bool ListShare::End(const WalkEnd& end, Dataset& list, bool finished) {
  if (end.Why == WalkEnd::Finished || !list.Active() || list.Empty()) return false;
  if (end.Why == WalkEnd::Failed) list.Locate({ "UIDENT" }, { reached_ });
  const bool undone = list["UIDENT"].Text() == reached_;
  open_ = undone || !finished;
  return undone;
}
