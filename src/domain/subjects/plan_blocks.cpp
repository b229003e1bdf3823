#include "domain/subjects/plan_blocks.h"

#include "common/program_kind.h"
#include "common/sql/sql_execution.h"
#include "common/text/text_functions.h"
#include "domain/checks/check_settings.h"
#include "domain/checks/small_groups.h"
#include "domain/codelists/code_list_bindings.h"
#include "domain/codelists/code_list_metadata.h"
#include "domain/codelists/code_list_picker.h"
#include "domain/filters/filtered_list.h"
#include "domain/subjects/subject_lists.h"
#include "domain/subjects/subject_picker.h"
#include "domain/validation/value_checks.h"
#include "platform/ui/pictures.h"
#include "shell/base_window.h"
#include "shell/faculty_parameters.h"
#include "shell/message_window.h"
#include "shell/organisation_settings.h"
#include "shell/record_editor.h"
#include "shell/rights.h"

namespace {

constexpr int kCodeWidth = 10;
const QStringList kUses{ "", "w", "v", "s" };  // BBLOK, in the order of the radio group

struct TFUplanyGrid : TVanteroForm {
  UI(TOraQuery, QBloky)
  FilterLines Filter{ { { tbBLOK } } };
  UI(TDBGrid, GBloky)
  UI(TPanel, PanelEdit)
  UI(TDBEdit, EditBFAK, EditBNAZEV, EditBDRUH, EditBFST, EditBROC, EditBOBOR, EditBSPEC, EditBVYJAZYK)
  UI(TComboBox, CBFak, CBDruh, CBFst, CBJazyk)
  UI(TEdit, EObor, ESpec)
  UI(TSpeedButton, BObor, BSpec)
  UI(TRadioGroup, RGBlok)
  UI(TButton, BNovy, BOprava, BZrusit, BPredmety, BOK, BNavrat, BZmiz)

  TFUplanyGrid();
  void DoVyber();
  void DoProhlizeni();
  QStringList Codes() { return QBloky.Active() ? SplitFixedWidth10(QBloky["BMEMO"].Text()) : QStringList(); }

 private:
  void LayOut();
  void BindCodeLists();
  void QBlokyOpen(const QString& id = {});
  void ShowMode(bool editing);
  void FillNewBlock();
  bool Check();
  void BOborClick(TComponent*);
  void BZrusitClick(TComponent*);
  void BPredmetyClick(TComponent*);

  RecordEditor editor_{ { .Rows = QBloky,
                          .Key = "BID",
                          .Ok = BOK,
                          .Cancel = BNavrat,
                          .New = &BNovy,
                          .Edit = &BOprava,
                          .Delete = &BZrusit,
                          .Grid = &GBloky,
                          .Fields = &PanelEdit,
                          .FirstField = &EditBNAZEV,
                          .Added = [this] { FillNewBlock(); },
                          .Save = { .Check = [this] { return Check(); }, .Failure = "Nepodařil se zápis do databáze" },
                          .Reopen = [this](const QString& id) { QBlokyOpen(id); },
                          .ModeChanged = [this](bool editing) { ShowMode(editing); } } };
};

TFUplanyGrid::TFUplanyGrid() : TVanteroForm("FUplanyGrid", "Bloky z předmětů") {
  LayOut();
  QBloky.AddCalculated("CDRUH", DataType::Text, 200);
  QBloky.AddCalculated("CFST", DataType::Text, 200);
  QBloky.AddCalculated("CPREDM", DataType::Text, 5);
  QBloky.CalcFields = [this] {
    QBloky["CDRUH"].Set(GetCodeName("DRUH", QBloky["BDRUH"].Text()));
    QBloky["CFST"].Set(GetCodeName("FST", QBloky["BFST"].Text()));
    QBloky["CPREDM"].Set(QBloky["BMEMO"].IsNull() ? "NE" : "");
  };
  QBloky.BeforePost = [this] {
    QBloky["BKDO"].Set(CurrentLogin);
    QBloky["BDT"].Set(GetServerDateTime());
  };
  Filter.OnChange = [this] { QBlokyOpen(); };
  OnKeyDown = [this](TComponent*, KeyStroke& key) { Filter.TakeKey(key); };
  OnShow = [this] { GBloky.SetFocus(); };
  GBloky.SetDataSource(&editor_.Source);
  QBlokyOpen();
}

void TFUplanyGrid::LayOut() {
  const Item fields =
      Lines({
      { Label("Název"), EditBNAZEV },
      { Label("Fakulta"), Coded(EditBFAK, CBFak), Label("Ročník"), Row({ EditBROC, Spring }) },
      { Label("Druh studia"), Coded(EditBDRUH, CBDruh), Label("Forma studia"), Coded(EditBFST, CBFst) },
      { Label("Obor"), Coded(EditBOBOR, EObor, BObor), Label("Zaměření"), Coded(EditBSPEC, ESpec, BSpec) },
  });
  const Item language =
      Row({ Label("Jazyk výuky studentů - pro bloky pro zápis po webu"), Fill(Coded(EditBVYJAZYK, CBJazyk)) });
  Body({ Filter.Layout(), Fill(GBloky), In(PanelEdit, { fields, RGBlok("Zápis předmětů po webu"), language }),
         Buttons({ BNovy("No&vý"), BOprava("Opr&ava"), BZrusit("Z&rušit"), BPredmety("&Předměty") },
                 { BOK("&OK"), BNavrat("&Návrat"), BZmiz("&Zmiz") }) },
       880, 520);
  AsksAtEscape = false;  // the editor asks
  RGBlok.SetItems({ "Blok určen pro zápis předmětů ve Studentovi", "w = volitelný blok pro web ",
                    "v = výběrový blok pro web (berou se v úvahu limity)", "s = blok pro stážisty" });
  RGBlok.SetColumns(2);
  CBJazyk.SetHint("Omezí použití bloku při zápisu po webu na studenty s určeným jazykem výuky");
  EObor.SetReadOnly(true);
  ESpec.SetReadOnly(true);
  GBloky.SetRowSelect(true);
  GBloky.AddColumn("BFAK", "Fak.", 50);
  GBloky.AddColumn("BNAZEV", "Název", 230);
  GBloky.AddColumn("CDRUH", "Druh", 100);
  GBloky.AddColumn("CFST", "Forma studia", 90);
  GBloky.AddColumn("BROC", "R.", 26);
  GBloky.AddColumn("BOBOR", "Obor", 60);
  GBloky.AddColumn("BSPEC", "Zaměř", 46);
  GBloky.AddColumn("BVYJAZYK", "Jaz.", 36);
  GBloky.AddColumn("BBLOK", "ID", 26);
  GBloky.AddColumn("CPREDM", "Předm.", 50);
}

void TFUplanyGrid::QBlokyOpen(const QString& id) {
  Filter.Show();
  QBloky.Close();
  QBloky.SetSql("select * from BLOK where BPLAN is null" + AndListConditions(tbBLOK) +
                OrderOfList(tbBLOK, "BNAZEV, BID"));
  if (ExecQuery(QBloky, { .Caption = "Chyba při otevírání dotazu na bloky: " })) QBloky.Locate({ "BID" }, { id });
}

void TFUplanyGrid::DoVyber() {
  SetVisible({ PanelEdit, BNovy, BOprava, BZrusit, BPredmety, BZmiz }, false);
  BOK.OnClick = BNavrat.OnClick = {};
  BOK.ModalResult = mrOk;
  GBloky.OnDblClick = [this](TComponent*) { BOK.Click(); };
}

void TFUplanyGrid::DoProhlizeni() {
  editor_.Start();
  BindCodeLists();
  ON(BZrusit, Click);
  ON(BPredmety, Click);
  ON(BObor, Click);
  EditBOBOR.OnChange = [this](TComponent*) { EObor.SetText(GetCodeName("OBOR", EditBOBOR.Text().trimmed())); };
  Fire(EditBOBOR.OnChange, nullptr);
}

void TFUplanyGrid::BindCodeLists() {
  BindCodeList({ .Table = "FAK", .CodeEdit = &EditBFAK, .Picker = &CBFak, .Required = true });
  BindCodeList({ .Table = "DRUH", .CodeEdit = &EditBDRUH, .Picker = &CBDruh, .Required = true });
  BindCodeList({ .Table = "FST", .CodeEdit = &EditBFST, .Picker = &CBFst, .Required = true });
  BindCodeList({ .Table = "JAZYKST", .CodeEdit = &EditBVYJAZYK, .Picker = &CBJazyk });
  BindCodeList(
      { .Table = "SPEC", .CodeEdit = &EditBSPEC, .NameEdit = &ESpec, .Picker = &BSpec, .FacultyEdit = &EditBFAK });
}

void TFUplanyGrid::ShowMode(bool editing) {
  PanelEdit.SetVisible(editing);
  BNovy.SetVisible(!editing && CurrentRights.MayInsert(tbBLOK));
  BOprava.SetVisible(!editing && CurrentRights.MayWrite(tbBLOK));
  BZrusit.SetVisible(!editing && CurrentRights.MayDelete(tbBLOK));
  SetVisible({ BPredmety, BZmiz }, !editing);
  if (!editing) return;
  RGBlok.SetItemIndex(std::max(0, int(kUses.indexOf(QBloky["BBLOK"].Text()))));
  const bool anyFaculty = !WorksForOneFaculty();
  CBFak.SetEnabled(anyFaculty);
  EditBFAK.SetReadOnly(!anyFaculty);
}

void TFUplanyGrid::FillNewBlock() {
  QBloky["BID"].Set(0);
  const bool open = IsMultiFaculty ? WorksForWholeInstallation()
                                   : Settings().NoDefaultBlockFacultyInstallations.Contains(InstallationCode);
  if (!open) QBloky["BFAK"].Set(CurrentFaculty);
}

bool TFUplanyGrid::Check() {
  QBloky["BBLOK"].Set(kUses.value(RGBlok.ItemIndex()));
  if (QBloky["BBLOK"].IsNull() && !QBloky["BVYJAZYK"].IsNull()) {
    ShowMsg("Jazyk výuky se uplatní jen u bloků určených pro zápis předmětů po webu");
  }
  return CheckCodeEdit({ EditBOBOR, "obor", true }, { .Table = "OBOR" }, &EditBFAK);
}

void TFUplanyGrid::BOborClick(TComponent*) {
  const QString faculty = EditBFAK.Text().trimmed();
  if (faculty.isEmpty()) {
    ShowMsgAndFocus(CBFak, "Napřed vyplňte fakultu");
    return;
  }
  CodeChoice choice{ .Table = "OBOR", .Faculty = faculty, .Condition = "SPLATI is not null", .Required = true };
  PickCodeIntoEdits(choice, { .CodeEdit = &EditBOBOR, .NameEdit = &EObor });
}

void TFUplanyGrid::BZrusitClick(TComponent*) {
  if (!QBloky.Empty() && AskYesNo("Opravdu chcete zrušit vybraný učební plán", true)) QBloky.Delete();
}

void TFUplanyGrid::BPredmetyClick(TComponent*) {
  if (!QBloky.Active() || QBloky.Empty()) return Beep();
  const int year = ExamCheckSettings.ROK != 0 ? ExamCheckSettings.ROK : GetFacultyParams().pmNoveZkSkr;
  QStringList codes = Codes();
  const QString missing = ExpandAndValidateSubjects(codes, { .Year = year });
  if (!missing.isEmpty()) ShowMsg("Nenalezeny předměty: " + missing);
  const SubjectChoice choice{ .Mode = CurrentRights.MayWrite(tbBLOK) ? 'S' : 'R',
                              .Year = year,
                              .Plan = ExamCheckSettings.KPlan,
                              .Faculty = QBloky["BFAK"].Text() };
  if (!ChooseSubjects(codes, choice)) return;
  if (const int capacity = QBloky["BMEMO"].Size / kCodeWidth; codes.size() > capacity) {
    ShowMsg(QString("Uložím %1 předmětů. \r\nNeuloží se: ").arg(capacity) + codes.mid(capacity).join(", "));
    codes.resize(capacity);
  }
  for (QString& code : codes) code = PadOrCut(code, kCodeWidth);
  const QString memo = codes.join(QString()).trimmed();
  if (memo == QBloky["BMEMO"].Text()) return;
  QBloky["BMEMO"].Set(memo);
  // After a failure the editor holds the new subjects, so that the user can try again.
  if (!SaveRecord(QBloky, { .Failure = "Nepodařil se zápis do databáze" })) editor_.Edit();
}

}  // namespace

void BrowsePlanBlocks() {
  TFUplanyGrid window;
  window.DoProhlizeni();
  window.ShowModal();
}

bool ChoosePlanBlocks(QStringList& codes) {
  TFUplanyGrid window;
  window.DoVyber();
  if (window.ShowModal() != mrOk) return false;
  codes = window.Codes();
  return true;
}

static const Picture picture("FUplanyGrid", [](const QString& key) {
  auto* window = new TFUplanyGrid;
  key == "choose" ? window->DoVyber() : window->DoProhlizeni();
  return window;
});
