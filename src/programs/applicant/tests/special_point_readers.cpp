// Point files of single faculties: points of a half-field, four results at once, talent examinations, and the points of
// one part of the examination, which every field may hold as another exam.
#include "common/text/text_functions.h"
#include "domain/applicants/exam_terms.h"
#include "domain/codelists/code_list_metadata.h"
#include "programs/applicant/tests/point_import_rules.h"

static const QString kNoApplication = ": nenalezen uchazeč s tímto ident. číslem";
static const QString kMissingApplications = "Počet nenalezených přihlášek: ";
static const QString kLocked = ": přihláška je uzamčena pro úpravy";

static QString KeyOr(const QString& key, const QString& missing) {
  return ImportProtocol::Key(key.isEmpty() ? missing : key);
}

// ---- half-fields: a round's points for all applications of the person with the chosen code

PointReader HalfFieldReader(PointImport& import, bool byBirthNumber) {
  import.Window.NotFoundCaption = byBirthNumber ? "Počet nenalezených rodných čísel: " : kMissingApplications;
  return [&import, byBirthNumber](const DataLine& line) {
    const PointChoices& chosen = import.Chosen;
    const QString key = line.At(byBirthNumber ? 1 : 0), column = "UZK" + QString::number(chosen.Round);
    const QString points = PointsText(byBirthNumber ? line.At(1 + chosen.Round) : line.From(1));
    const QString person = byBirthNumber
                               ? "N.URODC = :KEY"
                               : "(N.UOIDENT, N.USKR) in (select UOIDENT, USKR from PRIHLASKA where UIDENT = :KEY)";
    const QString ofHalfField = QString(chosen.Oral ? "N.UOBOR" : "N.UUREZ2") + " = :CODE";
    const PointRecord record{
      .Key = KeyOr(key, byBirthNumber ? "RČ chybí!" : "ID chybi!"),
      .Who = { person + " and " + ofHalfField,
               { { "KEY", byBirthNumber ? QVariant(key) : NumberKey(key) }, { "CODE", chosen.HalfField } } },
      .NotFound = (byBirthNumber ? ": nenalezen uchazeč s tímto rodným číslem" : kNoApplication) + " a půloborem " +
                  chosen.HalfField,
      .Locked = kLocked,
      .Failed = byBirthNumber ? ": nepodařilo se zapsat body za testy" : ": nepodařilo se zapsat body za test",
      .LandsOn = false
    };
    import.Take(record, [&](Dataset&) { return NewPoints{ { column, points, false } }; });
};
}

// ---- several results in a line, each of them followed by ";"

// Every result must be a number or nothing.
static QString ResultText(const QString& field, const QString& column) {
  const QString points = PointsText(field);
  bool isNumber = points.isEmpty();
  if (!isNumber) points.toDouble(&isNumber);
  if (!isNumber) throw Error("Špatný formát bodů pro " + column + ": " + field);
  return points;
}

PointReader FourResultsReader(PointImport& import) {
  import.Window.NotFoundCaption = "Počet nenalezených čísel testu: ";
  return [&import](const DataLine& line) {
    constexpr int kResults = 4;
    const int results = line.Count() - 2;
    if (results > kResults) throw Error("Mnoho hodnot v záznamu v souboru: " + line.Text());
    if (results < kResults) throw Error("Neúplná věta pro import bodů: " + line.Text());
    NewPoints values;
    for (int result = 1; result <= kResults; ++result) {
      const QString column = "UREZC" + QString::number(result);
      values.push_back({ column, ResultText(line.At(result), column) });
    }
    values.push_back({ "UUREZ2", "FO", false });
    const PointRecord record{ .Key = KeyOr(line.At(0), "ID chybi!"),
                              .Who = { "N.UIDENT = :KEY", { { "KEY", NumberKey(line.At(0)) } } },
                              .NotFound = ": nenalezen uchazeč s tímto id. číslem",
                              .Locked = kLocked,
                              .Different = ": uchazeč s tímto číslem má jiné body",
                              .Failed = ": nepodařilo se zapsat body za testy",
                              .LandsOn = false };
    import.Take(record, [&](Dataset&) { return values; });
};
}

// Exams 4 to 8. The last of them may end the line without ";", and those behind it get nothing.
PointReader TalentPointReader(PointImport& import) {
  return [&import](const DataLine& line) {
    constexpr int kFirst = 4, kLeast = 3, kMost = kExamParts - kFirst + 1;
    const int finished = line.Count() - 2;
    if (finished < kLeast) throw Error("Neúplná věta pro import bodů: " + line.Text());
    if (finished > kMost || (finished == kMost && !line.At(kMost + 1).isEmpty()))
      throw Error("Mnoho hodnot v záznamu v souboru: " + line.Text());
    NewPoints values;
    for (int exam = kFirst; exam <= kExamParts; ++exam) {
      const QString column = "UZK" + QString::number(exam);
      values.push_back({ column, ResultText(line.At(exam - kFirst + 1), column) });
    }
    const PointRecord record{ .Key = KeyOr(line.At(0), "ID chybí!"),
                              .Who = { "N.UIDENT = :KEY", { { "KEY", NumberKey(line.At(0)) } } },
                              .NotFound = kNoApplication + QString(20, ' '),
                              .Locked = kLocked + "\" (%1)",
                              .Different = ": uchazeč s tímto číslem (%1) má jiné body",
                              .Failed = ": nepodařilo se zapsat body za talent. zk.",
                              .LandsOn = false,
                              .Recounts = false };
    import.Take(record, [&](Dataset&) { return values; });
};
}

// ---- one part of the examination

// The number of the part in the application's field; 0 = it has no such part.
static int PlaceOfPart(Dataset& application, const QString& part) {
  for (int exam = 1; exam <= kExamParts; ++exam) {
    if (application["UZKCAST" + QString::number(exam)].Text() == part) return exam;
  }
  return 0;
}

static QString NumberOfTestLetters(const QString& letters) {
  static const QStringList known{ "FAXZ", "FBLB", "FCZJ", "FDNV", "CAUS", "CBCA",
                                  "CCHF", "CDMK", "BARB", "BBWX", "BCEL", "BDJZ" };
  const qsizetype place = known.indexOf(letters);
  return place < 0 ? QString() : QString::number(place + 1);
}

static Where ApplicationsWithPart(const PointImport& import, const QString& testNumber, bool common) {
  const QString& part = import.Chosen.ExamPart;
  Where who(QString(":PART in (F.UZKCAST1, F.UZKCAST2, F.UZKCAST3, F.UZKCAST4,"
                    " F.UZKCAST5, F.UZKCAST6, F.UZKCAST7, F.UZKCAST8) and ") +
                (common ? "nvl(N.UVPR, '-') not in ('40', '50', '71', '79', '89') and (N.UFAK, N.UOIDENT, N.USKR) in"
                          " (select UFAK, UOIDENT, USKR from PRIHLASKA where USTCISLO = :KEY)"
                        : "N.USTCISLO = :KEY"),
            { { "PART", part }, { "KEY", testNumber } });
  if (import.Chosen.Variant == ImportVariant::TestNames) who.Text += " and nvl(N.UREZTXT1, :PART) = :PART";
  return who;
}

PointReader ExamPartReader(PointImport& import) {
  const bool common = GetCodeListColumn("UZKCASTI", import.Chosen.ExamPart, "SPOLECNA") == "A";
  return [&import, common](const DataLine& line) {
    const QString testNumber = line.At(0), test = line.At(2);
    QString points = line.At(1);
    if (points.isEmpty()) return;
    points = points.toUpper() == "NULL" ? QString() : PointsText(points);
    const QString key = ImportProtocol::Key(testNumber);
    const PointRecord record{ .Key = testNumber.isEmpty() ? QString() : key,
                              .Who = ApplicationsWithPart(import, testNumber, common),
                              .NotFound = testNumber.isEmpty()
                                              ? "číslo přihlášky chybí !!!" + QString(49, ' ')
                                              : ": nenalezen uchazeč s tímto číslem přihlášky" + QString(20, ' '),
                              .Locked = kLocked + " (%1)",
                              .Different = ": uchazeč s tímto číslem přihlášky (%1) má jiné body",
                              .Failed = ": nepodařilo se zapsat body za test" };
    import.Take(record, [&](Dataset& application) {
      const int exam = PlaceOfPart(application, import.Chosen.ExamPart);
    NewPoints values{ { PointsColumn(application, exam), points } };
    if (import.Chosen.Variant == ImportVariant::PersonWide && exam <= 4)
      values.push_back({ "UREZC" + QString::number(exam), NumberOfTestLetters(test), false });
    if (import.Chosen.Variant == ImportVariant::TestNumberResult4) {
      if (!test.isEmpty()) {
        values.push_back({ "UREZC4", test, false });
      } else {
        import.Window.Different(key + ": u uchazeče s tímto číslem přihlášky (" +
                                PadOrCut(import.Window.LTextU.Text(), 20) + ") chybí číslo testu");
      }
    }
    return values;
    });
};
}
