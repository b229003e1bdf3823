#include "domain/subjects/foreign_subject.h"

#include "common/feature_switches.h"
#include "common/forms/form_entries.h"
#include "common/sql/sql_conditions.h"
#include "common/sql/sql_execution.h"
#include "common/sql/statements.h"
#include "domain/codelists/code_list_bindings.h"
#include "domain/subjects/subject_controls.h"
#include "domain/validation/value_checks.h"
#include "platform/ui/pictures.h"
#include "shell/base_window.h"
#include "shell/faculty_parameters.h"
#include "shell/message_window.h"
#include "shell/organisation_settings.h"
#include "shell/record_editor.h"

QString NewForeignSubjectCode() {
  for (;;) {
    const QString code = "X" + Value("select POVINN_XKOD_GEN.nextval from DUAL").toString().rightJustified(8, '0');
    if (Value("select count(*) from POVINN where POVINN = :CODE", { { "CODE", code } }).toInt() == 0) return code;
  }
}

void NovyPredmet(Dataset& catalogue) {
  const QVariantMap values{ { "VID", 0 },
                            { "POVINN", NewForeignSubjectCode() },
                            { "PFAKULTA", InstallationCode },
                            { "PVYUCOVAN", "V" },
                            { "PNEVEN", "T" },
                            { "PSKUPINA", "C" },
                            { "PATRPRIDBODY", "N" },
                            { "PLZEOPAKOVAT", "T" },
                            { "VRVCEM", "HT" },
                            { "VMAPRAXI", "N" },
                            { "VPLATNA", "T" },
                            { "VPLATIOD", "1348" },
                            { "VPLATIDO", "9999" },
                            { "VSEMZAC", "3" },
                            { "VSEMPOC", "1" } };
  catalogue.Insert();
  for (const auto& [column, value] : values.asKeyValueRange()) catalogue[column].Set(value);
}

namespace {

const QString kCzechRepublic = "203";
const QString kNoSubject = "select * from POVINN where 1 = 0";

// Examinations rest on these columns, so a subject that is in use keeps them.
const std::pair<const char*, const char*> kGuarded[] = { { "PNAZEV", "název předmětu" },
                                                         { "VTYP", "typ examinace" },
                                                         { "PSTAT", "stát VŠ" },
                                                         { "PCIZIFAK", "kód české VŠ" },
                                                         { "PPROFAK", "název zahraniční VŠ" } };
const QStringList kCopied{ "PNAZEV",   "PANAZEV", "VSEMZAC",    "VSEMPOC",    "VTYP",       "V1BODY",    "V2BODY",
                           "VBODY",    "V1EBODY", "V2EBODY",    "VEBODY",     "PSTAT",      "PCIZIFAK",  "PPROFAK",
                           "PVYJAZYK", "PTEXT1",  "VROZSAHPR1", "VROZSAHCV1", "VROZSAHPR2", "VROZSAHCV2" };

bool SavesHiddenAttributes() {
  return AtInstallation(Settings().ForeignAttributeInstallation) && !ShowsFacultyAttributes();
}

struct TPredmetCiziEdit : TVanteroForm, SubjectControls {
  UI(TOraQuery, QPredmC)
  DataSource SPredmC{ &QPredmC };
  UI(TEdit, ETyp1, ETyp1Nazev, ETyp2, ETyp2Nazev, EStat, ECiziFak)
  UI(TDBEdit, EditVTYP, EditPSTAT, EditPCIZIFAK, EditPPROFAK, EditPVYJAZYK)
  UI(TSpeedButton, BTyp1, BTyp2, BStat, BCiziFak)
  UI(TComboBox, CBJazyk, CBMalaSkupina)
  UI(TGroupBox, GBMalaSkupina)
  UI(TLabel, LKdoKdy)
  UI(TButton, BOK, BNavrat)
  QString SavedCode;

  explicit TPredmetCiziEdit(const ForeignSubjectRequest& request);
  ~TPredmetCiziEdit() override { QPredmC.Cancel(); }

 private:
  void LayOut();
  void Open();
  void OfferSmallGroups();
  void RGSemPocClick(TComponent*);
  void BOKClick(TComponent*);
  void Complete();
  bool CheckSchool();
  bool CheckSemesters();
  bool MayChangeUsedSubject();
  QString Store();
  void JoinSmallGroup();

  const ForeignSubjectRequest request_;
  bool asCopy_ = false;
};

TPredmetCiziEdit::TPredmetCiziEdit(const ForeignSubjectRequest& request)
    : TVanteroForm("PredmetCiziEdit", "Cizí předmět"), request_(request) {
  LayOut();
  Open();
  BindFields(*this, SPredmC);
  const QString kinds = QPredmC["VTYP"].Text();
  ETyp1.SetText(kinds.left(1).trimmed());
  ETyp2.SetText(kinds.mid(1, 1).trimmed());
  BindCodeList(
      { .Table = "VYS_VOS", .CodeEdit = &EditPCIZIFAK, .NameEdit = &ECiziFak, .Picker = &BCiziFak, .Required = true });
  BindCodeList({ .Table = "ZEM", .CodeEdit = &EditPSTAT, .NameEdit = &EStat, .Picker = &BStat, .Required = true });
  BindCodeList({ .Table = "JAZYK", .CodeEdit = &EditPVYJAZYK, .Picker = &CBJazyk, .Required = true });
  BindCodeList({ .Table = "ZTYPV", .CodeEdit = &ETyp1, .NameEdit = &ETyp1Nazev, .Picker = &BTyp1, .Required = true });
  BindCodeList({ .Table = "ZTYPV", .CodeEdit = &ETyp2, .NameEdit = &ETyp2Nazev, .Picker = &BTyp2 });
  GBSem2.SetVisible(HasTwoSemesters());
  ON(RGSemPoc, Click);
  ON(BOK, Click);
  OfferSmallGroups();
  NameFieldsByLabels(*this, QPredmC);
  if (QPredmC.Editing()) return;
  for (TEdit* edit : { &ETyp1, &ETyp2 }) edit->SetReadOnly(true);
  SetVisible({ BOK, BTyp1, BTyp2, BStat, BCiziFak }, false);
  CBJazyk.SetEnabled(false);
}

void TPredmetCiziEdit::LayOut() {
  const auto semester = [this](int number, const Item& kind) {
    return Items{ Lines({ { Label("Examinace"), kind }, { Label("Rozsah"), Extent(number) } }) };
  };
  const Item school = Lines({
      { Label("Stát VŠ"), Coded(EditPSTAT, EStat, BStat) },
      { Label("Kód české VŠ/VOŠ"), Coded(EditPCIZIFAK, ECiziFak, BCiziFak) },
      { Label("Název zahraniční VŠ"), EditPPROFAK },
      { Label("Jazyk výuky"), Coded(EditPVYJAZYK, CBJazyk) },
      { Label("Poznámka"), EditPTEXT1 },
  });
  Body({ Names(), Semesters(), In(GBSem1("&1. semestr"), semester(1, Coded(ETyp1, ETyp1Nazev, BTyp1))),
         In(GBSem2("&2. semestr"), semester(2, Coded(ETyp2, ETyp2Nazev, BTyp2))), school, EditVTYP, Attributes(),
         In(GBMalaSkupina("Předmět zařadit do malé skupiny"), { CBMalaSkupina }), Spring,
         Buttons({ LKdoKdy }, { BOK("&OK"), BNavrat("&Návrat") }) },
       620);
  EditVTYP.SetVisible(false);
  for (TEdit* kind : { &ETyp1, &ETyp2 }) kind->SetMaxLength(1);
}

void TPredmetCiziEdit::Open() {
  if (request_.IsNew) {
    QPredmC.SetSql(kNoSubject);
    RunQuery(QPredmC);
    NovyPredmet(QPredmC);
    QPredmC["PSTAT"].Set(kCzechRepublic);
    if (!AtInstallation(Settings().ForeignAttributeInstallation)) return;
    for (const QString& column : kFacultyAttributes.first(3)) QPredmC[column].Set("T");
    return;
  }
  const Where subject = MakeSubjectCondition(request_.Code, request_.Year, request_.Group);
  QPredmC.SetSql("select * from POVINN where " + subject.Sql() + " order by VPLATIOD desc", subject.Values);
  QPredmC.ReadOnly = !request_.Editable;
  RunQuery(QPredmC);
  if (QPredmC.Empty() || request_.Code.trimmed().isEmpty()) throw Error("Nenalezen předmět: " + request_.Code);
  LKdoKdy.SetText(QPredmC["PKDO"].Text() + "  " + QPredmC["PDT"].Text());
  if (request_.Editable) QPredmC.Edit();
}

void TPredmetCiziEdit::OfferSmallGroups() {
  GBMalaSkupina.SetVisible(request_.IsNew && GetFacultyParams().pmCiziDoMaleSkup && !request_.Plan.isEmpty());
  if (!GBMalaSkupina.Visible()) return;
  // A block may also name single subjects, which no other subject can join.
  QueryRows groups = Rows(R"(
    select distinct B_POVINN, B_PNAZEV
      from table(pckg_stud_plan.stud_plan(:PLAN, :SKR))
     where B_TYP_BLOKU = 'B' and B_POVINN in (select POVINN from POVINN where PSKUPINA = 'M')
     order by B_POVINN)",
                          { { "PLAN", request_.Plan }, { "SKR", QString::number(request_.Year) } });
  if (IsDebugAccount()) SaveDebugSql(groups, "CiziPredmet_MaleSkupiny", "txt");
  CBMalaSkupina.Add({});
  for (Dataset& group : groups) {
    CBMalaSkupina.Add(group["B_POVINN"].Text() + " - " + group["B_PNAZEV"].Text(), group["B_POVINN"].Text());
  }
  CBMalaSkupina.SetItemIndex(0);
  FitComboDropDownWidth(CBMalaSkupina);
}

void TPredmetCiziEdit::RGSemPocClick(TComponent*) {
  if (GBSem2.Visible() == HasTwoSemesters()) return;
  GBSem2.SetVisible(HasTwoSemesters());
  if (QPredmC.Editing()) QPredmC["VSEMZAC"].Set(HasTwoSemesters() ? "1" : "3");
  FitHeight();
}

void TPredmetCiziEdit::BOKClick(TComponent*) {
  if (!LeaveFieldFor(BOK)) return;
  const auto check = [this] {
    Complete();
    return CheckSchool() && CheckFilled(EditPNAZEV, "název předmětu") &&
           CheckFilled(EditPANAZEV, "anglický název předmětu") && CheckSemesters() &&
           CheckCodeListBinding(CBJazyk, "jazyk výuky") && MayChangeUsedSubject();
  };
  QString code;
  if (!SaveRecord(QPredmC, { .Check = check, .Store = [&](QStringList&) { code = Store(); } })) return;
  SavedCode = code;
  JoinSmallGroup();
  ModalResult = mrOk;
}

void TPredmetCiziEdit::Complete() {
  TrimDataSetFields(QPredmC);
  for (const QString number : { "1", "2" }) {  // only one of them counts in a study; who fills in one means both
    Field &points = QPredmC["V" + number + "BODY"], &credits = QPredmC["V" + number + "EBODY"];
    if (points.IsNull()) points.Set(credits.Value());
    if (credits.IsNull()) credits.Set(points.Value());
  }
  for (const QString column : { "VROZSAHPR%1", "VROZSAHCV%1", "V%1BODY", "V%1EBODY" }) {
    for (const int semester : { 1, 2 }) {
      Field& field = QPredmC[column.arg(semester)];
      if (semester == 2 && !HasTwoSemesters()) {
        field.Clear();
      } else if (field.IsNull()) {
        field.Set("0");
      }
    }
  }
  if (!HasTwoSemesters()) ETyp2.SetText({});
  QPredmC["VTYP"].Set(ETyp1.Text().trimmed() + ETyp2.Text().trimmed());
  QPredmC["VBODY"].Set(QPredmC["V1BODY"].AsInt() + QPredmC["V2BODY"].AsInt());
  QPredmC["VEBODY"].Set(QPredmC["V1EBODY"].AsInt() + QPredmC["V2EBODY"].AsInt());
}

bool TPredmetCiziEdit::CheckSchool() {
  if (!CheckCodeListBinding(BStat, "stát VŠ")) return false;
  const bool czech = QPredmC["PSTAT"].Text() == kCzechRepublic;
  TDBEdit& other = czech ? EditPPROFAK : EditPCIZIFAK;
  if (!other.BoundField()->IsNull()) {
    return Refuse(
        { other },
        "Jedná-li se o zahraniční VŠ, Kód české VŠ/VOŠ nesmí být vyplněný a Stát VŠ nesmí být 203.\r\rJedná-li se o českou VŠ/VOŠ, Název zahr. VŠ nesmí být vyplněný a Stát VŠ musí být 203.");
  }
  return czech ? CheckCodeListBinding(BCiziFak, "kód české VŠ") : CheckFilled(EditPPROFAK, "název zahraniční VŠ");
}

bool TPredmetCiziEdit::CheckSemesters() {
  const bool two = HasTwoSemesters();
  const CheckedItem numbers[] = { { EditVROZSAHPR1, "Rozsah přednášky v 1. semestru" },
                                  { EditVROZSAHCV1, "Rozsah cvičení v 1. semestru" },
                                  { EditV1BODY, "body za 1. semestr" },
                                  { EditVROZSAHPR2, "Rozsah přednášky ve 2. semestru" },
                                  { EditVROZSAHCV2, "Rozsah cvičení ve 2. semestru" },
                                  { EditV2BODY, "body za 2. semestr" } };
  if (!std::all_of(numbers, numbers + (two ? 6 : 3),
                   [](const CheckedItem& item) { return CheckIntRange(item, 0, 999); }))
    return false;
  if (!CheckCodeListBinding(BTyp1, "examinace v 1. semestru")) return false;
  const QString second = "examinace v 2. semestru";
  if (two && !(CheckFilled(ETyp2, second) && CheckCodeListBinding(BTyp2, second))) return false;
  return CheckExaminationCode({ EditVTYP }, { .Focus = &ETyp1, .Semesters = two ? 2 : 1, .Combination = true });
}

bool TPredmetCiziEdit::MayChangeUsedSubject() {
  asCopy_ = false;
  if (request_.IsNew) return true;
  QStringList changed;
  for (const auto& [column, name] : kGuarded) {
    if (QPredmC[column].Text() != QPredmC[column].OldText().trimmed()) changed << name;
  }
  if (changed.isEmpty()) return true;
  const int uses =
      Value("select count(*) from ZKOUS where ZPOVINN = :CODE", { { "CODE", QPredmC["POVINN"].Value() } }).toInt();
  if (uses == 0) return true;
  const QString question =
      "Změnili jste %1.\rTyto změny u předmětu nelze provést, neboť je \r%2x použit ve zkouškách.\r\rMá se vytvořit nový cizí předmět";
  asCopy_ = AskYesNo(question.arg(changed.join(", ")).arg(uses), true);
  if (!asCopy_) ModalResult = mrCancel;
  return asCopy_;
}

QString TPredmetCiziEdit::Store() {
  Query copy;
  if (asCopy_) {
    copy.SetSql(kNoSubject);
    copy.Open();
    NovyPredmet(copy);
    const QStringList attributes = kFacultyAttributes + QStringList{ "PATRRES9", "PATRRES10" };
    for (const QString& column : kCopied + (SavesHiddenAttributes() ? attributes : QStringList())) {
      copy[column].Set(QPredmC[column].Value());
    }
  }
  Query& row = asCopy_ ? copy : QPredmC;
  const auto giveUp = qScopeGuard([&copy] { copy.Cancel(); });
  const QString code = row["POVINN"].Text();
  row["PKDO"].Set(CurrentLogin);
  row["PDT"].Set(GetServerDateTime());
  row.Post();
  return code;
}

// The subject stays saved when this fails.
void TPredmetCiziEdit::JoinSmallGroup() {
  const QString group = GBMalaSkupina.Visible() ? CBMalaSkupina.Data(CBMalaSkupina.ItemIndex()).toString() : QString();
  if (group.isEmpty()) return;
  if (IsDebugSession) ShowMsg(group);
  const QString block = R"(
    declare
      ret pls_integer;
    begin
      stdowner.proc_verzuj_pskup(:SKUPINA, :SKR, '1', stdowner.pckg_types.proc_varray(:SUBJECT),
                                 stdowner.pckg_types.proc_iarray(:CREDITS), ret);
    end;)";
  const QVariantMap values{ { "SKUPINA", group },
                            { "SKR", QString::number(request_.Year) },
                            { "SUBJECT", SavedCode },
                            { "CREDITS", EditV1EBODY.Text().toInt() + EditV2EBODY.Text().toInt() } };
  Attempt([&] {
    DbTransaction together;
    Change(block, values, "Chyba zápisu cizího předmětu do malé skupiny: ");
    together.Commit();
  });
}

}  // namespace

QString EditForeignSubject(const ForeignSubjectRequest& request) {
  TPredmetCiziEdit window(request);
  window.ShowModal();
  return window.SavedCode;
}

// The key of the picture is the code of a foreign subject.
static const Picture picture("PredmetCiziEdit", [](const QString& key) {
  return new TPredmetCiziEdit(
      { .Code = key, .IsNew = key.isEmpty(), .Plan = "BINF2020", .Year = GetFacultyParams().pmAktSkr });
});
