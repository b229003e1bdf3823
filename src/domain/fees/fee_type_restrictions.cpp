/*
 * Modal window that lists and edits the rows of POTYPX_OMEZ for one type of fee. RecordEditor
 * drives the buttons, the grid and the detail panel; it calls back here to prefill a new row and
 * to store an edited one. A dash stands in the code columns where nothing was chosen, so that
 * stored rows have no nulls there.
 */
#include "domain/fees/fee_type_restrictions.h"

#include "common/forms/form_entries.h"
#include "common/program_kind.h"
#include "domain/codelists/code_list_bindings.h"
#include "domain/fees/fee_lists.h"
#include "platform/ui/pictures.h"
#include "shell/base_window.h"
#include "shell/record_editor.h"

namespace {

struct TFPopTypOmez : TVanteroForm {
  UI(TOraQuery, QOmez)
  UI(TDBGrid, GOmez)
  UI(TPanel, pDetail)
  UI(TDBEdit, EditDRUH, EditFST, EditFINANCE)
  UI(TSpeedButton, bDruh, bFst, bFinance)
  UI(TDBRadioGroup, rgProgram)
  UI(TDBMemo, MemoPOZNAMKA)
  UI(TButton, bPridat, bOpravit, bSmazat, bOK, bNavrat, bZmiz)

  explicit TFPopTypOmez(const QString& feeType);

 private:
  void Store();

  const QString feeType_;
  // Declared after the controls and feeType_, which it refers to: members are built in this order
  // and destroyed in the reverse one.
  RecordEditor editor_{ { .Rows = QOmez,
                          .Key = "ID",
                          .Ok = bOK,
                          .Cancel = bNavrat,
                          .New = &bPridat,
                          .Edit = &bOpravit,
                          .Delete = &bSmazat,
                          .Grid = &GOmez,
                          .Fields = &pDetail,
                          .FirstField = &EditDRUH,
                          .Added =
                              [this] {
                                // The detail panel has no entry for KOD, so it is filled here.
                                // Without it the new row would not match the condition by which
                                // the list is opened.
                                QOmez["KOD"].Set(feeType_);
                                QOmez["PROGRAM"].Set("-");
                              },
                          .Save = { .Store = [this](QStringList&) { Store(); },
                                    .Failure = "Nepodařilo se uložit nový záznam" } } };
};

TFPopTypOmez::TFPopTypOmez(const QString& feeType)
    : TVanteroForm("FPopTypOmez", "Omezení dle typu poplatku"), feeType_(feeType) {
  const Item codes = Lines({ { Label("Druh studia"), Row({ EditDRUH, bDruh, Spring }) },
                             { Label("Forma studia"), Row({ EditFST, bFst, Spring }) },
                             { Label("Financování"), Row({ EditFINANCE, bFinance, Spring }) } });
  Body({ Fill(GOmez), In(pDetail, { Row({ codes, rgProgram("Program"), Fill(Col({ Label("Poznámka"), MemoPOZNAMKA })) }) }),
         Buttons({ bPridat("Přidat"), bOpravit("Opravit"), bSmazat("Smazat") },
                 { bOK("&OK"), bNavrat("&Návrat"), bZmiz("&Zmiz") }) },
       680, 400);
  AsksAtEscape = false;  // the editor asks
  rgProgram.DataField = "PROGRAM";
  rgProgram.SetItems({ "Oba", "Student", "Uchazeč" });
  // Paired with the items above by position: "-" is "Oba", "S" is "Student", "U" is "Uchazeč".
  // Change both lists together.
  rgProgram.Values = { "-", "S", "U" };
  MemoPOZNAMKA.SetHeight(60);
  MemoPOZNAMKA.OnEnter = [this](TComponent*) { SetDBMemoMaxLength(MemoPOZNAMKA); };
  SetListColumns(GOmez, { { "KOD", "Kod", 8 },
                          { "DRUH", "Druh", 4 },
                          { "FST", "Forma", 4 },
                          { "FINANCE", "Financování", 4 },
                          { "PROGRAM", "Program", 4 },
                          { "POZNAMKA", "Poznámka", 40 } });
  OpenList(QOmez, "select * from POTYPX_OMEZ", { "KOD = :KOD", { { "KOD", feeType } } }, "ID", {});
  editor_.Start(WorksForWholeInstallation());
  // The first element is spelled as a tuple because the type of the whole list is deduced from it;
  // the others are converted to it.
  for (const auto& [table, edit, picker] :
       { std::tuple("DRUH", &EditDRUH, &bDruh), { "FST", &EditFST, &bFst }, { "FINANCE", &EditFINANCE, &bFinance } }) {
    picker->SetSymbol(Symbol::Pick);
    picker->SetHint("Výběr z číselníku");
    BindCodeListEdit({ .Table = table, .CodeEdit = edit, .Picker = picker });
  }
}

// Called by the editor when a row is saved. A row with only DRUH filled in is posted with "-" in
// FST and FINANCE, and in PROGRAM unless a choice was made.
void TFPopTypOmez::Store() {
  TrimDataSetFields(QOmez);
  for (const char* column : { "DRUH", "FST", "FINANCE", "PROGRAM" }) {
    if (QOmez[column].IsNull()) QOmez[column].Set("-");
  }
  QOmez.Post();
}

}  // namespace

void OpenFeeTypeRestrictions(const QString& feeType) { TFPopTypOmez(feeType).ShowModal(); }

// Without a type the window shows the restrictions of XSAMO.
static const Picture picture("FPopTypOmez",
                             [](const QString& type) { return new TFPopTypOmez(type.isEmpty() ? "XSAMO" : type); });
