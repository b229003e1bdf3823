/*
 * Finds, deletes and gives back the monthly scholarships of one study: granted ones in STIP,
 * proposals in WSTIP, closed months in STIPARCH. Months are texts of the form yyyyMM, so they sort
 * and compare as they stand. Giving back rests on the journal tables ZZZL_*: the number of the
 * change that brought the stop is looked up first, and then the rows deleted along with saves of
 * the study since then are inserted again. MonthsDueAgain has to read the edited row before it is
 * written, and GiveBack uses its result afterwards. The functions at the end change nothing and
 * word warnings for the clerk.
 */
#include "programs/student/record/regular_scholarships.h"

#include "common/sql/statements.h"
#include "domain/documents/delivery/decision_links.h"
#include "domain/documents/delivery/document_state.h"
#include "domain/rules/study_values_at_date.h"
#include "platform/one_of.h"
#include "platform/ui/pictures.h"
#include "programs/student/scholarships/current_scholarship_month.h"
#include "shell/base_window.h"
#include "shell/message_window.h"

// Looks for the earliest month that waits, in the granted ones and in the proposals not yet taken
// over (WDP is null). A proposal counts from ROKMESOD, or from ROKMES when that is null.
QString ScholarshipsEndingOn(int study, const QDate& day) {
  const QString first = Value(R"(
    select min(MONTH)
      from (select ROKMES MONTH from STIP where SIDENT = :STUDY
            union all select nvl(ROKMESOD, ROKMES) from WSTIP where WIDENT = :STUDY and WDP is null))",
                              { { "STUDY", study } }, "Chyba při kontrole stipendií")
                            .toString();
  // The later of the two months wins. For a stop on 15 January 2027, a first month of 202609 gives
  // 202701, while 202703 stays 202703. No rows give an empty text, which must not be replaced by
  // the month of the stop.
  return first.isEmpty() ? first : std::max(first, day.toString("yyyyMM"));
}

// The day is cut to its month, so even 31 January 2027 takes in the whole of 202701.
bool HasScholarshipsSince(int study, const QDate& day) {
  return Value(R"(
    select count(*)
      from (select ROKMES MONTH from STIP where SIDENT = :STUDY
            union all select nvl(ROKMESOD, ROKMES) from WSTIP where WIDENT = :STUDY and WDP is null)
     where MONTH >= :SINCE)",
               { { "STUDY", study }, { "SINCE", day.toString("yyyyMM") } }, "Chyba při kontrole stipendií")
             .toInt() > 0;
}

namespace {
// Closes with mrOk only after the month has passed the check, so AskScholarshipEnd can return the
// text as it is.
struct TFObdobi : TVanteroForm {
  UI(TLabel, LObdobi)
  UI(TEdit, EObdobi)
  UI(TButton, BOK, BCancel)
  TFObdobi() : TVanteroForm("FObdobi", "Pravidelná stipendia") {
    Body({ Label("Pravidelná stipendia od zadaného měsíce (včetně) budou smazána."),
           Label("Systém nerozlišuje jednorázová stipendia.\nSmažou se proto také."),
           Row({ LObdobi("Zadejte období:"), EObdobi, Spring }), Buttons({}, { BOK("&OK"), BCancel("&Návrat") }) });
    LObdobi.SetFocusControl(EObdobi);
    EObdobi.SetMaxLength(6);
    BCancel.ModalResult = mrCancel;
    BOK.OnClick = [this](TComponent*) {
      // Text that is no number turns into 0, which the range of months refuses: "2027ab" gives
      // month 0 and "202713" gives 13. The length is checked apart, since "20271" would otherwise
      // be cut wrongly.
      const int month = EObdobi.Text().right(2).toInt();
      if (EObdobi.Text().size() == 6 && EObdobi.Text().toInt() > 190000 && month >= 1 && month <= 12) {
        ModalResult = mrOk;
      } else {
        // ModalResult stays unset, so the window remains open for a correction.
        ShowMsgAndFocus(EObdobi, "Období se zadává jako rok a měsíc, například 202701.");
      }
    };
  }
};
}  // namespace

std::optional<QString> AskScholarshipEnd(const QString& offered) {
  TFObdobi window;
  window.EObdobi.SetText(offered);
  // Leaving the window in another way than by a valid OK gives no value, which differs from any
  // month entered.
  if (window.ShowModal() != mrOk) return {};
  return window.EObdobi.Text();
}

// Deletes granted scholarships of months that are still open, and proposals not yet taken over.
// The number in the text covers the granted ones; if just proposals went, the text is empty.
QString DeleteRegularScholarships(int study, const QString& fromMonth) {
  const QVariantMap values{ { "STUDY", study }, { "MONTH", fromMonth } };
  const int granted =
      Change("delete from STIP where SIDENT = :STUDY and ROKMES >= :MONTH and " + kMonthStillOpen, values);
  Change("delete from WSTIP where WIDENT = :STUDY and WDP is null and nvl(ROKMESOD, ROKMES) >= :MONTH", values);
  return granted ? QString("Smazána přiznaná stipendia od měsíce %1 (%2×).").arg(MonthText(fromMonth)).arg(granted)
                 : QString();
}

QString ScholarshipsPaidInVain(int study, const QString& fromMonth, const QDate& stopped) {
  // The first month that lies wholly after the last day of study. Stopped on 1 February 2027, the
  // last day is 31 January and a month later is 28 February, so 202702 counts. Stopped on 15
  // February, it is 202703, as February was studied in part.
  const QString whole = stopped.addDays(-1).addMonths(1).toString("yyyyMM");
  // Closed months still in STIP count from the month of deletion, the archive from the first whole
  // month. Amounts are summed by type and month, because a repayment is a negative row: 2000 and
  // -2000 give 0 and drop out.
  const int paid = Value(R"(
    select count(*)
      from (select ROKMES
              from (select TYPSTIP, ROKMES, CASTKA from STIP where SIDENT = :STUDY and ROKMES >= :MONTH and not )" +
                             kMonthStillOpen + R"(
                    union all select TYPSTIP, ROKMES, CASTKA from STIPARCH
                               where SIDENT = :STUDY and ROKMES >= :WHOLE and nvl(VYPLATIT, 'A') <> 'N')
             group by TYPSTIP, ROKMES
            having round(sum(CASTKA), 2) > 0))",  // the others were paid back
                         { { "STUDY", study }, { "MONTH", fromMonth }, { "WHOLE", whole } })
                       .toInt();
  // An empty month would sort before any other and win the comparison, so the whole month is taken
  // then.
  return paid ? QString(
                    "Stipendia za uzavřené měsíce od %1 (%2×) zůstala zapsána. Zkontrolujte, zda studentovi náležela.")
                    .arg(MonthText(fromMonth.isEmpty() ? whole : std::min(fromMonth, whole)))
                    .arg(paid)
              : QString();
}

// What went with a save of the study since then; what a clerk has deleted by hand stays so. The journal's rows come
// under the names of the tables, so that the conditions on these hold for them.
static QString DeletedSince(const QString& table, const QString& key, const QString& study) {
  // Gives the part of a query from "from" on; callers put a select or an insert before it, add
  // conditions behind, and bind :STUDY and :CHANGE. A row counts when it is the last one in the
  // journal for its key, was deleted after the change, and a save of the study came at most a
  // minute before. With a save at 10:00:00, a deletion at 10:00:40 belongs to it and one at
  // 10:05:00 does not, unless another save preceded that.
  return QString(R"(
      from ZZZL_%1 %1 join LMT_MASTER m on m.MASTER_ID = %1.MASTER_ID
     where %1.%3 = :STUDY and %1.MASTER_ID = %1.NEXT_MASTER_ID and %1.MASTER_ID > :CHANGE
       and not exists (select 1 from ZZZL_%1 n where n.%3 = :STUDY and n.%2 = %1.%2 and n.MASTER_ID > %1.MASTER_ID)
       and exists (select 1 from ZZZL_STUDIUM u join LMT_MASTER c on c.MASTER_ID = u.MASTER_ID
                    where u.SIDENT = :STUDY and u.MASTER_ID >= :CHANGE and u.MASTER_ID < m.MASTER_ID
                      and m.CAS <= c.CAS + interval '1' minute))")
      .arg(table, key, study);
}

// An end or an interruption may have been planned before it came into force.
static const QString kNeitherStateNorPlan = "nvl(SSTAV, '-') <> :VALUE and nvl(SNSTAV, '-') <> :VALUE";

// The change that followed the last row of the study for which the condition held; 0 = the journal does not know it.
static int ChangeAfter(int study, const QString& condition, const QVariant& value) {
  // NEXT_MASTER_ID names the change that replaced a row. With rows 10 and 20 fulfilling the
  // condition and 35 not, row 20 is the last and its successor, 35, is returned. The condition
  // becomes part of the statement, whereas its value is bound as :VALUE.
  return Value(
             "select NEXT_MASTER_ID from ZZZL_STUDIUM where SIDENT = :STUDY and MASTER_ID ="
             " (select max(MASTER_ID) from ZZZL_STUDIUM where SIDENT = :STUDY and " +
                 condition + ")",
             { { "STUDY", study }, { "VALUE", value } }, "Nepodařilo se zjistit změnu studia.")
      .toInt();
}

// When P was planned by change 35 and came into force by 50, row 35 already has the plan, so the
// answer is 35. Scholarships deleted at the time of planning are thereby covered.
int ChangeIntoState(int study, const QString& state) { return ChangeAfter(study, kNeitherStateNorPlan, state); }

// Takes the last journal row whose state is none of A, P and Z, and drops it when the history has
// a section of such a state from that row's SDSTAV on. No row then comes back, which reads as 0.
int LastRowBeforeCorrectedStop(int study) {
  return Value(R"(
    select MASTER_ID from ZZZL_STUDIUM
     where MASTER_ID = (select max(MASTER_ID) from ZZZL_STUDIUM
                         where SIDENT = :STUDY and nvl(SSTAV, '-') not in ('A', 'P', 'Z'))
       and SIDENT = :STUDY
       and not exists (select 1 from PLATNA_HISTORIE
                        where HIDENT = SIDENT and HTAB = 'S' and HTYP = 'S' and HPODTYP in ('A', 'P', 'Z')
                          and HDATUM >= SDSTAV))",
               { { "STUDY", study } }, "Nepodařilo se zjistit změnu studia.")
      .toInt();
}

// Suppose row 20 has no plan, 30 plans P, 40 is P and 50 was corrected to A. The last row that
// studied is 30, the last without a plan up to it is 20, and its successor 30 is returned.
// ChangeIntoState for A would find 50 and miss what was deleted before.
int ChangeIntoStop(int study, const QString& state) {
  const int studied = LastRowBeforeCorrectedStop(study);
  if (studied == 0) return ChangeIntoState(study, state);
  return ChangeAfter(
      study,
      "MASTER_ID <= :VALUE and nvl(SSTAV, '-') not in ('A', 'P', 'Z') and nvl(SNSTAV, '-') not in ('A', 'P', 'Z')",
      studied);
}

// No proposal of a closed month is paid any more.
static const QString kStillPayable = R"(
  nvl(WSTIP.ROKMES, WSTIP.ROKMESOD) >= nvl((select m.ROKMES from STIP_MESIC m join STUDIUM s on s.SFAK = m.FAKULTA
                                             where s.SIDENT = :STUDY), '-'))";

// One that was made meanwhile has found no proposals to change.
static void FollowNewestDecision(int study) {
  // Proposals given back still have the IDROZH from before their deletion. The decision with the
  // highest ID that is not cancelled is linked to them instead.
  const QVariant newest = Value(
      "select max(r.ID) from DP_ROZHODNUTI r join DORUCOVANI d on d.ID = r.ID_ROZHODNUTI where r.SIDENT = :STUDY and " +
          NotCancelled("d"),
      { { "STUDY", study } });
  LinkScholarshipsToDecision(QString::number(study), {}, newest.toString());
}

// What the student has paid back of closed months since the stop was entered.
static int CountReturnedSince(const QVariantMap& change, const QString& failure) {
  // Counts a type and month when its rows in the archive sum to nothing or less and its last
  // negative row is no older than the change. Of 2000 granted, a repayment of 2000 counts; one of
  // 500 leaves 1500 and does not.
  return Value(R"(
    select count(*)
      from (select TYPSTIP, ROKMES from STIPARCH
             where SIDENT = :STUDY and ROKMES < :BEFORE_MONTH and nvl(VYPLATIT, 'A') <> 'N'
             group by TYPSTIP, ROKMES
            having round(sum(CASTKA), 2) <= 0
               and max(case when CASTKA < 0 then KDY end) >= (select CAS from LMT_MASTER where MASTER_ID = :CHANGE)))",
               change, failure)
      .toInt();
}

// A type and month that the study has again in STIP or in the archive is left out, so that nothing
// is granted twice. Inside the conditions STIP means the journal's row and t the real table.
static QString GrantedAndDeleted() {
  return DeletedSince("STIP", "STIPID", "SIDENT") + R"(
       and not exists (select 1 from STIP t where t.SIDENT = :STUDY and t.TYPSTIP = STIP.TYPSTIP and t.ROKMES = STIP.ROKMES)
       and not exists (select 1 from STIPARCH t where t.SIDENT = :STUDY and t.TYPSTIP = STIP.TYPSTIP and t.ROKMES = STIP.ROKMES))";
}

// Deleted rows go two ways: those of open months are inserted again, those of closed months are
// just counted in Closed. The change must be one that the journal knows; with 0 all the deletions
// that went with saves would qualify, and GiveBack stops before that.
ReturnedScholarships GiveBackScholarships(int study, int change, const QString& beforeMonth) {
  const QVariantMap values{ { "STUDY", study }, { "CHANGE", change }, { "BEFORE_MONTH", beforeMonth } };
  const QString failure = "Nepodařilo se vrátit stipendia.";
  // The limit itself is not included: 202704 gives back months up to March. The default 999999
  // lies behind any real month.
  const QString granted = GrantedAndDeleted() + " and STIP.ROKMES < :BEFORE_MONTH";
  // Builds the target columns and the selected ones from one list, so that their order cannot
  // drift apart. The old keys are inserted, too.
  const auto columns = [](const char* names) { return QString(" (%1) select %1").arg(names); };
  ReturnedScholarships back;
  back.Closed = Value("select count(*)" + granted + " and not " + kMonthStillOpen, values, failure).toInt();
  back.Granted = Change(
      "insert into STIP" +
          columns("STIPID, SIDENT, TYPSTIP, CASTKA, VYPLATIT, ROKMES, WID, IDROZH, BANKA, ZDROJ, DUVOD, KDO, KDY") +
          granted + " and " + kMonthStillOpen,
      values, failure);
  // Proposals are matched by type and first month against those the study has now, so one made
  // anew meanwhile is not doubled.
  const QString proposed =
      DeletedSince("WSTIP", "WID", "WIDENT") +
      " and nvl(WSTIP.ROKMESOD, WSTIP.ROKMES) < :BEFORE_MONTH"
      " and not exists (select 1 from WSTIP t where t.WIDENT = :STUDY and t.TYPSTIP = WSTIP.TYPSTIP"
      " and nvl(t.ROKMESOD, t.ROKMES) = nvl(WSTIP.ROKMESOD, WSTIP.ROKMES))";
  back.Closed += Value("select count(*)" + proposed + " and not " + kStillPayable, values, failure).toInt();
  // Repaid months were not deleted from STIP in the save, so the journal query does not find them
  // and they are added from the archive.
  back.Closed += CountReturnedSince(values, failure);
  back.Proposed = Change("insert into WSTIP" +
                             columns("WID, WIDENT, TYPSTIP, ROKMESOD, ROKMES, IDROZH, WSCHVALENO, WKDOSCHVALIL, "
                                     "WKDYSCHVALIL, WDP, CASTKA") +
                             proposed + " and " + kStillPayable,
                         values, failure);
  // Comes after the insert, for the link has to find the proposals already in the table.
  if (back.Proposed > 0) FollowNewestDecision(study);
  return back;
}

// The day of a planned stop, by the stored row or by the edited one; null when the study is to go on.
static QDate PlannedStop(const QString& state, const QVariant& since) {
  return IsOneOf(state, "APZ") ? since.toDate() : QDate();
}

// Compares the stored values with the edited ones. A result with Change 0 means that nothing is
// due, and GiveBack does nothing with it.
DueMonths MonthsDueAgain(Dataset& study) {
  const int id = study["SIDENT"].AsInt();
  const Field &state = study["SSTAV"], &plan = study["SNSTAV"], &form = study["SFST"];
  // A stop already in force, or entered by this very edit, is no longer a plan that could be given
  // up.
  if (IsOneOf(state.OldText(), "APZ") || IsOneOf(state.Text(), "APZ")) return {};
  const QDate before = PlannedStop(plan.OldText(), study["SDNSTAV"].OldValue()),
              now = PlannedStop(plan.Text(), study["SDNSTAV"].Value());
  // A plan moved from 1 February to 1 April 2027 makes the months before 202704 due; a plan given
  // up makes all of them due. A plan moved to an earlier day gives nothing back here.
  if (before.isValid() && (now.isNull() || now > before))
    return { id, ChangeIntoState(id, plan.OldText().left(1)), now.isNull() ? kAllMonths : now.toString("yyyyMM") };
  // What follows concerns the form of study, and just studies with SDRUH D whose stored form is E.
  if (study["SDRUH"].Text() != "D" || form.OldText() != "E") return {};
  const QDate since = study["SDDRUHFST"].AsDay();
  const bool later = since > study["SDDRUHFST"].OldValue().toDate(), fullTime = form.Text() == "D";
  // Two combinations go on: the form is D again and its date is not later, which returns all
  // months, or the form is not D and the date has moved later, which returns those before the new
  // month. With both or neither nothing is due.
  if (fullTime == later) return {};
  // The change looked for is the one that followed the last row with form D, thus the one that
  // left it.
  return { id, ChangeAfter(id, "SFST = :VALUE", "D"), fullTime ? kAllMonths : since.toString("yyyyMM") };
}

// Granted months and proposals share one number in the note, as both go on by themselves. Closed
// ones get a note of their own, because the clerk has to add them by hand.
QString GiveBack(const DueMonths& due) {
  if (due.Change == 0) return {};
  const ReturnedScholarships back = GiveBackScholarships(due.Study, due.Change, due.BeforeMonth);
  QStringList notes;
  if (const int months = back.Granted + back.Proposed)
    notes << QString("Vrácena stipendia, na která má student po změně nárok (%1×).").arg(months);
  if (back.Closed > 0)
    notes << QString("Stipendia za už uzavřené měsíce, na která má student po změně nárok (%1×), doplňte do archivu.")
                 .arg(back.Closed);
  return notes.join("\r\n");
}

// The interruption has deleted what accounting had made of the proposal (w), and no run makes this one anew.
static const QString kTakenOverInVain = R"(
  w.WDP is not null
  and not exists (select 1 from (select SIDENT, TYPSTIP, ROKMES from STIP
                                 union all select SIDENT, TYPSTIP, ROKMES from STIPARCH) s
                   where s.SIDENT = w.WIDENT and s.ROKMES in (w.ROKMESOD, w.ROKMES)
                     and s.TYPSTIP in (select TYPSTIP from DP_MFVS)))";

QStringList NameMissingProposals(int study, const QDate& returned) {
  // The common part of both queries: proposals from the month of the return on, of the types
  // listed in DP_MFVS.
  const QString failure = "Chyba při kontrole stipendií", ofMonths = R"(
      from WSTIP w
     where w.WIDENT = :STUDY and nvl(w.ROKMESOD, w.ROKMES) >= :SINCE and w.TYPSTIP in (select TYPSTIP from DP_MFVS))";
  const QVariantMap values{ { "STUDY", study }, { "SINCE", returned.toString("yyyyMM") } };
  QStringList notes;
  // The earliest month whose proposal was taken over but has no payment left in STIP or in the
  // archive; null when there is none.
  const QVariant lost =
      Value("select min(nvl(w.ROKMESOD, w.ROKMES))" + ofMonths + " and " + kTakenOverInVain, values, failure);
  if (!lost.isNull())
    notes << "Doktorské stipendium za " + MonthText(lost.toString()) +
                 " smazalo přerušení, a protože návrh už byl převzat k výplatě, nový se nevygeneruje."
                 " Má-li na ně student nárok, přidejte je ručně.";
  // Finds a decision only when no proposal of these months remains apart from those taken over in
  // vain. Both notes can therefore appear together.
  const QVariant decision = Value(
      "select max(ID) from DP_ROZHODNUTI where SIDENT = :STUDY and ID_ROZHODNUTI is not null"
      " and not exists (select 1" +
          ofMonths + " and not (" + kTakenOverInVain + "))",
      values, failure);
  if (!decision.isNull())
    notes << "Na měsíce po návratu nemá návrhy doktorského stipendia. Zkontrolujte jeho rozhodnutí a vygenerujte je.";
  return notes;
}

// Uses the same journal query as the giving back, so months granted again meanwhile are not
// counted. Types in DP_MFVS are left out, since NameMissingProposals deals with them.
QString NameScholarshipsLost(int study, int interruption, const QDate& returned) {
  if (interruption == 0) return {};
  const int lost = Value("select count(*)" + GrantedAndDeleted() +
                             " and STIP.ROKMES >= :SINCE and STIP.TYPSTIP not in (select TYPSTIP from DP_MFVS)",
                         { { "STUDY", study }, { "CHANGE", interruption }, { "SINCE", returned.toString("yyyyMM") } },
                         "Chyba při kontrole stipendií")
                       .toInt();
  return lost ? QString(
                    "Přerušení smazalo i přiznaná stipendia za měsíce po návratu (%1×). Má-li na ně student nárok,"
                    " přidejte je ručně.")
                    .arg(lost)
              : QString();
}

QString NameScholarshipsWithoutStudy(int study) {
  QStringList months;
  // Joins granted, archived and waiting scholarships. Proposals have no VYPLATIT, so 'A' stands in
  // to let them pass the filter. One type with a positive sum is enough to name the month, and it
  // is named once.
  for (Dataset& row : Rows(R"(
         select distinct ROKMES
           from (select TYPSTIP, ROKMES
                   from (select TYPSTIP, ROKMES, CASTKA, VYPLATIT from STIP where SIDENT = :STUDY
                         union all select TYPSTIP, ROKMES, CASTKA, VYPLATIT from STIPARCH where SIDENT = :STUDY
                         union all select TYPSTIP, nvl(ROKMESOD, ROKMES), CASTKA, 'A' from WSTIP
                                    where WIDENT = :STUDY and WDP is null)
                  where nvl(VYPLATIT, 'A') <> 'N'
                  group by TYPSTIP, ROKMES
                 having round(sum(CASTKA), 2) > 0)
          order by ROKMES)",
                           { { "STUDY", study } }, "Chyba při kontrole stipendií"))
    months << row["ROKMES"].Text();
  QStringList without = MonthsWithoutStudy(study, months);
  if (without.isEmpty()) return {};
  // Turned into readable text only now, because MonthsWithoutStudy is given the months as yyyyMM.
  std::ranges::transform(without, without.begin(), MonthText);
  return "Student má stipendium i za měsíce, kdy podle průběhu nestudoval: " + without.join(", ") +
         ". Zkontrolujte, zda mu náleží.";
}

// Two periods overlap when each begins before the other ends; a missing end counts as open. The
// comparisons are strict: when this one ends on 1 July and the other begins that day, nothing is
// reported. Of several such studies the one with the lowest SIDENT is named.
QString NameOtherSocialScholarship(Dataset& study) {
  const QVariant other = Value(R"(
    select min(SIDENT) from STUDIUM
     where SOIDENT = :PERSON and SIDENT <> :STUDY and SDSOCSTIP < nvl(:UNTIL, SDSOCSTIP + 1)
       and nvl(SDOSOCSTIP, :SINCE + 1) > :SINCE)",
                               { { "PERSON", study["SOIDENT"].Value() },
                                 { "STUDY", study["SIDENT"].Value() },
                                 { "SINCE", study["SDSOCSTIP"].AsDay() },
                                 { "UNTIL", study["SDOSOCSTIP"].AsDay() } });
  return other.isNull() ? QString()
                        : "Sociální stipendium má student ve stejné době i ve studiu ID " + other.toString() +
                              ". Zkontrolujte je.";
}

// Supplies the window with a sample month filled in, so its picture does not depend on any study.
static const Picture picture("FObdobi", [](const QString&) {
  auto* window = new TFObdobi;
  window->EObdobi.SetText("202701");
  return window;
});
