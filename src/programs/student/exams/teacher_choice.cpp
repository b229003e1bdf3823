/*
 * A modal search for one teacher that follows the typing. A change of the text restarts a timer,
 * and when it runs out the query is run again; a running timer therefore means that the grid is
 * behind the text. Keys that move go from the edit to the grid, and characters typed in the grid
 * go back to the edit. Confirming first catches up with a search that still waits, and the code is
 * then read from the current row of the query.
 */
#include "programs/student/exams/teacher_choice.h"

#include "common/sql/sql_execution.h"
#include "common/sql/statements.h"
#include "common/text/text_functions.h"
#include "platform/ui/pictures.h"
#include "shell/base_window.h"
#include "shell/message_window.h"

namespace {

constexpr int kSearchDelay = 200;  // milliseconds after the last key
constexpr int kRowsOfPage = 15;

// Oracle takes an empty text as null, so each condition with an empty parameter switches itself
// off and one statement serves both ways of searching. A code must begin with the typed text,
// while a name may contain it anywhere. The accents go from the stored name here and from the
// typed one in FilterTeachers, so "dvorak" and "Dvořák" find the same people. Where a title is
// missing, ltrim and rtrim take away the space or comma that would be left.
constexpr char kTeachers[] = R"(
  select t.KOD, u.NAZEV USTAV,
         ltrim(trim(t.TITULPRED) || ' ') || t.JMENO || ' ' || t.PRIJMENI || rtrim(', ' || trim(t.TITULZA), ', ') CELEJMENO
    from UCIT t
    left join USTAV u on u.KOD = t.USTAV
   where (:FAK is null or t.FAKULTA = :FAK)
     and (:CODE is null or instr(upper(t.KOD), upper(:CODE)) = 1)
     and (:NAME is null
          or instr(upper(ltrim(trim(t.TITULPRED) || ' ') || convert(t.JMENO || ' ' || t.PRIJMENI, 'US7ASCII')
                         || rtrim(', ' || trim(t.TITULZA), ', ')), upper(:NAME)) > 0)
   order by t.NAZEV, t.KOD)";

struct TDlgVyberUcitele : TVanteroForm {
  UI(TOraQuery, qUcit)
  DataSource dsUcit{ &qUcit };
  UI(TEdit, edJmenoUcitele, edKodUcitele)
  UI(TDBGrid, DBGrid1)
  UI(TButton, btnOk, Bkonec)
  UI(TTimer, TimerFiltr)

  explicit TDlgVyberUcitele(const TeacherSearch& search);

 private:
  void FilterTeachers();
  void MoveInList(KeyStroke& key);
  void btnOkClick(TComponent*);

  const TeacherSearch search_;
  // The edit in use. It reads search_, which must therefore be declared before it, as members are
  // initialised in that order. The other edit is hidden and stays empty, which switches its
  // condition off.
  TEdit& typed_ = search_.ByCode ? edKodUcitele : edJmenoUcitele;
};

QString CaptionFor(const QString& faculty) {
  if (faculty.isEmpty()) return "Výběr učitele";
  return "Výběr učitele - " + Value("select NAZEV from FAK where KOD = :FAK", { { "FAK", faculty } }).toString();
}

TDlgVyberUcitele::TDlgVyberUcitele(const TeacherSearch& search)
    : TVanteroForm("DlgVyberUcitele", CaptionFor(search.Faculty)), search_(search) {
  Body({ Row({ Label(search.ByCode ? "&Kód:" : "&Příjmení:"), Fill(typed_) }), Fill(DBGrid1),
         Buttons({}, { btnOk("&OK"), Bkonec("&Návrat") }) },
       680, 460);
  AsksAtEscape = false;
  (search.ByCode ? edJmenoUcitele : edKodUcitele).SetVisible(false);
  DBGrid1.AddColumn("CELEJMENO", "Jméno, příjmení, tituly", 280);
  DBGrid1.AddColumn("USTAV", "Ústav", 220);
  DBGrid1.AddColumn("KOD", "Kód učitele", 90);
  DBGrid1.SetRowSelect(true);
  DBGrid1.SetDataSource(&dsUcit);
  DBGrid1.OnDblClick = DO(btnOkClick);
  // The character moves to the end of the searched text and is cleared here, so that the grid does
  // not act on it too.
  DBGrid1.OnKeyPress = [this](TComponent*, QChar& character) {
    if (!character.isPrint()) return;
    typed_.SetFocus();
    typed_.SetText(typed_.Text() + std::exchange(character, {}));
  };
  ON(btnOk, Click);
  TimerFiltr.SetInterval(kSearchDelay);
  TimerFiltr.OnTimer = [this](TComponent*) { FilterTeachers(); };
  // Set before OnChange is assigned, so the initial text starts no timer; the constructor runs the
  // first search itself.
  typed_.SetText(search.Typed);
  typed_.OnChange = [this](TComponent*) {
    TimerFiltr.SetEnabled(true);
    TimerFiltr.Restart();
  };
  typed_.OnKeyDown = [this](TComponent*, KeyStroke& key) { MoveInList(key); };
  OnActivate = [this] { typed_.SetCaret(int(typed_.Text().size())); };  // the user types on
  FilterTeachers();
}

// Stopping the timer also declares the list up to date for MoveInList and btnOkClick. If the query
// fails it is left inactive, which btnOkClick checks.
void TDlgVyberUcitele::FilterTeachers() {
  TimerFiltr.SetEnabled(false);
  qUcit.Close();
  qUcit.SetSql(kTeachers, { { "FAK", search_.Faculty },
                            { "NAME", RemoveDiacritics(edJmenoUcitele.Text()) },
                            { "CODE", edKodUcitele.Text() } });
  ExecQuery(qUcit, { .Caption = "Chyba 2: " });
}

void TDlgVyberUcitele::MoveInList(KeyStroke& key) {
  const std::map<int, int> steps{ { keyUp, -1 },
                                  { keyDown, 1 },
                                  { keyPageUp, -kRowsOfPage },
                                  { keyPageDown, kRowsOfPage },
                                  { keyHome, -qUcit.Count() },
                                  { keyEnd, qUcit.Count() } };
  // Other keys, and those pressed with a modifier, are left to the edit.
  if (!key.Plain() || !steps.contains(key.Code)) return;
  if (TimerFiltr.Enabled()) FilterTeachers();
  // The clamp holds the step inside the list: with 40 rows, Page Down leads from row 3 to 18, and
  // from row 30 to 39 instead of 45.
  if (!qUcit.Empty()) qUcit.GoTo(std::clamp(qUcit.Row() + steps.at(key.Code), 0, qUcit.Count() - 1));
  key.Code = 0;
}

void TDlgVyberUcitele::btnOkClick(TComponent*) {
  // Confirmed right after typing, the list does not show yet what was asked for: only a single answer may be taken
  // unseen.
  const bool unseen = TimerFiltr.Enabled() || !qUcit.Active();
  if (unseen) FilterTeachers();
  if (!qUcit.Active()) return;  // it has said why
  // Results are typed from paper. In a window that only beeps, the next student's examiner would answer for this one.
  if (qUcit.Empty()) return void(ShowMsgAndFocus(typed_, "Zadání neodpovídá žádný učitel."));
  // Of a list that was on the screen the current row is the user's own choice, however many rows
  // there are. Confirmed before the delay is over, a text with three matches stops here, now with
  // the list in view.
  if (unseen && qUcit.Count() > 1)
    return void(ShowMsgAndFocus(typed_, "Zadání odpovídá více učitelů. Vyberte ze seznamu."));
  ModalResult = mrOk;
}

}  // namespace

std::optional<QString> ChooseTeacher(const TeacherSearch& search) {
  TDlgVyberUcitele window(search);
  if (window.ShowModal() != mrOk) return {};
  return window.qUcit["KOD"].Text();
}

static const Picture picture("DlgVyberUcitele", [](const QString& key) { return new TDlgVyberUcitele({ key }); });
