/*
 * Lists the theses of DIPL under the user's filter and sort, opens, copies and deletes them, and
 * assigns one when the window was opened for a study or an applicant. The constructor reads from
 * the target's row what a thesis must fit, and study_ then tells a study from an applicant.
 * Commands act on the current row of QDipl and load the list again after a change. Because that
 * row may be out of date, deleting and assigning test the state again inside their transactions.
 * Assigned carries the result to the caller.
 */
#include "domain/theses/theses_grid.h"

#include "common/forms/grid_columns_and_drawing.h"
#include "common/program_kind.h"
#include "common/sql/sql_dialect.h"
#include "common/sql/sql_execution.h"
#include "common/sql/statements.h"
#include "common/sql/transactions.h"
#include "domain/codelists/code_list_metadata.h"
#include "domain/filters/filter_slots.h"
#include "domain/filters/filtered_list.h"
#include "domain/filters/filters_in_force_window.h"
#include "domain/theses/thesis_web_module.h"
#include "platform/house.h"
#include "platform/one_of.h"
#include "platform/ui/pictures.h"
#include "platform/ui/screen.h"
#include "platform/ui/second_click.h"
#include "shell/faculty_parameters.h"
#include "shell/message_window.h"
#include "shell/organisation_settings.h"
#include "shell/record_editor.h"
#include "shell/rights.h"
#include "shell/session_state.h"

// Either right is enough; it decides on new theses, copies and, with further conditions, on
// editing.
static bool MayOffer() { return CurrentRights.akDiplHrom || CurrentRights.MayInsert(tbDIPL); }

TDiplGrid::TDiplGrid(const ThesisTarget& target) : TVanteroForm("DiplGrid", "Studentské práce") {
  Body({ Row({ TFil3, TFil3Temp, TZobrazFT, BNeprPrior, BNeprNext,
               Fill(Lines({ { Label("Filtr:"), Fill(Row({ Fill(LFiltr) })) },
                            { Label("Třídění:"), Fill(Row({ Fill(LTrideni) })) } })) }),
         Fill(gDipl), Legend({ Label("Barvy:"), shFree, shClosed, shSignedUp, shAssigned }),
         Buttons({ BProhl("Prohlížení"), BNova("No&vá"), BOprava("Oprava"), BKopie("&Kopie"), BZrusit("Z&rušit") },
                 { BPridelit("Při&dělit"), BZmiz("&Zmiz") }) },
       1120, 600);
  if (Dataset* const row = target.Row) {
    const bool applicant = WorksOnApplications();
    // Applications and studies hold the same columns under different first letters: "FST" is read
    // from UFST for an applicant and from SFST for a study.
    const auto of = [&](const char* column) { return (*row)[(applicant ? "U" : "S") + QString(column)].Text(); };
    assigns_ = true;
    teachers_ = { of("DRUH").left(1), of("UCIT"), of("UCIT2") };
    form_ = of("FST");
    field_ = of("OBOR");
    // At the listed installations theses of all faculties may be assigned, elsewhere those of the
    // row's own faculty and of the second one.
    faculties_ = Settings().FixedThesisFacultyInstallations.Contains(InstallationCode)
                     ? GetCachedCodes("FAK")
                     : QStringList{ of("FAK"), target.SecondFaculty };
    // Without this a thesis with an empty DFAK would match a missing second faculty and pass the
    // check.
    faculties_.removeAll("");
    // An applicant gets no study_, and the later checks use that to recognise him. For a study the
    // teachers from the row are replaced by those that TeachersOfStudy finds.
    if (!applicant) {
      study_ = of("IDENT").toInt();
      teachers_ = TeachersOfStudy(study_);
      department_ = of("USTAV");
    }
  }
  SetVisible({ BPridelit, TFil3Temp }, assigns_);
  TFil3.SetVisible(!assigns_);
  BPridelit.SetDefault(false);  // Enter opens the thesis
  // Columns and handlers come before the first load, which already needs the calculated fields and
  // the button states.
  SetUpList();
  ConnectCommands();
  ReloadThesesList();
  OnShow = [this] { gDipl.SetFocus(); };
}

// ---- the list

void TDiplGrid::SetUpList() {
  // The list is never edited in place; changes go through the thesis editor or through statements
  // of their own.
  QDipl.ReadOnly = true;
  for (const char* column : { "TEXTTYP", "NAZEV", "VEDOUCI", "KONZULTANT" })
    QDipl.AddCalculated(column, DataType::Text, 200);
  QDipl.CalcFields = [this] {
    QDipl["TEXTTYP"].Set(GetCodeName("PTYP", QDipl["DTYP"].Text()));
    QDipl["NAZEV"].Set(ListedThesisTitle(QDipl).left(80));
    QDipl["VEDOUCI"].Set(GetCodeName("ZAM", QDipl["DVEDOUCI"].Text()));
    QDipl["KONZULTANT"].Set(GetCodeName("ZAM", QDipl["DKONZULT1"].Text()));
  };
  gDipl.SetDataSource(&SDipl);
  gDipl.AddColumn("PRIDEL", "Přiděleno");
  gDipl.AddColumn("DFAK", "Fak.", 50);
  gDipl.AddColumn("DSKR", "Ak. rok", 50);
  gDipl.AddColumn("DDZADANO", "Dat. zadání");
  gDipl.AddColumn("NAZEV", "Název", 300);
  gDipl.AddColumn("TEXTTYP", "Typ práce");
  gDipl.AddColumn("VEDOUCI", "Vedoucí");
  gDipl.AddColumn("KONZULTANT", "Konzultant");
  gDipl.AddColumn("DFST", "FST", 36);
  const std::tuple<TShape&, Color, const char*> legend[] = {
    { shFree, clAqua, "Nepřidělená" },
    { shClosed, clMoneyGreen, "Finalizovaná nebo archivovaná" },
    { shSignedUp, Color::Rgb(163, 163, 163), "Přidělení práce není schváleno" },
    { shAssigned, Color::Rgb(224, 224, 224), "Přidělení práce schválil vedoucí práce" },
  };
  for (const auto& [shape, color, meaning] : legend) {
    shape.SetGround(color);
    shape.SetHint(meaning);
  }
  gDipl.OnCellStyle = [this](Field& field, CellStyle& style) {
    // The order of the tests matters: a thesis without a student is free before anything else is
    // asked, and a closed one is shown as closed whatever its DZAMEK. Other values of DZAMEK, such
    // as the "Z" that StoreAssignment writes, get no colour.
    const TShape* const shape = QDipl["DIDENT"].IsNull()        ? &shFree
                                : IsClosedThesis(QDipl)         ? &shClosed
                                : QDipl["DZAMEK"].IsNull()      ? &shSignedUp
                                : QDipl["DZAMEK"].Text() == "A" ? &shAssigned
                                                                : nullptr;
    // The colour is taken from the legend's shape, so the rows and their explanation cannot
    // differ.
    if (shape) DrawColoredCell(field, style, shape->Ground());
  };
  for (TLabel* caption : { &LFiltr, &LTrideni }) {
    caption->SetAccelerator(false);
    caption->SetWordWrap(true);
  }
  SDipl.OnDataChange = [this](Field*) { EnableButtons(); };
}

void TDiplGrid::ReloadThesesList(int thesis) {
  const Dataset::Hold hold(QDipl);
  QDipl.Close();
  QDipl.SetSql(R"(
      select DID, DIDENT, DFAK, DTYP, DSKR, DFST, DNAZEV, DDZADANO, DZAMEK, DDPRIHLASEN, DUZAVRENO, DNOBOR, DVEDOUCI,
             DTEMA, DKONZULT1, Nvl2(DIDENT, 'Ano', 'Ne') PRIDEL
        from DIPL D)");
  // The thesis just saved is let through beside the filter, so that the user sees it even when it
  // no longer meets the conditions.
  if (const QStringList conditions = GetListConditions(tbDIPL); !conditions.isEmpty())
    QDipl.Sql << "where " + OrSaved(conditions.join("\n and "), "DID", thesis);
  const QString sort = CurrentFilters[tbDIPL].AktualniSQLTrideni;
  QDipl.Sql << "order by " + (sort.isEmpty() ? "DID" : sort);
  PrepareSql(QDipl.Sql, 0, 0, true);
  LFiltr.SetText(GetFilterCaptionWithRights(tbDIPL));
  LTrideni.SetText(GetSortCaption(tbDIPL));
  // Without a thesis to find, the position is left as the query opened it; one that is not in the
  // list leads to the last row.
  if (OpenQuery(QDipl) && thesis && !QDipl.Locate({ "DID" }, { QString::number(thesis) })) QDipl.Last();
  EnableButtons();
}

bool TDiplGrid::MayEditRow() {
  // A thesis that already has a student can be edited only in a window opened for assigning; a
  // closed one or one of another faculty cannot be edited in either.
  return MayOffer() && !IsOtherFacultysThesis(QDipl) && (assigns_ || QDipl["DIDENT"].IsNull()) &&
         !IsClosedThesis(QDipl);
}

void TDiplGrid::EnableButtons() {
  // Tested before MayEditRow, which reads the current row and so needs one.
  const bool rows = QDipl.Active() && !QDipl.Empty();
  SetEnabled({ BProhl, BNeprPrior, BNeprNext }, rows);
  BNova.SetEnabled(MayOffer());
  BOprava.SetEnabled(rows && MayEditRow());
  BKopie.SetEnabled(rows && MayOffer());
  BZrusit.SetEnabled(rows && (CurrentRights.akDiplHrom || CurrentRights.MayDelete(tbDIPL)));
  BPridelit.SetEnabled(rows && CurrentRights.MayWrite(tbDIPL));
}

// ---- commands

void TDiplGrid::ConnectCommands() {
  const std::tuple<TSpeedButton&, Symbol, const char*, Event> tools[] = {
    { TFil3, Symbol::Filter, "Nastavení filtru a třídění (F5)", DO(TFil3Click) },
    { TFil3Temp, Symbol::Filter, "Dočasné nastavení filtru a třídění", DO(TFil3Click) },
    { TZobrazFT, Symbol::CheckList, "Zobrazení filtrů a třídění (F6)", [](TComponent*) { ShowFiltersInForce(); } },
    { BNeprPrior, Symbol::Up, "Ctrl+šipka=Skok na předchozí nepřidělenou práci",
      [this](TComponent*) { JumpToFreeThesis(-1); } },
    { BNeprNext, Symbol::Down, "Ctrl+šipka=Skok na další nepřidělenou práci",
      [this](TComponent*) { JumpToFreeThesis(1); } },
  };
  for (const auto& [tool, symbol, hint, click] : tools) {
    tool.SetSymbol(symbol);
    tool.SetHint(hint);
    tool.OnClick = click;
  }
  BNova.OnClick = [this](TComponent*) { OpenThesisEditor({}); };
  // The sender decides: BProhl opens the thesis for reading, while BOprava and a double click
  // allow editing where MayEditRow agrees. The test of BProhl keeps a double click in an empty
  // list from reading a missing row.
  BProhl.OnClick = BOprava.OnClick = gDipl.OnDblClick = [this](TComponent* sender) {
    if (!BProhl.Enabled()) return Beep();
    OpenThesisEditor({ .Thesis = QDipl["DID"].AsInt(), .Editable = sender != &BProhl && MayEditRow() });
  };
  ON(BKopie, Click);
  ON(BZrusit, Click);
  ON(BPridelit, Click);
  OnKeyDown = [this](TComponent*, KeyStroke& key) {
    // Enter counts in the grid alone, the other keys anywhere in the window. F5 works through the
    // handler, so it also serves when TFil3 is hidden and TFil3Temp is shown.
    const Event command = key.Code == keyEnter && ActiveControl == &gDipl ? gDipl.OnDblClick
                          : key.Code == keyF5                             ? TFil3.OnClick
                          : key.Code == keyF6                             ? TZobrazFT.OnClick
                          : key.Code == keyUp && key.Ctrl                 ? BNeprPrior.OnClick
                          : key.Code == keyDown && key.Ctrl               ? BNeprNext.OnClick
                                                                          : Event();
    if (!command) return;
    // The key is cleared even when the command is then skipped. The grid is passed as the sender,
    // so Enter acts as a double click does and may open the thesis for editing.
    const bool twice = std::exchange(key.Code, 0) == keyEnter && IsSecondClick();
    if (!twice) command(&gDipl);  // else the Enter that has saved a thesis would open it for the next one's texts
  };
}

void TDiplGrid::TFil3Click(TComponent*) {
  // The filter dialog takes its table from this shared variable; the guard puts the former one
  // back on each way out, also after an exception.
  const tCo table = std::exchange(FilterTable, tbDIPL);
  const auto restore = qScopeGuard([table] { FilterTable = table; });
  if (OpenFilterDialogFixedTable()) ReloadThesesList();
}

void TDiplGrid::JumpToFreeThesis(int direction) {
  const auto isFree = [this](int row) {
    const Dataset::RowScope scope(QDipl, row);
    return QDipl["DIDENT"].IsNull();
  };
  // Starts beside the current row and does not wrap: from row 5 upwards it tries 4, 3 and so on to
  // 0, then only sounds.
  for (int row = QDipl.Row() + direction; row >= 0 && row < QDipl.Count(); row += direction) {
    if (isFree(row)) return QDipl.GoTo(row);
  }
  Beep();
}

void TDiplGrid::OpenThesisEditor(const ThesisOpening& opening) {
  const auto record = [](int thesis) { return "DIPL " + QString::number(thesis); };
  if (opening.Editable && opening.Copy == ThesisCopy::None) HearSaved(record(opening.Thesis));
  const int saved = EditThesis(opening);
  // 0 means that nothing was saved, so the list keeps its rows and position.
  if (!saved) return;
  SavedRecord = record(saved);
  ReloadThesesList(saved);
}

void TDiplGrid::BKopieClick(TComponent*) {
  if (IsOtherFacultysThesis(QDipl)) throw Error("Nelze kopírovat práce cizí fakulty");
  OpenThesisEditor({ .Thesis = QDipl["DID"].AsInt(), .Copy = ThesisCopy::Offer });
}

void TDiplGrid::BZrusitClick(TComponent*) {
  if (IsOtherFacultysThesis(QDipl)) throw Error("Nelze zrušit práci cizí fakulty");
  if (!QDipl["DIDENT"].IsNull()) throw Error("Nelze zrušit přidělenou práci");
  if (!AskYesNo("Zrušit vybranou práci", true)) return;
  const int row = QDipl.Row();
  Attempt([this] {
    const QVariantMap thesis{ { "DID", QDipl["DID"].Value() } };
    const QString failure = "Nepodařilo se zrušit vybranou práci";
    DbTransaction together;
    // The condition on DIDENT repeats the test above for a student assigned since the list was
    // loaded. The thesis itself goes first: when no row is deleted, the error leaves before its
    // dependent rows are touched.
    if (Change("delete from DIPL where DID = :DID and DIDENT is null", thesis, failure) == 0)
      throw Error("Nelze zrušit přidělenou práci");
    for (const QString table : { "DIPL_ANOTACE", "DIPLOBOR", "DIPLRESIT" })
      Change("delete from " + table + " where DID = :DID", thesis, failure);
    together.Commit();
  });
  ReloadThesesList();
  // Goes to the row above the deleted one: from row 4 to 3, from row 0 to 0. BProhl is enabled
  // only when the list has rows, and without any the upper limit would be -1, below the lower one.
  if (BProhl.Enabled()) QDipl.GoTo(std::clamp(row - 1, 0, QDipl.Count() - 1));
}

// ---- the assignment

static const QString kTaken = "Práce je již přidělena jinému studentovi!";

static bool TypeFitsKind(const QString& type, const QString& kind) {
  if (IsOneOf(type, "BM")) return kind == "B";
  if (type == "D") return IsOneOf(kind, "MNR");
  if (type == "G") return kind == "R";
  if (type == "I") return IsOneOf(kind, "DR");
  // A type not named above fits any kind. "Z" is the exception: it is refused for the five kinds
  // listed here and passes for others.
  return type != "Z" || !IsOneOf(kind, "BDMNR");
}

bool TDiplGrid::CheckThesisTypeAndFaculty() {
  const QString type = QDipl["DTYP"].Text();
  // For a study the type must fit its kind; an applicant can ask only for type "I", and only for
  // kind "D".
  if (faculties_.contains(QDipl["DFAK"].Text()) &&
      (study_ ? TypeFitsKind(type, teachers_.Kind) : type == "I" && teachers_.Kind == "D"))
    return true;
  ShowMsg(QString(study_ ? "Studentovi" : "Uchazeči") +
          " nelze přidělit tuto studentskou práci - špatný typ práce nebo fakulta.");
  return false;
}

bool TDiplGrid::CheckForStudy(DiplomaField& field) {
  const int thesis = QDipl["DID"].AsInt();
  RefuseWhoHasLeft(study_);
  // The thesis's own field is the starting value and stays for type "Z", which skips the check;
  // for other types the checked field replaces it.
  field = { QDipl["DNOBOR"].Text() };
  if (QDipl["DTYP"].Text() != "Z") {
    const std::optional<DiplomaField> found = CheckThesisDiplomaField(ThesisStep::Assign, study_, field.Code);
    if (!found) return false;
    field = *found;
  }
  if (HasOtherFinalThesis(study_, QDipl)) throw Error("Student má již přiřazenou závěrečnou nearchivovanou práci.");
  if (IsDuplicateThesisTitle({ QDipl["DNAZEV"].Text(), QDipl["DFAK"].Text(), QDipl["DTYP"].Text(), thesis }) &&
      !AskYesNo("Studijní práce má duplicitní název.\r\nChcete práci přesto přidělit", true))
    return false;
  // Printing comes last, so that nothing is printed when an earlier check or the user's answer
  // stops the assignment. Its result also decides whether the assignment goes on.
  return PrintThesisAssignment(thesis, study_, AssignmentPrints::Any);
}

void TDiplGrid::StoreAssignment(const DiplomaField& field) {
  QStringList changes;
  QVariantMap values{ { "DID", QDipl["DID"].Value() } };
  // Each column gets a parameter of the same name: set("DFST", form_) adds "DFST = :DFST" and the
  // value under that key.
  const auto set = [&](const QString& column, const QVariant& value) {
    changes << column + " = :" + column;
    values[column] = value;
  };
  // Keeps what the thesis already has: a date in DDZADANO stays, and an empty one gets the new
  // value. Nvl decides in the database, so a value saved since the list was loaded is respected
  // too.
  const auto setIfEmpty = [&](const QString& column, const QVariant& value) {
    changes << column + " = Nvl(" + column + ", :" + column + ")";
    values[column] = value;
  };
  const QString faculty = QDipl["DFAK"].Text();
  const bool doctoral = teachers_.Kind == "D";
  if (study_) {
    const bool dissertation = doctoral && QDipl["DTYP"].Text() == "I";
    set("DIDENT", study_);
    set("DZAMEK", "Z");
    set("DDPOTVRZENO", Clock().date());
    setIfEmpty("DDPRIHLASEN", Clock().date());
    setIfEmpty("DDZADANO", Clock().date());
    // A dissertation always takes the checked field; other theses take it only where the faculty's
    // parameter says so.
    if (dissertation || GetFacultyParams(faculty).pmKDNObor) set("DNOBOR", field.Code);
    if (dissertation && !field_.isEmpty()) set("DOBOR", field_);
  }
  // Not tied to study_: a doctoral applicant's supervisor and consultant are filled in as well.
  if (doctoral && IsFeatureOn(Feature::DatedSupervisors)) {
    if (!teachers_.Supervisor.isEmpty()) setIfEmpty("DVEDOUCI", teachers_.Supervisor);
    if (!teachers_.Consultant.isEmpty()) setIfEmpty("DKONZULT1", teachers_.Consultant);
    if (SameCode(Settings().ThesisDepartmentFaculty, faculty) && !department_.isEmpty()) set("DUSTAV", department_);
  }
  // Only a form that is already filled and differs is corrected; an empty DFST stays empty.
  if (!QDipl["DFST"].IsNull() && QDipl["DFST"].Text() != form_) set("DFST", form_);
  // Must stand before DKDO is added, since the list would not be empty after that.
  if (changes.isEmpty()) return;  // an application only names the thesis that it asks for
  set("DKDO", CurrentLogin);

  DbTransaction together;
  if (study_) {  // two offices that give one study a thesis wait for each other here
    Value("select SIDENT from STUDIUM where SIDENT = :ID for update", { { "ID", study_ } });
    // Both tests already ran in CheckForStudy, but since then the user may have spent time on
    // questions and prints. Only now, with the study's row locked, do their answers hold until the
    // commit.
    RefuseWhoHasLeft(study_);
    if (HasOtherFinalThesis(study_, QDipl)) throw Error("Student má již přiřazenou závěrečnou nearchivovanou práci.");
  }
  // The lock keeps type and faculty unchanged until the update. A thesis deleted meanwhile gives
  // no row here and is caught below, where the update changes nothing.
  QueryRows now = Rows("select DTYP, DFAK from DIPL where DID = :DID for update", { { "DID", values["DID"] } });
  for (const char* column : { "DTYP", "DFAK" }) {  // they were checked in the listed row
    if (!now.Empty() && now[column].Text() != QDipl[column].Text()) throw Error("Práci mezitím změnil jiný uživatel.");
  }
  // The condition on DIDENT lets the first of two assignments win; the second changes 0 rows and
  // fails instead of overwriting the student.
  if (Change("update DIPL set " + changes.join(", ") + ", DDT = sysdate where DID = :DID and DIDENT is null", values,
             "Chyba při přidělování studentské práce (DIPL)") == 0)
    throw Error(kTaken);
  if (study_) {
    Change("delete from DIPLOBOR where DID = :DID", { { "DID", values["DID"] } },
           "Chyba při přidělování studentské práce (DIPLOBOR)");
    StoreDiplomaField(study_, field);
    TakePassedDefence(study_);
  }
  together.Commit();
}

void TDiplGrid::BPridelitClick(TComponent*) {
  const int thesis = QDipl["DID"].AsInt();
  if (!QDipl["DIDENT"].IsNull()) throw Error(kTaken);
  if (IsHandedInThesis(thesis)) throw Error("Práci už odevzdal nebo obhajoval jiný student.");
  DiplomaField field;
  // Evaluated from left to right and stopped at the first refusal, so CheckForStudy, which may ask
  // and print, comes after the others. Applicants skip it, and field then stays empty.
  if (!CheckThesisTypeAndFaculty() || !CheckThesisLimits(thesis, ThesisStep::Assign) ||
      !CheckThesisSupervisorMatch(QDipl, teachers_) || (study_ && !CheckForStudy(field)))
    return;
  try {
    StoreAssignment(field);
  } catch (const Error& error) {
    ShowMsg(error.Text + "\r\nPřidělení studentské práce se nezdařilo");
    // The failure may come from another user's change, so the list is loaded again and the window
    // stays open for another choice.
    return ReloadThesesList(thesis);
  }
  // Also set for an applicant for whom nothing was stored: the caller learns from it which thesis
  // he asks for.
  Assigned = thesis;
  ModalResult = mrOk;
}

int ShowThesesGrid(const ThesisTarget& target) {
  if (target.Row) BackupFiltersAndSorts();  // a filter that helps to find the thesis does not outlive the window
  // Declared before the window, so it runs after the window is gone, also when the window ends
  // with an exception.
  const auto restore = qScopeGuard([&] {
    if (target.Row) Attempt(RestoreFiltersAndSorts);
  });
  TDiplGrid window(target);
  window.ShowModal();
  return window.Assigned;
}

static const Picture picture("DiplGrid", [](const QString&) { return new TDiplGrid({}); });
