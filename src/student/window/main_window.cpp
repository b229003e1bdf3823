/*
 * Assembles the student window from its bars and pages, binds the fields of the current study and
 * lets the command groups connect their handlers. Moving between records works on QStudVyber,
 * whose SIDENT is the record's key. Refreshing and locating are handed to the list functions,
 * which take that key as a number.
 */
#include "student/window/main_window.h"

#include "common/text_functions.h"
#include "platform/ui/pictures.h"
#include "student/window/list_refresh.h"

TFStudent::TFStudent() : TVanteroForm("FStudent", "Student") {
  Body({ ToolBar(),
         Header(),
         Row({ Fill(In(SNotes, { ListPage(), SchoolPage(), StatePage(), StudyPage(), InformationPage(), ExamsPage(), HistoryPage(), ThesesPage(), FeesPage(), RegisterPage(), RequestsPage(), StateExamConditionsPage(), AttachmentsPage(), EmailsPage(),
                                 CallsPage(), LettersPage() })),
               CheckBar() }),
         BottomBar(),
         EditBar() },
       1260, 740);
  for (TComponent* box : std::initializer_list<TComponent*>{ &PanelID, &TSSkola, &TSStav, &TSStudium, &TSInfo }) BindFields(*box, SStud);
  tsVyzva.SetTabVisible(false);
  // Runs last, so each group receives a window whose controls are already placed and bound.
  for (const StudentCommands::Connect connect : StudentCommands::All()) connect(*this);
}

void TFStudent::NastavActivePage(TTabSheet& page) {
  // Without this return, OnChange would be fired again for a page that is already shown.
  if (SNotes.ActivePage() == &page) return;
  SNotes.SetActivePage(page);
  Fire(SNotes.OnChange, &SNotes);
}

// The two parts get fixed widths of 10 and 5, so ZMARX starts at the same position however long
// ZPOVINN is.
QString TFStudent::klic() { return PadOrCut(QZkous["ZPOVINN"].Text(), 10) + PadOrCut(QZkous["ZMARX"].Text(), 5); }
// Empty while the list is closed or has no row; callers have to check for that before they convert
// it to a number.
QString TFStudent::CurrentKey() { return QStudVyber.Active() && !QStudVyber.Empty() ? QStudVyber["SIDENT"].Text() : QString(); }
// An empty key becomes -1, the key "123" becomes 123.
void TFStudent::RefreshList(const QString& key) { RefreshStudentList({ .Sident = key.isEmpty() ? -1 : key.toInt() }); }
void TFStudent::RefreshTabs() { UpdateStudentTabs(Editing()); }
bool TFStudent::LocateRecord(const QString& key) { return LocateStudyInList(key.toInt()); }

bool TFStudent::NextRecord() {
  QStudVyber.Next();
  // Eof is read after the move, so false means there was no further row; PriorRecord does the same
  // with Bof.
  return !QStudVyber.Eof();
}

bool TFStudent::PriorRecord() {
  QStudVyber.Prior();
  return !QStudVyber.Bof();
}

// The global FStudent is set here as well, because functions such as OpenExamsQuery reach the
// window through it.
static const Picture picture("FStudent", [](const QString&) { return FStudent = new TFStudent; });
