// A window for checks: two plain fields, the second on a tab behind, and fields bound to one study.
#pragma once
#include "platform/data/query.h"
#include "platform/ui/forms.h"

struct EntryForm : TForm {
  UI(TPageControl, Pages)
  UI(TTabSheet, Front, Behind)
  UI(TEdit, First, Second)
  UI(TDBEdit, EditSDZAPIS, EditSROC)
  UI(TComboBox, Combo)
  Query Study;
  DataSource Source{ &Study };

  EntryForm() : TForm("EntryForm", "Studium") {
    Body({ In(Pages,
              { In(Front("První"), { First, Combo, EditSDZAPIS, EditSROC }), In(Behind("Druhá"), { Second }) }) });
    BindFields(*this, Source);
    Show();
    ProcessMessages();  // keys come here only once the window is in front
  }
  void Open(int study) {
    Study.SetSql("select * from STUDIUM where SIDENT = " + QString::number(study));
    Study.Open();
  }
};
