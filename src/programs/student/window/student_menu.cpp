// The commands of the menu "Student" that change the current study by themselves, and what the menu offers when it
// opens.
#include "common/feature_switches.h"
#include "common/sql/statements.h"
#include "domain/documents/window/documents_window.h"
#include "domain/filters/filter_slots.h"
#include "domain/persons/change_date_dialog.h"
#include "domain/rules/study_codes.h"
#include "domain/services/identity_documents.h"
#include "programs/student/window/main_window.h"
#include "programs/student/window/study_commands.h"
#include "shell/message_window.h"

static void EnableStudentMenu(TFStudent& f) {
  const bool any = !f.CurrentKey().isEmpty() && !f.Editing();
  // The row's columns are read only when `any` holds, so an empty list is never asked for them.
  f.MTisk1ZapisovyList.SetEnabled(any && !f.QStudVyber["SDRUH"].IsNull() && !IsEnded(f.QStudVyber["SSTAV"].Text()));
  f.mKontrAbs.SetEnabled(f.bKontrAbs.Enabled());
}

// A call is corrected from the tab of documents, until it is dispatched.
static void EnableCallCorrection(TFStudent& f) {
  TMenuItem* correction = f.MainMenu1.Find(f.mniPsemnosti1.Name + "_vyzvaoprava");
  if (!correction) return;
  // Null unless the documents window exists and its tab is in front. The condition below tests the
  // pointer, then whether the dataset is open, and only then reads columns; a changed order would
  // read from nothing.
  Dataset* document = f.FPisemnosti && f.SNotes.ActivePage() == &f.tsPisemnosti ? &f.FPisemnosti->qDorucovani : nullptr;
  correction->SetEnabled(document && document->Active() && (*document)["DATUMODESLANI"].IsNull() &&
                         QStringList{ "VYZVY", "VYZVYZ", "VYZVYP" }.contains((*document)["TYPSOUBORU"].Text()));
}

static void WithdrawDiploma(TFStudent& f) {
  RequireStudy();
  // RequireStudy has brought QStud1 to the listed study, so these checks and the stored date
  // belong to the row that the user sees.
  if (f.QStud1["SSTAV"].AsLetter() != 'A') RefuseCommand("Student nemá studijní stav \"A\"");
  if (f.QStud1["SDDIPLPREDAN"].IsNull()) RefuseCommand("Student nemá diplom");
  const QDateTime stored = f.QStud1["SDDIPLODEBRAN"].AsDate();
  const std::optional<QDateTime> date = AskDateWithReference({ .Label = "Datum odebrání diplomu",
                                                               .Date = stored,
                                                               .Column = "SDDIPLODEBRAN",
                                                               .Reference = f.QStud1["SDDIPLPREDAN"].AsDay() });
  // No value means that the dialog was cancelled, whereas a null date is an answer: it clears the
  // column. With 1 March stored, an emptied date writes NULL and 1 March again writes nothing.
  if (!date || *date == stored) return;
  const auto set = [&](Dataset& study) { study["SDDIPLODEBRAN"].Set(date->isNull() ? QVariant() : *date); };
  if (ChangeCurrentStudy("Nepodařilo se nastavit/změnit datum odebrání diplomu ", set)) RefreshStudyAndList();
}

static void ChangeToCreditStudy(TFStudent& f) {
  const QVariantMap key{ { "STUDY", RequireStudy() } };
  if (IsFeatureOn(Feature::CreditsByKind) && !IsBachelorOrMaster(f.QStud1["SDRUH"].Text()))
    RefuseCommand("Akci \"Změna na kreditní studium\" je povoleno provádět jen u druhu studia B,M,N");
  if (f.QStud1["SKREDITNI"].AsFlag()) RefuseCommand("Student už je kreditni");
  // Names just the consequences that apply: a student with exams and no study plan is warned about
  // the points, not about the plan.
  QString question;
  if (Value("select count(*) from ZKOUS where ZIDENT = :STUDY", key).toInt() > 0)
    question += "Zruším body za splnění u všech zkoušek studenta. ";
  if (!f.QStud1["SPLAN"].IsNull()) question += "Údaj Studijní plán se vymaže. ";
  if (!AskYesNo(question + "Opravdu má být student kreditní", true)) return;

  const bool changed = ChangeCurrentStudy("Nepodařilo se změnit na kreditní", [&](Dataset& study) {
    // Runs inside the transaction that ChangeCurrentStudy opens, so if posting the study fails,
    // the zeroed points are taken back with it. Called outside, it could leave a student who is
    // not on credits without points.
    Change("update ZKOUS set ZBODY = 0, ZBODYCELK = 0 where ZIDENT = :STUDY", key);
    study["SKREDITNI"].Set("A");
    study["SPLAN"].Clear();
  });
  if (!changed) return;
  // The points were changed by a statement straight in the table, so exams read earlier still hold
  // the old ones. The mark is set before the refresh, and only after a successful change.
  CurrentFilters[tbZKOUS].Zmeneno = true;
  RefreshStudyAndList();
}

static const StudentCommands commands([](TFStudent& f) {
  f.MStudent1.OnClick = [&f](TComponent*) { EnableStudentMenu(f); };
  f.mniPsemnosti1.OnClick = [&f](TComponent*) { EnableCallCorrection(f); };
  f.MStOsobaEdok.OnClick = [](TComponent*) { OpenEDokladySearch(); };
  f.MSpravaEDok.OnClick = [](TComponent*) { OpenEDokladyAdmin(); };
  f.mSDDiplOdebran.OnClick = [&f](TComponent*) { WithdrawDiploma(f); };
  f.MStKreditni.OnClick = [&f](TComponent*) { ChangeToCreditStudy(f); };
});
