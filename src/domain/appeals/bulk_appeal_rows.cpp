/*
 * Supplies the rows and rules for correcting many appeals in one grid. OpenBulkAppeals first
 * copies the listed appeals with their order and display texts into PREZKUMY_TEMP, then joins them
 * to UPREZKUM, where the edits are stored. BulkAppealColumns decides which columns the grid has
 * and who may edit them, and both the opening and the check of a row follow it. StoreBulkAppeal
 * saves one row: check, question about a return, write, and finally the hand-over of the
 * documents.
 */
#include "domain/appeals/bulk_appeal_rows.h"

#include "common/sql/row_helpers.h"
#include "common/sql/sql_execution.h"
#include "common/sql/statements.h"
#include "domain/appeals/appeal_return.h"
#include "domain/appeals/appeal_rules.h"
#include "domain/appeals/listed_appeals.h"
#include "domain/bulk_fill/common_value_dialog.h"
#include "shell/list_walk.h"
#include "shell/message_window.h"
#include "shell/program_variant.h"
#include "shell/rights.h"
#include "shell/safe_save.h"
#include "shell/session_state.h"

std::vector<BulkAppealColumn> BulkAppealColumns() {
  // Bit n stands for level n of akUchPrezk: kOffice is 2, kDeciding is 8, kReferents is 12 and
  // kAll is 14. None of them contains bit 0, so level 0 cannot edit columns given by these masks.
  constexpr int kOffice = 1 << 1, kReferents = 1 << 2 | 1 << 3, kDeciding = 1 << 3, kAll = kOffice | kReferents;
  // The same switch picks the columns in FillWorkTable and OpenBulkAppeals. The three have to
  // agree, because the fields are looked up by these names after the query opens.
  const bool dispatch = Variant().Appeals.BulkShowsDispatch;
  std::vector<BulkAppealColumn> columns{
    { "UPUIDENT", "ID přihlášky", 10 }, { "JME", "Jméno", 20 },
    { "SP", "Studijní program", 15 },   { "OB", "Obor", 15 },
    { "UPCJ", "Číslo jednací", 25 },    { "UPREFERENT", "Referent", 5, kReferents },
  };
  if (!dispatch) columns.push_back({ "UPREFERENTJMENO", "Jméno referenta", 20 });
  columns.insert(columns.end(), {
                                    { "UPDPRIJETIVESK", "Dat.přij.VESK", 9, kAll, AppealCell::Date },
                                    { "UPPOCETLISTU", "Listů", 4, kAll },
                                    { "UPPOCETPRILOH", "Příloh", 4, kAll },
                                    { "UPVYSLEDEK", "Přijat", 1, kDeciding, AppealCell::Flag },
                                    { "UPDVYSLEDEK", "Datum rozh.", 9, kReferents, AppealCell::Date },
                                    { "UPZVEREJNIT", "Zveřejnit", 1, kDeciding, AppealCell::Flag },
                                });
  if (dispatch)
    columns.insert(columns.end(), { { "UPDVYPRAVENINEW", "Dat.vyprav. ROZHOD", 17, 0, AppealCell::Date },
                                    { "UPDDORUCENINEW", "Dat.doručení ROZHOD", 17, 0, AppealCell::Date },
                                    { "UPDORUCENONEW", "Doručeno ROZHOD", 9 } });
  else
    columns.insert(columns.end(),
                   { { "UPDDORUCENI", "Dat.doručení", 17, 0, AppealCell::Date }, { "UPDORUCENO", "Doručeno", 5 } });
  columns.insert(columns.end(), {
                                    { "UPDVRACENIFAK", "Dat.vrác.fak.", 9, kDeciding, AppealCell::Date },
                                    { "UPDUZAVRENI", "Dat.uzavření", 9, kDeciding, AppealCell::Date },
                                    { "UPMISTOULOZENI", "Místo uložení", 20, kDeciding },
                                    { "UPCISLOARCHU", "Č. archu", 9, kDeciding },
                                    { "UPZKONTROLOVANO", "Zkontrolováno ref.", 2, kReferents, AppealCell::Mark },
                                    { "UPZKONTROLOVANO2", "Zkontrolováno br.", 2, kOffice, AppealCell::Mark },
                                    { "UPVRACENONAFAK", "Vráceno na fak.", 2, kDeciding, AppealCell::Mark },
                                });
  return columns;
}

static void FillWorkTable() {
  const bool dispatch = Variant().Appeals.BulkShowsDispatch;
  // The order of the cases matters: a decision that has not been sent shows as such whatever
  // DORUCENO_ROZHOD says.
  const QString delivery = dispatch ? R"(
      CJZ REFERENCE, DATUMVYPRAVENI_ROZHOD DISPATCHED, DATUMDORUC_ROZHOD DELIVERED,
      case when DATUMODESLANI_ROZHOD is null then 'Neodesláno' when DORUCENO_ROZHOD = 'A' then 'Doručeno'
           else 'Nedoručeno' end STATE)"
                                    : "UPCJ REFERENCE, DATUMDORUC_ROZHOD DELIVERED, DORUCENO_ROZHOD STATE";
  // Emptying and filling belong together; a failed insert must not leave the table emptied for
  // good.
  DbTransaction together;
  Change("delete from PREZKUMY_TEMP", {}, "Chyba při práci s tab. PREZKUMY_TEMP: ");
  Query fill;
  // The three texts go in through one arg call, which replaces the places in a single pass, so a
  // percent sign with a digit inside the filter's condition is not taken for another place. The
  // condition admits files with USPIS 'O', 'R' or null and leaves out appeals already returned.
  fill.SetSql(QString(R"(
    insert into PREZKUMY_TEMP (UPID, PORADI, UFAK, JME, SP, OB, UPCJ, %1)
    select a.UPID, a.PORADI, a.UFAK, a.JME, s.NAZEV, a.UOBOR, a.REFERENCE, %2
      from %3 a left join STUPR s on s.KOD = a.USTUPR)")
                  .arg(dispatch ? "UPDVYPRAVENINEW, UPDDORUCENINEW, UPDORUCENONEW" : "UPDDORUCENI, UPDORUCENO",
                       dispatch ? "a.DISPATCHED, a.DELIVERED, a.STATE" : "a.DELIVERED, a.STATE",
                       ListedAppeals(
                           "UPID, UFAK, UPRIJMENI || ' ' || UJMENO JME, USTUPR, UOBOR, " + delivery,
                           "UPID is not null and nvl(USPIS, 'O') in ('O', 'R') and nvl(UPVRACENONAFAK, 'X') <> 'A'")));
  if (IsDebugAccount()) SaveDebugSql(fill, "hrompre INSERT", "txt");
  RunQuery(fill, "Chyba při přípravě dat pro hromadnou opravu");
  together.Commit();
}

void OpenBulkAppeals(Query& appeals) {
  appeals.Close();
  FillWorkTable();
  // The inner join limits the rows to the copied ones. The filter is not applied again here, so an
  // appeal that an edit moves out of the filter remains until the table is filled anew.
  appeals.SetSql(QString(R"(
    select p.UPID, p.UPUIDENT, t.UFAK, t.JME, t.SP, t.OB, t.UPCJ, p.UPREFERENT, z.PRIJMENI || ' ' || z.JMENO UPREFERENTJMENO,
           p.UPDPRIJETIVESK, p.UPPOCETLISTU, p.UPPOCETPRILOH, p.UPVYSLEDEK, p.UPDVYSLEDEK, p.UPZVEREJNIT, %1,
           p.UPDVRACENIFAK, p.UPDUZAVRENI, p.UPMISTOULOZENI, p.UPCISLOARCHU, p.UPZKONTROLOVANO, p.UPZKONTROLOVANO2,
           p.UPVRACENONAFAK, p.UPVRACENONAFAKST, p.UPSKR, p.UPVYRAZEN, p.UPMAVADY, p.UPZPETVZETI, p.UPZRUSENOVPR,
           p.UPIROPOZD, p.UPIRNEOPR, p.UPNEPLATNY, p.UPKDO, p.UPDT, p.UPDPRIJETI
      from UPREZKUM p
      join PREZKUMY_TEMP t on t.UPID = p.UPID
      left join ZAM z on z.KOD = p.UPREFERENT
     order by t.PORADI)")
                     .arg(Variant().Appeals.BulkShowsDispatch ? "t.UPDVYPRAVENINEW, t.UPDDORUCENINEW, t.UPDORUCENONEW"
                                                              : "t.UPDDORUCENI, t.UPDORUCENO"));
  appeals.UpdatedTable = "UPREZKUM";
  appeals.GuardedColumns = { "UPVYRAZEN",  "UPMAVADY",    "UPZPETVZETI", "UPZRUSENOVPR", "UPIROPOZD",     "UPIRNEOPR",
                             "UPVYSLEDEK", "UPDVYSLEDEK", "UPZVEREJNIT", "UPNEPLATNY",   "UPVRACENONAFAK" };
  RunQuery(appeals, "Nelze otevřít dotaz pro hromadnou opravu: ");
  // Everything is locked first and then opened by level, so columns selected for the program's own
  // use, such as UPVRACENONAFAKST, stay locked.
  for (Field* field : appeals.Fields()) field->ReadOnly = true;
  appeals["UPNEPLATNY"].Label = "Stornováno";
  for (const BulkAppealColumn& column : BulkAppealColumns()) {
    Field& field = appeals[column.Name];
    field.Label = column.Title;
    // Tests the bit of the user's level. For level 2 the mask 12 gives 12 >> 2 & 1 = 1 and the
    // column can be edited; the mask 8 gives 0 and it stays locked.
    field.ReadOnly = (column.Levels >> CurrentRights.akUchPrezk & 1) == 0;
  }
}

// Flags and marks are put into capitals first: the lists look for those.
static std::optional<AppealFault> CheckRow(Query& appeals) {
  for (const BulkAppealColumn& column : BulkAppealColumns()) {
    Field& field = appeals[column.Name];
    const bool mark = column.Kind == AppealCell::Mark;
    // Columns that this user cannot edit are passed over, so nobody is stopped by a value that he
    // could not correct.
    if (field.ReadOnly || (column.Kind != AppealCell::Flag && !mark)) continue;
    const QString value = field.Text().trimmed().toUpper();
    if (value != field.Text()) field.Set(value);
    // A flag must be "A" or "N" even if it was not touched. A mark may also be empty or keep an
    // old value: an unchanged "X" passes, a newly typed one is refused.
    if (value != "A" && value != "N" && !(mark && (value.isEmpty() || !field.Changed())))
      return AppealFault{ field.Name, field.Label + " - smíte vyplnit jen \"A\" nebo \"N\"." };
  }
  // A row that this user has returned stays on the screen and can be completed.
  if (appeals["UPVRACENONAFAK"].OldText() == "A" && appeals["UPKDO"].OldText() != CurrentLogin)
    return AppealFault{ "UPVRACENONAFAK", kReturnedByColleague };
  if (appeals["UPCJ"].IsNull()) return AppealFault{ "UPCJ", "Chybí číslo jednací." };
  if (const auto fault = CheckAppealDecision(appeals)) return fault;
  return CheckAppealReferent(appeals);
}

static void AskAboutReturn(Query& appeals) {
  Field& returned = appeals["UPVRACENONAFAK"];
  // Asks only about a return marked in this edit. When one value is being filled into many rows,
  // no question interrupts the run.
  if (!returned.AsFlag() || !returned.Changed() || CommonValueRunning) return;
  // A refusal does not stop the save; the row is stored with the mark set to "N".
  if (!ConfirmReturn(appeals)) returned.Set("N");
}

static bool HasChanges(Query& appeals) {
  return std::ranges::any_of(appeals.Fields(), [](const Field* field) { return field->Changed(); });
}

static void StoreRow(Query& appeals, const AppealPublication& publication) {
  // An untouched row is posted without a new user and time. CheckRow reads UPKDO to tell who
  // returned an appeal, so merely passing through a row must not change it.
  if (!HasChanges(appeals)) return appeals.Post();
  appeals["UPKDO"].Set(CurrentLogin);
  appeals["UPDT"].Set(GetServerDateTime());
  StorePublication(appeals, publication, Variant().Appeals.BulkCancelsDeanDecision);
  // Read after StorePublication and before the row is posted; the cancellation then works on a row
  // that is already written.
  const bool cancelled = appeals["UPVRACENONAFAKST"].AsFlag();  // and returned to the faculty
  appeals.Post();
  if (cancelled) CancelAppeal(appeals["UPUIDENT"].Text());
}

// Saves the current row, or throws Abort when the save does not go through. fault receives the
// name of the column at fault, and refused is passed on to the calls that deal with the documents.
void StoreBulkAppeal(Query& appeals, QString& fault, QStringList* refused) {
  AppealPublication publication;
  bool returned = false;  // by this save
  const auto check = [&] {
    const auto found = CheckRow(appeals);
    if (found) {
      // While one value is being filled into many rows, the reason travels in the exception to the
      // caller instead of opening a message for each row.
      if (CommonValueRunning && !found->Text.isEmpty()) throw LeftOut{ found->Text };
      fault = found->Column;
      if (!found->Text.isEmpty()) ShowMsg(found->Text);
      return false;
    }
    AskAboutReturn(appeals);
    // Worked out after the question, because the answer may have changed the mark of the return.
    publication = PublicationOf(appeals);
    // Noted before the write, as Changed() compares with the stored values and could not tell a
    // new return from an old one after the post.
    returned = appeals["UPVRACENONAFAKST"].AsFlag() ||
               (appeals["UPVRACENONAFAK"].AsFlag() && appeals["UPVRACENONAFAK"].Changed());
    return true;
  };
  // A return made by this save sends the documents back to the faculty, and an appeal that is not
  // returned goes to its referent. For one returned by an earlier save neither happens, so
  // completing such a row does not move the documents again.
  const auto handOn = [&] {  // in the records service
    const QString application = appeals["UPUIDENT"].Text();
    if (returned) return ReturnDocumentsToFaculty(application, refused);
    if (!appeals["UPVRACENONAFAK"].AsFlag()) HandAppealToReferent(application, appeals["UPREFERENT"].Text(), refused);
  };
  if (!SaveRecord(appeals, { .Check = check,
                             .Store = [&](QStringList&) { StoreRow(appeals, publication); },
                             .Afterwards = handOn,
                             .Failure = "Nepodařil se zápis do databáze: " }))
    throw Abort();
}
