#include "domain/documents/delivery/document_state.h"

#include <QRegularExpression>

#include "common/program_kind.h"
#include "common/sql/statements.h"
#include "common/sql/transactions.h"
#include "common/text/text_functions.h"
#include "domain/appeals/appeal_record.h"
#include "domain/documents/delivery/decision_links.h"
#include "domain/requests/review_request_rules.h"
#include "domain/rules/application_result.h"
#include "shell/organisation_settings.h"

static QString OwnerColumn() { return AgendaLetter() + QString("IDENT"); }

// ---- whose it is

// The value of REKTORATNI that the user's own documents have; none where all are his.
static std::optional<bool> OwnSide() {
  if (RunningProgram == 'O') return true;
  if (!IsMultiFaculty) return {};
  if (!WorksForWholeInstallation()) return false;
  return AtUniversity() ? std::optional(true) : std::nullopt;
}

bool IsOwnDocument(Dataset& row) {
  const std::optional<bool> side = OwnSide();
  return !side || *side == row["REKTORATNI"].AsFlag();
}

QString OwnDocuments(const QString& alias) {
  const std::optional<bool> side = OwnSide();
  return side ? QString("nvl(%1.REKTORATNI, 'N') = '%2'").arg(alias, *side ? "A" : "N") : "1 = 1";
}

bool IsDecisionOfRectorate(int deliveryId) {
  QueryRows document = Rows("select TYPSOUBORU from DORUCOVANI where ID = :ID", { { "ID", deliveryId } });
  if (IsLetterOnAppeal(document["TYPSOUBORU"].Text())) return true;
  if (WorksForOneFaculty()) return false;
  return !Value(R"(
      select 1 from DORUCOVANI d join SPREZKUMY z on z.ID = d.ID_SPREZKUMY
       where d.ID = :ID and z.VYSLEDEKR in ('M', 'N', 'V') and )" +
                    BarsOtherAnswer("d"),
                { { "ID", deliveryId } })
              .isNull();
}

// ---- whether it is in force

QString NotCancelled(const QString& alias) {
  return QString("exists (select 1 from PLATNE_PISEMNOSTI valid where valid.ID = %1.ID)").arg(alias);
}

QString CameAsFile(const QString& alias) {
  return QString("(instr(%1.IMPORTFILENAME, %1.%2 || '_' || %1.TYPSOUBORU || '_') <> 1)").arg(alias, OwnerColumn());
}

QString WrittenByOffice(const QString& alias) {
  return QString(R"(
    (%1.IMPORTFILENAME is not null and %2
     and not (instr(%1.IMPORTFILENAME, %1.TYPSOUBORU || '-') = 1 and instr(%1.IMPORTFILENAME, '_D-') > 0)))")
      .arg(alias, CameAsFile(alias));
}

QString InLegalForce(const QString& alias) {
  return QString(R"(
    (nvl(%1.PRAVNIMOC, 'N') = 'A'
     or exists (select 1 from DORUCOVANI r
                 where r.%2 = %1.%2 and r.PRAVNIMOC = 'A'
                   and r.SPSLVYPRAVENIIDENT like 'PISEMNOST-%-' || to_char(%1.ID) || '-v%')))")
      .arg(alias, OwnerColumn());
}

// On a day: that of an appeal which came when the document had left. An applicant may read his result on the web and
// appeal before a letter that came back reaches him.
static QString SinceItLeft(const QString& day, const QString& alias) {
  return QString("(%1 >= trunc(%2.DATUMODESLANI) or not %3)").arg(day, alias, IsFirstDispatch(alias));
}

// The rectorate has refused an appeal against it that came in time: an applicant's, or a student's against the
// faculty's answer to his request. An applicant's that was late, inadmissible or taken back leaves the decision its
// day.
static QString UpheldOnAppeal(const QString& alias) {
  return QString(R"(
    (%1.TYPSOUBORU in ('ROZH', 'ROZHD', 'USNENP', 'USNEPP', 'USNEZP', 'USNEZR')
     and exists (select 1 from UPREZKUM appeal
                  where appeal.UPUIDENT = %1.UIDENT and appeal.UPNEPLATNY <> 'A' and appeal.UPZVEREJNIT = 'A'
                    and instr(appeal.UPVYSLEDEK || appeal.UPZRUSENOVPR || appeal.UPVYRAZEN || appeal.UPMAVADY
                              || appeal.UPZPETVZETI || appeal.UPIROPOZD || appeal.UPIRNEOPR || appeal.UPIRCHYBI
                              || appeal.UPIRNENI || '-', 'A') = 0
                    and %2)
     or %1.KLADNEROZH in ('M', 'N') and nvl(%1.REKTORATNI, 'N') <> 'A'
        and exists (select 1 from SPREZKUMY own
                     where own.ID = %1.ID_SPREZKUMY and own.VYSLEDEKF in ('M', 'N') and own.VYSLEDEKR in ('M', 'N'))))")
      .arg(alias, SinceItLeft("appeal.UPDPRIJETI", alias));
}

// The day may be typed at the student's request. Nobody can appeal against the rectorate's decision itself. One that
// nobody has collected has only the day from which it counts as delivered. One that granted the appeal, before that was
// corrected, has upheld nothing: the correction counts.
static QString DayOfUpholding(const QString& alias) {
  return QString(R"(
    case when %3
         then nvl((select own.DNABYTI from SPREZKUMY own where own.ID = %1.ID_SPREZKUMY),
                  (select min(nvl(answer.DATUMDORUCENI, answer.DATUMPRAVNIMOCI)) from DORUCOVANI answer
                    where (answer.UIDENT = %1.UIDENT and answer.TYPSOUBORU in ('ROZHOD', 'ROZHO2')
                           or answer.ID_SPREZKUMY = %1.ID_SPREZKUMY and answer.REKTORATNI = 'A')
                      and nvl(answer.KLADNEROZH, 'N') <> 'A' and %2)) end)")
      .arg(alias, NotCancelled("answer"), UpheldOnAppeal(alias));
}

// On a request that came through the filing office: an appeal against the faculty's answer to another one.
static QString IsAppealOfItsOwn(const QString& request, const QString& answer) {
  return QString(R"(
    (%2.TYPSOUBORU in ('ROZHUP', 'ROZHNT', 'ROZHMO') and %1.UIDENT = %2.UIDENT and %1.TYP = 'J'
     and %1.SPSLPODID is not null and %3))")
      .arg(request, answer, SinceItLeft(request + ".DZADOST", answer));
}

// What hangs on the notice board has the day of its delivery there. Only then begins the time to appeal: 15 days of an
// applicant and of whoever is charged, 30 of a student. Against what the rectorate has answered nobody can.
static QString DayWithoutAppeal(const QString& alias) {
  return QString(R"(
    case when %1.SPSLVYPRAVENO = 'U' and %1.DATUMPRAVNIMOCI = %1.DATUMDORUCENI and %1.DATUMVZDANI is null
              and %1.TYPSOUBORU not in ('ROZHOD', 'ROZHO2')
              and (nvl(%1.REKTORATNI, 'N') <> 'A' or %1.ID_SPREZKUMY is null)
         then %1.DATUMDORUCENI + case when %1.UIDENT is null and %1.TYPSOUBORU <> 'ROZP' then 30 else 15 end
         else %1.DATUMPRAVNIMOCI end)")
      .arg(alias);
}

// When the rectorate has refused an appeal, its decision brings the first one into force, also before the time to
// appeal is over. Of an applicant's appeal about a request only the day of that decision is known.
QString DayOfLegalForce(const QString& alias) {
  return QString(R"(
    case when %1.DATUMPRAVNIMOCI is null then null else nvl(%2,
      greatest(%4, nvl((select max(decode(z.TYP, 'J', z.DVYSLEDEKZ, z.DVYSLEDEKPR)) from UZADOSTI z
                         where z.ID = %1.ID_ZADOSTI and z.PREZKUM = 'A' and z.VYSLEDEKPR = 'Z'
                            or z.VYSLEDEKZ = 'Z' and nvl(%1.KLADNEROZH, 'N') = 'N' and %3), %1.DATUMPRAVNIMOCI))) end)")
      .arg(alias, DayOfUpholding(alias), IsAppealOfItsOwn("z", alias), DayWithoutAppeal(alias));
}

QString IsDayOutdated(const QString& alias) {
  return "(" + UpheldOnAppeal(alias) + " and trunc(" + DayOfUpholding(alias) + ") <> trunc(" + alias +
         ".DATUMPRAVNIMOCI))";
}

// On a document, and a row "review" of SPREZKUMY against it. An appeal against the end of a study that came over the
// web names its decision only when somebody has opened and saved it.
static QString IsReviewOf(const QString& alias) {
  return QString(R"(
    (review.IDENT = %1.SIDENT and review.STAV <> '9'
     and (review.IDPUVDOC = %1.ID or %1.SPSLVYPRAVENIIDENT like 'PISEMNOST-%-' || to_char(review.IDPUVDOC) || '-v%'
          or review.IDPUVDOC is null and review.TYP = 'F' and %1.TYPSOUBORU = 'ROZUKS'
             and nvl(review.OBDRZENO, sysdate) >= trunc(%2))))")
      .arg(alias, DayOfLeaving(alias));
}

// An annulment ends the first decision only. A student asks for a review of his by a request that names it, or the
// request that was refused, or granted in part, goes on to the rectorate itself; the rectorate's answer counts. While
// it has the request, or when it has returned it for a new decision, there is none, nor when the faculty has granted
// more itself. An applicant's appeal against such an answer stands at his request, or came through the filing office as
// one of its own. An answer that the office has written itself, as every refusal of a waiver, names no request. The
// review of a fee's decision is kept at the fee; one that lowers or defers the fee lets it stand.
QString NotAppealed(const QString& alias) {
  const QString answered = R"((%1.ID_ZADOSTI is null and %2.UIDENT = %1.UIDENT
                               and %2.TYP = decode(%1.TYPSOUBORU, 'ROZHUP', 'U', 'ROZHNT', 'N', 'M')))";
  return QString(R"(
    (not exists (select 1 from SPREZKUMY review
                  where %4
                    and case when nvl(review.VYSLEDEKR, 'X') <> 'X' then review.VYSLEDEKR
                             when review.STAV in ('3', '4', '5') then 'X'
                             when nvl(review.VYSLEDEKF, 'X') <> 'X' then review.VYSLEDEKF
                             when review.STAV in ('8', '10', '13') then 'N' else 'X' end <> 'N')
     and (nvl(%1.KLADNEROZH, '-') not in ('M', 'N')
          or not exists (select 1 from SPREZKUMY own
                          where own.ID = %1.ID_SPREZKUMY
                            and (%5 or nvl(own.VYSLEDEKR, 'X') = 'X' and (own.STAV in ('3', '4', '5') or %6))))
     and (%1.TYPSOUBORU <> 'ROZP'
          or not exists (select 1 from POPREZKUM review
                          where review.ID = (select max(newest.ID) from POPREZKUM newest
                                              where newest.POPID = %1.POPLATEKID and nvl(newest.NEOPRAVNENA, 'N') <> 'A')
                            and (review.ROZREKTORA in ('P', 'Z')
                                 or review.DROZHODNUTI is null and review.ROZREKTORA is null)))
     and (%1.TYPSOUBORU not in ('ROZHUP', 'ROZHNT', 'ROZHMO')
          or nvl(%1.KLADNEROZH, '-') <> 'N'
             and not exists (select 1 from UZADOSTI refused where %2 and refused.VYSLEDEKZ in ('Z', 'K'))
          or not exists (select 1 from UZADOSTI z
                          where z.ID = %1.ID_ZADOSTI and z.VYSLEDEKZ = 'S'
                             or (z.ID = %1.ID_ZADOSTI or %3) and z.PREZKUM = 'A' and nvl(z.VYSLEDEKPR, 'X') in ('X', 'S')
                             or nvl(z.VYSLEDEKZ, 'X') in ('X', 'S') and %7))
     and (%1.TYPSOUBORU not in ('ROZH', 'ROZHD', 'USNENP', 'USNEPP', 'USNEZP', 'USNEZR')
          or not exists (select 1 from (select UIDENT, UPREZKUM, UVPRPREZKUM from PRIHLASKA
                                        union all
                                        select UIDENT, UPREZKUM, UVPRPREZKUM from AUCHA
                                         where UIDENT not in (select UIDENT from PRIHLASKA)) p
                          where p.UIDENT = %1.UIDENT and p.UPREZKUM = 'A'
                            and (nvl(p.UVPRPREZKUM, 'X') in ('X', 'D', 'P', 'R')
                                 or p.UVPRPREZKUM in ('M', 'Z') and %1.TYPSOUBORU = 'ROZH')))))")
      .arg(alias, answered.arg(alias, "refused"), answered.arg(alias, "z"), IsReviewOf(alias),
           GrantsMoreThan(alias, "own.VYSLEDEKR"), GrantsMoreThan(alias, "own.VYSLEDEKF"),
           IsAppealOfItsOwn("z", alias));
}

QString AwaitsAnswerOfRector(const QString& alias) {
  return QString(R"(
    (%1.TYPSOUBORU = 'ROZP'
     and exists (select 1 from POPREZKUM review
                  where review.ID = (select max(newest.ID) from POPREZKUM newest
                                      where newest.POPID = %1.POPLATEKID and nvl(newest.NEOPRAVNENA, 'N') <> 'A')
                    and review.DDORUCENI is null
                    and trunc(review.DPODATELNA) between trunc(%1.DATUMODESLANI) and %2)))")
      .arg(alias, DayWithoutAppeal(alias));
}

QString MayComeIntoForce(const QString& alias) {
  return '(' + NotAppealed(alias) + " and not " + AwaitsAnswerOfRector(alias) +
         " and not exists (select 1 from SPREZKUMY review where review.DNABYTI is null and " + VerdictOn("review") +
         " = 'N' and " + IsReviewOf(alias) + ") and (not " + UpheldOnAppeal(alias) + " or " + DayOfUpholding(alias) +
         " is not null))";
}

void HoldBackAppealed(const Where& documents) {
  Change("update DORUCOVANI d set PRAVNIMOC = 'N' where PRAVNIMOC = 'A' and " + documents.Text + " and not " +
             MayComeIntoForce("d"),
         documents.Values);
}

// One that still waits is replaced for some months, also after a better call.
QString OfFormerProcedure(const QString& alias) {
  return QString(R"(
    (%1.TYPSOUBORU = 'ROZUKS'
     and exists (select 1 from DORUCOVANI newer
                  where newer.SIDENT = %1.SIDENT and newer.TYPSOUBORU = 'VYZVY'
                    and %2 > nvl(%1.DATUMODESLANI, add_months(%1.KDY, 3))
                    and %4 and %3)))")
      .arg(alias, DayOfLeaving("newer"), NotCancelled("newer"), IsFirstDispatch("newer"));
}

QString WaitsForRecordsService(const QString& alias) {
  return QString("(%1.SPSLVYPRAVENI <> 'X' and %1.DATUMVYPRAVENI is null and %1.SPSLVYPRAVENIIDENT is null)")
      .arg(alias);
}

QString DayOfLeaving(const QString& alias) {
  return QString(AtUniversity() ? "%1.DATUMODESLANI" : "nvl(%1.DATUMODESLANI, %1.KDY)").arg(alias);
}

// Letters of the autumn are still put right in the first weeks of the new year. Courses and a second round belong to
// the academic year that runs.
QString PostedInFormerYear(const QString& alias) {
  if (AtUniversity()) return "1 = 0";
  return QString(R"(
    (%1.KDY < add_months(sysdate, -3)
     and not exists (select 1 from PRIHLASKA own
                      where own.UIDENT = %1.UIDENT
                        and own.USKR >= case when own.UDRUH in ('B', 'D', 'M', 'N') and nvl(own.UBEH, '1') <> '2'
                                             then to_char(sysdate, 'YYYY')
                                             else to_char(add_months(sysdate, -8), 'YYYY') end)))")
      .arg(alias);
}

bool IsCancelled(int deliveryId) {
  return Value("select 1 from DORUCOVANI d where d.ID = :ID and " + NotCancelled("d"), { { "ID", deliveryId } })
      .isNull();
}

// The rows of a document and of its repetitions, whichever of them is given.
static Where WithRepetitions(int deliveryId) {
  const QString document = DocumentSourceId(deliveryId);
  return { QString(R"(
             %1 = (select %1 from DORUCOVANI where ID = :ID)
             and (ID in (:ID, :ORIGINAL) or SPSLVYPRAVENIIDENT like :REPETITIONS))")
               .arg(OwnerColumn()),
           { { "ID", deliveryId },
             { "ORIGINAL", document.startsWith("PISEMNOST") ? document.section('-', 2).toInt() : deliveryId },
             { "REPETITIONS", document + "-v%" } } };
}

bool WasDelivered(int deliveryId) {
  const Where rows = WithRepetitions(deliveryId);
  return !Value("select 1 from DORUCOVANI where DATUMDORUCENI is not null and " + rows.Text, rows.Values).isNull();
}

QDate DayOfDocument(int deliveryId) {
  const Where rows = WithRepetitions(deliveryId);
  return Value("select min(KDY) from DORUCOVANI where " + rows.Text, rows.Values).toDate();
}

int CancelDocument(int deliveryId) {
  const Where rows = WithRepetitions(deliveryId);
  QueryRows document =
      Rows("select TYPSOUBORU, SIDENT, UIDENT from DORUCOVANI where ID = :ID", { { "ID", deliveryId } });
  const QString type = document["TYPSOUBORU"].Text();
  DbTransaction together;
  Change(
      "update DORUCOVANI set STAV = 'S', SPSLVYPRAVENI = null, PRAVNIMOC = decode(PRAVNIMOC, 'A', 'N', PRAVNIMOC)"
      " where " +
          rows.Text,
      rows.Values, "Nepodařilo se zapsat storno k písemnosti");
  UnlinkDecisionFromRequests(type, rows);
  UnlinkProtocolFromTerm(type, rows);
  if (type == "ROZH") AdmitWithoutRefusal(document["UIDENT"].Text());
  if (type == "ROZHOD") HoldBackAppealed({ "d.UIDENT = :ID", { { "ID", document["UIDENT"].Value() } } });
  if (type == "PRSE") TakeBackQualification(document["SIDENT"].Text());
  if (type == "ROZP") {  // its fee keeps the day of the decision, and the next one has a day of its own
    Change(
        "update POPLATKY set ROZHODNUTI = null where ID in (select POPLATEKID from DORUCOVANI where " + rows.Text + ")",
        rows.Values, "Nepodařilo se zrušit datum rozhodnutí u poplatku");
  }
  const Where decided("ID_ROZHODNUTI in (select ID from DORUCOVANI where " + rows.Sql() + ")", rows.Values);
  int proposals = 0;
  for (Dataset& lost :
       Rows("select SIDENT, SKR, ID_ROZHODNUTI from DP_ROZHODNUTI where " + decided.Sql(), decided.Values))
    proposals += ReleaseProposals(
        { .Study = lost["SIDENT"].Text(), .Year = lost["SKR"].Text(), .Letter = lost["ID_ROZHODNUTI"].AsInt() });
  together.Commit();
  return proposals;
}

// ---- its name in the records service

bool IsRepetition(const QString& dispatchIdent) {
  return dispatchIdent.section('-', 3).startsWith('v', Qt::CaseInsensitive);
}

QString IsFirstDispatch(const QString& alias) {
  return QString("nvl(%1.SPSLVYPRAVENIIDENT, '-') not like '%-%-%-v%'").arg(alias);
}

QString IsRepetitionOf(const QString& repetition, const QString& original) {
  return QString(R"(
    (%1.SPSLVYPRAVENIIDENT like 'PISEMNOST-%-' || to_char(%2.ID) || '-v%'
     or %1.TYPSOUBORU = %2.TYPSOUBORU and %1.SPSLVYPRAVENIIDENT like 'STUD2VYZVA-%-' || %2.POZNAMKA || '-v%'))")
      .arg(repetition, original);
}

// The part of an identifier that names a document of the programs; empty for one of the filing office.
static QString OwnSourceId(const QString& id) {
  static const QRegularExpression formed("^(PISEMNOST|STUD2VYZVA)-[^-]+-[0-9]+(?=$|-v)",
                                         QRegularExpression::CaseInsensitiveOption);
  return formed.match(id).captured();
}

QString DocumentSourceId(int deliveryId) {
  const QString id = QString::number(deliveryId);
  QueryRows row = Rows(R"(
    select d.TYPSOUBORU, d.SPSLPODID, d.SPSLVYPRAVENIIDENT, d.CJ, d.REKTORATNI,
           case when d.UIDENT is null then s.SFAK else nvl(a.UFAK, z.UFAK) end FACULTY
      from DORUCOVANI d
      left join STUDIUM s on s.SIDENT = d.SIDENT
      left join PRIHLASKA a on a.UIDENT = d.UIDENT
      left join AUCHA z on z.UIDENT = d.UIDENT
     where d.ID = :ID)",
                       { { "ID", deliveryId } });
  for (const char* column : { "SPSLPODID", "SPSLVYPRAVENIIDENT" }) {
    if (const QString kept = OwnSourceId(row[column].Text()); !kept.isEmpty()) return kept;
  }
  const bool ofRectorate = row["REKTORATNI"].AsFlag() || row["CJ"].Text().contains("VQVESK");
  return GetDocSourceTable("PISEMNOST", row["TYPSOUBORU"].Text()) + '-' +
         (ofRectorate ? InstallationCode : DefaultIfEmpty(row["FACULTY"].Text(), CurrentFaculty)) + '-' +
         GetDeliverySourceId(id);
}

SpslId SpslDocumentOf(int deliveryId) {
  const QString own = DocumentSourceId(deliveryId);
  const SpslId known = DeliveryLinkFields(QString::number(deliveryId), own, kSourcePersonFile);
  if (known.Value != own) return known;
  // A letter of the application stays one, also when the study has taken it over.
  const bool ofApplication = !Value("select UIDENT from DORUCOVANI where ID = :ID", { { "ID", deliveryId } }).isNull();
  return { own, ofApplication ? "TEVORPRIHLASKA" : "TEVORSTUDENT" };
}

void KeepDocumentIdentifiers(QChar owner, int ident) {
  const bool study = owner == 'S';
  const QVariantMap key{ { "OWNER", ident } };
  const QString faculty = Value(study ? "select SFAK from STUDIUM where SIDENT = :OWNER"
                                      : "select UFAK from PRIHLASKA where UIDENT = :OWNER",
                                key)
                              .toString();
  if (!IsSpslActive(faculty)) return;
  for (Dataset& row : Rows(QString(R"(
         select ID from DORUCOVANI
          where %1 and SPSLPODID is null
            and (CJ is not null or TYPSOUBORU in ('VYZVY', 'VYZVYZ', 'VYZVYP')))")
                               .arg(study ? "SIDENT = :OWNER and UIDENT is null" : "UIDENT = :OWNER"),
                           key)) {
    const SpslId document = SpslDocumentOf(row["ID"].AsInt());
    Change("update DORUCOVANI set SPSLPODID = :VALUE, SPSLPODZDROJ = :SOURCE where ID = :ID",
           { { "VALUE", document.Value }, { "SOURCE", document.Source }, { "ID", row["ID"].Value() } });
  }
}
