/*
 * Copies examination results into a table in memory and shows them in a grid with columns for the
 * attempts. For a study the rows come from the main window's dataset, for a subject from a query,
 * put into the order of the main window's list; FStudent must exist in both cases. Either way the
 * constructor gets a dataset and row numbers, copies those rows with derived texts and counts of
 * attempts into `qZk`, and builds the columns from what it finds there. The query of a subject is
 * gone before its window opens, so the grid has to live on the copy.
 */
#include "programs/student/exams/exam_results_grid.h"

#include <numeric>

#include "common/feature_switches.h"
#include "common/forms/grid_layout_store.h"
#include "common/sql/sql_dialect.h"
#include "common/sql/statements.h"
#include "common/text/text_functions.h"
#include "database/routines/granted_attempts.h"
#include "domain/bulk_fill/process_state.h"
#include "domain/calendar/open_terms.h"
#include "domain/codelists/code_list_metadata.h"
#include "domain/persons/birth_numbers_and_addresses.h"
#include "domain/rules/study_length.h"
#include "platform/ui/pictures.h"
#include "programs/student/exams/exam_marks.h"
#include "programs/student/exams/exam_records.h"
#include "programs/student/exams/exam_result_writer.h"
#include "programs/student/exams/exam_results_window.h"
#include "programs/student/window/main_window.h"
#include "programs/student/window/study_tabs.h"
#include "shell/icon_message_windows.h"
#include "shell/organisation_settings.h"
#include "shell/rights.h"

static QString OpenResultTerms() {
  const QString faculty = IsMultiFaculty ? StudyFaculty : InstallationCode;
  // The semester is clamped because it is cast to an enumerator: -1 becomes 0 and 5 becomes 3, so
  // no value outside 0 to 3 gets through.
  return GetOpenTermsToday({ .Faculty = faculty,
                             .Event = "WZKOUSUC",
                             .AcademicYear = ExamEntryYear,
                             .Otherwise = static_cast<WithoutTerm>(std::clamp(ExamEntrySemester, 0, 3)) });
}

// The order counts. SetupExamGrid reads the rows that FillExamGrid has stored to learn how many
// columns of attempts are needed, and the fields that it opens for typing do not exist before the
// filling.
TFHromZk2::TFHromZk2(const ResultsSetup& setup, Dataset& exams, const std::vector<int>& rows)
    : TVanteroForm("FHromZk2", "Výsledky zkoušek s pokusy - " + setup.Title),
      setup_(setup),
      byPoints_(Settings().PointsGradingInstallations.Contains(InstallationCode)),
      openTerms_(OpenResultTerms()) {
  LayOut();
  FillExamGrid(exams, rows);
  SetupExamGrid();
  ConnectGrid();
  ConnectButtons();
  OnShow = [this] {
    // The widths given in the code must go to the tags before the stored layout is loaded; the
    // other way round the tags would hold the user's widths and the original ones would be lost.
    SaveColumnWidthsToTags(GZk);
    LoadGridColumnsFromDb(Name, GZk);
    GZk.SetFocus();
    SelectEditable(1);
    UpdateRowControls();
  };
  // A row that is still being edited keeps the window open; it has to be stored or cancelled
  // first.
  OnCloseQuery = [this] { return !qZk.Editing(); };
  OnClose = [this] { Attempt([this] { SaveGridColumnsToDb(Name, GZk); }); };
}

void TFHromZk2::LayOut() {
  Items underColumns, legend;
  for (int n = 1; n <= kMostAttempts; ++n) {
    underColumns.insert(underColumns.end(), { ChBTZ[n](QString("propadl %1. ter. Z").arg(n)), LUciZ[n],
                                              ChBT[n](QString("propadl %1. ter. Zk").arg(n)), LUciZk[n] });
    for (TCheckBox* box : { &ChBTZ[n], &ChBT[n] }) box->SetHint("Ctrl+mezerník ve sloupci s datem pokusu");
    // Without this an "&" in the text would mark an accelerator instead of being shown.
    for (TLabel* name : { &LUciZ[n], &LUciZk[n] }) name->SetAccelerator(false);
  }
  for (TShape& shape : shOpravny) legend.push_back(shape);
  Body({ In(PHore, { Row({ DBTStudent, DBTNarozen, DBTDruh, Spring }),
                     Row({ Label("Obor"), DBTObor, Label("Akad. rok"), DBTRok, Label("Ročník"), DBTRocnik,
                           Label("Kruh"), DBTKruh, Label("Stud. stav"), DBTStav, Spring }) }),
         Fill(GZk), In(ScrollBox1, { Free(underColumns) }), DBTZTPovinn, In(pOpravneTerminy, { Legend(legend) }),
         Flow({ TPocet("F7=Počet vybraných záznamů"), TNum("F10=Zobrazení číselníku"),
                TPredvypln("F11=Doplnění nastavené hodnoty"), TCancel("F12=Vrať zpátky původní hodnoty") }),
         Buttons({ btnDefaultGrid("Obnov původní šířky &sloupců"), bUznat("&Uznat") }, { BZmiz("&Zmiz") }) },
       1300, 600);
  ScrollBox1.SetHeight(46);
  bUznat.SetHint("Změna \"Splnil\" na\"Uznáno\"");
  SetLegend({ { shOpravny[1], Color::Rgb(0x62, 0x71, 0xF2), "Mimořádný termín zápočtu" },
              { shOpravny[2], Color::Rgb(0x20, 0x34, 0xEC), "Vyčerpaný mimořádný termín zápočtu" },
              { shOpravny[3], Color::Rgb(0xF8, 0x6B, 0x81), "Mimořádný termín zkoušky" },
              { shOpravny[4], Color::Rgb(0xF3, 0x21, 0x56), "Vyčerpaný mimořádný termín zkoušky" },
              { shOpravny[5], Color::Rgb(0xEE, 0x9A, 0xF8), "Mimořádný termín zápočtu a/nebo zkoušky" },
              { shOpravny[6], Color::Rgb(0xE1, 0x44, 0xF2), "Vyčerpaný mimořádný termín zápočtu a/nebo zkoušky" } });
  pOpravneTerminy.SetVisible(
      GetWConfigValue({ .Module = "zkous_uc2", .Name = "opravny_termin", .Faculty = CurrentFaculty }) == "1");
  // In the window of a subject the rows belong to different students, so the upper panel shows
  // whose row is current, and F11 is offered. The window of a study shows the name of the subject
  // below the grid instead. Both texts are bound to ZTPOVINN, which DerivedValues fills with the
  // student or with the subject accordingly.
  SetVisible({ PHore, TPredvypln }, setup_.OfSubject);
  DBTZTPovinn.SetVisible(!setup_.OfSubject);
  const std::pair<TDBText*, const char*> texts[] = { { &DBTStudent, "ZTPOVINN" }, { &DBTNarozen, "SDNAR" },
                                                     { &DBTDruh, "STDRUH" },      { &DBTObor, "SOBOR" },
                                                     { &DBTRok, "SSKR" },         { &DBTRocnik, "SROC" },
                                                     { &DBTKruh, "SKRUH" },       { &DBTStav, "STSTAV" },
                                                     { &DBTZTPovinn, "ZTPOVINN" } };
  for (const auto& [text, column] : texts) {
    text->DataField = column;
    text->SetBold(text != &DBTNarozen && text != &DBTDruh);
  }
  for (const auto& [text, column] : texts) text->SetDataSource(&dsZK);
}

// Attempts that were granted besides the ordinary ones get their cells, too.
static int AllowedAttempts(Dataset& exam, const char* allowed, const char* granted, const char* taken) {
  // No ordinary attempts means no cells at all, whatever was granted. Otherwise the count is
  // capped at kMostAttempts, as the window has just that many check boxes and labels for each
  // kind.
  const int ordinary = exam[allowed].AsInt();
  return ordinary == 0
             ? 0
             : std::min(kMostAttempts, AttemptsWithGranted(ordinary, exam[granted].Text(), exam[taken].AsInt()));
}

// What the grid shows differently from the stored row, by the name of the field in `qZk`. A name
// that is also copied from the source, as ZZAPVYSL, wins over the copied value in FillExamGrid.
// POCZK changes its meaning here: in the source it is the ordinary number of attempts, in `qZk` it
// includes the granted ones. The column of the code list follows the part, so ZNSEM "2" reads
// "EXAM2".
static QVariantMap DerivedValues(Dataset& exam, bool ofSubject) {
  const auto text = [&](const char* column) { return exam[column].Text(); };
  const int credits = AllowedAttempts(exam, "POCZA", "ZREPAZ", "ZZAPVT");
  const int exams = AllowedAttempts(exam, "POCZK", "ZREPAK", "ZVT");
  const ShownResults shown = SplitOverallResult(exam, credits, exams);
  QVariantMap values{ { "POCZZ", credits },
                      { "POCZK", exams },
                      { "ZZAPVYSL", shown.Credit },
                      { "ZKVYSL", shown.Exam },
                      { "XFAK", text("PFAKULTA") },
                      { "ZTTYP", GetCodeListColumn("TYPYPOV", text("ZTYP"), "EXAM" + text("ZNSEM")) },
                      { "ZTPOVINN", ofSubject ? text("SPRIJMENI") + " " + text("SJMENO") : text("PREDMET") } };
  if (!ofSubject) return values;
  const QStringList study{ GetCodeName("FAK", text("SFAK")), GetCodeName("DRUH", text("SDRUH")),
                           GetCodeName("FST", text("SFST")) };
  values.insert({ { "STDRUH", study.join(' ') }, { "STSTAV", GetCodeName("STAV", text("SSTAV")) } });
  // Without the right to read SRODC the key is left out, and FillExamGrid then stores an empty
  // value. That hides SDATNAR from such a user, too.
  if (FStudent->MayRead("SRODC"))
    values["SDNAR"] = DefaultIfEmpty(BirthNumberToDateText(text("SRODC")), text("SDATNAR"));
  return values;
}

void TFHromZk2::FillExamGrid(Dataset& exams, const std::vector<int>& rows) {
  const QStringList ofStudy{ "SFAK", "SDRUH", "SSTAV", "SDSTAV", "SZAMSKRSEM", "SOBOR", "SSKR", "SROC", "SKRUH" };
  // The rows of a study's dataset do not carry the columns of the study, so these come from the
  // current row of QStud1 and repeat in each row. The query of a subject has them in the row
  // itself.
  Dataset& study = setup_.OfSubject ? exams : FStudent->QStud1;
  std::vector<Field*> copied;
  for (Field* field : exams.Fields()) {
    if (field->Name.startsWith('Z') && !field->Calculated) copied.push_back(field);
  }
  for (const QString& column : ofStudy) copied.push_back(&study[column]);
  // The copied fields have to be added first and in the order of `copied`: below, the index of a
  // field in `qZk` is also its index there, and any field past the end of `copied` has no source.
  for (const Field* field : copied) qZk.AddField(field->Name, field->Type, field->Size);
  for (const char* column : { "ZTPOVINN", "ZTTYP", "XFAK", "STDRUH", "STSTAV", "SDNAR" })
    qZk.AddField(column, DataType::Text, 250);
  qZk.AddField("ZKVYSL", DataType::Text, 1);
  for (const char* column : { "POCZK", "POCZZ" }) qZk.AddField(column, DataType::Number);
  qZk.Open();

  const std::vector<Field*> fields = qZk.Fields();
  ProcessState progress("Příprava zkoušek. Prosím čekejte.", int(rows.size()));
  for (const int row : rows) {
    progress.Step();
    const Dataset::RowScope scope(exams, row);
    // ZTYP has one letter for each part, and "-" stands for a part without an examination. With
    // ZTYP "K-" the row with ZNSEM 1 is taken and the one with ZNSEM 2 is left out. An empty ZNSEM
    // counts as 1.
    if (GetCharAt(exams["ZTYP"].Text(), std::max(1, exams["ZNSEM"].AsInt())) == '-') continue;
    const QVariantMap derived = DerivedValues(exams, setup_.OfSubject);
    QVariantList values;
    // A derived value comes first, then the value of the source row, and a field with neither
    // stays null. Append takes the values by position, so each field must give exactly one.
    for (size_t i = 0; i < fields.size(); ++i)
      values << derived.value(fields[i]->Name, i < copied.size() ? copied[i]->Value() : QVariant());
    qZk.Append(values);
  }
  qZk.First();
}

void TFHromZk2::SetupExamGrid() {
  // One credit and three examinations are the least that is shown, even with no rows. The row with
  // the most attempts decides beyond that: rows with 2, 3 and 5 in POCZK give five groups of
  // examination columns, and the cells that are too many for a row remain in the grid.
  int creditAttempts = 1, examAttempts = 3;
  for (int row = 0; row < qZk.Count(); ++row) {
    const Dataset::RowScope scope(qZk, row);
    creditAttempts = std::max(creditAttempts, qZk["POCZZ"].AsInt());
    examAttempts = std::max(examAttempts, qZk["POCZK"].AsInt());
  }
  // Everything is locked first and `typedInto` unlocks single fields, so this loop must stay ahead
  // of the columns. Points of the whole result, ZVYSLB, are shown but stay locked.
  for (Field* field : qZk.Fields()) field->ReadOnly = true;
  const auto typedInto = [this](const QString& field, const QString& title, int width) {
    GZk.AddColumn(field, title, width);
    qZk[field].ReadOnly = false;
  };
  if (setup_.OfSubject) GZk.AddColumn("ZTPOVINN", "student", 190).SetWidth(190);
  GZk.AddColumn("ZSKR", "ak. r.", 44);
  GZk.AddColumn("ZSEM", "s", 22);
  if (!setup_.OfSubject) GZk.AddColumn("ZPOVINN", "kód", 74);
  GZk.AddColumn("ZNSEM", "Č", 22);
  if (!setup_.OfSubject) GZk.AddColumn("ZTPOVINN", "předmět", 190).SetWidth(190);
  GZk.AddColumn("ZTTYP", "typ", 104).SetWidth(104);
  typedInto("ZZAPVYSL", "VZ", 34);
  typedInto("ZKVYSL", "VZk", 38);
  if (byPoints_) GZk.AddColumn("ZVYSLB", "v.B", 34);
  if (setup_.ShowEcts) typedInto("ZVYSLECTS", "ECTS", 44);
  for (int attempt = 1; attempt <= creditAttempts; ++attempt) {
    const QString n = QString::number(attempt);
    typedInto("ZZDATUM" + n, "Z datum " + n, 82);
    typedInto("ZZUCIT" + n, "Z kdo " + n, 66);
  }
  for (int attempt = 1; attempt <= examAttempts; ++attempt) {
    const QString n = QString::number(attempt);
    typedInto("ZKDATUM" + n, "Zk datum " + n, 82);
    typedInto("ZKUCIT" + n, "Zk kdo " + n, 66);
    if (byPoints_) typedInto("ZKVYSLB" + n, "vB" + n, 38);
  }
  GZk.SetColumnsMovable(false);
  GZk.SetEditing(!setup_.ReadOnly);
  GZk.SetDataSource(&dsZK);
}

// ---- the examinations of one study

static std::unique_ptr<TFHromZk2> MakeWindowOfStudy() {
  TFStudent& f = *FStudent;
  std::vector<int> rows(size_t(f.QZkous.Count()));
  // All rows of the main window's dataset in their order: 0, 1, 2 and so on.
  std::iota(rows.begin(), rows.end(), 0);
  const ResultsSetup setup{ .Title = f.LidCJmeno.Text(),
                            .ReadOnly = !CurrentRights.MayWrite(tbZKOUS),
                            .ShowEcts = f.QStud1["SFINANCE"].Text() == "11" };
  auto window = std::make_unique<TFHromZk2>(setup, f.QZkous, rows);
  // Opens on the examination that is current in the main window. ZMARX alone would not do, as both
  // parts of a subject share it. The key is read after the filling, so it relies on RowScope
  // putting QZkous back on its row.
  window->qZk.Locate({ "ZMARX", "ZNSEM" }, { f.QZkous["ZMARX"].Text(), f.QZkous["ZNSEM"].Text() });
  return window;
}

bool ShowExamResultsOfStudy() {
  if (!HasExams()) {
    ShowInformation("Není co zobrazit, zkuste změnit filtr pro zkoušky ...");
    return false;
  }
  const int study = FStudent->QZkous["ZIDENT"].AsInt();
  // The date belongs to this study alone. The guard clears it on every way out, exceptions
  // included, so that it cannot be applied to the next study.
  const auto forget = qScopeGuard([] { CachedMaxStudyDate = {}; });
  CachedMaxStudyDate = GetMaxStudyDate(study);
  // The temporary window is destroyed at the end of this statement, so the requisites are followed
  // once, after all rows are stored, and not for each row.
  MakeWindowOfStudy()->ShowModal();
  if (CurrentRights.MayWrite(tbZKOUS)) Attempt([&] { FollowRequisites(study); });
  return true;
}

// ---- one subject of all listed studies

static QueryRows BuildBulkExamQuery(const SubjectResults& subject) {
  // The arguments for both functions that count attempts. The letter of the type is taken from the
  // second place for part 2 and from the first otherwise, as in FillExamGrid.
  const QString attempts = "(substr(z.ZTYP, decode(z.ZNSEM, '2', 2, 1), 1), s.SDRUH, p.PFAKULTA, p.VPOCZAPOCET)";
  // QString::arg replaces both places of %1. The year and the semester switch themselves off with
  // '0': year 0 makes '0' in ('0', z.ZSKR2) true for every row, while 2024 leaves the rows with
  // that ZSKR2. The version of the subject, however, is chosen by the year of enrolment ZSKR, and
  // a row without a valid version drops out of the join.
  QString sql = QString(R"(
    select z.*, s.SFAK, s.SDRUH, s.SFST, s.SPRIJMENI, s.SJMENO, s.SRODC, s.SDATNAR, s.SSTAV, s.SSKR, s.SOBOR, s.SROC,
           s.SKRUH, s.SZAMSKRSEM, s.SDSTAV, p.PFAKULTA, FCE_VRAT_POCTY_ZKPOKUSU%1 POCZK, FCE_VRAT_POCTY_ZAPPOKUSU%1 POCZA
      from ZKOUS z
      join STUD s on s.SIDENT = z.ZIDENT
      join POVINN p on p.POVINN = z.ZPOVINN and z.ZSKR between p.VPLATIOD and p.VPLATIDO
     where z.ZPOVINN = :SUBJECT and :SKR in ('0', z.ZSKR2) and :SEM in ('0', z.ZSEM))")
                    .arg(attempts);
  // The parentheses keep an "or" inside the filter of rights from cancelling the conditions before
  // it.
  if (const QString& rights = CurrentRights.UFiltr[tbZKOUS]; !rights.isEmpty())
    sql += " and (" + PrepareSql(rights) + ")";
  const QVariantMap values{ { "SUBJECT", subject.Subject.trimmed() },
                            { "SKR", QString::number(subject.Year) },
                            { "SEM", QString::number(subject.Semester) } };
  return Rows(sql + " order by z.ZSKR, z.ZSEM, z.ZMARX", values, "Nelze otevřít dotaz na zkoušky");
}

// The rows of the studies that the main window lists, in its order.
static std::vector<int> ListedRows(Dataset& exams) {
  // Rows are grouped by study in one pass and then picked in the order of the list. With rows 0 to
  // 3 of the studies 7, 5, 7, 9 and the list 5, 7 the result is 1, 0, 2: study 9 is not listed,
  // and within a study the order of the query is kept. A listed study without rows adds nothing.
  QHash<int, QList<int>> ofStudy;
  for (int row = 0; row < exams.Count(); ++row) {
    const Dataset::RowScope scope(exams, row);
    ofStudy[exams["ZIDENT"].AsInt()] << row;
  }
  std::vector<int> rows;
  Dataset& list = FStudent->QStudVyber;
  for (int row = 0; row < list.Count(); ++row) {
    const Dataset::RowScope scope(list, row);
    std::ranges::copy(ofStudy.value(list["SIDENT"].AsInt()), std::back_inserter(rows));
  }
  return rows;
}

static std::unique_ptr<TFHromZk2> MakeWindowOfSubject(const SubjectResults& subject) {
  QueryRows exams = BuildBulkExamQuery(subject);
  const ResultsSetup setup{ .Title = subject.Name,
                            .OfSubject = true,
                            .DefaultDate = subject.DefaultDate,
                            .DefaultTeacher = subject.DefaultTeacher };
  // `exams` ends with this function. That is possible because the constructor copies the rows and
  // the setup.
  return std::make_unique<TFHromZk2>(setup, exams, ListedRows(exams));
}

bool ShowExamResultsOfSubject(const SubjectResults& subject) {
  std::unique_ptr<TFHromZk2> window;
  // If making the window throws, the pointer stays null and the caller gets false.
  Attempt([&] { window = MakeWindowOfSubject(subject); });
  if (!window) {
    ShowInformation("Není co zobrazit, zkuste změnit filtr pro studenty nebo zkoušky ...");
    return false;
  }
  window->ShowModal();
  return true;
}

// The key of the picture is that of a study, or the code of a subject.
static const Picture picture("FHromZk2", [](const QString& key) {
  // A key that reads as a number other than 0 is a study, anything else a subject. An empty key
  // stands for study 1.
  const bool ofSubject = !key.isEmpty() && key.toInt() == 0;
  // The main window has to be there first, since both kinds of window read from it.
  Picture::All().at("FStudent")(ofSubject || key.isEmpty() ? "1" : key);
  FStudent->NastavActivePage(FStudent->TSZkousky);
  // The caller of the picture takes over the window. For a subject the key serves as its name,
  // too, with all years and both semesters.
  return (ofSubject ? MakeWindowOfSubject({ key, key }) : MakeWindowOfStudy()).release();
});
