// The commands on the answers of the listed applicants: "Uložení do Zkoušek a Čísel 1 až 4", "Kontrola úplnosti testů"
// and "Vymazání odpovědí z databáze...".
#include "programs/applicant/tests/written_test_scoring.h"

#include "common/sql/statements.h"
#include "domain/applicants/applicant_records.h"
#include "domain/checks/error_lines_window.h"
#include "platform/house.h"
#include "platform/ui/hourglass.h"
#include "programs/applicant/admission/listed_applications.h"
#include "programs/applicant/record/application_before_post.h"
#include "programs/applicant/window/applicant_window.h"
#include "programs/applicant/window/list_commands.h"
#include "shell/faculty_parameters.h"
#include "shell/message_window.h"
#include "shell/organisation_settings.h"
#include "shell/progress_window.h"

// The year in the faculty parameters. It goes into the numbers of keys, is compared with USKR and
// limits the deletion, so these must agree on its form.
static QString AdmissionYear() { return QString::number(GetFacultyParams().uchSkR); }

static const QString kLocked = "Přihláška je uzamčena pro úpravy";

// An application with its answer sheet; CTESTU is null when it has none.
static std::unique_ptr<QueryRows> ReadTaken(Dataset& listed) {
  // The left join keeps an application without a sheet, so that callers can tell it from one that
  // no longer exists. Since t.* brings the whole sheet along, the one row serves both TestTakerOf
  // and AnswerSheetOf.
  return std::make_unique<QueryRows>(R"(
    select a.UIDENT, a.USPIS, a.USKR, a.UDRUH, a.UOBOR, a.UFST, a.UREZTXT2, a.UREZC1, a.UREZC2, a.UREZC3, a.UREZC4, t.*
      from PRIHLASKA a left join NUCHTEST t on t.CTESTU = a.UREZTXT2
     where a.UIDENT = :ID)",
                                     QVariantMap{ { "ID", listed["UIDENT"].Value() } }, "Chyba při načítání odpovědí");
}

static WalkEnd Walk(Dataset& list, ListWalk walk, bool inProgressWindow, const WalkStep& step) {
  // Key and Name are set here for all walks of these commands; whatever a caller puts there is
  // overwritten.
  walk.Key = "UIDENT";
  walk.Name = NameOfListedApplicant;
  return inProgressWindow ? WalkInProgressWindow(list, walk, step) : WalkList(list, walk, step);
}

static void Report(const WalkEnd& end) {
  // Faults are shown before the closing message, also when the walk was broken off.
  ShowWalkFaults(end);
  ShowMsg(end.Why == WalkEnd::Finished ? "Výpočet dokončen" : "Výpočet přerušen");
}

// ---- points

TestKeys LoadTestKeys() {
  TestKeys keys;
  const QString year = AdmissionYear().right(2) + '0';  // the numbers of sheets never have a zero there
  // For 2027 the bounds are "270" and "271", which takes in the numbers that begin with "270",
  // keys of all markers and variants at once.
  QueryRows rows = Rows("select * from NUCHTEST where CTESTU >= :YEAR and CTESTU < :AFTER",
                        { { "YEAR", year }, { "AFTER", year.left(2) + '1' } }, "Chyba při načítání správných odpovědí");
  for (const WrittenTest& test : WrittenTestsWithKeys()) {
    for (int variant = 1; variant <= kTestVariants; ++variant) {
      const QString number = KeyNumber(AdmissionYear(), QChar('0' + variant), test.KeyMarker);
      // A key that is not found is no error here. It is listed in Missing, and Read leaves out the
      // applicants who need it.
      if (rows.Locate({ "CTESTU" }, { number }))
        keys.ByNumber[number] = AnswerKeyOf(rows, test.KeyQuestions);
      else
        keys.Missing << test.Name + QString::number(variant);
    }
  }
  return keys;
}

// Subjects count from zero and columns from one: subject 0 is UREZC1.
static QString PointsOfSubject(size_t subject) { return QString("UREZC%1").arg(subject + 1); }

namespace {
// Scores one applicant at a time. Read loads the application, its test and its key into the
// members, and Points, MostPoints, Corrected and Store work on what it left there, so they may be
// called only after Read returned true for the same applicant. The next Read replaces that state.
// The keys are held by reference and must outlive the run.
class ScoringRun {
 public:
  explicit ScoringRun(const TestKeys& keys) : keys_(keys.ByNumber) {}

  bool Replaces = true;  // also points that somebody has put right

  // Has three outcomes: true when there is a sheet to score, false when there is no test number or
  // no sheet under it, and LeftOut with a message when the sheet cannot be matched to a key. The
  // key is looked up before the sheet's presence is tested, so a missing key is reported even for
  // an applicant whose sheet is not stored.
  bool Read(Dataset& listed) {  // false: the applicant has not written a test
    taken_ = ReadTaken(listed);
    const QString number = taken()["UREZTXT2"].Text();
    if (number.isEmpty()) return false;
    // The keys are those of one admission; an application of another year would be marked by
    // answers that do not belong to it.
    if (taken()["USKR"].Text() != AdmissionYear())
      throw LeftOut{ "Nezpracováno. Přihláška je z jiného roku než klíče." };
    test_ = WrittenTestOf(TestTakerOf(taken()));
    const int variant = VariantOf(number);
    if (variant == 0) throw LeftOut{ "Nezpracováno. Chybné číslo testu: " + number };
    // The variant comes from the sheet and the marker from the field of study: "27031234" of a
    // masters' applicant needs "2703XXXX".
    const auto key = keys_.find(KeyNumber(AdmissionYear(), QChar('0' + variant), test_.KeyMarker));
    if (key == keys_.end())
      throw LeftOut{ QString("Nezpracováno. Pro variantu %1%2 chybí správné řešení.").arg(test_.Name).arg(variant) };
    // Points into the caller's map, so that map must not lose the entry while the run is in use.
    key_ = &key->second;
    return !taken()["CTESTU"].IsNull();
  }

  std::vector<std::optional<double>> Points() { return ScoreTest(test_, AnswerSheetOf(taken()), *key_); }

  // Of a subject whose answers were not recorded. Where there is a choice, nobody answers them all.
  int MostPoints(size_t subject) const {
    const QuestionRange& questions = test_.Subjects[subject];
    // Both ends belong to the range: questions 21 to 40 give 20.
    return test_.HasChoice ? 0 : questions.Last - questions.First + 1;
  }

  // The columns whose points were those of the sheet, or are not on it, and that somebody has filled since.
  QStringList Corrected() {
    QStringList corrected;
    const auto points = Points();
    // For an application whose file is elsewhere the loop does not start, and nothing counts as
    // corrected.
    for (size_t i = 0; i < points.size() && !IsApplicantFileElsewhere(taken()["USPIS"].Text()); ++i) {
      const QString column = PointsOfSubject(i);
      const Field& present = taken()[column];
      // An empty column and one that equals the sheet's points need no query.
      if (present.IsNull() || (points[i] && present.AsNumber() == *points[i])) continue;
      // If the sheet gives 12, the column has 13 and ZZZL_PRIHLASKA has a row of this application
      // with 12, the 13 came later and is a correction. Without such a row the difference is put
      // down to the key or the sheet, and the column may be overwritten. A filled column whose
      // subject has no recorded answers counts as corrected without a query.
      if (!points[i] || !Value("select 1 from ZZZL_PRIHLASKA where UIDENT = :ID and " + column + " = :POINTS",
                               { { "ID", taken()["UIDENT"].Value() }, { "POINTS", *points[i] } })
                             .isNull())
        corrected << column;
    }
    return corrected;
  }

  void Store(Dataset& listed) {
    // Points and kept columns are settled before the application is opened for the change, so
    // Corrected compares with the values as they were read.
    const auto points = Points();
    const QStringList kept = Replaces ? QStringList() : Corrected();
    const bool stored = ChangeApplication(listed["UIDENT"].AsInt(), [&](Dataset& application) {
      // A subject without recorded answers empties its column unless it is kept. Columns past the
      // test's subjects are untouched: a test with one subject writes UREZC1 alone.
      for (size_t i = 0; i < points.size(); ++i) {
        if (const QString column = PointsOfSubject(i); !kept.contains(column))
          application[column].Set(points[i] ? QVariant(*points[i]) : QVariant());
      }
    });
    // ChangeApplication reports a refusal by its result; it is turned into LeftOut here so that
    // the applicant is named among the faults.
    if (!stored) throw LeftOut{ kLocked + " (ID přihlášky " + listed["UIDENT"].Text() + ")" };
  }

 private:
  Dataset& taken() { return *taken_; }

  const std::map<QString, AnswerKey>& keys_;
  std::unique_ptr<QueryRows> taken_;
  WrittenTest test_;
  const AnswerKey* key_ = nullptr;
};
}  // namespace

static WalkEnd Score(Dataset& list, ScoringRun& run, bool inProgressWindow) {
  // Read is the filter and Store the step, joined by the state of `run`. The walk must therefore
  // finish both for one row before it reads the next.
  const ListWalk walk{ .InTransaction = false, .Before = [&](Dataset& row) { return run.Read(row); } };
  return Walk(list, walk, inProgressWindow, [&](Dataset& row) { run.Store(row); });
}

WalkEnd ScoreTests(Dataset& list, const TestKeys& keys) {
  // Replaces keeps its default, so this way corrected points are overwritten without a question.
  ScoringRun run(keys);
  return Score(list, run, false);
}

// By the column of each subject what `pick` gives for its points; an invalid value leaves it out.
template <typename Pick>
static QVariantMap PointsFromSheet(Dataset& application, const TestKeys& keys, Pick pick) {
  QVariantMap picked;
  try {
    ScoringRun run(keys);
    // Read may also throw LeftOut. In both cases the result is empty, which a caller cannot tell
    // from points that need no change.
    if (!run.Read(application)) return picked;
    size_t subject = 0;
    for (const std::optional<double>& points : run.Points()) {
      const QString column = PointsOfSubject(subject);
      // The column is worked out above, before subject++ moves on, so that name, index and points
      // belong to the same subject.
      if (const QVariant value = pick(run, subject++, application[column], points); value.isValid())
        picked[column] = value;
    }
  } catch (const LeftOut&) {  // it cannot be scored
  }
  return picked;
}

QVariantMap MorePointsFromSheet(Dataset& application, const TestKeys& keys) {
  return PointsFromSheet(application, keys, [](ScoringRun& run, size_t subject, const Field& present, auto points) {
    // When neither the sheet nor the row has points for a subject, the most it could bring is
    // offered: 20 for questions 21 to 40, but 0 in a test with a choice. A filled row without
    // recorded answers is compared with 0. With 12.5 on the sheet and 10 in the row the result is
    // 12.5.
    const double possible = points || !present.IsNull() ? points.value_or(0) : run.MostPoints(subject);
    return possible > present.AsNumber() ? QVariant(possible) : QVariant();
  });
}

QVariantMap FewerPointsFromSheet(Dataset& application, const TestKeys& keys) {
  return PointsFromSheet(application, keys, [](ScoringRun& run, size_t, const Field& present, auto points) {
    // Corrected queries the database, so it comes last, after the cheap comparison. With 10 on the
    // sheet and 12 in the row, 10 is returned unless the 12 is a correction.
    return points && *points < present.AsNumber() && !run.Corrected().contains(present.Name) ? QVariant(*points)
                                                                                             : QVariant();
  });
}

QStringList WithCorrectedPoints() {
  const Hourglass busy;
  const TestKeys keys = LoadTestKeys();
  ScoringRun run(keys);
  QStringList names;
  for (Dataset& taken : Rows(R"(
         select UIDENT, UPRIJMENI, UJMENO from NUCHA
          where USKR = :YEAR and UREZTXT2 in (select CTESTU from NUCHTEST) order by UPRIJMENI, UJMENO, UIDENT)",
                             { { "YEAR", AdmissionYear() } }, "Nepodařilo se zjistit, kdo má body z testu opravené")) {
    try {
      // The row from NUCHA supplies the ID and the name; Read fetches the application again
      // together with its sheet.
      if (run.Read(taken) && !run.Corrected().isEmpty())
        names << taken["UPRIJMENI"].Text() + " " + taken["UJMENO"].Text() + " (" + taken["UIDENT"].Text() + ")";
    } catch (const LeftOut&) {  // it cannot be scored
    }
  }
  return names;
}

// Latecomers get their points by a run through the whole list.
static bool AskWhetherSheetsReplace(Dataset& list, ScoringRun& run) {
  int corrected = 0;
  {
    const Hourglass busy;
    for (int row = 0; row < list.Count(); ++row) {
      const Dataset::RowScope scope(list, row);
      try {
        // Adds 1 for an application, however many of its columns were corrected.
        corrected += run.Read(list) && !run.Corrected().isEmpty();
      } catch (const LeftOut&) {  // the run will name him
      }
    }
  }
  // True means that the sheets overwrite. With nothing corrected there is nothing to lose, and no
  // question is asked.
  return corrected == 0 ||
         AskYesNo(
             QString(
                 "Počet přihlášek, ve kterých někdo body z testu opravil: %1\r\nPo odpovědi Ne jim opravené zůstanou. Chcete je přepsat body z odpovědí")
                 .arg(corrected),
             true);
}

static void ScoreListedTests(TFUchazec& f) {
  // The questions about missing keys and corrected points come before the progress window is
  // started, so leaving at either the first question or that window changes no points.
  const TestKeys keys = LoadTestKeys();
  if (!keys.Missing.isEmpty() &&
      !AskYesNo("Chybí správné řešení varianty " + keys.Missing.join(", ") + ". Chcete pokračovat ve výpočtu", true))
    return;
  f.ShowListTab();
  ScoringRun run(keys);
  // Must be set before Score, because Store reads it for each applicant. The counting used the
  // same run, whose state the next Read replaces.
  run.Replaces = AskWhetherSheetsReplace(f.QUchaVyber, run);
  if (!TFPokrok::The().WaitForStart("Výpočet bodů z testů", "Spusťte výpočet", OnListed("&Projít"))) return;
  TFPokrok::The().Step("Čekejte prosím, počítám získané body ...");
  Report(Score(f.QUchaVyber, run, true));
}

// ---- completeness

static QString CompletenessMark(Dataset& taken) {
  // The missing number is tested first: without it the join finds no sheet either, and the mark
  // would be X instead of T.
  if (taken["UREZTXT2"].IsNull()) return "T";
  if (taken["CTESTU"].IsNull()) return "X";
  return IsComplete(WrittenTestOf(TestTakerOf(taken)), AnswerSheetOf(taken)) ? "" : "N";
}

static void CheckListedTests(TFUchazec& f) {
  f.ShowListTab();
  if (!TFPokrok::The().WaitForStart("Kontrola testů", "Spusťte výpočet", OnListed("&Projít"))) return;
  TFPokrok::The().Step("Čekejte prosím, kontroluji úplnost testů...");
  const QChar faculty = GetFacultyParams().pmCharFak;
  // At the university the faculty's letter goes before the mark, so N is stored as that letter and
  // N. A complete test gets an empty mark without the letter.
  const QString prefix = AtUniversity() && !faculty.isNull() ? QString(faculty) : QString();
  // Applications whose file is elsewhere are passed over before their sheet is read, and their
  // mark stays as it was.
  const auto open = [](Dataset& row) { return !IsApplicantFileElsewhere(row["USPIS"].Text()); };
  Report(Walk(f.QUchaVyber, { .Before = open }, true, [&](Dataset& listed) {
    const std::unique_ptr<QueryRows> taken = ReadTaken(listed);
    // The list was loaded earlier; thanks to the left join an empty result means that the
    // application itself is gone, not its sheet.
    if (taken->Empty()) throw LeftOut{ "přihlášku mezitím někdo smazal" };
    const QString mark = CompletenessMark(*taken);
    WriteListedApplication(listed, "UUREZ5 = :MARK", { { "MARK", mark.isEmpty() ? mark : prefix + mark } });
  }));
}

// ---- deletion

static void DeleteAnswers() {
  // Option is the text offered, Sheet the value of UZJE that is deleted, and Name goes into the
  // messages.
  struct Kind {
    const char *Option, *Sheet, *Name;
  };
  static constexpr Kind kinds[] = {
    { "Testy pro bakaláře &FYZIOTER", "B", "komb. bakalářů FYZIOTER" },
    { "Testy pro české &obory VSEOB% + ZUBNI%", "X", "VSEOB%, ZUBNI%" },
    { "Testy pro prez. bakaláře &VSESES%, PORAS%", "P", "prez. bak. VSESES%, PORAS%" },
    { "Testy pro &anglické obory AVSEOB% + AZUBNI%", "A", "AVSEOB%, AZUBNI%" },
  };
  QStringList options;
  for (const Kind& kind : kinds) options << kind.Option;
  // The answer is used as an index into `kinds`, so the options must keep its order. A negative
  // one ends the command.
  const int chosen = ChooseOption({ .Options = options, .ItemIndex = 0 });
  if (chosen < 0) return;
  const Kind& kind = kinds[chosen];
  // The brackets make a QString first; two plain character pointers could not be added.
  const QString answers = kind.Name + (" za rok " + AdmissionYear());
  if (!AskYesNo("Opravdu chcete odpovědi " + answers + " vymazat z databáze", true)) return;

  QStringList kept;
  // The join limits the deletion to sheets that an application refers to by its test number and
  // whose application meets OpenFileCondition. DISTINCT keeps a number shared by several
  // applications from being deleted twice.
  for (Dataset& sheet :
       Rows(R"(
      select distinct t.CTESTU
        from NUCHTEST t join PRIHLASKA a on a.UREZTXT2 = t.CTESTU
       where t.UZJE = :KIND and substr(t.CTESTU, 1, 2) = :YEAR and )" +
                OpenFileCondition("a.") + R"(
       order by t.CTESTU)",
            { { "KIND", kind.Sheet }, { "YEAR", AdmissionYear().right(2) } }, "Chyba při přípravě dat k mazání")) {
    // Each sheet is deleted on its own, so one that the database refuses does not stop the others;
    // its number goes into the closing report.
    try {
      Change("delete from NUCHTEST where CTESTU = :NUMBER", { { "NUMBER", sheet["CTESTU"].Value() } });
    } catch (const DbError&) {
      kept << sheet["CTESTU"].Text();
    }
  }
  if (kept.isEmpty()) return void(ShowMsg("Hotovo"));
  const QString heading = "Odpovědi " + answers + ", které se nepovedlo vymazat z databáze";
  ShowMsg("Některé odpovědi se nepodařilo vymazat");
  ShowErrorLines({ QStringList{ heading, QString(heading.size(), '='), "" } + kept +
                       QStringList{ "", "Vytvořeno: " + Clock().toString("dd.MM.yyyy HH:mm:ss") },
                   "Vymazání odpovědí z databáze" });
}

// The deletion is bound without Refreshing, as it works by kind and year and not on the listed
// applicants.
static const ApplicantCommands commands([](TFUchazec& f) {
  f.MTestyDoZk.OnClick = Refreshing(ScoreListedTests, "Není co počítat");
  f.MTestyKontr.OnClick = Refreshing(CheckListedTests, "Není co počítat");
  f.MVymazTesty.OnClick = [](TComponent*) { DeleteAnswers(); };
});
