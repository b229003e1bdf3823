// What windows may count on, whatever the widgets below do.
#include <doctest/doctest.h>

#include <QApplication>
#include <QWidget>

#include "platform/ui/dialogs.h"
#include "user_hand.h"

namespace {

// Checks the rules that windows rely on: when handlers run and in which order, and how focus,
// modality, keys, pages, zoom and docking behave. Sample carries one of nearly each control.
// Handlers made by Note write into its Log, and Taken returns what was gathered and empties it, so
// a check covers only what happened since the last one. AtModal acts for the user inside
// ShowModal; it is shared by all windows, so tests set it back to nullptr after use.
struct Sample : TForm {
  UI(TEdit, Edit1, Edit2)
  UI(TCheckBox, Check1)
  UI(TRadioGroup, Radio1)
  UI(TComboBox, Combo1)
  UI(TListBox, List1)
  UI(TPageControl, Pages1)
  UI(TTabSheet, Tab1, Tab2, Tab3)
  UI(TEdit, EditOnTab2)
  UI(TMemo, Memo1)
  UI(TPanel, Panel1)
  UI(TButton, BOk, BCancel, BOff)
  UI(TLabel, Label1)
  QStringList Log;

  // The window is not shown here, so tests can attach handlers first. EditOnTab2 sits in a panel
  // on the second page and is therefore out of sight at the start.
  explicit Sample(const QString& name = "Sample") : TForm(name, "Vzorek") {
    Body({ Row({ Label1("&Jméno"), Edit1 }), Edit2, Check1("Platí"), Radio1, Combo1, List1, Memo1,
           In(Pages1, { In(Tab1("První"), {}), In(Tab2("Druhá"), { In(Panel1, { EditOnTab2 }) }),
                        In(Tab3("Třetí"), {}) }),
           Row({ BOk("&OK"), BCancel("&Zrušit"), BOff("Nelze") }) });
    Radio1.SetItems({ "a", "b" });
    Combo1.SetItems({ "a", "b" });
    List1.SetItems({ "a", "b" });
    BOk.SetDefault(true);
    BOk.ModalResult = mrOk;
    BCancel.SetCancel(true);
    BCancel.ModalResult = mrCancel;
    BOff.SetEnabled(false);
  }
  // The handler keeps a pointer to this Sample, which must outlive it. It may be given to controls
  // of another form, so that two windows write into one log.
  Event Note(const QString& text) {
    return [this, text](TComponent*) { Log << text; };
  }
  std::string Taken() { return std::exchange(Log, {}).join(' ').toStdString(); }
};

}  // namespace

TEST_CASE("the tab key leads to the chosen item of a radio group, also when its items came later") {
  Sample form;
  form.Show();
  // Replacing the items of a shown group must not spoil the tab order: one Tab enters the group,
  // the next leaves it for the combo.
  form.Radio1.SetItems({ "a", "b", "c" });
  form.Radio1.SetItemIndex(1);
  ProcessMessages();
  form.Check1.SetFocus();
  for (TControl* next : std::initializer_list<TControl*>{ &form.Radio1, &form.Combo1 }) {
    Press("Tab");
    CHECK(form.ActiveControl == next);
  }
  Press("Shift+Tab");
  // Moves from item 1 to 2, which proves that Shift+Tab came back to the chosen item and not to
  // the first.
  Press("Down");
  CHECK(form.Radio1.ItemIndex() == 2);
}

TEST_CASE("a dialog for a file has its keys to itself") {
  Sample form;
  form.Show();
  // This would note and swallow any key that reached the window, and Alt+O would press its OK
  // button; an empty log shows that neither happened.
  form.OnKeyDown = [&](TComponent*, KeyStroke& key) {
    form.Log << "key";
    key.Code = 0;
  };
  form.BOk.OnClick = form.Note("OK");
  // Execute blocks until the dialog ends, so the keys are queued beforehand. The close at the end
  // keeps the test from hanging if Esc did not work.
  Later([] {
    ProcessMessages();  // it has come to the front
    Press("Alt+O");
    Press("Esc");
    if (QWidget* open = QApplication::activeModalWidget()) open->close();
  });
  TSaveDialog dialog;
  CHECK_FALSE(dialog.Execute());
  CHECK(form.Taken() == "");
}

TEST_CASE("ui: a value set by code runs the handler of fields, check boxes and radio groups only") {
  Sample form;
  form.Show();
  for (TControl* control : std::initializer_list<TControl*>{ &form.Edit1, &form.Memo1, &form.Check1, &form.Radio1,
                                                             &form.Combo1, &form.List1, &form.Pages1 }) {
    // Both events write the same name, so a single entry means that just one of them ran, and
    // once.
    control->OnClick = control->OnChange = form.Note(control->Name);
  }
  // Setting the text a field already has is no change. Clearing the radio group with -1 is silent
  // too, though it does take effect, as the check after the loop shows.
  const struct {
    const char* Expected;
    std::function<void()> Set;
  } cases[] = {
    { "Edit1", [&] { form.Edit1.SetText("x"); } },      { "", [&] { form.Edit1.SetText("x"); } },
    { "Memo1", [&] { form.Memo1.SetText("x"); } },      { "Check1", [&] { form.Check1.SetChecked(true); } },
    { "Radio1", [&] { form.Radio1.SetItemIndex(1); } }, { "", [&] { form.Radio1.SetItemIndex(-1); } },
    { "", [&] { form.Combo1.SetItemIndex(1); } },       { "", [&] { form.List1.SetItemIndex(1); } },
    { "", [&] { form.Pages1.SetPageIndex(1); } },
  };
  for (const auto& one : cases) {
    one.Set();
    CHECK(form.Taken() == one.Expected);
  }
  CHECK(form.Radio1.ItemIndex() == -1);
  form.Combo1.SetItems({ "c" });
  form.Combo1.Add("d");
  CHECK(form.Combo1.ItemIndex() == -1);  // filling selects nothing
}

TEST_CASE("ui: what a control says of itself does not depend on where it stands") {
  Sample form;
  form.Show();
  CHECK(form.EditOnTab2.Visible());  // though its page is behind another
  // Unlike Visible and Enabled, which tell the control's own setting, CanFocus takes the
  // surroundings into account.
  CHECK_FALSE(form.EditOnTab2.CanFocus());
  form.Panel1.SetEnabled(false);
  CHECK(form.EditOnTab2.Enabled());
  CHECK(form.EditOnTab2.Parent == &form.Panel1);
  CHECK(form.Panel1.Parent == &form.Tab2);
  CHECK(form.Pages1.Parent == &form);
  CHECK(form.FindComponent("EDITONTAB2") == &form.EditOnTab2);
  form.Panel1.SetEnabled(true);
  // A control on a page behind another cannot take the focus, so its page must come to the front
  // first.
  form.EditOnTab2.BringIntoView();
  form.EditOnTab2.SetFocus();
  CHECK(form.EditOnTab2.Focused());

  form.Tab1.SetTabVisible(false);
  // Page numbers count hidden tabs too, so the third page stays 2.
  CHECK(form.Tab3.PageIndex() == 2);
  form.Pages1.SetPageIndex(2);
  form.Tab3.SetTabVisible(false);
  CHECK(form.Pages1.PageIndex() == 1);  // hiding the page in front moves on
}

TEST_CASE("ui: Click by code runs the handler and the modal result, also of a disabled button") {
  Sample form;
  form.BOff.ModalResult = mrYes;
  form.BOff.OnClick = form.Note("off");
  form.BOff.Click();
  CHECK(form.Taken() == "off");
  CHECK(form.ModalResult == mrYes);
}

TEST_CASE("ui: a handler may replace itself, and no exception leaves it") {
  Sample form;
  form.BOk.OnClick = [&](TComponent*) {
    // The assignment replaces the function that is just running, and the next line still uses what
    // it captured, so Click has to keep the running one alive.
    form.BOk.OnClick = form.Note("second");
    form.Log << "first";
  };
  form.BOk.Click();
  form.BOk.Click();
  CHECK(form.Taken() == "first second");
  form.BOk.OnClick = [](TComponent*) { throw Error("Nejde to."); };
  CHECK(ErrorsShown([&] { form.BOk.Click(); }) == "Nejde to.");
  // Abort ends an action silently, while an Error is shown to the user.
  form.BOk.OnClick = [](TComponent*) { throw Abort(); };
  CHECK(ErrorsShown([&] { form.BOk.Click(); }) == "");
}

TEST_CASE("ui: a field is left when the focus moves inside the window, and may refuse") {
  Sample form;
  // When OnExit runs, ActiveControl is already the control that gets the focus, so the handler can
  // see where the user is going.
  form.Edit1.OnExit = [&](TComponent*) { form.Log << "exit to " + form.ActiveControl->Name; };
  form.Edit2.OnEnter = form.Note("enter");
  form.Show();
  form.Edit1.SetFocus();
  form.Taken();

  Sample message("Message");
  AtModal = [](TForm& shown) { shown.ModalResult = mrOk; };
  message.ShowModal();
  AtModal = nullptr;
  CHECK(form.Taken() == "");  // a message box is no leaving
  CHECK(form.Edit1.Focused());

  form.Edit2.SetFocus();
  CHECK(form.Taken() == "exit to Edit2 enter");

  // The message box opens while the focus is on its way, and Abort then has to bring it back to
  // Edit2 without a second round of OnExit.
  form.Edit2.OnExit = [&](TComponent*) {  // as checks do: a message, and back
    form.Log << "refused";
    AtModal = [](TForm& shown) { shown.ModalResult = mrOk; };
    message.ShowModal();
    AtModal = nullptr;
    throw Abort();
  };
  form.BOk.OnClick = form.Note("clicked");
  form.Edit1.SetFocus();
  CHECK(form.Edit2.Focused());
  ClickOn(form.BOk);  // the click that would leave it does nothing else either
  CHECK(form.Edit2.Focused());
  // One refusal for SetFocus and one for the click; "clicked" is missing because the button's
  // handler never ran.
  CHECK(form.Taken() == "refused refused");
}

TEST_CASE("ui: a modal window blocks those that were visible, not those opened later") {
  Sample below("Below"), modal("Modal"), later("Later");
  below.BOk.OnClick = below.Note("below");
  later.BOk.OnClick = later.Note("later");
  below.Show();
  // ShowModal must clear this, or it would end at once with mrYes.
  modal.ModalResult = mrYes;  // left from the last time
  AtModal = [&](TForm& shown) {
    CHECK(&shown == &modal);
    ClickOn(below.BOk);
    // Shown while the modal window is already up, so it takes clicks, whereas "below" was visible
    // before and does not.
    later.Show();
    ClickOn(later.BOk);
    modal.BCancel.Click();
  };
  CHECK(modal.ShowModal() == mrCancel);
  AtModal = nullptr;
  CHECK(below.Taken() == "");
  CHECK(later.Taken() == "later");
  CHECK_FALSE(modal.Visible());
  ClickOn(below.BOk);
  CHECK(below.Taken() == "below");

  below.SetInputLocked(true);  // during a long run: no input, and not grey
  ClickOn(below.BOk);
  CHECK(below.Taken() == "");
  CHECK(below.Enabled());
}

TEST_CASE("ui: closing asks, hides, and the same window is shown again") {
  Sample form;
  bool free = false;
  form.OnCloseQuery = [&] { return free; };
  form.OnClose = [&] { form.Log << "close"; };
  form.OnShow = [&] { form.Log << "show"; };
  // Runs once for each ShowModal. In the first, closing is refused, which resets ModalResult to
  // mrNone and keeps the window open until the second click. In the second, "free" is already
  // true, and Close must not change the mrOk that the click set.
  AtModal = [&](TForm&) {
    form.BOk.Click();
    CHECK(form.Close() == free);
    if (free) return;
    CHECK(form.ModalResult == mrNone);
    free = true;
    form.BOk.Click();
  };
  CHECK(form.ShowModal() == mrOk);
  CHECK(form.ShowModal() == mrOk);
  AtModal = nullptr;
  CHECK(form.Taken() == "show close show close");
}

TEST_CASE("ui: activation is told on each switch between the program's own windows") {
  Sample form, other("Other");
  form.OnActivate = [&] { form.Log << "active"; };
  form.OnDeactivate = [&] { form.Log << "left"; };
  form.Show();
  ProcessMessages();
  CHECK(form.Taken() == "active");
  AtModal = [](TForm& shown) { shown.ModalResult = mrOk; };
  other.ShowModal();
  AtModal = nullptr;
  ProcessMessages();
  CHECK(form.Taken() == "left active");
  // The window is active already, so showing it again tells nothing.
  form.Show();
  CHECK(form.Taken() == "");
}

TEST_CASE("ui: keys pass the window first, then the control, as codes and as characters") {
  Sample form;
  QStringList seen;
  form.OnKeyDown = [&](TComponent*, KeyStroke& key) {
    seen << QString::number(key.Code) + (key.Ctrl ? "c" : "");
    // A zero code stops the key before it reaches the control, so F9 leaves 120 from the window
    // and nothing from Edit1.
    if (key.Code == keyF9) key.Code = 0;
  };
  form.Edit1.OnKeyDown = [&](TComponent* sender, KeyStroke& key) { seen << sender->Name + QString::number(key.Code); };
  // The character comes by reference: it may be changed, and a null one is dropped, so "a-1" gives
  // "A1". Ctrl+C arrives here as character 3.
  form.Edit1.OnKeyPress = [&](TComponent*, QChar& character) {
    if (character.isLetter()) character = character.toUpper();
    if (character == '-') character = {};
    if (character.unicode() == 3) seen << "copy";
  };
  form.Show();
  form.Edit1.SetFocus();
  Type("a-1");
  Compose("č");
  CHECK(form.Edit1.Text() == "A1Č");
  seen.clear();
  Press("Ctrl+C");
  Press("F9");
  // "67c" is from the window, "Edit167" is the name Edit1 followed by 67 from the control.
  CHECK(seen.join(' ').toStdString() == "67c Edit167 copy 120");
  seen.clear();
  // A Czech keyboard has letters on its digits.
  for (const char* keys : { "Ctrl+2", "Ctrl+Ě", "Ctrl++", "Ctrl+É" }) Press(keys);
  // Ě counts as the digit 2, plus as 1 and É as 0, so shortcuts with digits work without Shift.
  CHECK(seen.join(' ').toStdString() == "50c Edit150 50c Edit150 49c Edit149 48c Edit148");
}

TEST_CASE("ui: Enter presses the focused or the default button, Esc the cancelling one") {
  Sample form;
  for (TButton* button : { &form.BOk, &form.BCancel, &form.BOff }) button->OnClick = form.Note(button->Name);
  form.Show();
  form.Edit1.SetFocus();
  Press("Return");
  form.BCancel.SetFocus();
  Press("Return");
  form.Memo1.SetFocus();
  Press("Return");  // a new line
  Press("Esc");
  // Return in the memo adds nothing here, as the memo keeps it; Esc presses BCancel from there
  // too.
  CHECK(form.Taken() == "BOk BCancel BCancel");
}

TEST_CASE("ui: the user's change of a page may be refused, and leaves the field first") {
  Sample form;
  form.Pages1.OnChange = form.Note("changed");
  form.Edit1.OnExit = form.Note("left");
  bool may = false;
  form.Pages1.OnChanging = [&] { return may; };
  form.Show();
  form.Edit1.SetFocus();
  form.Pages1.SelectNext(true);
  CHECK(form.Pages1.PageIndex() == 0);
  may = true;
  form.Pages1.SelectNext(true);
  CHECK(form.Pages1.PageIndex() == 1);
  // The log covers both attempts: the refused one tells no change, and the field is left once,
  // before the page changes.
  CHECK(form.Taken() == "left changed");
}

TEST_CASE("ui: text in fields keeps its length, its line ends and the sign that the user typed") {
  Sample form;
  form.Show();
  // The limit holds for typing only. The text set by code stays whole, but nothing can be typed
  // into it while it is too long; after "ab" there is room for the "c" alone.
  form.Edit1.SetMaxLength(3);
  form.Edit1.SetText("abcdef");  // longer data is never cut
  form.Edit1.SetFocus();
  form.Edit1.SetCaret(6);
  Type("x");
  CHECK(form.Edit1.Text() == "abcdef");
  form.Edit1.SetText("ab");
  form.Edit1.SetCaret(2);
  CHECK_FALSE(form.Edit1.Modified());
  Type("cd");
  CHECK(form.Edit1.Text() == "abc");
  CHECK(form.Edit1.Modified());
  // Line ends come back as they were given; only SetLines chooses them itself, as \r\n.
  for (const char* text : { "a\r\nb", "a\nb", "" }) {
    form.Memo1.SetText(text);
    CHECK(form.Memo1.Text() == text);
  }
  form.Memo1.SetLines({ "a", "b" });
  CHECK(form.Memo1.Text() == "a\r\nb");
}

TEST_CASE(
    "ui: components stand in the order of declaration, numbered ones have their names, tabs follow reading order") {
  struct Numbers : TForm {
    UI(TEdit, Last, First)
    Numbered<TCheckBox, 3, 2> b{ "b" };
    Numbers() : TForm("Numbers", "") { Body({ First, Row({ b[1], b[2], b[3] }), Last }); }
  } form;
  QStringList names;
  // Components follow the declaration, Last before First, while the tab order below follows Body.
  // The three boxes are numbered from 1 with two digits, so b[1] is "b01".
  for (const TComponent* component : form.Components) names << component->Name;
  CHECK(names.join(' ').toStdString() == "Last First b01 b02 b03");
  form.Show();
  QStringList order{ form.ActiveControl->Name };
  for (int i = 0; i < 4; ++i) {
    Press("Tab");
    order << form.ActiveControl->Name;
  }
  CHECK(order.join(' ').toStdString() == "First b01 b02 b03 Last");
}

TEST_CASE("ui: zoom scales fonts, fixed sizes and the window, and comes back") {
  Sample form;
  form.Edit1.SetWidth(100);
  form.Show();
  const int width = form.Width(), text = form.Label1.TextWidth("Jméno");
  form.ScaleBy(150, 100);
  CHECK(form.Edit1.Width() == 150);
  // The 2 pixels allow for rounding, and the text is held only to 4/3 because font sizes do not
  // grow evenly.
  CHECK(form.Width() >= width * 3 / 2 - 2);
  CHECK(form.Label1.TextWidth("Jméno") > text * 4 / 3);
  // The reverse ratio must lead back exactly: 100 became 150, and 150 becomes 100 again.
  form.ScaleBy(100, 150);
  CHECK(form.Edit1.Width() == 100);
  CHECK(form.Label1.TextWidth("Jméno") == text);
}

TEST_CASE("ui: parts of a layout can come and go") {
  Sample form;
  form.Show();
  ProcessMessages();
  const int height = form.Height();
  form.FitHeight();
  const int fitted = form.Height();
  form.Pages1.SetVisible(false);
  form.FitHeight();
  CHECK(form.Height() < fitted);
  CHECK(height >= fitted);
  auto* box = new TCheckBox("ChBNew", &form);  // freed with the form
  box->SetCaption("místo pole");
  // The new box takes the place and the parent of Edit2, which gets hidden.
  box->PlaceInsteadOf(form.Edit2);
  ProcessMessages();
  CHECK_FALSE(form.Edit2.Visible());
  CHECK(box->Parent == &form);
}

TEST_CASE("ui: a form docked into another behaves as a part of it") {
  Sample outer("Outer");
  Sample inner("Inner");
  outer.Edit1.OnExit = outer.Note("left");
  // Written into the outer log, so that the order of events across both forms can be seen.
  inner.Edit1.OnExit = outer.Note("left inside");
  inner.OnShow = [&] { outer.Log << "show"; };
  inner.OnActivate = [&] { outer.Log << "active"; };
  outer.Show();
  inner.DockInto(outer.Tab3);
  inner.Show();
  outer.Pages1.SetActivePage(outer.Tab3);
  CHECK(inner.Widget() != nullptr);
  outer.Edit1.SetFocus();
  inner.Edit1.BringIntoView();
  inner.Edit1.SetFocus();
  CHECK(inner.Edit1.Focused());
  CHECK(inner.ActiveControl == &inner.Edit1);
  outer.Edit2.SetFocus();
  // There is no "active": a docked form is not activated by itself, and the outer one stays the
  // active form. Moving between the two forms still counts as leaving a field.
  CHECK(outer.Taken() == "show left left inside");
  CHECK(ActiveForm() == &outer);
}

TEST_CASE("ui: a combo tells the user's choice once, and then that its list closed") {
  Sample form;
  form.Combo1.OnDropDown = form.Note("open");
  form.Combo1.OnChange = form.Note("change");
  form.Combo1.OnCloseUp = form.Note("closed");
  form.OnKeyDown = [&](TComponent*, KeyStroke&) { form.Log << "key"; };
  form.Show();
  form.Combo1.SetFocus();
  // Set by code, so not noted. Down then leads from "a" to "b", and the choice is told once,
  // before the closing.
  form.Combo1.SetItemIndex(0);
  form.Combo1.SetDroppedDown(true);
  ProcessMessages();
  Press("Down");  // the open list has the keys to itself
  Press("Return");
  CHECK(form.Combo1.ItemIndex() == 1);
  CHECK(form.Taken() == "open change closed");
}

TEST_CASE("ui: a combo without a choice, or with a blank at its end, gets one by Down or by its list and Tab") {
  Sample form;
  form.Show();
  for (const bool blank : { true, false }) {
    // Without a choice the index is -1; with the blank entry at the end it is that entry, 2. From
    // both, Down must lead to the first item.
    const int none = blank ? 2 : -1;
    form.Combo1.SetItems(blank ? QStringList{ "a", "b", "" } : QStringList{ "a", "b" });
    form.Combo1.SetItemIndex(none);
    form.Combo1.SetFocus();
    Press("Down");
    CHECK(form.Combo1.ItemIndex() == 0);
    // Return alone confirms what was there, so nothing gets chosen. Two steps down and Tab choose
    // item 1. Tab also moves the focus on, so this case must stay last for the check after the
    // loop.
    for (const auto& [keys, chosen] : { std::pair(QStringList{ "Return" }, none), { { "Down", "Down", "Tab" }, 1 } }) {
      form.Combo1.SetItemIndex(none);
      form.Combo1.SetDroppedDown(true);
      ProcessMessages();
      for (const QString& key : keys) Press(key);
      CHECK(form.Combo1.ItemIndex() == chosen);
      CHECK_FALSE(form.Combo1.DroppedDown());
    }
    CHECK_FALSE(form.Combo1.Focused());
  }
}
