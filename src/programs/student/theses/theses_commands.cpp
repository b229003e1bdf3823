// What the buttons of the tab "Stud.práce" do, and when they may be pressed.
#include "common/sql/statements.h"
#include "common/text/text_functions.h"
#include "domain/agenda/list_way.h"
#include "domain/filters/filter_slots.h"
#include "domain/filters/filtered_list.h"
#include "domain/persons/birth_numbers_and_addresses.h"
#include "domain/rules/diploma_number.h"
#include "domain/theses/theses_grid.h"
#include "domain/theses/thesis_requests.h"
#include "platform/one_of.h"
#include "platform/ui/second_click.h"
#include "programs/student/theses/publication_editor.h"
#include "programs/student/theses/thesis_archiving.h"
#include "programs/student/theses/thesis_archiving_dialog.h"
#include "programs/student/theses/thesis_state.h"
#include "programs/student/window/list_refresh.h"
#include "programs/student/window/main_window.h"
#include "programs/student/window/study_datasets.h"
#include "programs/student/window/study_tabs.h"
#include "shell/message_window.h"
#include "shell/organisation_settings.h"
#include "shell/rights.h"
#include "shell/session_state.h"

// A dataset that is not open counts as empty, so callers need not test that first.
static bool HasRows(const Dataset& data) { return data.Active() && !data.Empty(); }

// Guards the commands against an empty list: the error ends the command with its message before a
// field is read.
static Dataset& Current(Dataset& data, const QString& whenEmpty = "Není co") {
  if (!HasRows(data)) throw Error(whenEmpty);
  return data;
}

// ---- theses

static void EnableThesisButtons(TFStudent& f) {
  if (f.Editing()) return;  // the edit of a study holds all commands
  Dataset& thesis = f.QDiplS;
  const bool rows = HasRows(thesis);
  // The state of the button for a new assignment stands for the right to write. It is read here
  // and not set, so whatever switches that button also decides about the others.
  const bool writes = rows && f.BDiplNovy.Enabled();
  const bool closed = rows && IsClosedThesis(thesis);
  const bool archived = rows && IsArchivedThesis(thesis);
  const bool finalised = closed && !archived;
  f.bDiplKopieRigo.SetVisible(HasRows(f.QStudVyber) && IsOneOf(f.QStudVyber["SDRUH"].Text(), "R"));
  f.LDNeverejne.SetVisible(rows && thesis["DNEVEREJNE"].AsInt() > 0);
  f.bDiplZadost.SetVisible(rows && thesis["DNEVEREJNEALL"].AsInt() > 0);
  f.bDiplProhl.SetEnabled(rows);
  f.bDiplOprava.SetEnabled(rows && CurrentRights.MayInsert(tbDIPL));
  SetEnabled({ f.BDiplPotvrd, f.bDiplKopieStud }, writes);
  f.BDiplZrus.SetEnabled(writes && !closed);
  f.btnArchivace.SetText(archived ? "Zrušit archivaci" : "Archivace");
  // A closed thesis can have its archiving undone but cannot be archived: a finalised one must
  // first be reopened by the other button. An open one can be archived unless its defence result
  // is O or U.
  f.btnArchivace.SetEnabled(writes && (closed ? archived : !IsOneOf(thesis["DOBHAJOBA"].Text(), "OU")));
  // The captions tell which way a click will go. The handlers decide it again from the thesis
  // itself, so both must use the same tests.
  f.btnFinalizace.SetText(finalised ? "Zrušit finalizaci" : "Finalizace");
  // Finalising needs just the right to write. Taking it back at InstallationB also needs the right
  // SPOZNREK, and an archived thesis allows neither.
  f.btnFinalizace.SetEnabled(writes && !archived &&
                             (!finalised || !AtInstallation(Settings().InstallationB) || f.MayWrite("SPOZNREK")));
}

// Marks the filter as changed before the synchronization and then puts the cursor back on the
// given thesis. A caller with no thesis to return to passes 0.
static void ReopenTheses(int thesis) {
  TFStudent& f = *FStudent;
  CurrentFilters[tbDIPL].Zmeneno = true;
  SynchronizeDetailDataset(f.QDiplS, "DIDENT");
  // The dataset may still be closed after the synchronization, for instance when there is nothing
  // to show it for, so it is tested before the search.
  if (f.QDiplS.Active()) f.QDiplS.Locate({ "DID" }, { QString::number(thesis) });
}

// A thesis may have set the study's field for the diploma, and the list may be filtered by theses.
static void ReloadStudyAndTheses(int thesis) {
  FStudent->QStud1.Close();
  RefreshStudentList();
  ReopenTheses(thesis);
}

// Serves the view button, the edit button and a double click in the grid. A double click behaves
// like the edit button, and when that one is off it opens the thesis for reading.
static void OpenThesis(TComponent* sender) {
  TFStudent& f = *FStudent;
  Dataset& thesis = Current(f.QDiplS);
  const int key = thesis["DID"].AsInt();
  // A thesis of another faculty can still be edited when the user's current faculty is that of the
  // study, but not at the university level.
  const bool foreign = IsOtherFacultysThesis(thesis) && (CurrentFaculty != StudyFaculty || AtUniversity());
  const bool editable = sender != &f.bDiplProhl && f.bDiplOprava.Enabled() && !IsClosedThesis(thesis) && !foreign;
  if (editable) NameWhoStandsIn(&f.TSDipl);
  // Zero means that nothing was saved: rereading the theses is enough and the study and the list
  // stay as they are.
  if (!EditThesis({ .Thesis = key, .Editable = editable })) return ReopenTheses(key);
  ReloadStudyAndTheses(key);
  KeepSaved(f.TSDipl);
}

static void AssignThesis(TComponent*) {
  Dataset& study = Current(FStudent->QStudVyber);
  // The second faculty counts only when the study has a second field; otherwise the grid gets an
  // empty one.
  const QString secondFaculty = study["SNOBOR2"].IsNull() ? QString() : study["SFAK2"].Text();
  ReloadStudyAndTheses(ShowThesesGrid({ &study, secondFaculty }));
}

// The common frame for cancelling an assignment and for changing its confirmation; the change
// itself comes as a function.
static void ChangeAssignment(void (*change)(Dataset& thesis, Dataset& study)) {
  Dataset& thesis = Current(FStudent->QDiplS);
  // The place is noted before the change, since a cancelled assignment can take the thesis out of
  // this student's list. The reload needs the key afterwards.
  KeptPlace place(thesis, "DID");
  Attempt([&] { change(thesis, FStudent->QStudVyber); });
  ReloadStudyAndTheses(place.Key());
  place.Return();
}

static void CopyThesis(TComponent*) {
  Dataset& thesis = Current(FStudent->QDiplS, "Není co kopírovat");
  // An interrupted thesis may be copied even from another faculty, and its copy is of a different
  // kind from one made for the same student.
  const bool interrupted = thesis["DEXPORT"].Text() == "N" && thesis["DNEDOKONCENIDUVOD"].Text() == "P";
  if (IsOtherFacultysThesis(thesis) && !interrupted) throw Error("Nelze kopírovat práci cizí fakulty");
  // Without the right to insert, the window still opens, but for reading. Zero as the result means
  // no copy, and then nothing is reloaded.
  if (const int copy = EditThesis({ .Thesis = thesis["DID"].AsInt(),
                                    .Editable = CurrentRights.MayInsert(tbDIPL),
                                    .Copy = interrupted ? ThesisCopy::AfterInterruption : ThesisCopy::SameStudent,
                                    .Faculty = StudyFaculty }))
    ReloadStudyAndTheses(copy);
}

// Leaves the cursor on the chosen thesis.
static bool ChooseThesisToCopyAsRigorous(Dataset& defended) {
  if (defended.Empty()) throw Error("Nenašla se žádná obhájená diplomová/disertační práce pro zkopírování");
  QStringList items;
  for (; !defended.Eof(); defended.Next())
    items << defended["DSKR"].Text() + "  " + ShortThesisTitle(defended["DNAZEV"].Text());
  const int chosen =
      ChooseFromList({ .Items = items, .Title = "Kopie diplomové/disertační práce jako rigorózní uznané" }).Index;
  // The loop has left the cursor at the end. The items were added in the order of the rows, so the
  // index of the chosen one is also the position of its row; a negative index means that nothing
  // was chosen.
  if (chosen >= 0) defended.GoTo(chosen);
  return chosen >= 0;
}

static void CopyThesisAsRigorous(TComponent*) {
  const int study = Current(FStudent->QStudVyber)["SIDENT"].AsInt();
  // Goes from the rigorous study to the person, to all his studies and to their defended theses of
  // the type that KONECRIGO asks for. A study without SKONECRIGO joins to nothing, so the user is
  // told that no thesis was found.
  QueryRows defended = Rows(R"(
      select D.DID, D.DFAK, D.DSKR, D.DNAZEV
        from STUDIUM R
        join KONECRIGO K on K.KOD = R.SKONECRIGO
        join STUDIUM S on S.SOIDENT = R.SOIDENT
        join DIPL D on D.DIDENT = S.SIDENT and D.DTYP = K.PRACE
       where R.SIDENT = :ID and D.DOBHAJOBA = 'O'
       order by D.DID)",
                            { { "ID", study } });
  if (!ChooseThesisToCopyAsRigorous(defended)) return;
  // The source belongs to another study of the same person, so the rigorous study must be passed
  // on as the one that gets the copy.
  if (const int copy = EditThesis({ .Thesis = defended["DID"].AsInt(),
                                    .Editable = CurrentRights.MayInsert(tbDIPL) && !IsOtherFacultysThesis(defended),
                                    .Copy = ThesisCopy::Rigorous,
                                    .Faculty = StudyFaculty,
                                    .Study = study }))
    ReloadStudyAndTheses(copy);
}

// Whoever goes through a pile by the focused button does not see that it takes back what is done already.
static bool ConfirmReopening(Dataset& thesis) {
  const QString done = IsArchivedThesis(thesis) ? "archivovaná" : "finalizovaná";
  // That the student has left outweighs the state of the thesis: this question then replaces the
  // one about reopening.
  return AskYesNo(HasLeft(thesis["DIDENT"].AsInt()) ? "Student zanechal studia. Chcete jeho práci přesto znovu otevřít"
                                                    : "Práce už je " + done + ". Opravdu ji chcete znovu otevřít",
                  true);
}

static void ArchiveThesis(TComponent*) {
  Dataset& thesis = Current(FStudent->QDiplS, "Není co archivovat");
  if (IsOtherFacultysThesis(thesis)) throw Error("Nelze archivovat práci cizí fakulty");
  const int key = thesis["DID"].AsInt();
  // The state decides the direction. Undoing is one question and action B, while archiving goes
  // through its own dialog.
  if (IsArchivedThesis(thesis)) {
    if (!ConfirmReopening(thesis)) return;
    RunThesisAction({ .Thesis = key, .Action = 'B' });
  } else {
    AskAndArchiveThesis(key);
  }
  // Both directions come here; a declined reopening has returned before. The key of the study is
  // read now, before the theses are reopened and the cursor moves.
  TakePassedDefence(thesis["DIDENT"].AsInt());
  ReopenTheses(key);
}

static void FinaliseThesis(TComponent*) {
  if (IsSecondClick()) return;  // it would take the finalisation back
  Dataset& thesis = Current(FStudent->QDiplS, "Není co finalizovat");
  if (IsOtherFacultysThesis(thesis)) throw Error("Nelze finalizovat práci cizí fakulty");
  const int key = thesis["DID"].AsInt();
  // The button is off for an archived thesis, so closed means finalised here.
  const bool back = IsClosedThesis(thesis);
  if (back && !ConfirmReopening(thesis)) return;
  // Just this installation asks before finalising; elsewhere the first click does it.
  if (!back && AtInstallation(Settings().InstallationB) &&
      !AskYesNo(
          "Chystáte se finalizovat práci. Tento proces je nevratný.\r\npo finalizaci nebude možno práci dále upravovat.\r\nOpravdu chcete práci finalizovat",
          true))
    return;
  // G takes the finalisation back and F makes it. The result is not needed: without a list for
  // notes the failures are shown on the way, and the reopened list shows the state reached.
  RunThesisAction({ .Thesis = key, .Action = back ? 'G' : 'F' });
  ReopenTheses(key);
}

// ---- publications

static void EnablePublicationButtons(TFStudent& f) {
  if (f.Editing()) return;
  // Any row can be opened, even without the right to write, because the editor is told separately
  // whether it may change it.
  f.BPublikOprava.SetEnabled(HasRows(f.qPublik));
  f.BPublikZrus.SetEnabled(HasRows(f.qPublik) && f.BPublikNovy.Enabled());
}

static void ReopenPublications() {
  CurrentFilters[tbPUBLIKACE].Zmeneno = true;
  SynchronizeDetailDataset(FStudent->qPublik, "PUSIDENT");
}

static void OpenPublication(TComponent* sender) {
  TFStudent& f = *FStudent;
  Dataset& study = Current(f.QStudVyber);
  // Zero stands for a new publication. The edit button and a double click take the current row and
  // end with an error when there is none.
  const int publication = sender == &f.BPublikNovy ? 0 : Current(f.qPublik)["PUID"].AsInt();
  if (!EditPublication({ .Publication = publication,
                         .Study = study["SIDENT"].AsInt(),
                         .Editable = CurrentRights.MayInsert(tbDIPL),
                         .Student = f.LidCJmeno.Caption(),
                         .BirthYear = BirthNumberToYear(study["SRODC"].Text()).toInt() }))
    return;
  ReopenPublications();
  // For a new publication the key is still 0, so there is no row to look for.
  if (publication) f.qPublik.Locate({ "PUID" }, { QString::number(publication) });
}

static void DeletePublication(TComponent*) {
  Dataset& publication = Current(FStudent->qPublik, "Není co rušit");
  const QVariantMap key{ { "ID", publication["PUID"].Value() } };
  const QString title = publication["PUNAZEVCAST"].Text();
  // A publication that is paired with a duty in the study plan must stay. This is checked before
  // the user is asked, so he does not confirm in vain.
  if (Value("select count(*) from PHD_PAR where PUID = :ID", key, "Chyba při mazání publikace").toInt() > 0)
    throw Error(
        "Publikaci není možné odstranit,\r\njiž byla použita v párování povinností v modulu\r\n\"Individuální studijní plán PhD. studentů\"");
  if (!AskYesNo("Opravdu zrušit publikaci\r\n" + Quoted(title), true)) return;
  // Must be found out before the deletion, while the row with PUTISK and PUSIDENT is still
  // current. The message waits until the publication is really gone.
  const QString sent = publication["PUTISK"].Text() == "Ano" ? DiplomaDataSent(publication["PUSIDENT"].AsInt()) : "";
  Change("delete from PUBLIKACE where PUID = :ID", key, "Zrušení publikace " + title + " se nezdařilo");
  ReopenPublications();
  if (!sent.isEmpty()) ShowMsg(sent);
}

// Hangs the handlers on the form that is handed in. The enabling runs on every data change, so it
// follows the cursor from row to row.
static const StudentCommands commands([](TFStudent& f) {
  f.SDiplS.OnDataChange = [&f](Field*) { EnableThesisButtons(f); };
  f.dsPublik.OnDataChange = [&f](Field*) { EnablePublicationButtons(f); };
  f.MDipl.OnClick = [](TComponent*) {
    ShowThesesGrid();
    ReopenTheses(0);
  };
  f.bDiplProhl.OnClick = f.bDiplOprava.OnClick = f.gDipl.OnDblClick = OpenThesis;
  f.BDiplNovy.OnClick = AssignThesis;
  f.BDiplZrus.OnClick = [](TComponent*) { ChangeAssignment(CancelThesisAssignment); };
  f.BDiplPotvrd.OnClick = [](TComponent*) { ChangeAssignment(ChangeThesisState); };
  f.bDiplKopieStud.OnClick = CopyThesis;
  f.bDiplKopieRigo.OnClick = CopyThesisAsRigorous;
  f.btnArchivace.OnClick = ArchiveThesis;
  f.btnFinalizace.OnClick = FinaliseThesis;
  f.bDiplZadost.OnClick = [&f](TComponent*) { ShowThesisRequests(Current(f.QDiplS)["DID"].AsInt()); };
  f.BPublikNovy.OnClick = f.BPublikOprava.OnClick = f.gPublik.OnDblClick = OpenPublication;
  f.BPublikZrus.OnClick = DeletePublication;
});

// The rights switch these buttons, too, whenever an edit of the study ends.
static const StudyFollower follower([](StudyEvent) {
  // While another page is in front the event is passed over.
  if (FStudent->SNotes.ActivePage() != &FStudent->TSDipl) return;
  EnableThesisButtons(*FStudent);
  EnablePublicationButtons(*FStudent);
});
