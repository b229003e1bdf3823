/*
 * Modal form that takes a reason code and a date and passes them to RunThesisAction for one
 * thesis. OK closes it with mrOk once the field checks have passed and the action reports success;
 * otherwise the form stays open and the user can correct the entries. The picture registered at
 * the end builds the same form, with the thesis number taken from a text key.
 */
#include "programs/student/theses/thesis_archiving_dialog.h"

#include "common/text/dates_and_holidays.h"
#include "common/text/text_functions.h"
#include "domain/codelists/code_list_bindings.h"
#include "domain/codelists/code_list_metadata.h"
#include "domain/validation/date_year_checks.h"
#include "platform/house.h"
#include "platform/ui/pictures.h"
#include "programs/student/theses/thesis_archiving.h"
#include "shell/base_window.h"
#include "shell/record_editor.h"

namespace {
struct TFDiplArchivace : TVanteroForm {
  UI(TLabel, LDuvod, LDatum)
  UI(TEdit, eDuvod, eDatum)
  UI(TComboBox, cbDuvod)
  UI(TButton, BOK, BNavrat)

  explicit TFDiplArchivace(int thesis) : TVanteroForm("FDiplArchivace", "Archivace studentské práce") {
    Body({ Label("Vyberte důvod a datum pro archivaci"),
           Lines({ { LDuvod("&Důvod"), Coded(eDuvod, cbDuvod) }, { LDatum("Datum"), eDatum } }),
           Buttons({}, { BOK("&OK"), BNavrat("&Návrat") }) },
         480);
    eDuvod.SetLetters(Letters::Upper);
    eDatum.SetMaxLength(10);
    eDatum.SetText(DateToText(Clock().date()));
    // The reason decides what the date means, so its label comes from POPISDATUM of the chosen
    // code. An unknown code or an empty description falls back to "Datum".
    eDuvod.OnExit = [this](TComponent*) {
      const bool known = CodeExists({ .Table = "DIPLNEDOK", .Code = eDuvod.Text(), .Required = true });
      LDatum.SetText(DefaultIfEmpty(known ? GetCodeListColumn("DIPLNEDOK", eDuvod.Text(), "POPISDATUM") : "", "Datum"));
    };
    BindCodeList({ .Table = "DIPLNEDOK", .CodeEdit = &eDuvod, .Picker = &cbDuvod, .Required = true });
    BOK.OnClick = [this, thesis](TComponent*) {
      // The checks stop at the first failure, so the date is converted only after CheckDateEdit
      // has accepted it.
      if (LeaveFieldFor(BOK) && CheckCodeListBinding(cbDuvod, "důvod archivace") &&
          CheckDateEdit({ eDatum, LDatum.Text(), true }) &&
          RunThesisAction({ .Thesis = thesis, .Reason = eDuvod.Text(), .Date = EnteredDate(eDatum).date() }))
        ModalResult = mrOk;
    };
  }
};
}  // namespace

void AskAndArchiveThesis(int thesis) { TFDiplArchivace(thesis).ShowModal(); }

static const Picture picture("FDiplArchivace", [](const QString& key) { return new TFDiplArchivace(key.toInt()); });
