/*
 * Answer sheets from a CSV file are stored in NUCHTEST and linked to applications through
 * PRIHLASKA.UREZTXT2. The window hands the lines to TakeAnswerSheet, which parses and checks a
 * line, refuses it while an application holding the sheet is open elsewhere, and then stores the
 * answers and links them in one transaction. A result of true means taken and false means left
 * out, while faulty input leaves as an Error. Remarks that do not stop a line are collected in the
 * notes and shown by the window.
 */
#include "programs/applicant/tests/test_results_import.h"

#include <QFileInfo>

#include "common/sql/statements.h"
#include "common/sql/transactions.h"
#include "common/text/test_numbers_and_number_words.h"
#include "common/text/text_functions.h"
#include "domain/applicants/applicant_records.h"
#include "domain/applicants/exam_terms.h"
#include "domain/rules/application_result.h"
#include "programs/applicant/record/application_before_post.h"
#include "programs/applicant/tests/point_import_rules.h"
#include "programs/applicant/tests/written_test.h"
#include "programs/applicant/window/applicant_window.h"
#include "shell/file_import_dialog.h"
#include "shell/organisation_settings.h"
#include "shell/role_reach.h"
#include "shell/session_state.h"

// Ends in a space because it usually precedes another sentence. Where it closes a message it is
// trimmed.
static const QString kBroken = "Ukládání přerušeno. ";

namespace {

struct ReadSheet {
  QString Number = {}, Application = {};  // the second one is PRIHLASKA.USTCISLO
  // A null character means that the file left the field empty.
  QChar Kind = {}, Choice = {};
  QStringList Answers = {};

  // Question numbers start at 1 and both ends belong to the range: First 3 and Last 5 give mid(2,
  // 3). A sheet with fewer answers yields a shorter part.
  QStringList Part(const QuestionRange& questions) const {
    return Answers.mid(questions.First - 1, questions.Last - questions.First + 1);
  }
};

}  // namespace

static QString WithoutChoice(const QString& number) {
  return "Test číslo " + number +
         " (anglické obory), má vyplněny odpovědi jak pro MAT tak pro FYZ  nebo má u obou variant nevyplněno.\r\n\r\n" +
         kBroken.trimmed();
}

// An English test counts physics or mathematics. Where the answers do not say which, the file or the user does.
static QChar ChoiceOf(const ReadSheet& sheet, const SheetImport& import) {
  // An empty field and "0" both count as not answered.
  const auto answered = [](const QStringList& answers) {
    return std::ranges::any_of(answers, [](const QString& answer) { return !answer.isEmpty() && answer != "0"; });
  };
  const QStringList physics = sheet.Part(kPhysics), mathematics = sheet.Part(kMathematics);
  // Decides only when exactly one part has answers, and then it outweighs the choice in the file:
  // physics filled in and mathematics all "0" gives 'F' even if the line says 'M'. With both or
  // neither filled in, the search goes on.
  if (answered(physics) != answered(mathematics)) return answered(physics) ? 'F' : 'M';
  if (!sheet.Choice.isNull()) return sheet.Choice;
  const QChar chosen = import.AskChoice({ sheet.Number, physics, mathematics });
  if (chosen.isNull()) throw Error(WithoutChoice(sheet.Number));
  return chosen;
}

static ReadSheet ReadLine(const DataLine& line, const SheetImport& import) {
  constexpr int kFirstAnswer = 4;
  // The first four fields are the test number, the application number, the kind and the choice;
  // answers follow. The emptiness tests keep [0] from reading an empty string.
  ReadSheet sheet{ .Number = line.At(0),
                   .Application = line.At(1),
                   .Kind = line.At(2).isEmpty() ? QChar() : line.At(2)[0],
                   .Choice = line.At(3).isEmpty() ? QChar() : line.At(3)[0] };
  if (sheet.Number.isEmpty()) throw Error("Vyplňte číslo testu");
  // Kind keeps only the first character, so the length is tested as well; otherwise "AB" would
  // pass as 'A'.
  if (line.At(2).size() != 1 || !IsValidTestNumber(sheet.Number, sheet.Kind, '5'))
    throw Error("Chybně vyplněné číslo testu: " + sheet.Number);
  // Too many answers are refused because there is no column for them. Too few are accepted, and
  // StoreAnswers fills the rest with empty values.
  if (line.Count() > kFirstAnswer + kSheetAnswers) {
    throw Error("Test číslo " + sheet.Number +
                ": Počet výsledků testu převyšuje max. možný počet pro uložení do databáze.\r\n" + kBroken.trimmed());
  }
  for (int field = kFirstAnswer; field < line.Count(); ++field) sheet.Answers << line.At(field);
  if (sheet.Kind == 'A') sheet.Choice = ChoiceOf(sheet, import);
  return sheet;
}

// Looks at the applications that already carry this sheet, since both a changed answer and a moved
// link would affect them. It runs before anything is written.
static void RefuseLocked(const ReadSheet& sheet) {
  for (Dataset& row : Rows("select distinct USPIS from PRIHLASKA where UREZTXT2 = :TEST", { { "TEST", sheet.Number } },
                           kBroken + "Chyba při analýze dat (odemčená přihláška)")) {
    if (IsApplicantFileElsewhere(row["USPIS"].Text()))
      throw Error("Přihláška je uzamčena pro úpravy, nelze zpracovat test: " + sheet.Number + "\r\n" +
                  kBroken.trimmed());
  }
}

static void StoreAnswers(const ReadSheet& sheet, bool exists) {
  // The column list is the same for all sheets, so both statements are put together once, at the
  // first call. Placeholders bear the names of their columns ("UZJE = :UZJE"), which lets one map
  // of values serve the insert and the update.
  static const auto statements = [] {
    QStringList columns{ "UZJE" };
    for (int question = 1; question <= kSheetAnswers; ++question) columns << AnswerColumn(question);
    QStringList changes;
    for (const QString& column : columns) changes << column + " = :" + column;
    return std::pair(
        "insert into NUCHTEST (CTESTU, " + columns.join(", ") + ") values (:CTESTU, :" + columns.join(", :") + ")",
        "update NUCHTEST set " + changes.join(", ") + " where CTESTU = :CTESTU");
  }();
  QVariantMap values{ { "CTESTU", sheet.Number }, { "UZJE", QString(sheet.Kind) } };
  // Goes through all the columns and not just the answers present: value() returns an empty string
  // past the end, so overwriting with a shorter sheet leaves no old answers behind.
  for (int question = 1; question <= kSheetAnswers; ++question)
    values[AnswerColumn(question)] = sheet.Answers.value(question - 1);
  const QString failure = kBroken + "Nepodařil se zápis výsledků testu " + sheet.Number;
  Change(exists ? statements.second : statements.first, values, failure);
  // MATFYZ is written only for kind 'A' at this faculty. For other sheets the column is not
  // touched.
  if (sheet.Kind != 'A' || !SameCode(Settings().FacultyCodeE, CurrentFaculty)) return;
  Change("update NUCHTEST set MATFYZ = :CHOICE where CTESTU = :TEST",
         { { "CHOICE", QString(sheet.Choice) }, { "TEST", sheet.Number } }, failure);
}

// The applications for which the test counts: those of one person that have the examination in common.
static QString TakersCondition(Dataset& application, QVariantMap& values) {
  // Returns the condition and puts its bindings in values. An empty result means that the sheet is
  // to be linked to nobody.
  const QString field = application["UOBOR"].Text(), shared = application["SPOLZPR"].Text();
  // Replaces the whole map, so the caller must add its own bindings after this call.
  values = { { "PERSON", application["UOIDENT"].Value() },
             { "YEAR", application["USKR"].Value() },
             { "RUN", application["UBEH"].Text() },
             { "FIELD", field } };
  const QString own = "UOIDENT = :PERSON and USKR = :YEAR and " + ExaminationRound("UBEH", "UOBOR") + " = " +
                      ExaminationRound(":RUN", ":FIELD");
  // Binds NUMBER only when the returned condition really contains it.
  const auto byNumber = [&] {
    values["NUMBER"] = application["USTCISLO"].Value();
    return own + " and USTCISLO = :NUMBER";
  };
  // Elsewhere a shared code in SPOLZPR joins the applications whose UFID has that code. Without
  // one, only those with the same application number belong together.
  if (!SameCode(Settings().FacultyCodeE, CurrentFaculty)) {
    if (shared.isEmpty()) return byNumber();
    values["SHARED"] = shared;
    return own + " and UFID in (select FID from FDOPARAM where SPOLZPR = :SHARED)";
  }
  if (shared.isEmpty() && application["UVPR"].Text() == "71") return {};
  // In SQL a null compared with '71' is not true, so without nvl the rows with no UVPR would drop
  // out.
  const QString waived = " and nvl(UVPR, '-') <> '71'";
  // Each string is one group of fields that share a sheet. For 'VSEOB21' the sheet also goes to
  // the person's 'ZUBNI18' application in the same round, whatever its number. The quotes in the
  // search make it match whole codes, so a part of a code finds nothing.
  for (const char* fields : { "'VSEOB21', 'ZUBNI18'", "'VSESES21', 'PORASIST'" }) {
    if (QString(fields).contains("'" + field + "'")) return own + " and UOBOR in (" + fields + ")" + waived;
  }
  return byNumber() + waived;
}

// Who applied again after a decision sits a test of its own: neither of the two sheets takes the other's place.
static QString SatTogether(Dataset& taker, QVariantMap& values) {
  const QString left = DayOfDispatch("PRIHLASKA.UIDENT");
  // Evaluates for the taker the same expression that is used for the rows. If he has no day of
  // dispatch, only applications without one are linked.
  if (Value("select " + DayOfDispatch(":ID") + " from DUAL", { { "ID", taker["UIDENT"].Value() } }).isNull())
    return " and " + left + " is null";
  // After a dispatch, undispatched applications join only if they have no sheet or the taker's
  // former one. If he had "123", an undispatched application with "123" or with none gets the new
  // sheet, and one with "456" keeps its own. The "-" stands for no sheet on both sides.
  values["FORMER"] = DefaultIfEmpty(taker["UREZTXT2"].Text(), "-");
  return " and (" + left + " is not null or nvl(UREZTXT2, '-') in ('-', :FORMER))";
}

// Of the latest year in which an application has the number. Null: there is none. Throws when it is not one person's.
static std::unique_ptr<QueryRows> FindTaker(const ReadSheet& sheet, const QString& ofFaculty) {
  QVariantMap values{ { "NUMBER", sheet.Application } };
  if (!ofFaculty.isEmpty()) values["FAK"] = CurrentFaculty;
  // The left join keeps applications that have no row in FDOPARAM; their SPOLZPR is then null. The
  // order puts the latest year first, and the code below and the callers rely on that.
  auto found = std::make_unique<QueryRows>(R"(
    select a.UIDENT, a.USTCISLO, a.USPIS, a.UOIDENT, a.UFAK, a.USKR, a.UDRUH, a.UBEH, a.UVPR, a.UOBOR, a.UREZTXT2, f.SPOLZPR
      from PRIHLASKA a left join FDOPARAM f on f.FID = a.UFID
     where )" + HasApplicationNumber("a.USTCISLO", "NUMBER") +
                                               ofFaculty + " order by a.USKR desc, a.UIDENT",
                                           values, "Chyba SELECTU pro číslo testu " + sheet.Number);
  if (found->Empty()) return {};
  const QString year = (*found)["USKR"].Text(), person = (*found)["UOIDENT"].Text();
  // Only rows of the latest year are compared, so the same number held by somebody else in an
  // earlier year does no harm.
  for (Dataset& other : *found) {
    if (other["USKR"].Text() == year && other["UOIDENT"].Text() != person)
      throw Error("Číslo přihlášky " + sheet.Application + " má více uchazečů, nelze zpracovat test: " + sheet.Number);
  }
  // The loop has moved the cursor, and callers read the columns of the first row.
  found->First();
  return found;
}

// A sheet that was first brought for somebody else no longer counts for him, nor do its points.
static void TakeFromOthers(const ReadSheet& sheet, const QVariant& person, QStringList* notes) {
  for (Dataset& other :
       Rows("select UIDENT from PRIHLASKA where UREZTXT2 = :TEST and UOIDENT <> :PERSON order by UIDENT",
            { { "TEST", sheet.Number }, { "PERSON", person } })) {
    // The sheet number and the four result columns are cleared in one change, so no application
    // keeps points from a sheet it has lost.
    ChangeApplication(other["UIDENT"].AsInt(), [](Dataset& application) {
      for (const char* column : { "UREZTXT2", "UREZC1", "UREZC2", "UREZC3", "UREZC4" }) application[column].Clear();
    });
    if (notes)
      *notes << "Test číslo " + sheet.Number + " patří jinému uchazeči, přihlášce " + other["UIDENT"].Text() +
                    " byl odebrán i s body.";
  }
}

// False: the applicant's sheet is left to a colleague whose role sees him.
static bool LinkApplications(const ReadSheet& sheet, QStringList* notes) {
  // A line without an application number is still taken: its answers are stored and linked to
  // nobody. True from this method means that the answers may be committed.
  if (sheet.Application.isEmpty()) return true;
  // Where this clause is not empty, FAK must be bound too; the two tests of ofFaculty.isEmpty()
  // keep them in step.
  const QString ofFaculty = IsMultiFaculty && IsFacultyView ? " and UFAK = :FAK" : "";
  const std::unique_ptr<QueryRows> taker = FindTaker(sheet, ofFaculty);
  const QString named = "Test číslo " + sheet.Number + ": přihláška číslo " + sheet.Application + " ";
  if (!taker) {
    if (notes) *notes << named + "nebyla nalezena, odpovědi nejsou nikomu přiřazeny.";
    return true;
  }
  if (!SeesAny(*taker)) {
    if (notes) *notes << named + OutOfReach + ", řádek byl vynechán.";
    // The caller returns without committing, so the answers written just before are not kept
    // either.
    return false;
  }
  if (!WhyOver(*taker, {}).isEmpty()) {
    if (notes) *notes << named + "je z dřívějšího přijímacího řízení, odpovědi nejsou nikomu přiřazeny.";
    return true;
  }
  QVariantMap values;
  const QString takers = TakersCondition(*taker, values);
  // Must come before the queries, which append " and ..." to this text and would be invalid SQL if
  // it were empty.
  if (takers.isEmpty()) return true;
  TakeFromOthers(sheet, (*taker)["UOIDENT"].Value(), notes);
  values["TEST"] = sheet.Number;
  if (!ofFaculty.isEmpty()) values["FAK"] = CurrentFaculty;
  const QString failure = kBroken + "Nezdařil se zápis čísla testu " + sheet.Number;
  // Called in a statement of its own because it may add FORMER to values. Inside the argument list
  // below, the map could be copied before that happened.
  const QString together = SatTogether(*taker, values);
  // Former sheet numbers are read before the update overwrites them. Applications without a sheet
  // do not appear, since null fails the <> test.
  for (Dataset& former : Rows("select distinct UREZTXT2 from PRIHLASKA where UREZTXT2 <> :TEST and " + takers +
                                  together + ofFaculty + " order by UREZTXT2",
                              values, failure)) {
    if (notes) *notes << named + "už měla test číslo " + former["UREZTXT2"].Text() + ", platí tento.";
  }
  const int linked = Change(
      "update PRIHLASKA set UREZTXT2 = :TEST where " + takers + together + ofFaculty + " and " + OpenFileCondition(),
      values, failure);
  // Zero linked rows are an error only when the taker's file is open elsewhere. Otherwise the
  // answers stay stored without a link.
  if (linked == 0 && IsApplicantFileElsewhere((*taker)["USPIS"].Text()))
    throw Error(failure + ": přihláška je uzamčena pro úpravy");
  return true;
}

// A stored sheet is passed over. When its line names an applicant who does not have it, his answers are missing.
static void NoteMissingLink(const ReadSheet& sheet, QStringList* notes) {
  if (!notes || sheet.Application.isEmpty()) return;
  // Applications with UVPR '71' count as settled even without this sheet, so they cause no note.
  const int settled = Value("select count(*) from PRIHLASKA where " + HasApplicationNumber("USTCISLO", "NUMBER") +
                                " and (UREZTXT2 = :TEST or UVPR = '71')",
                            { { "NUMBER", sheet.Application }, { "TEST", sheet.Number } })
                          .toInt();
  if (settled == 0)
    *notes << "Test číslo " + sheet.Number + " je už uložen a nepatří k přihlášce číslo " + sheet.Application +
                  ", řádek byl vynechán.";
}

bool TakeAnswerSheet(const DataLine& line, const SheetImport& import) {
  const ReadSheet sheet = ReadLine(line, import);
  RefuseLocked(sheet);
  const bool exists =
      Value("select count(*) from NUCHTEST where CTESTU = :TEST", { { "TEST", sheet.Number } }).toInt() > 0;
  // Without permission to overwrite, neither the stored answers nor the links change.
  if (exists && !import.Overwrites) {
    NoteMissingLink(sheet, import.Notes);
    return false;
  }
  // Covers the answers and the links together. Leaving before Commit, by return or by Error, keeps
  // half of the work from being committed.
  DbTransaction together;
  StoreAnswers(sheet, exists);
  if (!LinkApplications(sheet, import.Notes)) return false;
  together.Commit();
  return true;
}

// ---- the window

namespace {

struct TFUchTest : FileImportDialog {
  UI(TLabel, LFileName, LPocetAno, LPocetNe)
  UI(TEdit, eCTestu)
  UI(TCheckBox, ChBPrepsat)

  TFUchTest();

 private:
  void Import();
  void Take(const DataLine& line);
  void Count(TLabel& label, int& count);

  // Remembers the folder of the last chosen file for as long as the window exists.
  QString folder_ = DocumentsDir;
  int taken_ = 0, left_ = 0;
};

}  // namespace

TFUchTest::TFUchTest() : FileImportDialog("FUchTest", "Import výsledků testů a příkladů") {
  Body({ ChBPrepsat("Př&episovat dříve zapsané výsledky"), LFileName,
         Lines({ { Label("Číslo testu"), Row({ eCTestu, Spring }) },
                 { Label("Provedeno"), LPocetAno },
                 { Label("Neprovedeno"), LPocetNe } }),
         Spring, ImportButtons() },
       440);
  // An & in a file name is to be shown as it is and not taken as a shortcut mark.
  LFileName.SetAccelerator(false);
  eCTestu.SetReadOnly(true);
  LPocetAno.SetText("0");
  LPocetNe.SetText("0");
  bPracuj.OnClick = [this](TComponent*) { Import(); };
}

void TFUchTest::Count(TLabel& label, int& count) { label.SetText(QString::number(++count)); }

void TFUchTest::Take(const DataLine& line) {
  eCTestu.SetText(line.At(0));
  QStringList notes;
  // An Error passes through here, so a faulty line reaches neither the counting nor the notes
  // below.
  const bool taken = TakeAnswerSheet(line, { .Overwrites = ChBPrepsat.Checked(), .Notes = &notes });
  taken ? Count(LPocetAno, taken_) : Count(LPocetNe, left_);
  for (const QString& note : notes) Note(note);
}

void TFUchTest::Import() {
  ResetResults();
  // The window can import several files in turn, so counters and labels start afresh, even if the
  // file dialog is then cancelled.
  taken_ = left_ = 0;
  LPocetAno.SetText("0");
  LPocetNe.SetText("0");
  LFileName.SetText({});
  TOpenDialog dialog;
  dialog.FileName = "NUCHTEST.csv";
  dialog.InitialDir = folder_;
  dialog.Filter = "CSV soubor|*.CSV|Libovolný soubor|*.*";
  if (!dialog.Execute()) return;
  folder_ = QFileInfo(dialog.FileName).path();
  LFileName.SetText(QFileInfo(dialog.FileName).fileName());
  ImportFile({ .Path = dialog.FileName, .Protocol = DocumentsDir + "PROTOKOL.TXT" },
             [this](const DataLine& line) { Take(line); });
  // Adds the faulty line that Take could not count.
  if (Faulty) Count(LPocetNe, left_);
  bPracuj.SetEnabled(true);
}

static const ApplicantCommands commands([](TFUchazec& f) {
  f.MCistTesty.OnClick = [](TComponent*) {
    // ShowModal returns when the window is closed, and only then is the selection refreshed, as
    // the import may have changed applications in it.
    TFUchTest().ShowModal();
    RefreshApplicantSelection();
  };
});

static const ApplicantPicture picture("FUchTest", [](TFUchazec&) { return new TFUchTest; });
