/*
 * Shows and edits one row of PUBLIKACE in a modal window. The constructor lays out the controls,
 * loads the row and starts an edit or an insert; OK runs the checks and the store step through
 * SaveRecord, and the destructor cancels an edit that is still open. EditPublication wraps this
 * for its callers and reports whether the row was saved.
 */
#include "programs/student/theses/publication_editor.h"

#include "common/sql/row_helpers.h"
#include "common/sql/sql_execution.h"
#include "common/sql/statements.h"
#include "domain/codelists/code_list_bindings.h"
#include "domain/rules/diploma_number.h"
#include "domain/validation/date_year_checks.h"
#include "domain/validation/value_checks.h"
#include "platform/house.h"
#include "platform/ui/bound_controls.h"
#include "platform/ui/pictures.h"
#include "platform/ui/title_entry.h"
#include "shell/base_window.h"
#include "shell/grid_classes.h"
#include "shell/record_editor.h"
#include "shell/session_state.h"

namespace {
struct TFPublikace : TVanteroForm {
  UI(TOraQuery, QPublikace)
  DataSource SPublikace{ &QPublikace };
  UI(TLabel, LStudent, LTyp, LRok, LNazev, LObd, LPoradi, LPoradiObd)
  UI(TDBEdit, EditPUTYP, EditPUROKV, EditPUIDOBD, EditPUPOR, EditPUVYZNAMNEPORADI)
  UI(TDBMemo, MemoPUNAZEVCAST)
  UI(TComboBox, cbPUTyp)
  UI(TDBCheckBox, chbPUTisk)
  UI(TButton, BOK, BNavrat)

  explicit TFPublikace(const PublicationOpening& opening) : TVanteroForm("FPublikace", "Popis publikace") {
    Body({ LStudent(opening.Student),
           Lines({ { LTyp("&Typ"), Coded(EditPUTYP, cbPUTyp), LRok("&Rok vytvoření"), EditPUROKV },
                   { LNazev("Náze&v"), Fill(MemoPUNAZEVCAST) },
                   { LObd("OBD ID"), EditPUIDOBD, LPoradiObd("Pořadí ODB"), EditPUVYZNAMNEPORADI },
                   { LPoradi("&Pořadí"), Row({ EditPUPOR, chbPUTisk("Tisknout na &dodatek k diplomu"), Spring }) } }),
           Buttons({}, { BOK("&OK"), BNavrat(opening.Editable ? "&Návrat" : "&Zmiz") }) },
         680);
    LStudent.SetBold();
    for (TEdit* number : { &EditPUROKV, &EditPUPOR, &EditPUVYZNAMNEPORADI }) number->SetWidth(60);
    MemoPUNAZEVCAST.SetHeight(70);
    SelectOnEntry(MemoPUNAZEVCAST);
    chbPUTisk.DataField = "PUTISK";
    chbPUTisk.ValueChecked = "T";
    chbPUTisk.ValueUnchecked = "";
    BindFields(*this, SPublikace);
    // Set before the query is opened, so a window for viewing never gets an editable row.
    QPublikace.ReadOnly = !opening.Editable;
    QPublikace.SetSql("select * from PUBLIKACE where PUID = :ID", { { "ID", opening.Publication } });
    RunQuery(QPublikace);
    // Key 0 means a new publication, for which finding no row is expected. Any other key must find
    // one; it may have been deleted since the caller's list was read.
    if (opening.Publication && QPublikace.Empty()) throw Error("Publikace již neexistuje.");
    if (opening.Editable) opening.Publication ? QPublikace.Edit() : QPublikace.Insert();
    NameFieldsByLabels(*this, QPublikace);
    BindCodeList({ .Table = "PUTYP", .CodeEdit = &EditPUTYP, .Picker = &cbPUTyp, .Required = true });
    BOK.SetVisible(opening.Editable);
    SetEnabled({ BOK, cbPUTyp }, opening.Editable);
    BOK.OnClick = [this, opening](TComponent*) {
      // The field being typed in is left first, so its value reaches the row before the checks.
      // The window closes only after a successful save; otherwise it stays open with the input.
      if (LeaveFieldFor(BOK) && Save(opening)) ModalResult = mrOk;
    };
  }

  ~TFPublikace() override {
    // Covers every way of closing without a save; after a save the row is no longer being edited.
    if (QPublikace.Editing()) QPublikace.Cancel();
  }

  bool Save(const PublicationOpening& opening) {
    const auto check = [&] {
      // The checks stop at the first failure. With birth year 1990 the years from 1990 to ten
      // years ahead pass; an unknown birth year, 0, gives 1900 as the lower limit.
      return CheckCodeListBinding(cbPUTyp, "typ publikace") &&
             CheckYearRange({ EditPUROKV, "rok vytvoření", true },
                            { .Min = std::max(1900, opening.BirthYear), .Max = Clock().date().year() + 10 }) &&
             CheckFilled(MemoPUNAZEVCAST, "název publikace");
    };
    const auto store = [&](QStringList& notes) {
      QPublikace["PUSIDENT"].Set(opening.Study);
      QPublikace["PUKDO"].Set(CurrentLogin);
      QPublikace["PUDT"].Set(GetServerDateTime());
      // Read before Post, while the former value can still be told from the new one. Both count,
      // because taking a publication off the supplement changes the printed data as much as adding
      // it.
      const bool printed = QPublikace["PUTISK"].Text() == "T" || QPublikace["PUTISK"].OldText() == "T";
      QPublikace.Post();
      if (const QString sent = printed ? DiplomaDataSent(opening.Study) : QString(); !sent.isEmpty()) notes << sent;
    };
    return SaveRecord(QPublikace, { .Check = check, .Store = store });
  }
};
}  // namespace

bool EditPublication(const PublicationOpening& opening) { return TFPublikace(opening).ShowModal() == mrOk; }

// The picture shows the first publication that belongs to a study.
static const Picture picture("FPublikace", [](const QString&) {
  QueryRows first = Rows("select PUID, SIDENT, SPRIJMENI from PUBLIKACE join STUD on SIDENT = PUSIDENT order by PUID");
  return new TFPublikace(
      { .Publication = first["PUID"].AsInt(), .Study = first["SIDENT"].AsInt(), .Student = first["SPRIJMENI"].Text() });
});
