// Menus as windows use them: items by name, tables, submenus that are made while they open.
#include <doctest/doctest.h>

#include <QApplication>
#include <QKeyEvent>
#include <QMenu>
#include <QMenuBar>
#include <QScopedValueRollback>

#include "platform/house.h"
#include "user_hand.h"

// Builds menus from tables and at run time and drives them by calls and by key events sent
// straight to the Qt menu or menu bar. Each test declares its own form, whose constructor loads
// the table and then attaches handlers, since items made by the table can be found by name only
// after Load. What ran is gathered in a field or string and compared afterwards.
TEST_CASE("ui: menus are made of a table, of the form's own items and at run time") {
  struct Menus : TForm {
    UI(TMenuItem, MPrint)
    UI(MainMenu, Menu1)
    UI(TPopupMenu, Popup1)
    UI(TButton, B1)
    int Printed = 0;
    Menus() : TForm("Menus", "") {
      // The number is the depth, so an entry with 1 belongs to the nearest 0 above it. "MPrint"
      // names an item the form declares, and Load must fill that one instead of making another.
      Menu1.Load({ { 0, "MFile", "&Soubor" },
                   { 1, "MPrint", "&Tisk", "F7", "P1" },
                   { 1, "", "-" },
                   { 1, "MWindows", "&Okna" },
                   { 0, "MHelp", "&Nápověda" } });
      Body({ B1("Menu") });
      MPrint.OnClick = [this](TComponent* sender) { Printed += sender == &MPrint; };
      B1.PopupMenu = &Popup1;
    }
  } form;
  CHECK(form.Menu1.Items().size() == 2);
  CHECK(form.Menu1.Find("mprint") == &form.MPrint);
  CHECK(form.MPrint.Hint == "P1");
  CHECK(form.FindComponent("MWindows") == form.Menu1.Find("MWindows"));

  form.MPrint.SetEnabled(false);
  form.Menu1.Items()[0]->SetVisible(false);
  CHECK(form.MPrint.Visible());
  // Click by code runs the handler although the item is disabled and its parent hidden.
  form.MPrint.Click();
  CHECK(form.Printed == 1);

  TMenuItem& windows = *form.Menu1.Find("MWindows");
  // The second round reuses the names W1 to W3, so Clear must remove the old items from the form
  // as well; otherwise there would be six.
  for (int opened = 0; opened < 2; ++opened) {
    windows.Clear();
    for (int i = 1; i <= 3; ++i) windows.Add("W" + QString::number(i), "Okno " + QString::number(i)).Tag = 100000 + i;
  }
  CHECK(windows.Items().size() == 3);
  CHECK(form.FindComponent("W3")->Tag == 100003);
  windows.Clear();
  CHECK(form.FindComponent("W3") == nullptr);

  QString opened;
  // The item is made only while the menu opens, so AtPopup finds it only if OnPopup ran first.
  // PopupFor tells which control was clicked.
  form.Popup1.OnPopup = [&](TComponent*) {
    form.Popup1.Add("PCopy", "Kopírovat", [&](TComponent*) { opened = form.Popup1.PopupFor->Name; });
  };
  AtPopup = [](TPopupMenu& menu) { menu.Find("PCopy")->Click(); };
  form.Show();
  RightClickOn(form.B1);
  AtPopup = nullptr;
  CHECK(opened == "B1");
}

TEST_CASE("ui: a key that no command of an open menu answers to closes it, and what follows runs none") {
  struct Menus : TForm {
    UI(MainMenu, Menu1)
    UI(TEdit, Note)
    QString Run;
    Menus() : TForm("Menus", "") {
      Body({ Note });
      Menu1.Load({ { 0, "MEdit", "&Údaje" }, { 1, "MRecord", "&Oprava" }, { 1, "MPerson", "Opr&ava osoby" } });
      for (const char* name : { "MRecord", "MPerson" })
        Menu1.Find(name)->OnClick = [this](TComponent* item) { Run += item->Name; };
    }
  } form;
  form.Show();
  ClickOn(form.Note);
  QMenu& menu = *form.Menu1.Find("MEdit")->Action()->menu();
  // In Typed, ">" stands for Down and "!" for Return. With "Oprava" off, ">!" stops on it and gets
  // the message, while ">>!" goes one further and runs "MPerson". In "xa" the "x" closes the menu,
  // so the "a" runs nothing.
  const struct {
    bool Enabled;
    const char* Typed;
    const char* Run;
    const char* Told = "";
  } cases[] = {
    { true, "o", "MRecord" },   { false, "oa", "", "Příkaz \"Oprava\" teď nelze použít." },
    { true, "xa", "" },         { false, "a", "MPerson" },
    { true, ">!", "MRecord" },  { false, ">!", "", "Příkaz \"Oprava\" teď nelze použít." },  // and not the next one
    { false, ">>!", "MPerson" }
  };
  QString told;
  // Puts the program's own reporter back when the test ends, also when it ends by an exception.
  const QScopedValueRollback report(ReportError);
  ReportError = [&](const std::exception& error) { told += error.what(); };
  for (const auto& [enabled, typed, run, message] : cases) {
    form.Menu1.Find("MRecord")->SetEnabled(enabled);
    menu.popup({ 0, 0 });
    for (const char typedKey : std::string(typed)) {
      const bool letter = std::isalpha(typedKey);
      const int code = letter ? std::toupper(typedKey) : int(typedKey == '>' ? Qt::Key_Down : Qt::Key_Return);
      QKeyEvent key(QEvent::KeyPress, code, Qt::NoModifier, letter ? QString(QChar(typedKey)) : QString());
      if (menu.isVisible()) QApplication::sendEvent(&menu, &key);
    }
    CHECK_FALSE(menu.isVisible());
    CHECK(std::exchange(form.Run, "") == run);
    // The command has run by now, but the message may come later through the event loop, hence a
    // few rounds before it is compared.
    for (int i = 0; i < 3; ++i) ProcessMessages();
    CHECK(std::exchange(told, "") == message);
  }
  form.OnKeyDown = [&](TComponent*, KeyStroke& key) { form.Run = QString::number(key.Code); };
  menu.popup({ 0, 0 });
  // With Ctrl the arrow is no step in the menu: it closes the menu and reaches the window's own
  // key handler.
  QKeyEvent next(QEvent::KeyPress, Qt::Key_Down, Qt::ControlModifier);
  QApplication::sendEvent(&menu, &next);
  for (int i = 0; i < 3; ++i) ProcessMessages();
  CHECK_FALSE(menu.isVisible());
  CHECK(form.Run == QString::number(keyDown));  // to the next record
}

TEST_CASE("ui: the arrows lead along the menu bar past a menu that is off") {
  struct Menus : TForm {
    UI(MainMenu, Menu1)
    UI(TEdit, Note)
    Menus() : TForm("Menus", "") {
      Body({ Note });
      Menu1.Load({ { 0, "MPlans", "Plány" }, { 0, "MInsurance", "Pojišťovna" }, { 0, "MFees", "Poplatky" } });
      Menu1.Find("MInsurance")->SetEnabled(false);
    }
  } form;
  form.Show();
  QMenuBar& bar = *form.Menu1.Bar();
  bar.setActiveAction(form.Menu1.Find("MPlans")->Action());
  QKeyEvent right(QEvent::KeyPress, Qt::Key_Right, Qt::NoModifier);
  QApplication::sendEvent(&bar, &right);
  CHECK(bar.activeAction() == form.Menu1.Find("MFees")->Action());
}
