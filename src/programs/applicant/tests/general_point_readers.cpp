// Point files of most faculties: a line for each result, with the application or the number of the test before it. The
// layouts differ by rows of a table. The faculty with subjects of the applicants' choice finds the exam by its name.
#include <QScopedValueRollback>

#include "common/text/separated_text.h"
#include "common/text/text_functions.h"
#include "domain/applicants/exam_terms.h"
#include "domain/rules/admission_parameters.h"
#include "programs/applicant/tests/point_import_rules.h"
#include "shell/message_window.h"

namespace {

// The order of the values counts: HasThird takes the kinds after Ignored as fields to be read, so
// a kind whose third field is not to be read has to stand before them.
enum class Third {  // what stands behind the second ";"
  PartOfPoints,     // nothing may
  Ignored,
  SubjectDigit,  // the first letter of the exam's name and a digit
  TestNumber,
  ExamNumber,
  Extra
};

// The defaults describe the plain line: an application number, then the points, and nothing else.
// A row of the table therefore names only what differs from that.
struct Layout {
  ImportVariant Variant;
  bool ByTestNumber = false;
  Third Behind = Third::PartOfPoints;
  int FirstExam = 1;  // of the list's first item
  // Counted from 0, where field 0 is the key.
  int PointsField = 1;
  const char* Extra = "";  // the column of the third field
};

// A variant read by GeneralReader needs its row here, because the constructor copies the row that
// it finds by Variant.
constexpr Layout kLayouts[] = {
  { .Variant = ImportVariant::ApplicationNumber },
  { .Variant = ImportVariant::PersonWide, .Behind = Third::SubjectDigit, .Extra = "UREZC" },
  { .Variant = ImportVariant::TestNumberResult4, .Behind = Third::TestNumber, .Extra = "UREZC4" },
  { .Variant = ImportVariant::FieldTestList },
  { .Variant = ImportVariant::FieldTestListTalent, .Behind = Third::Extra, .Extra = "UUREZ1" },
  { .Variant = ImportVariant::TestNumberNullable, .ByTestNumber = true },
  { .Variant = ImportVariant::ShiftedExams, .FirstExam = 4, .PointsField = 2 },
  { .Variant = ImportVariant::TestNumberExtraFields, .ByTestNumber = true, .Behind = Third::Ignored },
  { .Variant = ImportVariant::OpticalOrProtocol, .Behind = Third::ExamNumber },
  { .Variant = ImportVariant::AllExamsInstallation, .Behind = Third::Extra, .Extra = "UBODY1" },
};
// With PersonWide the items 1 to kLastOfMasters of the list belong to the kind of study "M" and
// the later ones to "B".
constexpr int kOptical = 1, kCombinedExam = 7, kLastOfMasters = 3;

// One reader serves the whole import. It keeps references to the run and its choices, so the run
// has to outlive it, and it remembers exam names between the lines.
class GeneralReader {
 public:
  explicit GeneralReader(PointImport& run) : run_(run), chosen_(run.Chosen) {
    layout_ = *std::ranges::find(kLayouts, chosen_.Variant, &Layout::Variant);
    const bool personWide = chosen_.Variant == ImportVariant::PersonWide;
    ofBachelors_ = personWide && chosen_.Exam > kLastOfMasters;
    byTestNumber_ = layout_.ByTestNumber || (layout_.Behind == Third::ExamNumber && chosen_.Exam == kOptical);
    // An exam picked from the list of fields comes first. Otherwise the item is shifted: item 1 of
    // ShiftedExams gives 4 - 1 + 1 = 4. With PersonWide item 2 gives 2, but item 4 gives 1 - 1 + 4
    // + 1 = 5, as the items of bachelors lie one exam further. This needs ofBachelors_ to be set
    // already.
    exam_ = chosen_.ListedExam ? chosen_.ListedExam
            : chosen_.Variant == ImportVariant::AllExamsInstallation
                ? kCombinedExam
                : layout_.FirstExam - 1 + chosen_.Exam + ofBachelors_;
  }
  void Take(const DataLine& line);

 private:
  bool HasThird(const DataLine& line) const { return layout_.Behind > Third::Ignored && line.Count() > 2; }
  QString PointsOf(const DataLine& line) const;
  int ExamOf(const DataLine& line) const;
  std::optional<NewValue> ExtraOf(const DataLine& line) const;
  Where Who(const QString& key) const;
  QString NameIn(const QString& field, const QString& faculty);
  QString WhyOtherExam(Dataset& application);

  PointImport& run_;
  const PointChoices& chosen_;
  Layout layout_{};
  bool ofBachelors_ = false, byTestNumber_ = false;
  int exam_ = 0;
  QHash<QString, QString> names_;  // of the exam, by field
};

QString GeneralReader::PointsOf(const DataLine& line) const {
  const bool alone = layout_.Behind == Third::PartOfPoints;
  const QString points = alone ? line.From(layout_.PointsField) : line.At(layout_.PointsField);
  // The word stands for points to be emptied, in small letters too. An empty result goes on to the
  // record, whereas an empty field makes Take leave the line out.
  if (chosen_.Variant == ImportVariant::TestNumberNullable && points.toUpper() == "NULL") return {};
  return PointsText(points);
}

int GeneralReader::ExamOf(const DataLine& line) const {
  if (layout_.Behind != Third::ExamNumber) return ExamNumber(QString::number(exam_));
  // A third field that is present but empty is an error. A line with only two fields is accepted
  // and goes on as "Null".
  if (HasThird(line) && line.From(2).isEmpty()) throw Error("Chybí číslo testu!");
  return ExamNumber(HasThird(line) ? line.From(2) : "Null");
}

// A line without it, as in a file that only corrects points, leaves what is stored.
std::optional<NewValue> GeneralReader::ExtraOf(const DataLine& line) const {
  if (!HasThird(line)) return {};
  const QString field = line.From(2);
  switch (layout_.Behind) {
    case Third::SubjectDigit: {
      // Both kinds of study use the same columns, numbered from 1: item 2 gives UREZC2, and so
      // does item 5 of the bachelors, as 5 - 3 = 2.
      const int place = chosen_.Exam - (ofBachelors_ ? kLastOfMasters : 0);
      // The length comes first, since the next lines take the two characters by their position.
      if (field.size() != 2) throw Error("Chybný formát vstupních dat!");
      // The letter guards against a file of another subject than the one chosen in the window.
      if (field[0] != GetCharAt(chosen_.ExamName, 1)) throw Error("Neshoda s prvním písmenem názvu předmětu!");
      const QVariant digit = NumberKey(field.mid(1));
      return NewValue{ layout_.Extra + QString::number(place), digit.toString(), false };
    }
    case Third::TestNumber:
      if (field.isEmpty()) throw Error("Chybí číslo testu!");
      return NewValue{ layout_.Extra, field, false };
    case Third::Extra:
      // Unlike a test number, this field may be empty; the column then keeps what is stored.
      return field.isEmpty() ? std::nullopt : std::optional(NewValue{ layout_.Extra, field, false });
    default:
      return {};
  }
}

// Finds applications in one of three ways: by the test number, by the application's own number, or
// by any application number of the person. The test number is bound as the text from the file, the
// other two as numbers.
Where GeneralReader::Who(const QString& key) const {
  if (byTestNumber_) return { HasApplicationNumber("N.USTCISLO"), { { "KEY", key } } };
  if (chosen_.Variant != ImportVariant::PersonWide) return { "N.UIDENT = :KEY", { { "KEY", NumberKey(key) } } };
  // All applications of the person for this kind of study in the year.
  return { "N.UDRUH = :KIND and " + ExaminedWith("UIDENT = :KEY"),
           { { "KIND", ofBachelors_ ? "B" : "M" }, { "KEY", NumberKey(key) } } };
}

// The exam's short name in a field. Loading overwrites the shared AdmissionParams, so the rollback
// gives the other code its values back at the end of the block. A field that can't be loaded is
// remembered with an empty name and not tried again for the next person. The names may be kept
// because exam_ stays the same for the whole run.
QString GeneralReader::NameIn(const QString& field, const QString& faculty) {
  if (!names_.contains(field)) {
    const QScopedValueRollback shown(AdmissionParams);
    names_[field] = LoadAdmissionParams(field, faculty) ? AdmissionParams.ShortNames[exam_] : QString();
  }
  return names_[field];
}

// The user has chosen the exam by its name in one field. Others may have it under another number, and another one under
// this. Some only call the same one otherwise.
QString GeneralReader::WhyOtherExam(Dataset& application) {
  // There is nothing to compare when no field is known, or when each line brings its own exam
  // number.
  if (chosen_.Field.isEmpty() || layout_.Behind == Third::ExamNumber) return {};
  const QString faculty = application["UFAK"].Text(), chosen = NameIn(chosen_.Field, faculty),
                here = NameIn(application["UFID"].Text(), faculty);
  const QString unnamed = "Zk. " + QString::number(exam_);
  // The comparison makes sense only if the user went by the name: the exam came from the list of
  // fields, or the chosen item reads just like the exam's short name in the chosen field. A name
  // such as "Zk. 4" tells no subject, so it is let through below.
  const bool byName = chosen_.ListedExam || chosen_.ExamName == chosen;
  if (!byName || chosen.isEmpty() || chosen == here || chosen == unnamed) return {};
  const QString other =
      QString("%1 %2, obor %3: zkouška %4 ")
          .arg(application["UPRIJMENI"].Text(), application["UJMENO"].Text(), application["UOBOR"].Text())
          .arg(exam_) +
      (here.isEmpty() || here == unnamed ? "(" + chosen + ") tam není" : "je " + here + ", ne " + chosen);
  // The question comes once in a run. The answer is kept in the run and decides for the later
  // applications as well; after a refusal each of them is only reported.
  if (!run_.OfOtherExam)
    run_.OfOtherExam = AskYesNo(other + ".\r\nMají se body přesto načíst, i u dalších osob z jiných oborů", true);
  return *run_.OfOtherExam ? QString() : ": " + other + ", body se nenačetly";
}

// Reads the whole line before anyone is looked up, so that a malformed exam number or third field
// throws before run_.Take is called.
void GeneralReader::Take(const DataLine& line) {
  if (chosen_.Variant == ImportVariant::ShiftedExams && line.Count() < 3)
    throw Error("Chybný záznam v souboru: " + line.Text());
  if (line.At(layout_.PointsField).isEmpty()) return;  // the file may be that of the latecomers
  const QString points = PointsOf(line);
  const int exam = ExamOf(line);
  const std::optional<NewValue> extra = ExtraOf(line);
  QString key = line.At(0);
  // An application number takes the form that NumberKey gives it, for the messages as well as for
  // the search. A test number stays as it is written in the file.
  if (const QVariant number = NumberKey(key); !byTestNumber_ && !number.isNull()) key = number.toString();

  // Named carries an application number, so it is 0 when the key is the number of a test.
  const PointRecord record{ .Key = ImportProtocol::Key(key.isEmpty() ? "ID chybí!" : key),
                            .Who = Who(key),
                            .Named = byTestNumber_ ? 0 : key.toInt(),
                            .NotFound = ": nenalezen uchazeč s tímto ident. číslem" + QString(20, ' '),
                            .Locked = ": přihláška je uzamčena pro úpravy\" (%1)",
                            .Different = ": uchazeč s tímto číslem (%1) má jiné body",
                            .Failed = ": nepodařilo se zapsat body za test." };
  // The run calls this back with an application and gets the columns to be written. An empty list
  // means that this application gets nothing.
  run_.Take(record, [&](Dataset& application) {
    if (const QString why = WhyOtherExam(application); !why.isEmpty()) {
      run_.Window.Untouched(record.Key + why);
      return NewPoints();
    }
    const bool all = chosen_.Variant == ImportVariant::AllExamsInstallation;
    // AllExamsInstallation names its column straight from the exam number. Elsewhere the column
    // depends on the application too, so it can be told only here.
    NewPoints values{ { all ? "UZK" + QString::number(exam) : PointsColumn(application, exam), points } };
    if (extra) values.push_back(*extra);
    return values;
  });
}

}  // namespace

PointReader GeneralPointReader(PointImport& run) {
  // The shared pointer lets copies of the returned function use one reader, with the same
  // remembered names.
  return [reader = std::make_shared<GeneralReader>(run)](const DataLine& line) { reader->Take(line); };
}

// Here the exam has no fixed number: it is the place of the test's name in the UCHAZKOUS of each
// application, so one file can fill different exams in different fields.
PointReader TestNameReader(PointImport& run) {
  return [&run](const DataLine& line) {
    const QString test = run.Chosen.ExamName, points = PointsText(line.From(1));
    // A line without points is passed over without a message.
    if (points.isEmpty()) return;
    const QVariant number = NumberKey(line.At(0));
    const QString key = number.isNull() ? line.At(0) : number.toString();
    // The test VSP is accepted for any application found by the number. Other tests need UREZTXT1
    // to hold the same name or to be empty, which nvl turns into a match.
    const PointRecord record{ .Key = ImportProtocol::Key(key.isEmpty() ? "ID chybí!" : key),
                              .Who = { ExaminedWith("UIDENT = :KEY") +
                                           " and (:TEST = 'VSP' or nvl(N.UREZTXT1, :TEST) = :TEST)",
                                       { { "KEY", number }, { "TEST", test } } },
                              .Named = number.toInt(),
                              .NotFound = ": nenalezen uchazeč s tímto ident. číslem" + QString(20, ' '),
                              .Locked = ": přihláška je uzamčena pro úpravy" + QString(25, ' '),
                              .Different = ": uchazeč s tímto číslem (%1) má jiné body",
                              .Failed = ": nepodařilo se zapsat body za test" };
    run.Take(record, [&](Dataset& application) -> NewPoints {
      // Places count from 1, so a name that isn't in the list falls below the range and is
      // reported instead of written.
      const int exam = IndexOfPart(test, application["UCHAZKOUS"].Text(), '*') + 1;
      if (exam >= 1 && exam <= kExamParts) return { { PointsColumn(application, exam), points } };
      run.Window.NotFound(record.Key + ": neidentifikovatelné číslo zkoušky" + QString(25, ' '), false);
      return {};
    });
  };
}
