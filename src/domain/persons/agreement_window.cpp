/*
 * Shows one row of SMLOUVY to be viewed or edited, or starts a new one. The constructor lays out
 * the window, opens the row, binds fields and code lists, and then begins an edit or leaves the
 * insert to BeginNew. The old row must be open by then, because a continued agreement copies from
 * it. OK hands Check and Store to SaveRecord, and only a successful save sets mrOk, which
 * ShowAgreementDetail reports as true.
 */
#include "domain/persons/agreement_window.h"

#include "common/forms/form_entries.h"
#include "common/sql/sql_execution.h"
#include "common/sql/statements.h"
#include "domain/codelists/code_list_bindings.h"
#include "domain/persons/typed_characters.h"
#include "domain/validation/date_year_checks.h"
#include "domain/validation/value_checks.h"
#include "platform/house.h"
#include "platform/ui/pictures.h"
#include "shell/base_window.h"
#include "shell/record_editor.h"
#include "shell/session_state.h"

namespace {

struct TFESmlouva : TVanteroForm {
  UI(TOraQuery, QSmlouva)
  DataSource DSSmlouva{ &QSmlouva };
  UI(TDBEdit, EditKOD, EditFAKULTA, EditSMLKOD, EditTYPSTAZE, EditNAZEV, EditANAZEV, EditKATEDRA, EditSTAZSTAT,
     EditZAHRSKOLA, EditZAHRFAK, EditZAHRKATEDRA, EditDOKO)
  UI(TDBEdit, EditZAKO, EditZAHRTEL, EditZAHRFAX, EditZAHRMAIL, EditZAHROBOR, EditKVOTA, EditSMLOD, EditSMLDO, EditPOZN,
     EditDOD, EditDDO)
  UI(TEdit, eTypStaze, eKatedra, eStat, eDoko)
  UI(TBitBtn, btTypStaze, btKatedra, btStat, btDoko)
  UI(TLabel, LFakulta)
  UI(TGroupBox, gbKoordinator)
  UI(TButton, bOK, bNavrat, bZmiz)

  explicit TFESmlouva(const AgreementDetail& detail);
  // An edit or insert that was not posted is dropped however the window closes.
  ~TFESmlouva() override { QSmlouva.Cancel(); }

 private:
  void LayOut();
  void BeginNew(const AgreementDetail& detail);
  bool Check();
  void Store();
};

void TFESmlouva::LayOut() {
  // Keeps short values in a narrow field, while the spring takes up the rest of the cell.
  const auto narrow = [](TDBEdit& edit) {
    edit.SetWidth(86);
    return Row({ edit, Spring });
  };
  const Item agreement = Lines({
      { Label("ID záznamu"), Row({ EditKOD, LFakulta("Fakulta"), EditFAKULTA }), Label("Kód smlouvy"), EditSMLKOD },
      { Label("Typ stáže"), Coded(EditTYPSTAZE, eTypStaze, btTypStaze), Label("Stát"), Coded(EditSTAZSTAT, eStat, btStat) },
      { Label("Název"), EditNAZEV },
      { Label("Angl. název"), EditANAZEV },
      { Label("Katedra"), Coded(EditKATEDRA, eKatedra, btKatedra) },
      { Label("Domovský koordinátor"), Coded(EditDOKO, eDoko, btDoko) },
      { Label("Zahr. škola"), EditZAHRSKOLA },
      { Label("Zahr. fakulta"), EditZAHRFAK, Label("Zahr. katedra"), EditZAHRKATEDRA },
  });
  const Item coordinator = Lines({
      { Label("Název"), EditZAKO, Label("Stud. obor"), EditZAHROBOR },
      { Label("Telefon"), EditZAHRTEL, Label("Fax"), EditZAHRFAX },
      { Label("E-mail"), EditZAHRMAIL },
  });
  const Item validity = Lines({
      { Label("Kvóta smlouvy"), narrow(EditKVOTA) },
      { Label("Smlouva platí od"), narrow(EditSMLOD), Label("do"), narrow(EditSMLDO) },
      { Label("Záznam platí od"), narrow(EditDOD), Label("Záznam platil do"), narrow(EditDDO) },
      { Label("Pozn."), EditPOZN },
  });
  Body({ agreement, In(gbKoordinator("Zahraniční koordinátor"), { coordinator }), validity,
         Buttons({}, { bOK("&OK"), bNavrat("&Návrat"), bZmiz("&Zmiz") }) },
       760);
  SetVisible({ LFakulta, EditFAKULTA }, IsMultiFaculty);
  // Neither is typed by the user: Store draws KOD, and SMLKOD is either copied from the continued
  // agreement or set to the same key.
  for (TDBEdit* given : { &EditKOD, &EditSMLKOD }) given->SetReadOnly(true);
}

TFESmlouva::TFESmlouva(const AgreementDetail& detail) : TVanteroForm("FESmlouva", "Detail smlouvy") {
  LayOut();
  const bool editable = detail.For != AgreementDetail::Show;
  SetVisible({ bOK, bNavrat }, editable);
  bZmiz.SetVisible(!editable);
  QSmlouva.ReadOnly = !editable;
  QSmlouva.SetSql("select * from SMLOUVY where KOD = :KOD", { { "KOD", detail.Code } });
  RunQuery(QSmlouva, "Nepodařilo se otevřít tabulku SMLOUVY");
  BindFields(*this, DSSmlouva);
  // Countries are the one list that is not tied to the faculty in EditFAKULTA.
  const CodeListBinding lists[] = {
    { "STAZ", &EditTYPSTAZE, &eTypStaze, &btTypStaze, &EditFAKULTA, true },
    { "ZEM", &EditSTAZSTAT, &eStat, &btStat, nullptr, true },
    { "USTAV", &EditKATEDRA, &eKatedra, &btKatedra, &EditFAKULTA },
    { "ZAM", &EditDOKO, &eDoko, &btDoko, &EditFAKULTA },
  };
  EditKVOTA.OnKeyPress = AcceptsDigitsAnd("-");
  for (const CodeListBinding& list : lists) {
    BindCodeList(list);
    // The pickers are buttons beside the fields, so they are switched off separately when the
    // record is only shown.
    list.Picker->SetEnabled(editable);
  }
  if (detail.For == AgreementDetail::Edit) {
    QSmlouva.Edit();
  } else if (editable) {
    // Continue arrives here as well as a plain new record; both insert a row.
    BeginNew(detail);
  }
  bOK.OnClick = [this](TComponent*) {
    NameFieldsByLabels(*this, QSmlouva);
    const SaveSteps steps{ .Check = [this] { return Check(); },
                           .Store = [this](QStringList&) { Store(); },
                           .Failure = "Nepodařilo se uložit nový záznam:" };
    // If LeaveFieldFor refuses, nothing is saved and the window stays open.
    if (LeaveFieldFor(bOK) && SaveRecord(QSmlouva, steps)) ModalResult = mrOk;
  };
}

void TFESmlouva::BeginNew(const AgreementDetail& detail) {
  QVariantMap first{ { "DOD", Clock().date() }, { "FAKULTA", detail.Faculty } };
  if (detail.For == AgreementDetail::Continue) {
    // The values are gathered in the map before Insert, which moves the query to an empty row
    // where the old ones can no longer be read.
    for (const char* column :
         { "SMLKOD", "STAZSTAT", "TYPSTAZE", "DOKO", "ZAKO", "ZAHRTEL", "ZAHRFAX", "ZAHRMAIL", "ZAHROBOR" })
      first[column] = QSmlouva[column].Value();
    // The continuation starts on the day after the old end: 30.9.2026 gives 1.10.2026. Its own end
    // is left for the user to fill in.
    first["SMLOD"] = QSmlouva["SMLDO"].AsDay().addDays(1);
    // The prefix adds seven characters, so the name is cut to the size of the column. With a size
    // of 100, a name of 98 characters grows to 105 and loses its last five.
    first["NAZEV"] = QString("Dod. - " + QSmlouva["NAZEV"].Text()).left(QSmlouva["NAZEV"].Size);
  }
  QSmlouva.Insert();
  for (const QString& column : first.keys()) QSmlouva[column].Set(first[column]);
  // The caller has set the faculty, and three of the code lists depend on it.
  EditFAKULTA.SetReadOnly(true);
}

bool TFESmlouva::Check() {
  TrimDataSetFields(QSmlouva);
  // An agreement may well begin or end later than today, so future dates must pass.
  const DateRule anyDay{ .After = Future::Allowed };
  // The chain stops at the first check that fails, so the order counts: the dates of the agreement
  // are checked one by one before they are compared. DDO may stay empty and is compared only when
  // filled.
  return CheckCodeListBinding(btStat, "stát smlouvy") && CheckCodeListBinding(btTypStaze, "typ stáže") &&
         CheckFilled(EditNAZEV, "název") && CheckCodeListBinding(btKatedra, "ústav-katedra") &&
         CheckCodeListBinding(btDoko, "domovský koordinátor") && CheckFilled(EditKVOTA, "kvótu") &&
         CheckDateEdit({ EditSMLOD, "\"smlouva platí od\"", true }, anyDay) &&
         CheckDateEdit({ EditSMLDO, "\"smlouva platí do\"", true }, anyDay) &&
         CheckDateNotBefore(EditSMLDO, "\"Smlouva platí do\" nesmí být menší než ", QSmlouva["SMLOD"].AsDay()) &&
         CheckDateEdit({ EditDOD, "\"záznam platí od\"", true }, anyDay) &&
         (QSmlouva["DDO"].IsNull() ||
          CheckDateNotBefore(EditDDO, "\"Záznam platil do\" nesmí být menší než ", QSmlouva["DOD"].AsDay()));
}

void TFESmlouva::Store() {
  if (QSmlouva.State() == DatasetState::Insert) {
    // Drawn only when saving, so a window that is given up uses no number.
    const QString key = Value("select SMLOUVY_GEN.NEXTVAL from DUAL").toString();
    QSmlouva["KOD"].Set(key);
    // A new agreement with KOD 812 also gets SMLKOD 812. One that continues an agreement with
    // SMLKOD 640 keeps 640, so the records share that code.
    if (QSmlouva["SMLKOD"].IsNull()) QSmlouva["SMLKOD"].Set(key);
  }
  QSmlouva.Post();
}

}  // namespace

bool ShowAgreementDetail(const AgreementDetail& detail) { return TFESmlouva(detail).ShowModal() == mrOk; }

static const Picture picture("FESmlouva", [](const QString& code) {
  // Without a key the picture shows the agreement with the lowest KOD.
  return new TFESmlouva(
      { code.isEmpty() ? Value("select min(KOD) from SMLOUVY").toString() : code, AgreementDetail::Edit });
});
