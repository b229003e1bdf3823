// "Označení studujících uchazečů": marks the studies whose person has applied again and the applications whose person
// studies, each within the filter in force. Records without a counterpart lose their mark.
#include "common/sql/sql_dialect.h"
#include "common/sql/statements.h"
#include "common/text/counted_words.h"
#include "domain/filters/filter_slots.h"
#include "domain/validation/checked_item.h"
#include "platform/ui/hourglass.h"
#include "platform/ui/pictures.h"
#include "programs/student/window/list_refresh.h"
#include "programs/student/window/main_window.h"
#include "shell/message_window.h"
#include "shell/rights.h"

namespace {

// One of the two tables with the controls that belong to it. It holds references to the window's
// controls, so it must not outlive the window. Column names are put together from Letter and a
// common ending, which lets the same code serve both directions.
struct Side {
  tCo Agenda;
  QString Letter, Table, View;
  TRadioGroup& Choice;
  TEdit& Mark;
  TLabel& Filter;
  QString Whom, Failure;
  CountedWord Records;

  // Index 0 is "nic", and -1 would mean no selection.
  bool Chosen() const { return Choice.ItemIndex() > 0; }
  // Depends on the order of the items set in the constructor: for studies, index 1 gives SSIGN and
  // index 2 gives SSIGNR.
  QString Column() const { return Letter + (Choice.ItemIndex() == 1 ? "SIGN" : "SIGNR"); }
  // Two conditions A and B become "(A) and (B)", the brackets keeping an "or" inside one of them
  // from spilling over. Without a filter it yields "1 = 1", so callers can put it after "where"
  // and append more.
  QString Condition() const {
    const QStringList conditions = GetListConditions(Agenda);
    return conditions.isEmpty() ? "1 = 1" : PrepareSql("(" + conditions.join(") and (") + ")");
  }
};

// The window marks each chosen side by one update in Mark, which looks for counterparts on the
// other side. All loops go through the studies first and the applications second, the order in
// which the results are shown.
struct TFDuplUSt : TVanteroForm {
  UI(TLabel, LStF, LUchF, LKontrola, LOznaceno, LPrubeh)
  UI(TSpeedButton, SBFilSt, SBFilUch)
  UI(TPanel, PStud, PUcha)
  UI(TRadioGroup, RGStud, RGUch)
  UI(TEdit, ESt, EUch)
  UI(TGroupBox, gbShoda)
  UI(TCheckBox, cbOborDruh, cbFst)
  UI(TButton, BPracuj, BZmiz)
  bool StudiesMarked = false;

  TFDuplUSt();

 private:
  void ChooseFilter(const Side& side);
  bool MayReplaceMarks() const;
  void Mark(const Side& side, const Side& other);
  void ShowReached();
  void ShowCounts();
  void BPracujClick(TComponent*);

  const Side studies_{ tbSTUD,
                       "S",
                       "STUDIUM",
                       "STUD",
                       RGStud,
                       ESt,
                       LStF,
                       "studentů",
                       "Nelze zapisovat do tabulky Studenti: ",
                       { "studium", "studia", "studií" } };
  const Side applications_{ tbNUCHA,
                            "U",
                            "PRIHLASKA",
                            "NUCHA",
                            RGUch,
                            EUch,
                            LUchF,
                            "uchazečů",
                            "Nelze zapisovat do tabulky Uchazeči.",
                            { "přihlášku", "přihlášky", "přihlášek" } };
};

TFDuplUSt::TFDuplUSt() : TVanteroForm("FDuplUSt", "Označení studujících uchazečů") {
  Body({ Row({ SBFilSt("Filtr &stud.:"), Fill(LStF) }), Row({ SBFilUch("Filtr &uch.:"), Fill(LUchF) }),
         Row({ Fill(In(PStud, { RGStud("Označit studenta"), Row({ Label("Znak:"), ESt, Spring }) })),
               Fill(In(PUcha, { RGUch("Označit uchazeče"), Row({ Label("Znak:"), EUch, Spring }) })) }),
         In(gbShoda("Shodné položky"), { Row({ cbOborDruh("&Obor + druh studia"), cbFst("&Forma studia"), Spring }) }),
         LKontrola, LOznaceno, LPrubeh, Buttons({}, { BPracuj, BZmiz("&Zmiz") }) },
       480);
  AsksAtEscape = false;
  for (const Side* side : { &studies_, &applications_ }) {
    // Column and Chosen rely on these positions.
    side->Choice.SetItems({ "nic", "společný", "referent" });
    side->Choice.SetItemIndex(0);
    side->Choice.OnClick = [this](TComponent*) { ShowReached(); };
    side->Mark.SetMaxLength(1);
    side->Filter.SetAccelerator(false);
    side->Filter.SetWordWrap(true);
    side->Filter.SetText(GetFilterCaptionWithRights(side->Agenda));
    TSpeedButton& button = side == &studies_ ? SBFilSt : SBFilUch;
    button.SetSymbol(Symbol::Filter);
    button.SetHint("Nastavení filtru a třídění");
    // The captured pointer leads to a member of this window, so it is valid as long as the button
    // is.
    button.OnClick = [this, side](TComponent*) { ChooseFilter(*side); };
  }
  // A hidden side keeps the choice "nic" set above, so it is never marked; it still serves as the
  // counterpart of the other one.
  PStud.SetVisible(CurrentRights.MayWrite(tbSTUD));
  PUcha.SetVisible(CurrentRights.MayWrite(tbNUCHA));
  cbFst.SetEnabled(false);
  // Mark tests cbFst by itself, so the tick has to be removed here when the field and kind are no
  // longer compared.
  cbOborDruh.OnClick = [this](TComponent*) {
    cbFst.SetEnabled(cbOborDruh.Checked());
    if (!cbOborDruh.Checked()) cbFst.SetChecked(false);
  };
  ON(BPracuj, Click);
  ShowReached();
}

// The button says how many records it goes through.
void TFDuplUSt::ShowReached() {
  QStringList reached;
  for (const Side* side : { &studies_, &applications_ }) {
    if (!side->Chosen()) continue;
    const int records = Value("select count(*) from " + side->View + " where " + side->Condition()).toInt();
    reached << Counted(records, side->Records);
  }
  // With nothing chosen the joined text is empty, and trimming leaves just "&Projít".
  BPracuj.SetCaption(("&Projít " + reached.join(" a ")).trimmed());
}

// The studies' filter keeps its mark of a change: the main window has yet to follow it.
void TFDuplUSt::ChooseFilter(const Side& side) {
  // The dialog works on the global FilterTable, which is switched to this side and put back on
  // leaving, even if something throws.
  const auto restore = qScopeGuard([before = std::exchange(FilterTable, side.Agenda)] { FilterTable = before; });
  OpenFilterDialog();
  // Both captions are read again, not just that of the side whose dialog was open.
  for (const Side* shown : { &studies_, &applications_ })
    shown->Filter.SetText(GetFilterCaptionWithRights(shown->Agenda));
  ShowReached();
  // Of the two flags, that of the studies is read by the menu command after the window closes;
  // this one is cleared here.
  CurrentFilters[tbNUCHA].Zmeneno = false;
}

// The office marks records with other letters by hand, for work of its own.
bool TFDuplUSt::MayReplaceMarks() const {
  QStringList marked;
  for (const Side* side : { &studies_, &applications_ }) {
    if (!side->Chosen()) continue;
    // A null column makes "<>" unknown in SQL, so unmarked records are not counted. With the mark
    // X, a record marked A counts, while one marked X or not at all does not.
    const int records = Value("select count(*) from " + side->View + " where " + side->Condition() + " and " +
                                  side->Column() + " <> :MARK",
                              { { "MARK", side->Mark.Text() } })
                            .toInt();
    if (records > 0) marked << Counted(records, side->Records);
  }
  // Nothing foreign to overwrite means no question.
  return marked.isEmpty() || AskYesNo("Přepíší nebo smažou se i jiné značky, zasáhne to " + marked.join(" a ") +
                                          ".\r\nOpravdu chcete pokračovat",
                                      true);
}

// Sets and removes marks in a single update. A record of this side's filter gets the mark if the
// other side's filter holds a record of the same person, and with the boxes ticked also of the
// same field, kind and form.
void TFDuplUSt::Mark(const Side& side, const Side& other) {
  LPrubeh.SetText("Zpracovávání " + side.Whom + " ...");
  const auto done = qScopeGuard([this] { LPrubeh.SetText({}); });
  // Repaints before the update blocks the program, or the text above would not be seen.
  PaintWindows();
  QStringList shared{ "OIDENT" };
  if (cbOborDruh.Checked())
    shared << "OBOR"
           << "DRUH";
  if (cbFst.Checked()) shared << "FST";
  // The other side's filter applies even if that side is not to be marked itself.
  QString counterpart = "select 1 from " + other.View + " where " + other.Condition();
  // For studies the first item gives "UOIDENT = MARKED.SOIDENT". MARKED is the alias of the
  // updated table, which ties the subquery to its row.
  for (const QString& item : shared) counterpart += " and " + other.Letter + item + " = MARKED." + side.Letter + item;
  // Without an "else" the case yields null, and that is what removes the mark from records without
  // a counterpart.
  const QString mark = "case when exists (" + counterpart + ") then :MARK end";
  const QString key = side.Letter + "IDENT";
  // The update goes to the table, but the filter is written for the view, hence the detour through
  // the key. The nvl on both sides lets null compare as a blank, so rows that already have the
  // right value are not touched.
  Change("update " + side.Table + " MARKED set " + side.Column() + " = " + mark + " where " + key + " in (select " +
             key + " from " + side.View + " where " + side.Condition() + ") and nvl(" + side.Column() +
             ", ' ') <> nvl(" + mark + ", ' ')",
         { { "MARK", side.Mark.Text() } }, side.Failure);
}

void TFDuplUSt::ShowCounts() {
  QStringList checked, marked;
  for (const Side* side : { &studies_, &applications_ }) {
    if (!side->Chosen()) {
      // A side not chosen still takes its place, so the pair keeps its meaning, as in "12 / 0".
      checked << "0";
      marked << "0";
      continue;
    }
    // count skips nulls, so the case without "else" counts the records that bear the mark. The
    // figures come from the database after the update, not from the update itself.
    QueryRows counts = Rows("select count(*) VSECH, count(case when " + side->Column() +
                                " = :MARK then 1 end) OZNACENO from " + side->View + " where " + side->Condition(),
                            { { "MARK", side->Mark.Text() } }, "Při výpočtu došlo k chybě: ");
    checked << counts["VSECH"].Text();
    marked << counts["OZNACENO"].Text();
  }
  LKontrola.SetText("Zkontrolováno (studií / přihlášek): " + checked.join(" / "));
  LOznaceno.SetText("Označeno (studií / přihlášek): " + marked.join(" / "));
}

void TFDuplUSt::BPracujClick(TComponent*) {
  if (!studies_.Chosen() && !applications_.Chosen()) throw Error("Není zvoleno označování ani studentů, ani uchazečů.");
  for (const Side* side : { &studies_, &applications_ }) {
    // An empty mark is refused because Oracle takes it for null, and then marking would be the
    // same as clearing.
    if (side->Chosen() && TrimEntry(side->Mark).isEmpty()) {
      ShowMsgAndFocus(side->Mark, "Není zadán znak pro označování " + side->Whom + ".");
      return;
    }
  }
  // The question comes before input is locked, while the user can still answer it.
  if (!MayReplaceMarks()) return;
  SetInputLocked(true);
  SetScreenPointer(Pointer::Wait);
  // Undoes both the lock and the pointer if an update throws.
  const auto idle = qScopeGuard([this] {
    SetScreenPointer(Pointer::Default);
    SetInputLocked(false);
  });
  if (studies_.Chosen()) {
    Mark(studies_, applications_);
    // Set after the update, so a failed one does not make the main window refresh for it.
    StudiesMarked = true;
  }
  if (applications_.Chosen()) Mark(applications_, studies_);
  ShowCounts();
}

}  // namespace

static const StudentCommands commands([](TFStudent& f) {
  f.MOznDupl.OnClick = [&f](TComponent*) {
    TFDuplUSt window;
    window.ShowModal();
    // Read after the window is closed, since the filter may have changed even if nothing was
    // marked.
    if (CurrentFilters[tbSTUD].Zmeneno) f.RefreshList();
    if (window.StudiesMarked) RefreshIfListed({ "SSIGN" });
  };
});

static const Picture picture("FDuplUSt", [](const QString&) { return new TFDuplUSt; });
