/*
 * Lets the user choose an exam and a file, and imports points by the reader that fits the
 * installation's variant. The first of the names passed in can switch the dialog to national tests
 * or to scores of persons; otherwise the variant decides which tabs, lists and file types are
 * offered. A click on the start button checks the entries, asks for the file, copies the choices
 * into a PointImport, picks the reader for it and hands both file and reader to ImportFile. The
 * active tab matters at each of these steps, since the tab for exam parts goes before the variant.
 * The number of the last application written is returned to the caller, which refreshes the
 * selection with it.
 */
#include "programs/applicant/tests/point_import_dialog.h"

#include "common/feature_switches.h"
#include "common/sql/statements.h"
#include "common/text/separated_text.h"
#include "common/text/text_functions.h"
#include "domain/applicants/exam_terms.h"
#include "domain/codelists/code_list_bindings.h"
#include "domain/codelists/code_list_metadata.h"
#include "domain/codelists/code_list_picker.h"
#include "domain/validation/value_checks.h"
#include "platform/one_of.h"
#include "programs/applicant/tests/point_import_rules.h"
#include "programs/applicant/window/applicant_window.h"
#include "shell/message_window.h"
#include "shell/organisation_settings.h"
#include "shell/session_state.h"

namespace {

using enum ImportVariant;

// An exam of a field, as the list "Druh, forma a obor studia + test:" shows it.
struct FieldTest {
  QString Text;
  int Exam;
  QString Field;
};

struct TFUBImpo : FileImportDialog {
  UI(TCheckBox, chbVyplneno, chbTalent)
  UI(TPageControl, pcPanel)
  UI(TTabSheet, tsCastZk, tsFF, tsDUZO, tsOstatni)
  UI(TEdit, eCastZk, eCastZkNazev, EPulobor, ETPulobor)
  UI(TBitBtn, btCastZk, BTPulobor)
  UI(TLabel, LPulobor)
  UI(TRadioGroup, RGTypZk, RGKolo, rgZk, RGTTyp)
  UI(TListBox, LBZk)
  int LastWritten = -1;

  explicit TFUBImpo(const QStringList& names);
  ~TFUBImpo() override { UnbindCodeList(btCastZk); }

 private:
  // Only Points depends on the variant of the installation; the other two modes have a reader of
  // their own.
  enum class Mode { Points, NationalTests, PersonScores };
  // False in the other modes whatever the variant is, so its special cases don't reach them.
  bool Has(std::initializer_list<ImportVariant> variants) const {
    return mode_ == Mode::Points && std::ranges::find(variants, variant_) != variants.end();
  }
  // The tab for coded exam parts replaces the variant's own way of reading, so the questions about
  // the file ask for it too.
  bool ByPart() const { return pcPanel.ActivePage() == &tsCastZk; }
  bool ReadsTable() const {
    return !ByPart() && Has({ ReferenceTable, WrittenOralTables, ThreeExamsInstallation, None });
  }
  bool ByBirthNumber(const QString& file) const {
    // Oral results are always matched this way, written ones unless the file ends with ".TXT" in
    // large or small letters. So "Body.csv" of a written exam has its key in field 1 and
    // "Body.txt" in field 0.
    return Has({ HalfField }) && !ByPart() && (RGTypZk.ItemIndex() == 1 || !file.endsWith(".TXT", Qt::CaseInsensitive));
  }
  // The code in EPulobor comes from a different list for oral and for written exams. Checking,
  // naming and picking all ask here, so that they agree.
  QString HalfFieldList() const { return RGTypZk.ItemIndex() == 1 ? "KATEDRA" : "UREZ2"; }
  void LayOut();
  void ShowPages();
  void FillFieldTests();
  void FillExams(const QStringList& names);
  QStringList TestNamesOfFaculty() const;
  void ShowChoices();
  void RGKoloClick(TComponent*);
  void EPuloborExit(TComponent*);
  void BTPuloborClick(TComponent*);
  bool CheckEntries();
  std::optional<QString> AskForFile();
  PointChoices ChosenPoints() const;
  PointReader ReaderOf(PointImport& run, const QString& file);
  void bPracujClick(TComponent*);

  const ImportVariant variant_ = CurrentImportVariant();
  Mode mode_ = Mode::Points;
  // In the order of the lines in LBZk, whose item index is used to find the exam.
  std::vector<FieldTest> fieldTests_;
  QStringList testCodes_;  // of the national tests, in the order of the list
};

void TFUBImpo::LayOut() {
  const Item part = In(tsCastZk("Podle části zk."), { Lines({ { Label("Část zkoušky"), Coded(eCastZk, eCastZkNazev, btCastZk) } }), Spring });
  const Item halfField =
      In(tsFF("Starý způsob"), { RGKolo(" Kolo "), RGTypZk(" Typ zkoušky "),
                                                    Lines({ { LPulobor("Zkouška z"), Coded(EPulobor, ETPulobor, BTPulobor) } }),
                                                    Spring });
  const Item fieldTests = In(tsDUZO("Starý způsob"), { Label("Druh, forma a obor studia + test:"), Fill(LBZk) });
  const Item exams = In(tsOstatni("Starý způsob"), { rgZk(" Z&kouška "), RGTTyp(" &Formát vstupních dat "), Spring });
  Body({ Fill(In(pcPanel, { part, halfField, fieldTests, exams })), chbTalent("Body za talent. do Zk.4 - Zk.8 dle UIDENT"),
         chbPrerus, chbVyplneno("Přerušit, je-li zkouška již vyplněná"), LTextU, LError, LPocet, ImportButtons() },
       560);
  AsksAtEscape = false;
  StopsAtDifference = &chbVyplneno;
  Choices = { &pcPanel, &chbTalent };
}

TFUBImpo::TFUBImpo(const QStringList& names) : FileImportDialog("FUBImpo", "Import bodů") {
  // An empty list of names gives an empty string here and leaves the mode at Points.
  if (names.value(0) == "SCIO") mode_ = Mode::NationalTests;
  if (names.value(0) == "OSP") mode_ = Mode::PersonScores;
  eCastZk.SetLetters(Letters::Upper);
  EPulobor.SetLetters(Letters::Upper);
  ETPulobor.SetReadOnly(true);
  // The lines are put together from columns of fixed width, which line up only in a font with
  // equal letters.
  LBZk.SetFont({ .Family = "Liberation Mono", .Size = 9 });
  LBZk.SetMinHeight(160);
  LayOut();
  RGTypZk.SetItems({ "Písemná", "Ústní" });
  RGKolo.SetItems({ "Zk1 - 1. ze dvou; jednokolová písemná", "Zk2 - 2. ze dvou; jednokolová ústní" });
  RGTTyp.SetItems({ "FoxPro", "DBase", "Paradox" });
  RGTTyp.SetEnabled(false);
  RGTTyp.SetItemIndex(0);
  BindCodeListEdit(
      { .Table = "UZKCASTI", .CodeEdit = &eCastZk, .NameEdit = &eCastZkNazev, .Picker = &btCastZk, .Required = true });

  chbPrerus.SetChecked(true);
  ON(RGKolo, Click);
  // The code belongs to the list of the previous type and would mean nothing in the other one.
  RGTypZk.OnClick = [this](TComponent*) {
    EPulobor.SetText({});
    ETPulobor.SetText({});
  };
  ON(EPulobor, Exit);
  ON(BTPulobor, Click);
  ON(bPracuj, Click);
  pcPanel.OnChange = [this](TComponent*) { ShowChoices(); };
  RGTypZk.SetItemIndex(0);
  RGKolo.SetItemIndex(0);
  if (Has({ FieldTestList, FieldTestListTalent })) FillFieldTests();
  FillExams(names);
  ShowPages();
  ResetResults();
}

void TFUBImpo::ShowPages() {
  const bool halfField = Has({ HalfField }), listed = Has({ FieldTestList, FieldTestListTalent });
  // The tab for parts is added to the older way rather than replacing it: one of the other three
  // tabs stays visible beside it. When it is there, it is the one opened first.
  const bool byPart = mode_ == Mode::Points && ExamPartsAreCoded;
  tsCastZk.SetTabVisible(byPart);
  tsFF.SetTabVisible(halfField);
  tsDUZO.SetTabVisible(listed);
  tsOstatni.SetTabVisible(!halfField && !listed);
  if (mode_ != Mode::Points) tsOstatni.SetText("SCIO test");
  chbVyplneno.SetVisible(!halfField);
  pcPanel.SetActivePage(byPart ? tsCastZk : halfField ? tsFF : listed ? tsDUZO : tsOstatni);
  ShowChoices();
}

void TFUBImpo::ShowChoices() {
  // Depends on the tab, so it is set anew at each change of page. AskForFile and ReaderOf ask for
  // the visibility together with the tick, so a tick that is hidden has no effect.
  chbTalent.SetVisible(Has({ FieldTestListTalent }) && !ByPart());
  RGTTyp.SetVisible(Has({ ReferenceTable, WrittenOralTables, ThreeExamsInstallation, None }));
}

void TFUBImpo::FillFieldTests() {
  for (Dataset& field : Rows(R"(
         select FID, FAKULTA, DRUH, FST, OBOR, UCHAZKOUS, PERCENTIL, TYP1, TYP2, TYP3, TYP4, TYP5, TYP6, TYP7, TYP8
           from FDOPARAM
          where UPLATI = 'T')" +
                             FacultyCondition("FAKULTA") + " order by FAKULTA, DRUH, FST, OBOR")) {
    // There may be fewer names than exams; value() below then gives an empty name.
    const QStringList names = field["UCHAZKOUS"].Text().split('*');
    const bool percentile = field["PERCENTIL"].AsFlag();
    for (int exam = 1; exam <= kExamParts; ++exam) {
      if (!IsOneOf(field[QString("TYP%1").arg(exam)].Text(), "DP") || (exam == 6 && variant_ == FieldTestListTalent))
        continue;
      const QString text = PadOrCut(field["FAKULTA"].Text(), 7) + PadOrCut(field["DRUH"].Text(), 3) +
                           PadOrCut(field["FST"].Text(), 3) + PadOrCut(field["OBOR"].Text(), 10) +
                           PadOrCut(percentile ? "%" : "", 2) + PadOrCut(names.value(exam - 1), 20) +
                           QString::number(exam);
      // The test and its line are added together. The list must keep this order, as ChosenPoints
      // goes from the line's index to the test.
      fieldTests_.push_back({ text, exam, field["FID"].Text() });
      LBZk.Add(text);
    }
  }
  if (!fieldTests_.empty()) LBZk.SetItemIndex(0);
}

QStringList TFUBImpo::TestNamesOfFaculty() const {
  // The set removes names shared by several fields and sorts them. VSP is taken out and put in
  // front, so it stands first and once, even if no field has it.
  std::set<QString> names;
  for (Dataset& field : Rows(R"(
         select distinct upper(UCHAZKOUS) UCHAZKOUS from FDOPARAM
          where FAKULTA = :FAK and UPLATI = 'T' and DRUH <> 'D'
            and coalesce(TERM1, TERM2, TERM3, TERM4, TERM5, TERM6, TERM7, TERM8) is not null)",
                             { { "FAK", CurrentFaculty } })) {
    for (const QString& name : field["UCHAZKOUS"].Text().split('*', Qt::SkipEmptyParts)) names.insert(name.trimmed());
  }
  names.erase("VSP");
  return QStringList("VSP") + QStringList(names.begin(), names.end());
}

void TFUBImpo::FillExams(const QStringList& names) {
  QStringList items;
  if (mode_ == Mode::NationalTests) {
    for (Dataset& test : Rows("select KOD, NAZEV from SCIOTESTNUM order by NAZEV, KOD")) {
      items << test["NAZEV"].Text();
      // Kept in step with the names, so that the index of the chosen item gives its code.
      testCodes_ << test["KOD"].Text();
    }
  } else if (Has({ TestNames })) {
    items = TestNamesOfFaculty();
    rgZk.SetColumns(2);
  } else {
    // These two variants leave out exams without a name, so their items count only the named ones.
    // For the others an empty name becomes "Zkouška 3", for example, which keeps each item at the
    // number of its exam.
    const bool onlyNamed = Has({ WrittenOralTables, FourResults });
    for (int exam = 1; exam <= kExamParts; ++exam) {
      const QString name = names.value(exam - 1);
      if (!name.isEmpty() || !onlyNamed) items << (name.isEmpty() ? QString("Zkouška %1").arg(exam) : name);
    }
  }
  rgZk.SetItems(items);
  if (!items.isEmpty()) rgZk.SetItemIndex(0);
}

// ---- half-fields

void TFUBImpo::RGKoloClick(TComponent*) {
  const bool second = RGKolo.ItemIndex() == 1;
  // The first round is always written. The type is set and not just hidden, because its index is
  // read even when the group can't be seen.
  if (!second) RGTypZk.SetItemIndex(0);
  RGTypZk.SetVisible(second);
}

void TFUBImpo::EPuloborExit(TComponent*) {
  // Trimmed first, so that the name is looked up by the same code that the import will use.
  EPulobor.SetText(EPulobor.Text().trimmed());
  ETPulobor.SetText(GetCodeName(HalfFieldList(), EPulobor.Text()));
}

void TFUBImpo::BTPuloborClick(TComponent*) {
  PickCodeWithFacultyControl({ .Table = HalfFieldList() }, { .CodeEdit = &EPulobor, .NameEdit = &ETPulobor });
}

// ---- the run

bool TFUBImpo::CheckEntries() {
  // Each tab has its own required entry. The last tab needs none, as its first item is selected
  // from the start.
  if (ByPart()) return CheckCodeListBinding(btCastZk, "část zkoušky");
  if (pcPanel.ActivePage() == &tsFF)
    return CheckCodeEdit({ EPulobor, "Zkouška z", true }, { .Table = HalfFieldList() }, nullptr);
  // ChosenPoints takes the test by this index without asking again, so a list with nothing
  // selected must not get through.
  if (pcPanel.ActivePage() != &tsDUZO || LBZk.ItemIndex() >= 0) return true;
  LBZk.SetFocus();
  return !ShowMsg("Chyba ve výběru testu pro převod");
}

std::optional<QString> TFUBImpo::AskForFile() {
  // Affects only what the file dialog offers first; the user may still pick another type of file.
  const bool separated =
      !ByPart() && (Has({ FourResults, HalfField }) || (chbTalent.Visible() && chbTalent.Checked()) ||
                    (Has({ OpticalOrProtocol }) && rgZk.ItemIndex() == 1));
  TOpenDialog file;
  file.Title = "Otevření souboru s výsledky zkoušek";
  file.Filter =
      "DBF soubor|*.DBF|DB soubor|*.DB|Textový soubor|*.TXT|Libovolný soubor|*.*|DBF, TXT soubor|*.DBF;*.TXT|"
      "CSV soubor|*.CSV|CSV, TXT soubor|*.CSV;*.TXT";
  // Counted from 1 in the filter above: 1 is DBF, 3 is the text file and 7 is CSV with TXT.
  file.FilterIndex = ReadsTable() ? 1 : separated ? 7 : 3;
  file.DefaultExt = ReadsTable() ? "DBF" : separated ? "CSV" : "TXT";
  file.FileName = "Body";
  file.InitialDir = DocumentsDir;
  return file.Execute() ? std::optional(file.FileName) : std::nullopt;
}

PointChoices TFUBImpo::ChosenPoints() const {
  // Exams and rounds are numbered from 1 and the items of a group from 0, so the first item means
  // exam 1.
  PointChoices choices{ .Variant = variant_,
                        .Exam = rgZk.ItemIndex() + 1,
                        .ExamName = rgZk.SelectedItem(),
                        .TestCode = testCodes_.value(rgZk.ItemIndex()),
                        .HalfField = EPulobor.Text().trimmed(),
                        .ExamPart = ByPart() ? eCastZk.Text().trimmed() : QString(),
                        .Oral = RGTypZk.ItemIndex() == 1,
                        .Round = RGKolo.ItemIndex() + 1 };
  // On this tab the selected line gives both the exam and its field. Elsewhere the field is that
  // of the application open in the main window, if there is one; GeneralReader compares exam names
  // with it.
  if (pcPanel.ActivePage() == &tsDUZO) {
    const FieldTest& test = fieldTests_[size_t(LBZk.ItemIndex())];
    choices.ListedExam = test.Exam;
    choices.Field = test.Field;
  } else if (FUchazec->QUcha1.Active()) {
    choices.Field = FUchazec->QUcha1["UFID"].Text();
  }
  return choices;
}

// The order decides: first the mode, then the tab for parts, and only then the variant.
PointReader TFUBImpo::ReaderOf(PointImport& run, const QString& file) {
  if (mode_ == Mode::NationalTests) return NationalTestReader(run);
  if (mode_ == Mode::PersonScores) return PersonScoreReader(run);
  if (ByPart()) return ExamPartReader(run);
  switch (variant_) {
    case ReferenceTable:
      return ReferenceTableReader(run);
    case ThreeExamsInstallation:
      return ThreeExamTableReader(run);
    case TestNames:
      return TestNameReader(run);
    case FourResults:
      return FourResultsReader(run);
    case WrittenOralTables:
      // The first item is the written exam. The second is oral and passes 4 to its reader, any
      // further one passes 5.
      return run.Chosen.Exam == 1 ? WrittenTableReader(run) : OralTableReader(run, run.Chosen.Exam == 2 ? 4 : 5);
    case HalfField:
      return HalfFieldReader(run, ByBirthNumber(file));
    case None:
      throw Error("Pro tuto instalaci není import upraven ... ");
    default:
      // Variants without a case of their own end here. Without the tick for talent they need a row
      // in the table of layouts.
      return chbTalent.Visible() && chbTalent.Checked() ? TalentPointReader(run) : GeneralPointReader(run);
  }
}

void TFUBImpo::bPracujClick(TComponent*) {
  if (!CheckEntries()) return;
  NotFoundCaption = "Počet nenalezených přihlášek: ";
  ResetResults();
  const std::optional<QString> file = AskForFile();
  // Closing the file dialog ends the click with nothing imported.
  if (!file) return;
  // The choices are read once, here. The reader refers to this object, which is why it is made
  // first and lives until the import is over.
  PointImport run(*this, ChosenPoints());
  const PointReader reader = ReaderOf(run, *file);
  if (!reader) return;
  ImportFile({ .Path = *file,
               .Protocol = DocumentsDir + "PROTOKOL.TXT",
               .IsTable = ReadsTable(),
               .HasHead = !ReadsTable(),
               .KeyField = ByBirthNumber(*file) ? 1 : 0 },
             reader);
  // Left alone when nothing was written, so the number from an earlier import in the same window
  // survives.
  if (run.LastWritten > 0) LastWritten = run.LastWritten;
}

}  // namespace

// Gives -1 when no import in this window has written anything.
int ImportExamPoints(const QStringList& names) {
  TFUBImpo dialog(names);
  dialog.ShowModal();
  return dialog.LastWritten;
}

// ---- the commands

// The setting names the choices of a faculty; "Zk1" to "Zk8" stand for what the window calls these exams.
static QStringList ExamNames(TFUchazec& f) {
  QString setting = ValueOfCode(Settings().ImportKindsOfFaculty, CurrentFaculty);
  // Without a setting the choices are the eight exams under the names of the main window.
  if (setting.isEmpty()) setting = "Zk1,Zk2,Zk3,Zk4,Zk5,Zk6,Zk7,Zk8";
  QStringList names;
  for (const QString& name : setting.split(',')) {
    // "Zk3" gives 3 and with it the text of that label. "Zk9" is out of range and a word without a
    // number gives 0, so both stay as they are written. An entry "SCIO" in the first place also
    // stays, and switches the dialog to national tests.
    const int exam = name.startsWith("Zk") ? name.mid(2).toInt() : 0;
    names << (exam >= 1 && exam <= kExamParts ? f.LUZk[exam].Text() : name.trimmed());
  }
  return names;
}

static void Import(const QStringList& names) {
  const int last = ImportExamPoints(names);
  // The selection is refreshed even if nothing was written; the number is then -1.
  RefreshApplicantSelection({ .Application = last });
}

static const ApplicantCommands commands([](TFUchazec& f) {
  f.MCistBody.OnClick = [&f](TComponent*) { Import(ExamNames(f)); };
  // This single name is what makes the dialog offer the national tests instead of the exams.
  f.MSCIO.OnClick = [](TComponent*) { Import({ "SCIO" }); };
});

static const ApplicantPicture picture("FUBImpo", [](TFUchazec& f) { return new TFUBImpo(ExamNames(f)); });
