/*
 * Keeps the header, the tabs and the record commands in step with the current row of the list. A
 * data change of SOdvVyber reaches FollowRow, which reads the application into QOdv1, redraws the
 * header, sets the record commands and tells the followers last. A change of page goes through
 * ONotesChange, which colours the strip and, on the way back to the list, has the list read again.
 * FollowRow does nothing during an edit, so a data change of the list cannot replace the record
 * being edited.
 */
#include "programs/appeals/appeal_tabs.h"

#include "common/program_kind.h"
#include "common/sql/sql_execution.h"
#include "common/sql/statements.h"
#include "common/text/text_functions.h"
#include "domain/agenda/agenda_list.h"
#include "domain/agenda/list_way.h"
#include "domain/applicants/applicant_records.h"
#include "domain/codelists/code_list_bindings.h"
#include "domain/codelists/code_list_metadata.h"
#include "domain/persons/birth_numbers_and_addresses.h"
#include "domain/persons/person_host.h"
#include "domain/persons/person_opening_modes.h"
#include "programs/appeals/appeals_window.h"
#include "programs/appeals/command_rules.h"
#include "shell/message_window.h"
#include "shell/rights.h"

bool AppealIsOpen() { return FOdvolani->HasRow() && !IsApplicantFileElsewhere(ListedValue("SPIS")); }

// ---- the current application

static QString TableOfApplication(const QString& application) {
  if (!WorksOnApplications()) return TableNames[tbSTUD];
  // An empty key counts as current, which spares the query. Any other key that PRIHLASKA lacks is
  // sent to AUCHA without a test that it is there.
  const bool current = application.isEmpty() ||
                       !Value("select UIDENT from PRIHLASKA where UIDENT = :ID", { { "ID", application } }).isNull();
  return current ? "PRIHLASKA" : "AUCHA";
}

// QOdv1 shows the row of the list; it is read only when it is closed or shows another one.
static void Synchronizuj() {
  TFOdvolani& f = *FOdvolani;
  const QString key = f.CurrentKey();
  const auto shown = [&] { return f.QOdv1.Empty() ? QString() : f.QOdv1[KeyColumn()].Text(); };
  // With no row in the list and an open but empty QOdv1, both texts are empty and nothing is read
  // again.
  if (!f.QOdv1.Active() || shown() != key) {
    const Dataset::Hold hold(f.QOdv1);
    f.QOdv1.Close();
    // An empty key is bound as null. An SQL comparison with null is never true, so the select
    // gives no row but the dataset still has its columns.
    f.QOdv1.SetSql("select * from " + TableOfApplication(key) + " where " + KeyColumn() + " = :ID",
                   { { "ID", key.isEmpty() ? QVariant() : QVariant(key.toLongLong()) } });
    if (ExecQuery(f.QOdv1, { .ShowError = false })) ApplyFieldGroupTags(f.QOdv1, f.AppealFieldGroups);
  }
  // Redrawn even if the application was not read again, because the birth date comes from
  // ListedValue and not from QOdv1.
  ShowAppealHeader();
}

void ShowAppealHeader() {
  TFOdvolani& f = *FOdvolani;
  const auto shown = [&](const QString& column) {
    // The columns carry the agenda's letter in front. A closed or empty dataset and a column that
    // the table lacks all give an empty text.
    const Field* field = f.QOdv1.Active() && !f.QOdv1.Empty() ? f.QOdv1.FindField(AgendaLetter() + column) : nullptr;
    return field ? field->Text().trimmed() : QString();
  };
  const auto name = [&](const char* table, const char* column) {
    return shown(column).isEmpty() ? QString() : GetCodeName(table, shown(column)).trimmed();
  };
  const QString born = DefaultIfEmpty(BirthNumberToDateText(ListedValue("RODC")), ListedValue("DATNAR"));
  f.LidDatNar.SetText(born.isEmpty() ? born : "* " + born);
  // FAK decides about the whole line: without it the label is blank even if the other codes are
  // filled. All five texts go in by one call of arg, so a percent sign in a name is not taken for
  // a later place.
  f.LidFST.SetText(shown("FAK").isEmpty() ? QString()
                                          : QString("%1 - %2 %3, obor: %4 - %5")
                                                .arg(name("FAK", "FAK"), name("DRUH", "DRUH"), name("FST", "FST"),
                                                     shown("OBOR"), name("OBOR", "OBOR")));
  f.DBTUStuPr.SetHint(name("STUPR", "STUPR"));
  f.DBTUStuPr2.SetHint(name("STUPR", "STUPR2"));
  f.LidStupr.SetVisible(!shown("STUPR").isEmpty());
  f.LStuprLom.SetVisible(!shown("STUPR2").isEmpty());
}

static void FollowRow() {
  TFOdvolani& f = *FOdvolani;
  if (f.Editing()) return;
  if (!f.QOdvVyber.Active()) {
    f.QOdv1.Close();
    return ShowAppealHeader();  // a list that could not be read leaves nobody's data above it
  }
  const FollowedRow followed(f.QOdvVyber);
  Attempt([] {  // whatever fails, no tab may go on showing the former appeal
    Synchronizuj();
    FollowListedPerson();
    EnableRecordCommands();
  });
  // Stands outside the Attempt block, so the followers hear of the new row even when a step above
  // has failed.
  AppealFollower::Tell(AgendaEvent::Row);
}

// ---- the tabs

void NastavONotes() {
  TFOdvolani& f = *FOdvolani;
  EnableRecordCommands();
  // For applicants' appeals, akUchPrezk 1 gives the list and the basic page; 2 adds the decision
  // page and, outside an edit, the documents and e-mails. During an edit the list tab is hidden,
  // so the user cannot choose another row there.
  const bool editing = f.Editing(), ofApplicant = f.HasRow() && WorksOnApplications();
  const bool decides = ofApplicant && CurrentRights.akUchPrezk >= 2;
  f.TSVyber.SetTabVisible(!editing);
  if (!editing && !f.HasRow()) ShowEmptyList();
  f.TSzakladni.SetTabVisible(ofApplicant);
  f.TSioduvod.SetTabVisible(decides);
  for (TTabSheet* tab : { &f.tsPrilohy, &f.tsPisemnosti, &f.tsEmaily }) tab->SetTabVisible(decides && !editing);
  // If the page in front has just been hidden, the list takes its place. This is left out during
  // an edit, when the list tab is hidden itself.
  if (!editing && (!f.ONotes.ActivePage() || !f.ONotes.ActivePage()->TabVisible())) f.ShowListTab();
}

static void ONotesChange(TFOdvolani& f) {
  static const Color strips[] = { clAqua, clPurple, clPurple, clWhite, clWhite, clWhite };
  // One colour for each of the six pages, in the order of the constructor; a further page needs
  // its own entry. The index is -1 when no page is active, hence the lower bound.
  f.EBarva.SetGround(strips[std::max(0, f.ONotes.PageIndex())]);
  if (!f.Visible()) return;
  FollowPage();
  // Away keeps the former state, so only a real return from another tab clicks the refresh, not a
  // repeated change to the list.
  const bool wasAway = std::exchange(f.Away, f.ONotes.ActivePage() != &f.TSVyber);
  if (!f.Away) {
    if (f.GOdvVyber.CanFocus()) f.GOdvVyber.SetFocus();
    if (wasAway) f.TObnova.Click();  // the list shows what was changed on the other tabs
  }
  AppealFollower::Tell(AgendaEvent::Tab);
  if (!f.Editing()) RefreshCodeListCombos();
}

static const AppealCommands commands([](TFOdvolani& f) {
  f.SOdvVyber.OnDataChange = [](Field*) { FollowRow(); };
  f.ONotes.OnChange = [&f](TComponent*) { ONotesChange(f); };
  f.TakeKeys({ .Tabs = f.ONotes,
               .Numbers = { { 10, &f.TSVyber },
                            { 11, &f.TSzakladni },
                            { 12, &f.TSioduvod },
                            { 13, &f.tsPrilohy },
                            { 14, &f.tsPisemnosti },
                            { 15, &f.tsEmaily } },
               .QuickSelection = f.MRychlyFiltr });
});
