/*
 * Lets the user correct the current row of FStudent->QZkous and carries the change over to the
 * other semester of the same subject. The form edits that shared dataset in place: its constructor
 * puts the row in edit, and its destructor cancels what was not posted. OpenFields decides from
 * the state of the row which fields may be touched, and CheckEntries skips several checks for
 * fields left read-only. OK hands Check and Store to SaveRecord; Store changes the other part
 * first and posts the row after it. EctsGradeFault needs no form and works on three texts alone.
 */
#include "programs/student/exams/exam_record_editor.h"

#include "common/forms/form_entries.h"
#include "common/sql/statements.h"
#include "common/text/text_functions.h"
#include "domain/checks/exam_year_shift.h"
#include "domain/codelists/code_list_bindings.h"
#include "domain/subjects/subject_names.h"
#include "domain/validation/date_year_checks.h"
#include "domain/validation/study_record_checks.h"
#include "domain/validation/value_checks.h"
#include "platform/ui/pictures.h"
#include "programs/student/exams/exam_attempt_distribution.h"
#include "programs/student/exams/exam_query.h"
#include "programs/student/exams/exam_records.h"
#include "programs/student/exams/graduate_results.h"
#include "programs/student/window/main_window.h"
#include "programs/student/window/study_tabs.h"
#include "shell/message_window.h"
#include "shell/organisation_settings.h"
#include "shell/record_editor.h"

// The first case that fits decides: a failed result comes before the fulfilment, and the
// fulfilment before the mark, so result "1" with fulfilment "N" admits only F. An empty grade
// always passes. Result "2" with grade "A" gives a message, as A is not among BCD; with "C" the
// answer is empty.
QString EctsGradeFault(const QString& grade, const QString& result, const QString& fulfilment) {
  const auto fault = [&](const char* allowed, const QString& why, const QString& expected) {
    return grade.isEmpty() || IsOneOf(grade, allowed)
               ? QString()
               : "Špatná hodnota hodnocení ECTS - " + why + "\r\nPředpokládaná hodnota" + expected;
  };
  if (IsFailedResult(result)) return fault("", "zkouška nebyla plněna.", " - nevyplněno.");
  if (fulfilment == "N") return fault("F", "plnění za semestr je Nesplnil", ": F.");
  const QString why = "výsledek zkoušky je " + Quoted(result);
  if (result == "1") return fault("AB", why, ": A, B.");
  if (result == "2") return fault("BCD", why, ": B - D.");
  if (result == "3") return fault("DE", why, ": D, E.");
  return fault("ABCDE", why, ": A - E.");
}

namespace {

// Keeps no copy of the row: exam_ refers to the dataset of the student window, so that window must
// exist when the form is made, and what is typed here lands in its row.
struct TZkouskyEdit : TVanteroForm {
  DataSource dsZkousOpr{ &FStudent->QZkous };
  UI(TDBEdit, EditZPovinn, DBEditPredmet, EditZSKR, EditZSEM, EditZROC, EditZDZapis, EditZBODY, EditZVyslECTS,
     EditZSkr2)
  UI(TButton, BMinus, BPlus)
  UI(TDBEdit, EditZRoc2, editPuvDatum, editUDuvod)
  UI(TLabel, LEcts)
  UI(TComboBox, cbUDuvod)
  UI(TCheckBox, chbZUznaneReq, chbZOveril)
  UI(TGroupBox, gbPlneni, gbUznani, gbPoznamky)
  Numbered<TDBEdit, kMostAttempts> dbeZZPozn{ "dbeZZPozn" }, dbeZKPozn{ "dbeZKPozn" };
  UI(TButton, Bok, BCancel)

  TZkouskyEdit();
  ~TZkouskyEdit() override;

 private:
  void LayOut();
  void OpenFields();
  // The conversion table of the faculty is indexed by the letter of the result, so a letter other
  // than "3" counts too if the table turns it into 3.
  bool StandsForThree() const { return StudyFacultyParams.pmZkPrepocetStip[exam_["ZVYSL"].AsLetter()] == 3; }
  bool CheckEntries();
  bool Check();
  void UpdateOtherPart();
  void Store(QStringList& notes);

  Dataset& exam_ = FStudent->QZkous;
  // Read once, before the constructor puts the row in edit. Nothing in this form sets ZSPLSEM, so
  // the value holds until the form closes.
  const bool recognised_ = exam_["ZSPLSEM"].Text() == "U";
  // Filled by CheckEntries and used by Store. It keeps its default when the year of fulfilment is
  // read-only.
  YearShift shift_;
};

TZkouskyEdit::TZkouskyEdit() : TVanteroForm("ZkouskyEdit", "Oprava zkoušky") {
  FStudent->ZkPovolZapis();
  exam_.Edit();
  LayOut();
  OpenFields();
  BindCodeListEdit({ .Table = "UDUVOD", .CodeEdit = &editUDuvod, .Picker = &cbUDuvod });
  // The two check boxes are not bound to columns. They are filled by hand here and written back by
  // Check.
  chbZUznaneReq.SetChecked(exam_["ZUZNANEREQ"].Text() == "T");
  chbZOveril.SetChecked(!exam_["ZOVERIL"].IsNull());
  for (const auto& [button, years] : { std::pair(&BMinus, -1), std::pair(&BPlus, 1) }) {
    // The handler outlives the loop, so it keeps its own copy of the step. With 2023 in the field,
    // the buttons give 2022 and 2024; they set the column and leave it to CheckEntries to judge
    // the year.
    button->OnClick = [this, years = years](TComponent*) {
      exam_["ZSKR2"].Set(QString::number(EditZSkr2.Text().toInt() + years));
    };
  }
  Bok.OnClick = [this](TComponent*) {
    const SaveSteps steps{ .Check = [this] { return Check(); }, .Store = [this](QStringList& notes) { Store(notes); } };
    // The field that still has the focus must be left first, so that its last entry is in the row
    // before the checks read it. A refusal at either step leaves the form open.
    if (LeaveFieldFor(Bok) && SaveRecord(exam_, steps)) ModalResult = mrOk;
  };
}

TZkouskyEdit::~TZkouskyEdit() {
  // The student window may already be gone at shutdown, and exam_ would then refer to a dataset
  // that no longer exists.
  if (!FStudent) return;
  // After a successful save the row is already posted; on every other way out this drops the edits
  // from the shared dataset.
  exam_.Cancel();
  FStudent->ZkNastavZapis();
}

void TZkouskyEdit::LayOut() {
  std::vector<Items> notes;
  for (int attempt = 1; attempt <= kMostAttempts; ++attempt) {
    const QString n = QString::number(attempt);
    // The number of the attempt ends the column name: attempt 2 edits ZZPOZN2 and ZKPOZN2.
    dbeZZPozn[attempt].DataField = "ZZPOZN" + n;
    dbeZKPozn[attempt].DataField = "ZKPOZN" + n;
    notes.push_back(
        { Label("Zápočet pokus " + n), dbeZZPozn[attempt], Label("Zkouška pokus " + n), dbeZKPozn[attempt] });
  }
  Body({ Row({ Label("Předmět"), EditZPovinn, Fill(DBEditPredmet), Label("Akad. rok"), EditZSKR, Label("Sem."), EditZSEM }),
         Row({ Label("&Ročník"), EditZROC, Label("Datum &vzniku"), EditZDZapis, Label("&Body"), EditZBODY,
               LEcts("Hodnocení &ECTS"), EditZVyslECTS, Spring }),
         In(gbPlneni("Plnění"),
            { Row({ Label("&Akad. rok, ve kterém smí student plnit"), EditZSkr2, BMinus("Předc&hozí"), BPlus("Nás&ledující"),
                    Label("Ročník, ve kterém smí student &plnit"), EditZRoc2, Spring }),
              Label("Akad. rok plnění nelze změnit u splněných nebo dvousem. zkoušek začínajících v létě"),
              chbZUznaneReq("Re&kvizity předmětu pro plnění se nekontrolují"),
              chbZOveril("Opraveno ověřovací &zkouškou") }),
         In(gbUznani("Uznání"), { Row({ Label("Důvod &uznání zkoušky"), Fill(cbUDuvod), editUDuvod,
                                        Label("Původní &datum splnění zkoušky"), editPuvDatum }) }),
         In(gbPoznamky("Poznámky"), { Lines(notes) }), Buttons({}, { Bok("&OK"), BCancel("&Návrat") }) },
       800);
  // The names of these three controls do not contain their column, so it is given here, before
  // BindFields connects the form to the row.
  DBEditPredmet.DataField = "PREDMET";
  editPuvDatum.DataField = "ZPUVDATUM";
  editUDuvod.DataField = "ZZACOU";
  // Holds the code of the reason in ZZACOU. The user picks the reason in cbUDuvod, which is bound
  // to this field.
  editUDuvod.SetVisible(false);
  for (TDBEdit* brief : { &EditZSKR, &EditZSEM, &EditZROC, &EditZBODY, &EditZVyslECTS, &EditZSkr2, &EditZRoc2 })
    brief->SetWidth(48);
  for (TDBEdit* wider : { &EditZPovinn, &EditZDZapis, &editPuvDatum }) wider->SetWidth(90);
  EditZVyslECTS.SetLetters(Letters::Upper);
  EditZDZapis.SetHint("Datum vzniku záznamu ve zkouškách");
  editPuvDatum.SetHint("Původní datum splnění uznané zkoušky");
  BMinus.SetHint("Minus jeden rok");
  BPlus.SetHint("Plus jeden rok");
  chbZOveril.SetHint("Používá se pouze u výsledku \"3\"");
  BindFields(*this, dsZkousOpr);
}

void TZkouskyEdit::OpenFields() {
  const auto ofSubject = [&](const char* column) {
    return GetSubjectColumn(column, exam_["ZPOVINN"].Text(), exam_["ZSKR"].Text().toInt());
  };
  const bool foreign = ofSubject("PSKUPINA") == "C";
  // A part whose number equals its semester belongs to a subject that begins in winter: parts 1
  // and 2 lie in semesters 1 and 2 of one academic year. If it begins in summer, part 1 has
  // semester 2 and part 2 has semester 1 of the next year, so neither matches.
  const bool inOneYear = exam_["ZTYP"].Text().size() < 2 || exam_["ZNSEM"].Text() == exam_["ZSEM"].Text();
  const bool movable = inOneYear && exam_["ZVYSL"].Text() != "=" && exam_["ZSPLSEM"].Text() == "N";
  for (TDBEdit* shown : { &EditZPovinn, &DBEditPredmet, &EditZSKR, &EditZSEM }) shown->SetReadOnly(true);
  // Credits stay closed for a subject that runs over two academic years, whatever the other
  // conditions say.
  EditZBODY.SetReadOnly(!inOneYear || !(foreign || recognised_ || IsOneOf(ofSubject("PATRPRIDBODY"), "123ABC")));
  EditZDZapis.SetReadOnly(!foreign || RoleReferent.isEmpty());
  EditZSkr2.SetReadOnly(!movable);
  SetEnabled({ BMinus, BPlus }, movable);
  SetEnabled({ cbUDuvod, editPuvDatum }, recognised_);
  SetVisible({ LEcts, EditZVyslECTS }, FStudent->QStud1["SFINANCE"].Text() == "11");
  chbZOveril.SetVisible(Settings().YearlyRuleFaculties.Contains(StudyFaculty));
  // A mark that is already set stays open even if the result does not stand for 3, so that it can
  // be taken away.
  chbZOveril.SetEnabled(!exam_["ZOVERIL"].IsNull() || StandsForThree());
  for (int attempt = 1; attempt <= kMostAttempts; ++attempt) {
    const QString n = QString::number(attempt);
    // A note needs an attempt that is both counted and dated. With POCZA = 2 the notes of attempts
    // 3 and higher are closed even if a date is there.
    dbeZZPozn[attempt].SetEnabled(exam_["POCZA"].AsInt() >= attempt && !exam_["ZZDATUM" + n].IsNull());
    dbeZKPozn[attempt].SetEnabled(exam_["POCZK"].AsInt() >= attempt && !exam_["ZKDATUM" + n].IsNull());
  }
}

bool TZkouskyEdit::CheckEntries() {
  if (!CheckStudyYear({ EditZROC, "Ročník" }, FStudent->QStud1["SFID"].Text()) ||
      !CheckIntOrder({ EditZROC, "Ročník" }, { EditZRoc2, "Ročník, ve kterém smí student plnit" }, true))
    return false;
  if (!EditZSkr2.ReadOnly()) {
    if (!CheckAcademicYear({ EditZSkr2, "Akad. rok, ve kterém smí student plnit", true })) return false;
    // The shift is measured from the year that the row had before the edit, and it is kept because
    // Store needs it for the pre-enrolment.
    shift_ = CheckExamYearShift(exam_, exam_["ZSKR2"].OldText());
    if (!shift_.Allowed) return false;
  }
  if (!EditZDZapis.ReadOnly() && !CheckDateEdit({ EditZDZapis, "Datum vzniku", true })) return false;
  // A recognised examination may not have negative credits; others go down to -999.
  if (!EditZBODY.ReadOnly() && !CheckIntValueRange({ EditZBODY, "Přidělené body", true }, recognised_ ? 0 : -999, 999))
    return false;
  const QString ects = EctsGradeFault(exam_["ZVYSLECTS"].Text(), exam_["ZVYSL"].Text(), exam_["ZSPLSEM"].Text());
  // The grade is judged only where the field is shown, as the user could not correct a hidden one.
  if (EditZVyslECTS.Visible() && !ects.isEmpty()) return Refuse({ EditZVyslECTS }, ects);
  return CheckCodeListBinding(cbUDuvod, "Důvod uznání zkoušky") &&
         CheckDateEdit({ editPuvDatum, "Původní datum splnění zkoušky" });
}

bool TZkouskyEdit::Check() {
  TrimDataSetFields(exam_);
  // An emptied field means no credits. It has to become 0 before CheckEntries, which requires a
  // number there.
  if (exam_["ZBODY"].IsNull()) exam_["ZBODY"].Set(0);
  if (!CheckEntries()) return false;
  const QChar result = exam_["ZVYSL"].AsLetter();
  const QString question =
      "Položka \"Opraveno ověřovací zkouškou\" se používá\r\npouze u výsledku \"3\". Tato zkouška nemá výsledek 3.\r\nJe zaškrtnutí v pořádku";
  // The range is one of character codes: it takes in the digits from 1, the letters A to F and
  // also "=", but not "-", so an examination without a result raises no question.
  if (chbZOveril.Checked() && result >= '1' && result <= 'F' && !StandsForThree() && !AskYesNo(question, true))
    return false;
  // Written only after every check has passed, so a refusal leaves both columns as they were.
  // Store then sees by Changed whether the waiver differs.
  exam_["ZUZNANEREQ"].Set(chbZUznaneReq.Checked() ? "T" : "");
  exam_["ZOVERIL"].Set(chbZOveril.Checked() ? "T" : "");
  return true;
}

// The first part keeps the credits of the whole subject; both share the year of study and the waiver of requisites.
void TZkouskyEdit::UpdateOtherPart() {
  const auto update = [&](const QString& assignment, const QVariant& value, const QString& failure) {
    const QVariantMap values{ { "NEW", value },
                              { "STUDY", exam_["ZIDENT"].Value() },
                              { "MARX", exam_["ZMARX"].Value() },
                              { "PART", exam_["ZNSEM"].Value() } };
    // Both parts share ZIDENT and ZMARX, so a different ZNSEM picks the other one. A subject of
    // one semester has no such row.
    Change("update ZKOUS set " + assignment + " where ZIDENT = :STUDY and ZMARX = :MARX and ZNSEM <> :PART", values,
           failure);
  };
  // Only the difference is added to the total. If the second part goes from 3 to 5 credits, the
  // first part's total of 6 becomes 8. For the first part the total is in the row being edited,
  // which is why this must run before the row is posted.
  const int gained = exam_["ZBODY"].AsInt() - exam_["ZBODY"].OldValue().toInt();
  if (gained != 0 && exam_["ZNSEM"].Text() == "1") {
    exam_["ZBODYCELK"].Set(exam_["ZBODYCELK"].AsInt() + gained);
  } else if (gained != 0) {
    update("ZBODYCELK = nvl(ZBODYCELK, 0) + :NEW", gained, "Nepodařilo se změnit celkové body");
  }
  for (const QString column : { "ZROC", "ZUZNANEREQ" }) {
    // An untouched column is left alone in the other part, even where the two parts differ.
    if (exam_[column].Changed())
      update(column + " = :NEW", exam_[column].Text(), "Nepodařilo se změnit údaje jiného semestru");
  }
}

void TZkouskyEdit::Store(QStringList& notes) {
  // Has to be read before PostExam, while the row still knows its values from before the edit.
  const bool waiverChanged = exam_["ZUZNANEREQ"].Changed();
  // Built before anything is written, so that Follow can be asked about the results after the
  // change.
  const ResultsInUse results(exam_["ZIDENT"].AsInt(), FStudent->QStud1["SSTAV"].Text());
  UpdateOtherPart();
  PostExam(exam_, notes);
  DropPreEnrolment(shift_);
  if (waiverChanged) FollowRequisites(exam_["ZIDENT"].AsInt());
  if (const QString changed = results.Follow(); !changed.isEmpty()) notes << changed;
}

}  // namespace

// The form is a temporary: its destructor has cancelled any unsaved edit before the caller gets
// the answer.
bool EditExamRecord() { return TZkouskyEdit().ShowModal() == mrOk; }

// The key of the picture is that of a study.
static const Picture picture("ZkouskyEdit", [](const QString& key) {
  // The study must be loaded and its page opened first, because the constructor of the form reads
  // the current row of QZkous at once. An empty key falls back to study 1.
  Picture::All().at("FStudent")(key.isEmpty() ? "1" : key);
  FStudent->NastavActivePage(FStudent->TSZkousky);
  return new TZkouskyEdit;
});
