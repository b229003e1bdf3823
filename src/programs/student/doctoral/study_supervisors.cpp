#include "programs/student/doctoral/study_supervisors.h"

#include "common/feature_switches.h"
#include "common/sql/locked_row.h"
#include "common/sql/transactions.h"
#include "domain/documents/delivery/document_state.h"
#include "domain/filters/filter_slots.h"
#include "platform/house.h"
#include "programs/student/record/study_editability.h"
#include "programs/student/window/main_window.h"
#include "shell/rights.h"
#include "shell/role_reach.h"
#include "shell/session_state.h"

// An assigned dissertation keeps its teachers locked, so they follow the list of the study. What was handed in stays
// with those of that day, also when the list is put right later. One that failed is reworked with the present ones,
// unless the student writes another.
static void GiveToDissertation(int study, const QString& column, const QVariant& teacher, const QVariant& since) {
  const QString given = R"(
    update DIPL set %1 = :TEACHER, DKDO = :LOGIN, DDT = sysdate
     where DIDENT = :STUDY and DTYP = 'I' and DZAMEK in ('A', 'Z') and nvl(%1, '-') <> nvl(:TEACHER, '-')
       and nvl(DUZAVRENO, '-') not in ('V', 'W', 'X')
       and (DOBHAJOBA is null and coalesce(DDODEVZDANI, DDODEVZDANIELEKTRONICKE, DDUSPECH) is null
            or coalesce(DDODEVZDANI, DDODEVZDANIELEKTRONICKE) >= :SINCE
            or DOBHAJOBA = 'N' and coalesce(DDODEVZDANI, DDODEVZDANIELEKTRONICKE, DDUSPECH) <= DDUSPECH
               and not exists (select 1 from DIPL other where other.DIDENT = :STUDY and other.DTYP = 'I'
                                                          and nvl(other.DOBHAJOBA, '-') <> 'N')))";
  if (Change(given.arg(column),
             { { "TEACHER", teacher }, { "SINCE", since }, { "STUDY", study }, { "LOGIN", CurrentLogin } },
             "Nepodařilo se změnit vedoucího nebo konzultanty disertační práce") > 0)
    CurrentFilters[tbDIPL].Zmeneno = true;
}

void TakeListedSupervisors(Dataset& study, const QDate& day, const QStringList& changed) {
  QHash<QString, QVariantList> listed;
  for (Dataset& row :
       Rows(R"(
         select TYP, ZAMKOD, DOD, UCTYP from ZAM2STUDIUM
          where SIDENT = :STUDY and TYP in ('S', 'K', 'K2', 'K3')
            and :DAY between nvl(trunc(DOD), :DAY) and nvl(DDO, :DAY)
          order by ID)",
            { { "STUDY", study["SIDENT"].AsInt() }, { "DAY", day } }, "Nepodařilo se načíst školitele a konzultanty"))
    listed[row["TYP"].Text()] = { row["ZAMKOD"].Value(), row["DOD"].Value(), row["UCTYP"].Value() };
  static const struct {
    QString Function, OfThesis;
    const char* OfStudy;  // the end of its columns; the study itself does not name the further consultants
  } functions[] = {
    { "S", "DVEDOUCI", "" }, { "K", "DKONZULT1", "2" }, { "K2", "DKONZULT2", nullptr }, { "K3", "DKONZULT3", nullptr }
  };
  for (const auto& [function, ofThesis, ofStudy] : functions) {
    const QVariantList now = listed.value(function);
    const bool another = !now.isEmpty() && (!ofStudy || now[0].toString() != study[QString("SUCIT") + ofStudy].Text());
    if (!another && !changed.contains(function)) continue;
    // The supervisor stays until there is another one.
    if (another || function != "S") GiveToDissertation(study["SIDENT"].AsInt(), ofThesis, now.value(0), now.value(1));
    if (!ofStudy) continue;
    study[QString("SUCIT") + ofStudy].Set(now.value(0));
    study[QString("SDUCIT") + ofStudy].Set(now.value(1));
    study[QString("SUCTYP") + ofStudy].Set(now.value(2));
  }
}

void TakeDepartmentOfSupervisor(Dataset& study) {
  if (!study["SUCIT"].Changed() || study["SUCIT"].IsNull() || !DepartmentFollowsSupervisor(study)) return;
  study["SUSTAV"].Set(Value("select USTAV from ZAM where KOD = :TEACHER", { { "TEACHER", study["SUCIT"].Value() } },
                            "Nepodařilo se zjistit ústav školitele."));
}

QString HasDecree() {
  return "exists (select 1 from DORUCOVANI d where d.ID = s.JMENOVANI and d.DOCYID || d.ULOZISTEID is not null and " +
         NotCancelled("d") + ")";
}

// ---- who has begun since the studies were last written

static std::pair<QDate, QString> followed;  // the day, and what the role saw
static const StudentCommands forgets([](TFStudent&) { followed = {}; });

static void TakeWhoHasBegun(int study, const QDate& today) {
  DbTransaction together;
  LockedRow row("STUDIUM", study);
  TakeListedSupervisors(row, today);
  if (!row.Editing()) return;  // a colleague's program was faster
  TakeDepartmentOfSupervisor(row);
  row.Post();
  together.Commit();
}

void FollowListsOfSupervisors() {
  const QDate today = Clock().date();
  const std::pair now(today, CurrentRights.UFiltr[tbSTUD]);
  if (followed == now || !IsFeatureOn(Feature::DatedSupervisors) || !CurrentRights.MayWrite(tbSTUD)) return;
  followed = now;
  const MayFail optional;  // who is missed now is taken by the next program, or by the next edit of the study
  try {
    // Of several the study names the one listed last.
    for (Dataset& due : Rows(R"(
           select distinct s.SIDENT
             from ZAM2STUDIUM z join STUDIUM s on s.SIDENT = z.SIDENT
            where z.TYP in ('S', 'K') and trunc(z.DOD) <= :TODAY and nvl(z.DDO, :TODAY) >= :TODAY
              and z.ZAMKOD <> nvl(decode(z.TYP, 'S', s.SUCIT, s.SUCIT2), '-') and nvl(s.SSTAV, '-') not in ('A', 'Z')
              and not exists (select 1 from ZAM2STUDIUM other
                               where other.SIDENT = z.SIDENT and other.TYP = z.TYP and other.ID > z.ID
                                 and :TODAY between nvl(trunc(other.DOD), :TODAY) and nvl(other.DDO, :TODAY))
            order by s.SIDENT)",
                             { { "TODAY", today } })) {
      try {
        if (IsInReachOfRole(due["SIDENT"].Value())) TakeWhoHasBegun(due["SIDENT"].AsInt(), today);
      } catch (const Error&) {
      }
    }
  } catch (const Error&) {
  }
}
