/*
 * Imports the correct answers of written tests from a file and holds two windows: one that starts
 * the import and one that asks whether physics or mathematics was answered. The import window
 * passes the path, the kind and the format to ImportAnswerKeys, which reads and checks the whole
 * file first, then stores each variant in NUCHTEST and reads it back to list doubtful questions.
 * Faults of the file or of the storing travel as Error up to the window, which shows them. The
 * kinds in KeyKinds serve both the choices offered and the rules of reading.
 */
#include "programs/applicant/tests/answer_key_import.h"

#include <QFileInfo>

#include "common/sql/row_merging.h"
#include "common/sql/statements.h"
#include "common/sql/transactions.h"
#include "common/text/data_lines.h"
#include "common/text/text_functions.h"
#include "programs/applicant/tests/written_test.h"
#include "programs/applicant/tests/written_test_scoring.h"
#include "programs/applicant/window/applicant_window.h"
#include "shell/faculty_parameters.h"
#include "shell/message_window.h"
#include "shell/session_state.h"

// ---- the file

namespace {

// One line of the file, whose fields come as variant, question, third value, answer and text. The
// third value is checked as a number but kept as text, the form in which it is stored.
struct KeyEntry {
  int Variant = 0, Question = 0, Answer = 0;
  QString Third = {}, Text = {};
};

// Letter is stored in UZJE, Questions is the highest question number taken from the file, and
// Marker goes into the number under which the key is stored.
struct KeyKind {  // as the window offers them
  QChar Letter;
  int Questions;
  QString Marker, Caption, CsvCaption;
};

}  // namespace

// The order matters: the window shows the captions in it and uses the index of the chosen radio
// button to find the kind here.
static const std::vector<KeyKind>& KeyKinds() {
  static const std::vector<KeyKind> kinds{
    { 'Y', 50, "8888", "Bc. komb. VSESES% (Test.222)", "Bc. komb. VSESES% (Test.csv)" },
    { 'X', 80, "XXXX", "Magistry (Něco.222)", "Magistry (Něco.csv)" },
    { 'A', 70, "AAAA", "angl. Mgr. AVSEOB%, AZUBNI% (Něco.222)", "angl. Mgr. AVSEOB%, AZUBNI% (Něco.csv)" },
    { 'P', 60, "PPPP", "Bc. prezenční VSESES%, PORAS%", "Bc. prezenční VSESES%, PORAS% (*.csv)" },
  };
  return kinds;
}

// Both formats are brought to fields parted by semicolons. In a ".222" file the line "1  12 3 4
// Abc def" gives variant 1, question 12, third value "3", answer 4 and the text "Abc def", which
// is cut from the line itself so that it keeps its blanks.
static KeyEntry ReadEntry(const QString& line, bool csv) {
  const auto fault = [&](const QString& why) { return Error("Chybný záznam v souboru: " + line + "\r\n" + why); };
  const DataLine record = csv ? DataLine(line) : DataLine(line.simplified().replace(' ', ';'));
  // CSV must have the fifth field, even if empty; in a ".222" line the text may be missing.
  if (record.Count() < (csv ? 5 : 4)) throw fault("Chybí některý údaj.");
  std::array<int, 4> numbers;
  for (int i = 0; i < 4; ++i) {
    bool isNumber = false;
    numbers[size_t(i)] = record.At(i).remove('"').toInt(&isNumber);
    if (!isNumber) throw fault(Quoted(record.At(i)) + " není celé číslo.");
  }
  const QString text = csv ? record.From(4).remove('"') : line.simplified().section(' ', 4);
  // The answer is the fourth number and the third value the third, so they change places here
  // against the order of the file.
  return { numbers[0], numbers[1], numbers[3], QString::number(numbers[2]), text.trimmed() };
}

// By variant. Lines without a variant, a question of the test or a third value are passed over.
static std::map<int, std::vector<KeyEntry>> ReadEntries(const KeyFile& file, int questions) {
  QStringList lines = ReadDataLines(file.Path);
  // The minimum covers a file with fewer than two lines, which then yields no entries.
  if (!file.Csv) lines.remove(0, std::min<qsizetype>(2, lines.size()));
  std::map<int, std::vector<KeyEntry>> variants;
  for (const QString& line : lines) {
    if (line.trimmed().isEmpty()) continue;
    const KeyEntry entry = ReadEntry(line, file.Csv);
    // This must precede the range check. With 50 questions, question 55 is passed over quietly,
    // while question 0 with a valid variant and third value goes on and stops the import. A line
    // that ReadEntry cannot parse stops it in either case.
    if (entry.Variant <= 0 || entry.Question > questions || entry.Third.toInt() <= 0) continue;
    if (entry.Variant > kTestVariants || entry.Question < 1 || entry.Answer < 0 || entry.Answer > 5)
      throw Error("Chybný záznam v souboru: " + line + "\r\nVarianta, otázka nebo odpověď je mimo rozsah.");
    // Entries keep the order of the file, on which the rule that the last line counts depends.
    variants[entry.Variant].push_back(entry);
  }
  return variants;
}

// ---- the keys

// A question with the answer 0 was withdrawn: it counts for nobody. One that a correction leaves out keeps its answer.
static void StoreKey(const QString& number, QChar kind, int variant, const std::vector<KeyEntry>& entries) {
  QVariantMap answers, thirds, texts;
  for (const KeyEntry& entry : entries) {
    const QString column = AnswerColumn(entry.Question);
    // Nulls go into all three records before anything else, so a later line wipes what an earlier
    // one gave for the same question. For answer 0 the nulls stay and are written, which withdraws
    // a question stored before.
    for (QVariantMap* record : { &answers, &thirds, &texts })
      record->insert(column, QVariant());  // the last line counts
    if (entry.Answer == 0) continue;
    answers[column] = QString::number(entry.Answer);
    thirds[column] = entry.Third;
    texts[column] = QString(entry.Text).remove(',').trimmed();
  }
  if (answers.isEmpty()) return;
  // The three rows of a variant belong together: Commit is reached only when all of them are
  // written, and an error leaves the function before it.
  DbTransaction together;
  // The rows differ in the ending of CTESTU: none for the answers, "k" for the third values and
  // "m" for the texts. The last item is how the error message names the row, as in "K-variantě 2".
  const std::tuple<QString, QVariantMap*, QString> records[] = { { "", &answers, "" },
                                                                 { "k", &thirds, "K-" },
                                                                 { "m", &texts, "M-" } };
  for (const auto& [ending, values, name] : records) {
    (*values)["UZJE"] = QString(kind);
    try {
      MergeRow("NUCHTEST", { { "CTESTU", number + ending } }, *values);
    } catch (const Error& error) {
      throw Error(QString("Ukládání přerušeno. Nepodařil se zápis správných odpovědí k %1variantě %2\r\n%3")
                      .arg(name)
                      .arg(variant)
                      .arg(error.Text));
    }
  }
  together.Commit();
}

// A mistyped question stands twice, and the one that was meant is scored like a withdrawn one. A test may have fewer
// questions than the sheet.
static QStringList DoubtfulQuestions(const QString& number, int last, const std::vector<KeyEntry>& entries) {
  // A set of answers, so a question repeated with the same answer raises no doubt; only two
  // different ones do.
  QMap<int, QSet<int>> given;
  for (const KeyEntry& entry : entries) given[entry.Question] << entry.Answer;
  // Read back after storing, so that answers kept from an earlier import count as present and only
  // questions still empty are reported.
  QueryRows key = Rows("select * from NUCHTEST where CTESTU = :KEY", { { "KEY", number } });
  QStringList twice, without;
  for (int question = 1; question <= last; ++question) {
    if (given.value(question).size() > 1) twice << QString::number(question);
    if (!key.Empty() && key[AnswerColumn(question)].IsNull()) without << QString::number(question);
  }
  QStringList doubts;
  if (!twice.isEmpty()) doubts << "v souboru víckrát a různě, platí poslední řádek: " + twice.join(", ");
  if (!without.isEmpty()) doubts << "bez správné odpovědi, nikomu se nepočítají: " + without.join(", ");
  return doubts;
}

QStringList ImportAnswerKeys(const KeyFile& file) {
  // The kind has to be one of the letters in KeyKinds; the window takes it from there.
  const KeyKind& kind = *std::ranges::find(KeyKinds(), file.Kind, &KeyKind::Letter);
  const QString year = QString::number(GetFacultyParams().uchSkR);
  // The whole file is parsed before the first variant is stored, so a faulty line leaves the
  // stored keys as they were.
  const std::map<int, std::vector<KeyEntry>> variants = ReadEntries(file, kind.Questions);
  // The highest question over all variants, not of each one. If variant 1 goes up to 40 and
  // variant 2 only to 39, question 40 is still checked in variant 2; questions 41 and above are
  // not reported.
  int last = 0;
  for (const auto& [variant, entries] : variants)
    for (const KeyEntry& entry : entries) last = std::max(last, entry.Question);
  QStringList doubts;
  for (const auto& [variant, entries] : variants) {
    // The variant is passed as a digit character, 3 as '3'.
    const QString number = KeyNumber(year, QChar('0' + variant), kind.Marker);
    StoreKey(number, kind.Letter, variant, entries);
    for (const QString& doubt : DoubtfulQuestions(number, last, entries))
      doubts << QString("Varianta %1, otázky %2").arg(variant).arg(doubt);
  }
  return doubts;
}

// ---- the window

namespace {

// The window for the import. It stays open after a file is read, so several files can be loaded
// one after another.
struct TFUOKTest : TVanteroForm {
  UI(TRadioGroup, RGKomu)
  UI(TCheckBox, cbCSVformat)
  UI(TLabel, LSoubor)
  UI(TButton, BPracuj, BZmiz)

  TFUOKTest();

 private:
  void ShowFormat();
  void Import();

  // Follows the folder of the last chosen file, but only while this window exists.
  QString folder_ = DocumentsDir;
};

struct TFVyberMatFyz : TVanteroForm {
  UI(TRadioGroup, RGMatFyz)
  UI(TButton, BVybrat, BZrusit)

  explicit TFVyberMatFyz(const TestWithChoice& test);
};

}  // namespace

TFUOKTest::TFUOKTest() : TVanteroForm("FUOKTest", "Import správných odpovědí") {
  Body({ RGKomu("Správné odpovědi pro"), cbCSVformat("CSV &formát"), LSoubor, Spring,
         Buttons({}, { BPracuj("&Načíst soubor..."), BZmiz("&Zmiz") }) },
       440);
  // A file name may contain "&", which would otherwise be taken for the mark of an accelerator
  // key.
  LSoubor.SetAccelerator(false);
  // The items have to exist before the first of them can be chosen.
  ShowFormat();
  RGKomu.SetItemIndex(0);
  cbCSVformat.OnClick = [this](TComponent*) { ShowFormat(); };
  BPracuj.OnClick = [this](TComponent*) { Import(); };
}

void TFUOKTest::ShowFormat() {
  // The choice is remembered and set again because the items are replaced. Both formats list the
  // kinds in the same order, so the index still means the same kind.
  const int chosen = RGKomu.ItemIndex();
  QStringList captions;
  for (const KeyKind& kind : KeyKinds()) captions << (cbCSVformat.Checked() ? kind.CsvCaption : kind.Caption);
  RGKomu.SetItems(captions);
  RGKomu.SetItemIndex(chosen);
}

// By another key the next computation takes them for points of the former one, and replaces them without a question.
static void NameThoseForgotten(QStringList corrected) {
  if (corrected.isEmpty()) return;
  // What remains are those listed before the import and no longer listed after it.
  for (const QString& known : WithCorrectedPoints()) corrected.removeAll(known);
  if (corrected.isEmpty()) return;
  ShowMsg(
      "Těmto uchazečům někdo opravil body z testu v přihlášce. Výpočet podle nových správných odpovědí je přepíše, potom je zkontrolujte:\r\n\r\n" +
          corrected.join("\r\n"),
      { .Alignment = Align::Left, .AsMemo = true });
}

void TFUOKTest::Import() {
  LSoubor.SetText({});
  TOpenDialog dialog;
  dialog.InitialDir = folder_;
  dialog.Filter = QString("Soubor odpovědí|%1|Libovolný soubor|*.*").arg(cbCSVformat.Checked() ? "*.csv" : "*.222");
  if (!dialog.Execute()) return;
  folder_ = QFileInfo(dialog.FileName).path();
  LSoubor.SetText(QFileInfo(dialog.FileName).fileName());
  if (!QFileInfo(dialog.FileName).isReadable())
    return void(ShowMsg("Soubor " + dialog.FileName + " nelze otevřít, načítání bylo zrušeno."));
  // Has to be taken before the import, since the new keys change which points are recognised as
  // corrected.
  const QStringList corrected = WithCorrectedPoints();
  try {
    const QStringList doubts =
        ImportAnswerKeys({ dialog.FileName, KeyKinds()[size_t(RGKomu.ItemIndex())].Letter, cbCSVformat.Checked() });
    ShowMsg((QStringList("Ukládání proběhlo v pořádku.") + doubts).join("\r\n"));
  } catch (const Error& error) {
    ShowMsg(error.Text);
  }
  // Runs after a failure as well, because variants stored before it have already changed the keys.
  NameThoseForgotten(corrected);
  BZmiz.SetFocus();
}

TFVyberMatFyz::TFVyberMatFyz(const TestWithChoice& test) : TVanteroForm("FVyberMatFyz", "Výběr varianty F/M") {
  Body({ Label("Test číslo " + test.Number + " nemá jasně vyplněné otázky 50-70. Vyberte správnou variantu pro uložení."),
         Label("Fyz. odpovědi: " + test.Physics.join(' ')), Label("Mat. odpovědi: " + test.Mathematics.join(' ')),
         RGMatFyz("Fyzika / Matematika"), Spring, Buttons({}, { BVybrat("&VYBRAT"), BZrusit("&Zrušit") }) },
       460);
  RGMatFyz.SetItems({ "Fyzika", "Matematika" });
  // Confirming is possible only once a part is chosen, so a result of mrOk implies a valid choice.
  BVybrat.SetEnabled(false);
  BVybrat.ModalResult = mrOk;
  BZrusit.ModalResult = mrCancel;
  RGMatFyz.OnClick = [this](TComponent*) { BVybrat.SetEnabled(RGMatFyz.ItemIndex() >= 0); };
}

QChar AskPhysicsOrMathematics(const TestWithChoice& test) {
  TFVyberMatFyz dialog(test);
  if (dialog.ShowModal() != mrOk) return {};
  // Relies on "Fyzika" being the first item of the radio group.
  return dialog.RGMatFyz.ItemIndex() == 0 ? 'F' : 'M';
}

// Each click creates a new window, so it starts again with the first kind and the default folder.
static const ApplicantCommands commands([](TFUchazec& f) {
  f.MCistOKOdp.OnClick = [](TComponent*) { TFUOKTest().ShowModal(); };
});

static const ApplicantPicture import("FUOKTest", [](TFUchazec&) { return new TFUOKTest; });
// The constructor needs a test, so a fixed one is supplied, with three answers in each part and
// one of them empty.
static const ApplicantPicture choice("FVyberMatFyz", [](TFUchazec&) {
  return new TFVyberMatFyz({ "27170001", { "1", "2", "5" }, { "3", "", "1" } });
});
