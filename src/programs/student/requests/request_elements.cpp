/*
 * Shows the elements of one request in a modal window, the entered value beside the corrected one,
 * and lets the corrections be edited. The constructor loads the rows and starts the record editor.
 * The edit button leads to Edit(), which sends institution elements to a dialog of their own and
 * the others to the record editor, whose save runs Store(). On both paths a change calls
 * OutdateAnswers() for the request.
 */
#include "programs/student/requests/request_elements.h"

#include "common/sql/sql_execution.h"
#include "common/sql/statements.h"
#include "common/text/text_functions.h"
#include "domain/codelists/code_list_metadata.h"
#include "domain/requests/review_request_rules.h"
#include "domain/services/institution_dialog.h"
#include "platform/ui/pictures.h"
#include "shell/base_window.h"
#include "shell/record_editor.h"

namespace {

struct TFPrvkyZadosti : TVanteroForm {
  UI(TOraQuery, QPrvky)
  UI(TDBGrid, GPrvky)
  UI(TPanel, pEdit)
  UI(TDBMemo, MemoHODNOTA, MemoHODNOTAUPR)
  UI(TButton, bOprava, bOK, bNavrat, bZmiz)

  TFPrvkyZadosti(int request, const QString& type, bool editable);

 private:
  void Edit();
  void Store();

  const int request_;
  RecordEditor editor_{ { .Rows = QPrvky,
                          .Key = "PRVEK",
                          .Ok = bOK,
                          .Cancel = bNavrat,
                          .Edit = &bOprava,
                          .Grid = &GPrvky,
                          .Fields = &pEdit,
                          .FirstField = &MemoHODNOTAUPR,
                          .Save = { .Store = [this](QStringList&) { Store(); } } } };
};

// The templates of requests know their fields by kind and length only.
static QString NameOfElement(const QString& code) {
  if (code.startsWith("vyberInstituci")) return "Instituce";
  // This test has to come before the one for "text", which such a code also matches: "textarea"
  // would otherwise read "Text do area znaků".
  if (code.startsWith("textarea")) return "Delší text";
  return code.startsWith("text") ? "Text do " + code.mid(4) + " znaků" : code;
}

TFPrvkyZadosti::TFPrvkyZadosti(int request, const QString& type, bool editable)
    : TVanteroForm("FPrvkyZadosti", QString(editable ? "Oprava - " : "Prohlížení - ") +
                                        "Seznam použitých prvků žádosti " + GetCodeName("PRTYP", type)),
      request_(request) {
  Body({ Fill(GPrvky),
         In(pEdit, { Lines({ { Label("Zadaná hodnota"), MemoHODNOTA }, { Label("Upravená hodnota"), MemoHODNOTAUPR } }) }),
         Buttons({ bOprava("O&prava") }, { bOK("&OK"), bNavrat("&Návrat"), bZmiz("&Zmiz") }) },
       760, 480);
  AsksAtEscape = false;  // the editor asks
  MemoHODNOTA.SetReadOnly(true);
  for (TDBMemo* memo : { &MemoHODNOTA, &MemoHODNOTAUPR }) memo->SetHeight(56);
  GPrvky.AddColumn("KOD", "Prvek", 160);
  GPrvky.OnCellStyle = [](Field& field, CellStyle& style) {
    // Only the shown text changes; Edit() still finds the raw code in the query.
    if (field.Name == "KOD") style.Text = NameOfElement(field.Text());
  };
  GPrvky.AddColumn("HODNOTA", "Zadaná hodnota", 270);
  GPrvky.AddColumn("HODNOTAUPR", "Upravená hodnota", 270);
  // A row belongs here when it carries the request's ID, or when it has no request and its element
  // is of the template with that ID.
  QPrvky.SetSql(R"(
    select h.PRVEK, h.ZADOST, h.HODNOTA, h.HODNOTAUPR, p.KOD
      from SPREZFORM_HODN h join SPREZFORM_PRVKY p on p.ID = h.PRVEK
     where h.ZADOST = :ID or (h.ZADOST is null and p.SABLONA = :ID)
     order by p.ID)",
                { { "ID", request } });
  QPrvky.UpdatedTable = "SPREZFORM_HODN";
  RunQuery(QPrvky, "Nepovedlo se načíst prvky žádosti");
  editor_.Start(editable);
  bOprava.OnClick = [this](TComponent*) { Edit(); };
}

void TFPrvkyZadosti::Edit() {
  const QString element = QPrvky["KOD"].Text();
  if (!element.startsWith("vyberInstituci")) return editor_.Edit();
  if (!EditRequestInstitution(request_, element)) return;
  OutdateAnswers(request_);
  // The dialog was given the request and the element code, not this query, so the rows are read
  // again to show its result.
  QPrvky.Refresh();
}

void TFPrvkyZadosti::Store() {
  const Field &entered = QPrvky["HODNOTA"], &corrected = QPrvky["HODNOTAUPR"];
  // Compares the values in effect, where an empty correction stands for the entered value. With
  // "Brno" entered, filling an empty correction with "Brno" changes nothing, while "Praha" does.
  // This is worked out before Post(), while the old text can still be told from the new.
  const bool otherwise =
      DefaultIfEmpty(corrected.Text(), entered.Text()) != DefaultIfEmpty(corrected.OldText(), entered.Text());
  QPrvky.Post();
  if (otherwise) OutdateAnswers(request_);
}

}  // namespace

void ShowRequestElements(Dataset& requests, bool editable) {
  TFPrvkyZadosti(requests["ID"].AsInt(), requests["TYP"].Text(), editable).ShowModal();
}

static const Picture picture("FPrvkyZadosti", [](const QString&) {
  // On an empty table min() gives null, which toInt() turns into 0.
  return new TFPrvkyZadosti(Value("select min(ZADOST) from SPREZFORM_HODN").toInt(), "E", true);
});
