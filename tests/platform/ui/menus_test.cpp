// Menus as windows use them: items by name, tables, submenus that are made while they open.
#include <doctest/doctest.h>

#include "user_hand.h"

TEST_CASE("ui: menus are made of a table, of the form's own items and at run time") {
  struct Menus : TForm {
    UI(TMenuItem, MPrint)
    UI(MainMenu, Menu1)
    UI(TPopupMenu, Popup1)
    UI(TButton, B1)
    int Printed = 0;
    Menus() : TForm("Menus", "") {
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
  form.MPrint.Click();
  CHECK(form.Printed == 1);

  TMenuItem& windows = *form.Menu1.Find("MWindows");
  for (int opened = 0; opened < 2; ++opened) {
    windows.Clear();
    for (int i = 1; i <= 3; ++i) windows.Add("W" + QString::number(i), "Okno " + QString::number(i)).Tag = 100000 + i;
  }
  CHECK(windows.Items().size() == 3);
  CHECK(form.FindComponent("W3")->Tag == 100003);
  windows.Clear();
  CHECK(form.FindComponent("W3") == nullptr);

  QString opened;
  form.Popup1.OnPopup = [&](TComponent*) {
    form.Popup1.Add("PCopy", "Kopírovat", [&](TComponent*) { opened = form.Popup1.PopupFor->Name; });
  };
  AtPopup = [](TPopupMenu& menu) { menu.Find("PCopy")->Click(); };
  form.Show();
  RightClickOn(form.B1);
  AtPopup = nullptr;
  CHECK(opened == "B1");
}
