#include "programs/applicant/admission/questions_about_documents.h"

#include "common/sql/sql_conditions.h"
#include "common/sql/statements.h"
#include "domain/agenda/agenda_list.h"
#include "domain/applicants/applicant_records.h"
#include "domain/documents/delivery/document_state.h"
#include "domain/fees/payment_records.h"
#include "domain/letters/dispatcher/admission_conditions.h"
#include "domain/rules/application_result.h"
#include "domain/rules/study_codes.h"
#include "platform/house.h"
#include "programs/applicant/admission/listed_applications.h"
#include "shell/faculty_parameters.h"
#include "shell/organisation_settings.h"
#include "shell/session_state.h"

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
  return AskAboutApplicants(
      list, waiting,
      "Počet uchazečů, jejichž předložené povinné přílohy zatím nikdo neposoudil: %1\r\n%2\r\n\r\nDůvod nepřijetí by dostali i oni. Chcete přesto pokračovat");
}

// The proof of the former education, by the kind of study.
static const QString kDiploma = "decode(o.UDRUH, 'B', 'DSS', 'M', 'DSS', 'N', 'DVS', 'D', 'DVS')";

// What is handed in for one application counts for the others of the kind once it is approved, and so does what the
// study office gets from those who were transferred without it. The proof of the former education may be asked of
// nobody when he applies.
static QString UnjudgedAttachments() {
  return R"(
    select o.UIDENT, a.UPPDVLOZENI DEN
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
         kDiploma + R"()
       and )" +
         kUnjudged + R"(
       and not exists (select 1 from UPPRILOHA other
                        where other.UPUIDENT = o.UIDENT and other.UPSKR = o.USKR
                          and other.UPPAPLIKACE = a.UPPAPLIKACE and other.UPSCHVALENO = 'A'
                          and other.UPSTORNO is null))";
}

// Where the education is ticked by hand, that may be forgotten after a diploma was compared with its original. Foreign
// education that the faculty assesses awaits its result.
static QString ComparedDiplomas() {
  return R"(
    select o.UIDENT, a.UPPDVLOZENI
      from UPPRILOHA a
      join PRIHLASKA o on o.UIDENT = a.UPUIDENT and o.USKR = a.UPSKR
     where nvl(o.UVZDELANI, 'N') <> 'A' and a.UPPAPLIKACE = )" +
         kDiploma + R"(
       and a.UPSCHVALENO = 'A' and nvl(a.UPOVERENO, 'N') <> 'N' and a.UPSTORNO is null
       and nvl(o.UABSSS_ZAHRDOKLAD, '-') <> '25' and nvl(o.UABSVS_ZAHRDOKLAD, '-') <> '60')";
}

// On which the office can decide: the fee for it is paid, or was not asked for.
static QString UnjudgedForeignEducation() {
  return R"(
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
         HasUnpairedPayment("own.UIDENT", "TYP = 'XNOSTRI'") + R"()))";
}

// The university's own graduates need not submit their diplomas, as the invitation to enrol tells them.
static QString FormerStudiesHere() {
  return R"(
    select o.UIDENT, g.SDSTAV
      from PRIHLASKA o
      join STUDIUM g on g.SOIDENT = o.UOIDENT and g.SSTAV = 'A'
     where o.UDRUH in ('N', 'D') and nvl(o.UVZDELANI, 'N') <> 'A'
       and g.SDRUH in (decode(o.UDRUH, 'D', 'M', 'B'), 'M', 'N', 'D'))";
}

// One faculty admits by the documents alone. To courses nobody is invited, whatever the office chooses for those who
// lack documents.
bool ConfirmUnjudgedDocuments(Dataset& list, bool invites) {
  const QSet<QString> listed = KeysOfListed(list);
  if (listed.isEmpty()) return true;
  QSet<QString> waiting;
  for (Dataset& application :
       Rows(R"(
    select p.UIDENT, p.UDRUH, p.USKR, p.UBEH, p.USIDENT, p.UVPR, min(s.DEN) PREDLOZENO, )" +
                DeadlineForDocuments("p.UIDENT") + R"( LHUTA
      from PRIHLASKA p
      join ()" + UnjudgedAttachments() +
                " union all " + ComparedDiplomas() + " union all " + UnjudgedForeignEducation() + " union all " +
                FormerStudiesHere() + R"() s
        on s.UIDENT = p.UIDENT
     where (p.UVPR in ('10', '40', '50', '71', '79', '89')
            or p.UVPR = '21' and p.UFAK = :BY_DOCUMENTS and nvl(p.UNELZEPR, 'N') <> 'A')
       and (nvl(p.UPODKLADY, 'N') <> 'A' or nvl(p.UVZDELANI, 'N') <> 'A')
       and )" + OpenFileCondition("p.") +
                " and not " + DecisionDispatched("p.UIDENT") + " and " + BetweenListed("p.UIDENT", listed) +
                " group by p.UIDENT, p.UDRUH, p.USKR, p.UBEH, p.USIDENT, p.UVPR",
            { { "BY_DOCUMENTS", Settings().DocumentsFaculty } },
            "Nepodařilo se zjistit, zda jsou posouzeny předložené podklady")) {
    const QDate deadline = application["LHUTA"].AsDay(), today = Clock().date();
    const QDate submitted = application["PREDLOZENO"].AsDay();
    const QString key = application["UIDENT"].Text();
    if (!listed.contains(key) || !submitted.isValid()) continue;
    if (application["UVPR"].Text() == "21") waiting << key;  // refused before any deadline
    const bool invited = invites && IsDegreeStudy(application["UDRUH"].AsLetter());
    if (invited || !deadline.isValid() || deadline > today) continue;
    const DaysForDocuments given = DaysInLetters(application);
    const QDate byLetters = std::max(given.Called, given.Invited);  // until then nobody is refused
    if (!(byLetters.isValid() && byLetters >= today) && submitted <= std::max(deadline, byLetters)) waiting << key;
  }
  return AskAboutApplicants(
      list, waiting,
      "Počet uchazečů, kteří předložili povinné podklady včas, nebo tu vystudovali předchozí stupeň, a nikdo to zatím neposoudil: %1\r\n%2\r\n\r\nRozhodnutí by tyto uchazeče pro chybějící podklady nepřijala. Chcete přesto pokračovat");
}

// The dispatch may have missed an address, or the command for those made later was forgotten. Where none has left, they
// are handed out in another way, and who was called since has heard what he lacks.
bool ConfirmUnsentInvitations(Dataset& list) {
  const QSet<QString> listed = KeysOfListed(list);
  if (listed.isEmpty()) return true;
  const QString letter = "exists (select 1 from DORUCOVANI d where d.UIDENT = p.UIDENT and " + NotCancelled("d");
  QSet<QString> uninvited;
  for (Dataset& application :
       Rows(R"(
    select p.UIDENT from PRIHLASKA p
     where p.UVPR in ('10', '40', '50', '71', '79', '89') and 'N' in (nvl(p.UVZDELANI, 'N'), nvl(p.UPODKLADY, 'N'))
       and (p.UFAK, p.USKR) in (select a.UFAK, a.USKR from DORUCOVANI s join PRIHLASKA a on a.UIDENT = s.UIDENT
                                 where s.TYPSOUBORU = 'POZVZAP' and s.DATUMODESLANI is not null)
       and )" + letter +
                " and d.TYPSOUBORU = 'POZVZAP' and d.DATUMODESLANI is null) and not " + letter +
                " and d.TYPSOUBORU in ('POZVZAP', 'VYZVPR') and d.DATUMODESLANI is not null) and " +
                DeadlineForDocuments("p.UIDENT") + " <= sysdate and " + OpenFileCondition("p.") + " and not " +
                DecisionDispatched("p.UIDENT") + " and " + BetweenListed("p.UIDENT", listed),
            {}, "Nepodařilo se zjistit, komu odešla pozvánka k zápisu"))
    uninvited << application["UIDENT"].Text();
  return AskAboutApplicants(
      list, uninvited,
      "Počet uchazečů bez podkladů, kterým neodešla připravená pozvánka k zápisu: %1\r\n%2\r\n\r\nRozhodnutí by tyto uchazeče pro chybějící podklady nepřijala. Chcete přesto pokračovat");
}
