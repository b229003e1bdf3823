// Point files of single faculties: points of a half-field, four results at once, talent examinations, and the points of
// one part of the examination, which every field may hold as another exam.
#include "common/text/text_functions.h"
#include "domain/applicants/exam_terms.h"
#include "domain/codelists/code_list_metadata.h"
#include "programs/applicant/admission/common_exam_parts.h"
#include "programs/applicant/tests/point_import_rules.h"

static const QString kNoApplication = ": nenalezen uchazeč s tímto ident. číslem";
static const QString kMissingApplications = "Počet nenalezených přihlášek: ";
static const QString kLocked = ": přihláška je uzamčena pro úpravy";

// Gives a line without a number a readable key in the protocol.
static QString KeyOr(const QString& key, const QString& missing) {
  return ImportProtocol::Key(key.isEmpty() ? missing : key);
}

// ---- half-fields: a round's points for all applications of the person with the chosen code

PointReader HalfFieldReader(PointImport& run, bool byBirthNumber) {
  run.Window.NotFoundCaption = byBirthNumber ? "Počet nenalezených rodných čísel: " : kMissingApplications;
  // The reader keeps a reference to run, which therefore has to outlive it.
  return [&run, byBirthNumber](const DataLine& line) {
    const PointChoices& chosen = run.Chosen;
    // By birth number the key is field 1 and the points stand behind it by round: round 2 reads
    // field 3 and goes to UZK2. Otherwise field 0 is the key, all from field 1 on is the points,
    // and the round chooses the column alone.
    const QString key = line.At(byBirthNumber ? 1 : 0).remove('/'), column = "UZK" + QString::number(chosen.Round);
    const QString points = PointsText(byBirthNumber ? line.At(1 + chosen.Round) : line.From(1));
    // A line without points is passed over with no entry in the protocol.
    if (points.isEmpty()) return;
    const QString person = byBirthNumber ? HasBirthNumber("N.URODC") : ExaminedWith("UIDENT = :KEY");
    // The oral examination and the written one look for the code in different columns of the
    // application.
    const QString ofHalfField = QString(chosen.Oral ? "N.UOBOR" : "N.UUREZ2") + " = :CODE";
    const PointRecord record{
      .Key = KeyOr(key, byBirthNumber ? "RČ chybí!" : "ID chybi!"),
      .Who = { person + " and " + ofHalfField,
               { { "KEY", byBirthNumber ? QVariant(key) : NumberKey(key) }, { "CODE", chosen.HalfField } } },
      .NotFound = (byBirthNumber ? ": nenalezen uchazeč s tímto rodným číslem" : kNoApplication) + " a půloborem " +
                  chosen.HalfField,
      .Locked = kLocked,
      .Different = ": uchazeč s tímto číslem (%1) má jiné body",
      .Failed = byBirthNumber ? ": nepodařilo se zapsat body za testy" : ": nepodařilo se zapsat body za test",
      .LandsOn = false
    };
    run.Take(record, [&](Dataset&) { return NewPoints{ { column, points } }; });
  };
}

// ---- several results in a line, each of them followed by ";"

// Every result must be a number or nothing, which leaves what is stored.
static void AddResult(NewPoints& values, const QString& column, const QString& field) {
  const QString points = PointsText(field);
  if (points.isEmpty()) return;
  bool isNumber = false;
  points.toDouble(&isNumber);
  if (!isNumber) throw Error("Špatný formát bodů pro " + column + ": " + field);
  values.push_back({ column, points });
}

PointReader FourResultsReader(PointImport& run) {
  run.Window.NotFoundCaption = "Počet nenalezených čísel testu: ";
  return [&run](const DataLine& line) {
    constexpr int kResults = 4;
    // The key and the empty text behind the last ";" are not results: "id;1;2;3;4;" has 6 fields
    // and so 4 results.
    const int results = line.Count() - 2;
    if (results > kResults) throw Error("Mnoho hodnot v záznamu v souboru: " + line.Text());
    if (results < kResults) throw Error("Neúplná věta pro import bodů: " + line.Text());
    NewPoints values;
    for (int result = 1; result <= kResults; ++result)
      AddResult(values, "UREZC" + QString::number(result), line.At(result));
    // Goes along only when the line brings at least one result. Entries that are no points carry
    // false, here and in PointsOfPart.
    if (!values.empty()) values.push_back({ "UUREZ2", "FO", false });
    const PointRecord record{ .Key = KeyOr(line.At(0), "ID chybi!"),
                              .Who = { "N.UIDENT = :KEY", { { "KEY", NumberKey(line.At(0)) } } },
                              .NotFound = ": nenalezen uchazeč s tímto id. číslem",
                              .Locked = kLocked,
                              .Different = ": uchazeč s tímto číslem má jiné body",
                              .Failed = ": nepodařilo se zapsat body za testy",
                              .LandsOn = false };
    run.Take(record, [&](Dataset&) { return values; });
  };
}

// Exams 4 to 8. The last of them may end the line without ";", and those behind it get nothing.
PointReader TalentPointReader(PointImport& run) {
  return [&run](const DataLine& line) {
    constexpr int kFirst = 4, kLeast = 3, kMost = kExamParts - kFirst + 1;
    // Counts the results closed by ";". In "id;a;b;c;d" there are three, and d is the open last
    // one, which is still read below for exam 7.
    const int finished = line.Count() - 2;
    if (finished < kLeast) throw Error("Neúplná věta pro import bodů: " + line.Text());
    // With all five results closed, a text behind the last ";" would be a sixth.
    if (finished > kMost || (finished == kMost && !line.At(kMost + 1).isEmpty()))
      throw Error("Mnoho hodnot v záznamu v souboru: " + line.Text());
    NewPoints values;
    // Field 1 belongs to exam 4 and field 5 to exam 8.
    for (int exam = kFirst; exam <= kExamParts; ++exam)
      AddResult(values, "UZK" + QString::number(exam), line.At(exam - kFirst + 1));
    const PointRecord record{ .Key = KeyOr(line.At(0), "ID chybí!"),
                              .Who = { "N.UIDENT = :KEY", { { "KEY", NumberKey(line.At(0)) } } },
                              .NotFound = kNoApplication + QString(20, ' '),
                              .Locked = kLocked + "\" (%1)",
                              .Different = ": uchazeč s tímto číslem (%1) má jiné body",
                              .Failed = ": nepodařilo se zapsat body za talent. zk.",
                              .LandsOn = false };
    run.Take(record, [&](Dataset&) { return values; });
  };
}

// ---- one part of the examination

// The number of the part in the application's field; 0 = it has no such part.
static int PlaceOfPart(Dataset& application, const QString& part) {
  // If a field held the part twice, the lower number would win.
  for (int exam = 1; exam <= kExamParts; ++exam) {
    if (application["UZKCAST" + QString::number(exam)].Text() == part) return exam;
  }
  return 0;
}

static QString NumberOfTestLetters(const QString& letters) {
  // The place in this list is the number that gets stored: "FAXZ" gives 1 and "BDJZ" gives 12.
  // Changing the order would change the meaning of stored numbers, so new letters belong at the
  // end. Unknown letters give an empty text.
  static const QStringList known{ "FAXZ", "FBLB", "FCZJ", "FDNV", "CAUS", "CBCA",
                                  "CCHF", "CDMK", "BARB", "BBWX", "BCEL", "BDJZ" };
  const qsizetype place = known.indexOf(letters);
  return place < 0 ? QString() : QString::number(place + 1);
}

static Where ApplicationsWithPart(const PointImport& run, const QString& testNumber, bool common) {
  const QString& part = run.Chosen.ExamPart;
  // The test of the eight columns is what lets PlaceOfPart find a number for the applications
  // chosen here. A common part reaches out from the numbered application through ExaminedWith,
  // within the same faculty; any other part stays with the application that bears the number.
  Where who(QString(":PART in (F.UZKCAST1, F.UZKCAST2, F.UZKCAST3, F.UZKCAST4,"
                    " F.UZKCAST5, F.UZKCAST6, F.UZKCAST7, F.UZKCAST8) and ") +
                (common ? ExaminedWith(HasApplicationNumber("USTCISLO") + " and UFAK = N.UFAK")
                        : HasApplicationNumber("N.USTCISLO")),
            { { "PART", part }, { "KEY", testNumber } });
  // An application without a text in UREZTXT1 passes too, as nvl puts the part itself in its
  // place.
  if (run.Chosen.Variant == ImportVariant::TestNames) who.Text += " and nvl(N.UREZTXT1, :PART) = :PART";
  return who;
}

// Who was admitted without the common examination keeps his application as it is.
static bool IsAdmittedOtherwise(Dataset& application) {
  static const QStringList results{ "40", "50", "71", "79", "89" };
  return results.contains(application["UVPR"].Text());
}

static NewPoints PointsOfPart(PointImport& run, Dataset& application, const DataLine& line) {
  const int exam = PlaceOfPart(application, run.Chosen.ExamPart);
  // The word NULL, in any case, brings empty points into the values. An empty field does not get
  // this far, since TakePart skips such a line.
  const QString points = line.At(1).toUpper() == "NULL" ? QString() : PointsText(line.At(1)), test = line.At(2);
  NewPoints values{ { PointsColumn(application, exam), points } };
  // Test letters are kept for exams 1 to 4 alone; for exam 6 just the points are passed on.
  if (run.Chosen.Variant == ImportVariant::PersonWide && exam <= 4 && !test.isEmpty())
    values.push_back({ "UREZC" + QString::number(exam), NumberOfTestLetters(test), false });
  if (run.Chosen.Variant != ImportVariant::TestNumberResult4) return values;
  // The test number goes to UREZC4 whichever exam the part is. If it is missing, that is reported
  // and the points are still passed on.
  if (!test.isEmpty()) {
    values.push_back({ "UREZC4", test, false });
  } else {
    run.Window.Different(ImportProtocol::Key(line.At(0)) + ": u uchazeče s tímto číslem přihlášky (" +
                         PadOrCut(run.Window.LTextU.Text(), 20) + ") chybí číslo testu");
  }
  return values;
}

// His certificate has points of its own, and he sits the part for another field.
static bool CountsCertificate(const PointImport& run, Dataset& application) {
  // For exam 2 this reads UZK2UZN and UZK2. The question about other fields comes last and is put
  // only when both are filled.
  const QString exam = "UZK" + QString::number(PlaceOfPart(application, run.Chosen.ExamPart));
  return application[exam + "UZN"].AsFlag() && !application[exam].IsNull() &&
         SitsPartForAnother(application["UIDENT"].AsInt(), run.Chosen.ExamPart);
}

static void TakePart(PointImport& run, const DataLine& line, bool common) {
  const QString testNumber = line.At(0), key = ImportProtocol::Key(testNumber);
  if (line.At(1).isEmpty()) return;
  PointRecord record{ .Key = key, .Who = ApplicationsWithPart(run, testNumber, common), .OfOneField = !common };
  record.NotFound = ": nenalezen uchazeč s tímto číslem přihlášky" + QString(20, ' ');
  record.Locked = kLocked + " (%1)";
  record.Different = ": uchazeč s tímto číslem přihlášky (%1) má jiné body";
  record.Failed = ": nepodařilo se zapsat body za test";
  // The line still goes to Take, with a text that says the number is missing instead of one that
  // quotes it.
  if (testNumber.isEmpty()) {
    record.Key.clear();
    record.NotFound = "číslo přihlášky chybí !!!" + QString(49, ' ');
  }
  // The callback below fills these while Take runs, once for each application it is called for,
  // and the last line of the method reads them. They are locals held by reference, so Take must be
  // done with the callback when it returns.
  int admitted = 0, others = 0;
  bool decided = false;
  std::optional<QSet<int>> apart;  // only who was decided about may have applied again and sit the part once more
  run.Take(record, [&](Dataset& application) {
    const bool left = common && IsAdmittedOtherwise(application);
    ++(left ? admitted : others);
    // Once true, it holds for the remaining applications of this line.
    decided = decided || MaySitAnew(application);
    // Looked up at most once for a line, and only when an application gives cause for it.
    // Applications visited before that are not measured against it.
    if (common && decided && !apart) {
      QueryRows named = Rows("select * from PRIHLASKA where " + HasApplicationNumber("USTCISLO") +
                                 " and UOIDENT = :PERSON and USKR = :YEAR and UFAK = :FAK order by UIDENT desc",
                             { { "KEY", testNumber },
                               { "PERSON", application["UOIDENT"].Value() },
                               { "YEAR", application["USKR"].Value() },
                               { "FAK", application["UFAK"].Value() } });
      // An empty set, unlike an unset one, keeps the query from being repeated for the next
      // application.
      apart = named.Empty() ? QSet<int>() : SitPartApart(named, run.Chosen.ExamPart);
    }
    const bool otherwise = left || (apart && apart->contains(application["UIDENT"].AsInt())) ||
                           (common && CountsCertificate(run, application));
    // Empty values give Take nothing to store for this application.
    return otherwise ? NewPoints() : PointsOfPart(run, application, line);
  });
  // Said only when every application visited was left out as admitted. If none was visited, both
  // counts are 0 and this stays silent.
  if (admitted > 0 && others == 0) run.Window.NotFound(key + ": uchazeč s tímto číslem přihlášky je už přijat");
}

PointReader ExamPartReader(PointImport& run) {
  // Looked up once for the whole file, when the reader is made.
  const bool common = GetCodeListColumn("UZKCASTI", run.Chosen.ExamPart, "SPOLECNA") == "A";
  return [&run, common](const DataLine& line) { TakePart(run, line, common); };
}
