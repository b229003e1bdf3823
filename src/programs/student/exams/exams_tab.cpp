/*
 * Builds the examinations tab of the student window and ties its grid to the dataset QZkous. The
 * squares of the legend double as the source of the cell colours, which depend on plan, results,
 * paid terms and marks. A change of the current row leads to ShowCommands, which enables the
 * buttons that fit it. An edit runs through the dataset events in turn: AfterInsert or AfterEdit
 * remembers the old state, BeforePost checks the reach and signs, AfterPost writes the history
 * from what was remembered.
 */
#include "programs/student/exams/exams_tab.h"

#include "common/forms/grid_columns_and_drawing.h"
#include "common/sql/row_helpers.h"
#include "common/sql/sql_execution.h"
#include "common/test_mode.h"
#include "common/text/text_functions.h"
#include "domain/checks/requisites.h"
#include "domain/codelists/code_list_metadata.h"
#include "domain/filters/filter_slots.h"
#include "domain/letters/student/student_confirmations.h"
#include "domain/rules/study_codes.h"
#include "programs/student/exams/exam_grid_columns.h"
#include "programs/student/exams/exam_marks.h"
#include "programs/student/exams/exam_query.h"
#include "programs/student/exams/exam_tab_rules.h"
#include "programs/student/record/history_editor.h"
#include "programs/student/window/main_window.h"
#include "programs/student/window/study_datasets.h"
#include "programs/student/window/study_tabs.h"
#include "shell/form_edit_modes.h"
#include "shell/message_window.h"
#include "shell/organisation_settings.h"
#include "shell/rights.h"
#include "shell/role_reach.h"

ExamsTab::ExamsTab() {
  GZkous.SetDataSource(&SZkous);
  BZkUpSem.SetHint("Předchozí semestr");
  BZkDownSem.SetHint("Další semestr");
  BZkUpSem.SetSymbol(Symbol::Up);
  BZkDownSem.SetSymbol(Symbol::Down);
  QZkous.UpdatedTable = "ZKOUS";
  QZkous.GuardedColumns = { "ZVYSL", "ZSPLSEM" };  // they decide whether an examination may be moved or recognised
  DBTZKdo.DataField = "ZKDO";
  DBTZDT.DataField = "ZDT";
  for (TDBText* who : { &DBTZKdo, &DBTZDT }) who->SetDataSource(&SZkous);
  SetVisible({ LBzkousky, BZkLadeniVisible, bTerminZkHist, bZkPDFSylabus, bZkPDFAkredit, btnPRSE }, false);
  const QString virtualSubjects =
      AtInstallation(Settings().InstallationB) ? "\r\n(sloupec \"Předmět\"): Virtuální povinně volitelný" : "";
  // CellColour takes its colours from these squares through Ground(), so a change here recolours
  // the grid as well. ExamsPage lists the squares again for the layout, and a new one has to be
  // added in both places.
  SetLegend(
      { { shLegZk01, Color::Rgb(163, 205, 204), "(sloupec \"Roč.\"): Povinně volitelný" + virtualSubjects },
        { shLegZk02, Color::Rgb(222, 207, 192), "(sloupec \"Roč.\"): Povinný" },
        { shLegZk03, clMoneyGreen,
          "(sloupec \"Výsl\"): Rekvizity předmětu se nekontrolují\r\n(sloupec \"Body\"): Splněn semestr\r\n(sloupec \"Kód\"): Splněn celý předmět" },
        { shLegZk04, Color::Rgb(255, 238, 230),
          "(sloupec \"Výsl\"): Obarvení výsledku pro přehlednost\r\n(sloupec \"Předmět\"): Opraveno ověřovací zkouškou" },
        { shLegZk05, Color::Rgb(255, 128, 64),
          "(sloupec \"TZ\" a \"TZk\"): Existuje propadlý termín\r\n(sloupec \"Předmět\"): Chyba dat: oprava ověřovací zkouškou je možná jen u \"trojky\"" },
        { shLegZk17, clSkyBlue, "(sloupec \"Datum\"): Alespoň jeden zápočet/zkouška je distanční" },
        { shLegZk06, Color::Rgb(255, 255, 192), "(sloupec \"Předmět\"): Obarvení státnicových předmětů" },
        { shLegZk07, Color::Rgb(128, 128, 64), "(sloupec \"Body\"): Uznaný semestr" },
        { shLegZk08, Color::Rgb(88, 160, 88), "(sloupec \"Body\", \"Kód\"): Splněno jinak" },
        { shLegZk09, Color::Rgb(224, 224, 224), "(sloupec \"Akr-sem\"): Zamčený záznam" },
        { shLegZk15, clYellow, "(sloupec \"Zn\"): Sloupec lze opravit přímo v gridu" },
        { shLegZk16, clAqua, "Vybraný záznam" },
        { shLegZk10, Color::Rgb(98, 113, 242), "(sloupec \"Typ\"): Zaplacený termín zápočtu", RetakeTermsConfigured },
        { shLegZk11, Color::Rgb(32, 52, 236), "(sloupec \"Typ\"): Zaplacený vyčerpaný termín zápočtu",
          RetakeTermsConfigured },
        { shLegZk12, Color::Rgb(248, 107, 129), "(sloupec \"Typ\"): Zaplacený termín zkoušky", RetakeTermsConfigured },
        { shLegZk13, Color::Rgb(243, 33, 86), "(sloupec \"Typ\"): Zaplacený vyčerpaný termín zkoušky",
          RetakeTermsConfigured },
        { shLegZk14, Color::Rgb(238, 154, 248), "(sloupec \"Typ\"): Zaplacený termín zápočtu a zkoušky",
          RetakeTermsConfigured } });
}

Item ExamsTab::ExamsPage() {
  return In(TSZkousky("Zkoušky"), { In(sbZkousky, {
    In(PanelFTzkous,
       { Row({ Label("Filtr:"), LzkousF, Label("Třídění:"), LzkousT, Spring, LZamSkrSem, LZamekZapis, LZamekZapisKdy,
               bZamekZapis("Odemknout") }) }),
    Fill(Row({
      Fill(Col({ Fill(GZkous), LBzkousky })),
      In(PanelZk, {
        bZapisWeb("Předměty zapsané po webu"), bZapisZkHist("Historie zápisů výsledků"),
        bRLHist("Historie přihl./odhl. RL"), bTerminZk("Seznam termínů"), bTerminZkHist("Historie termínů  "),
        bPov1("Kde je předmět použit"), bZobrazRozvrh("Zobrazit rozvrh studenta"),
        bObsahSPlanu("Obsah studijního plánu"), bObsahISP("Obsah ISP"), TZkRozvSt("&Zapsat rozvrh"),
        TZkSplCelk("Přepočítat celkové plnění"), bZkPDFSylabus("Tisk PDF označ. předmětů"),
        bZkPDFAkredit("Akreditace označ. předmětů"), bDalsiPokusZZ("Mimořádný pokus zápočtu"),
        bDalsiPokusZK("Mimořádný pokus zkoušky"), bMailSZ("E-mail před SZ"), btnPRSE("Praktická sestra"),
        BZkLadeniVisible("Označené zkoušky") }) })),
    In(PZkUcit, {
      Flow({ BZkUpSem, LSemestr("semestr"), BZkDownSem, TSplnil("&Body+splnil  "), TPrumBody("P&rům,body,3"),
             TZkUznat("Uznat"), TChybiANazev("Chybí angl. název"), TSplnilPov("Splněno jinak") }),
      Row({ LKamZkousky("Kam nové zkoušky:"), LZkKam, LDuvodUznani("Důvod uznání zkoušky:"), LUDuvod, Spring, DBTZKdo,
            DBTZDT }) }),
    In(pLegZkous, { Legend({ Label("Barvy:"), shLegZk01, shLegZk02, shLegZk03, shLegZk04, shLegZk05, shLegZk17,
                             shLegZk06, shLegZk07, shLegZk08, shLegZk09, shLegZk15, shLegZk16, shLegZk10, shLegZk11,
                             shLegZk12, shLegZk13, shLegZk14 }) }) }) });
}

// ---- marked examinations

QString ExamsTab::PopisPredmetu() { return QZkous["ZSEM"].Text().left(1) + PadOrCut(FStudent->CurrentKey(), 10); }

// A true answer leaves the position of the found line in FoundItemIndex, which TurnMark uses at
// once to remove it, so no other search may come between. An empty list answers false without a
// search.
bool ExamsTab::IsExamMarked() { return LBzkousky.Count() > 0 && FindPrefixInList(LBzkousky.Items(), FStudent->klic()); }

static void TurnMark(TFStudent& f) {
  if (!f.QZkous.Active() || f.QZkous.Empty()) return;
  if (f.IsExamMarked()) {
    f.LBzkousky.Remove(FoundItemIndex);
  } else {
    MarkCurrentExam();
  }
  FocusExamGrid();
  f.GZkous.Repaint();
}

static void GoToMarked(TFStudent& f) {
  const QString line = f.LBzkousky.SelectedItem();
  if (line.isEmpty()) return;
  // klic() is taken from the current row, so the rows are made current one after another until the
  // marked line begins with their key. If the row is no longer loaded, the last one is chosen.
  const Dataset::Hold hold(f.QZkous);
  for (int row = 0; row < f.QZkous.Count(); ++row) {
    const Dataset::RowScope scope(f.QZkous, row);
    if (line.startsWith(f.klic())) return f.QZkous.GoTo(row);
  }
  f.QZkous.Last();
}

static void RemoveMarked(TFStudent& f, KeyStroke& key) {
  const int index = f.LBzkousky.ItemIndex();
  if (key.Code != keyDelete || !key.Plain() || index < 0) return;
  f.LBzkousky.Remove(index);
  // Keeps the selection at the same place or moves it to the new last line: after removing index 2
  // of 3 it is 1, after removing the sole line -1.
  f.LBzkousky.SetItemIndex(std::min(index, f.LBzkousky.Count() - 1));
  f.GZkous.Repaint();
  key.Code = 0;
}

// ---- what may be written

// The menu item only says that the role may look at results.
static bool MayFillResults(TFStudent& f) { return f.MZkVyplnovani.Enabled() && CurrentRights.MayWrite(tbZKOUS); }

// Of all fields just the listed ones stay open, and only for a role that may fill in results. ZKDO
// and ZDT are among them because SignRow sets them before each post.
void ExamsTab::ZkNastavZapis() {
  static const QStringList writable = { "ZSIGNR", "ZSPLSEM", "ZKDO", "ZDT", "ZZACOU", "ZPUVDATUM" };
  const bool filling = MayFillResults(*FStudent);
  for (Field* field : QZkous.Fields())
    field->ReadOnly = field->Calculated || !filling || !writable.contains(field->Name);
}

// Opens all but the calculated fields. It lasts until ZkNastavZapis closes them again, for
// instance when the tab is next opened.
void ExamsTab::ZkPovolZapis() {
  for (Field* field : QZkous.Fields()) field->ReadOnly = field->Calculated;
}

// ---- colours of the cells

bool IsFulfilledOtherwise(const QString& study, const QString& subject) {
  // The first item of the list is the study it belongs to, the others begin with a subject code
  // before an asterisk: "123", "ABC*x" answers true for study 123 and subject ABC. The test for an
  // empty study matters with an empty list, where value(0) equals it and begin() + 1 would lie
  // past the end.
  if (FulfilledOtherwiseList.value(0) != study || study.isEmpty()) return false;
  return std::any_of(FulfilledOtherwiseList.begin() + 1, FulfilledOtherwiseList.end(),
                     [&](const QString& line) { return line.section('*', 0, 0) == subject; });
}

static Color PlanKindColour(TFStudent& f, const QString& subject, Color otherwise) {
  const QChar kind = PlanSubjectKinds.value(subject);
  if (kind == 'A') return f.shLegZk02.Ground();
  return kind == 'B' ? f.shLegZk01.Ground() : otherwise;
}

static bool StandsForThree(const QString& result) {
  return !result.isEmpty() && result[0] >= '1' && result[0] <= 'F' &&
         StudyFacultyParams.pmZkPrepocetStip[result[0]] == 3;
}

// Paid terms: none, granted, or used up; for the course credit and for the examination.
static Color PaidTermColour(TFStudent& f) {
  // Null becomes -1, no paid term. The pair of zeros is tested before the general case of both:
  // credit 0 with examination 0 gives shLegZk14, credit 0 with examination 1 gives shLegZk11,
  // examination 0 alone gives shLegZk12.
  const auto term = [&](const char* column) { return f.QZkous[column].IsNull() ? -1 : f.QZkous[column].AsInt(); };
  const int credit = term("ZREPAZ"), exam = term("ZREPAK");
  if (credit == 0 && exam == 0) return f.shLegZk14.Ground();
  if (credit >= 0 && exam >= 0) return f.shLegZk11.Ground();
  if (credit >= 0) return credit == 0 ? f.shLegZk10.Ground() : f.shLegZk11.Ground();
  if (exam >= 0) return exam == 0 ? f.shLegZk12.Ground() : f.shLegZk13.Ground();
  return clWhite;
}

// White: the grid draws the cell as it does all others.
static Color CellColour(TFStudent& f, const QString& column) {
  // A column whose rule ends in white, such as ZROC, does not turn aqua for a marked row, while
  // ZZKPOKUSY or CDATUM fall through to the last line when their rule does not apply. In ZVYSL a
  // mark shows by the missing colour instead.
  Dataset& exam = f.QZkous;
  const auto text = [&](const char* name) { return exam[name].Text(); };
  const auto is = [&](const char* name, const char* value) { return text(name) == value; };
  const auto otherwise = [&] {
    return IsFulfilledOtherwise(text("ZIDENT"), text("ZPOVINN")) ? f.shLegZk08.Ground() : Color(clWhite);
  };
  const OrganisationSettings& settings = Settings();

  if (column == "ZROC") {
    if (AtInstallation(settings.SubjectLetterVInstallation))
      return GetCharAt(text("ZPOVINN"), 7) == 'V' ? f.shLegZk01.Ground() : Color(clWhite);
    return PlanKindColour(f, text("ZPOVINN"), IsTestMode() ? Color::Rgb(188, 223, 157) : Color(clWhite));
  }
  if (column == "ZVYSL") {
    if (!exam["ZUZNANEREQ"].IsNull()) return f.shLegZk03.Ground();
    return f.IsExamMarked() ? Color(clWhite) : f.shLegZk04.Ground();
  }
  if ((column == "ZZKPOKUSY" || column == "ZZAPPOKUSY") && exam[column].Text().size() > 1) return f.shLegZk05.Ground();
  if (column == "CDATUM" && (exam["DISTZK"].AsInt() > 0 || exam["DISTZAP"].AsInt() > 0)) return f.shLegZk17.Ground();
  if (column == "PREDMET") {
    if (AtInstallation(settings.InstallationB) && text("ZPOVINN").startsWith('Y')) return f.shLegZk01.Ground();
    // Without a verification the first character of the type decides; the null test before it
    // keeps [0] off an empty text. With one, the result must stand for three, else the cell takes
    // the colour that the legend explains as a data fault.
    if (exam["ZOVERIL"].IsNull())
      return !exam["ZTYP"].IsNull() && QString("1DIM").contains(text("ZTYP")[0]) ? f.shLegZk06.Ground()
                                                                                 : Color(clWhite);
    return StandsForThree(text("ZVYSL")) ? f.shLegZk04.Ground() : f.shLegZk05.Ground();
  }
  if (column == "ZBODY")
    return is("ZSPLSEM", "S") ? f.shLegZk03.Ground() : is("ZSPLSEM", "U") ? f.shLegZk07.Ground() : otherwise();
  if (column == "CPOVINN") return is("ZSPLCELK", "S") ? f.shLegZk03.Ground() : otherwise();
  // The same test as in KeepHistory: rows shown grey are those whose changes go into the history.
  if (column == "CSKRSEM")
    return IsOnOrAfterYearSemester(f.QStud1["SZAMSKRSEM"].Text(), text("ZSKR2"), text("ZSEM")) ? f.shLegZk09.Ground()
                                                                                               : Color(clWhite);
  if (column == "CTYP") return PaidTermColour(f);
  if (column == "ZSIGNR" && MayFillResults(f)) return clYellow;
  return f.IsExamMarked() ? Color(clAqua) : Color(clWhite);
}

static void ShowCell(TFStudent& f, Field& field, CellStyle& style) {
  if (const Color ground = CellColour(f, field.Name); ground != Color(clWhite)) DrawColoredCell(field, style, ground);
}

// ---- the current examination

static void ShowCommands(TFStudent& f) {
  Dataset& exam = f.QZkous;
  // Data changes also arrive while the examinations are not ready, while another tab is in front
  // and during an edit. The buttons then keep their state, and the follower below makes up for it
  // when the tab is opened.
  if (!f.ExamsReady || f.SNotes.ActivePage() != &f.TSZkousky || !exam.Active() || exam.Editing()) return;
  const auto text = [&](const char* name) { return exam[name].Text(); };
  // An empty ZNSEM reads as 0 and is raised to 1. Type "ZK" with ZNSEM 2 gives K, so the buttons
  // follow the part shown and not the whole subject.
  const QChar kind = GetCharAt(text("ZTYP"), std::max(1, exam["ZNSEM"].AsInt()));
  const bool ofStudyEnd = IsStudyEndExam(kind);
  EnableAllowed({ f.bMailSZ }, ofStudyEnd && text("ZSPLSEM") == "N");
  // For the course credit an empty ZZAPSPLSEM counts like N, whereas the examination further down
  // needs a clear N: the empty, undecided answer of ExamResultState leaves its button disabled.
  EnableAllowed({ f.bDalsiPokusZZ },
                !ofStudyEnd && IsOneOf(kind, "#*HQXZ") && (exam["ZZAPSPLSEM"].IsNull() || text("ZZAPSPLSEM") == "N"));
  const ExamAttempts attempts{ .Types = text("ZTYP"),
                               .Part = text("ZNSEM"),
                               .Result1 = text("ZKVYSL1"),
                               .Result2 = text("ZKVYSL2"),
                               .Result3 = text("ZKVYSL3") };
  EnableAllowed({ f.bDalsiPokusZK }, !ofStudyEnd && IsOneOf(kind, "#*BFKSX") && ExamResultState(attempts) == "N");
  if (!f.btnPRSE.Visible()) return;
  f.btnPRSE.Hint = text("CPOVINN");
  EnableAllowed({ f.btnPRSE }, text("ZSPLCELK") == "S");
}

// ---- edits and the history of locked examinations

namespace {
struct ExamEdit {  // of the row in edit
  bool Inserting = false;
  int Credits = 0;
  QString Fulfilment = {};
};
// Filled by AfterInsert or AfterEdit and read in AfterPost, when the dataset holds just the new
// values. Each start replaces the whole record, so nothing is left of an earlier edit.
ExamEdit edit;
}  // namespace

// A failure is reported but not passed on, so BeforePost goes on and the row can be stored without
// the new signature.
static void SignRow(TFStudent& f) {
  try {
    f.QZkous["ZKDO"].Set(CurrentLogin);
    f.QZkous["ZDT"].Set(GetServerDateTime());
  } catch (const Error& error) {
    ShowMsg("Chyba: " + error.Text);
  }
}

// Notes what changed in an examination of the locked period. Inserting comes first, then credits,
// then a switch between fulfilled and recognised; an edit leaves at most one row, so a change of
// credits from 5 to 3 is noted as "Původní body: 5" without regard to ZSPLSEM.
static void KeepHistory(TFStudent& f) {
  Dataset& exam = f.QZkous;
  const auto text = [&](const char* name) { return exam[name].Text(); };
  const QString subject = text("ZPOVINN"), kind = subject + " " + GetCharCodeName(text("ZTYP"), "ZTYP", 1);
  const bool locked = IsOnOrAfterYearSemester(f.QStud1["SZAMSKRSEM"].Text(), text("ZSKR2"), text("ZSEM"));
  int written = -1;
  const auto write = [&](const QString& subkind, const QString& description, const QString& info = {}) {
    written = InsertExamHistoryRow({ .Study = text("ZIDENT"),
                                     .Subkind = subkind,
                                     .Description = description,
                                     .Info = info.isEmpty() ? text("ZSKR") + "/" + text("ZSEM") : info,
                                     .YearOfStudy = text("ZROC") });
  };
  if (edit.Inserting) {
    // Only the first part writes the "+" entry, so a subject of two semesters appears once, with
    // both type names joined by a slash. The note on recognition below is written whether the row
    // is locked or not.
    const QString second = text("ZTYP").size() > 1 ? "/" + GetCharCodeName(text("ZTYP"), "ZTYP", 2) : "";
    if (locked && text("ZNSEM") == "1") write("+", kind + second);
    if (!f.PendingRecognitionNote.isEmpty())
      write("3", kind + " neopakovatelný, splněn za 3", f.PendingRecognitionNote);
  } else if (locked && exam["ZBODY"].AsInt() != edit.Credits) {
    write("B", subject + " Původní body: " + QString::number(edit.Credits));
  } else if (locked && text("ZVYSL") != "U") {
    // Only S to U and back counts; N to S leaves no entry. The old state follows from the new one:
    // S now means that it was recognised before.
    const QString now = text("ZSPLSEM");
    if ((edit.Fulfilment == "S" && now == "U") || (edit.Fulfilment == "U" && now == "S"))
      write("U", subject + " Původně:" + (now == "S" ? "uznáno" : "neuznáno"));
  }
  if (written < 0) return;
  BuildHistoryQuery();
  ShowStudyHistoryAt(written);
  CurrentFilters[tbHIST].Zmeneno = false;
}

// ---- the locked enrolment in advance

void ExamsTab::ZkNastavZamekZapis() {
  Dataset& list = FStudent->QStudVyber;
  const bool listed = list.Active() && !list.Empty();
  QString locked;
  if (listed && StudyFacultyParams.pmZamekZapis) {
    Query last;
    // Year and semester joined as text sort by time, so max gives the latest locked period, such
    // as 20241. Without a locked row max returns null, the text stays empty, and labels and button
    // are hidden.
    last.SetSql("select max(PZSKR || PZSEMZAC) SKRSEM from PZAPIS where PZSIDENT = :STUDY and PZZDROJ = 'T'");
    last.Params["STUDY"].Value = list["SIDENT"].AsInt();
    if (ExecQuery(last, { .Caption = "Chyba (zjišťování zamčeného předběžného zápisu)" }))
      locked = last["SKRSEM"].Text();
  }
  const int year = locked.left(4).toInt(), current = StudyFacultyParams.pmAktSkr;
  LZamekZapis.SetText("Zamčený předb. zápis k:");
  // 20241 becomes 2024-1. UnlockEnrolment reads the period back from this text by its first four
  // characters and its last one, so the form must stay as it is.
  LZamekZapisKdy.SetText(locked.isEmpty() ? "" : QString::number(year) + "-" + locked.mid(4, 1));
  for (TControl* label : { &LZamekZapis, &LZamekZapisKdy }) label->SetVisible(!locked.isEmpty());
  bZamekZapis.SetVisible(!locked.isEmpty() && (year == current || year == current + 1));
  btnPRSE.SetVisible(listed && MayQualifyAsNurse(StudyFaculty, list["SDRUH"].Text(), list["SROC"].AsInt()));
}

static void UnlockEnrolment(TFStudent& f) {
  const QString year = f.LZamekZapisKdy.Text().left(4), semester = f.LZamekZapisKdy.Text().right(1),
                period = year + "-" + semester;
  if (!AskYesNo("Odemknout předběžný zápis pro období " + period, true)) return;
  Query unlock;
  // Clears the source for the shown period alone. An older lock, if there is one, then appears
  // when ZkNastavZamekZapis looks again.
  unlock.SetSql(
      R"(
        update PZAPIS
           set PZZDROJ = null
         where PZSIDENT = :STUDY and PZZDROJ is not null and PZSKR = :SKR and PZSEMZAC = :SEM)");
  unlock.Params["STUDY"].Value = f.CurrentKey();
  unlock.Params["SKR"].Value = year;
  unlock.Params["SEM"].Value = semester;
  if (ExecQuery(unlock, { .Execute = true, .Caption = "Chyba (odemykání předběž. zápisu " + period + ")" }))
    f.ZkNastavZamekZapis();
}

// The tab may be opened on examinations that were read while another one was active.
static const StudyFollower follower([](StudyEvent event) {
  if (event != StudyEvent::Tab || FStudent->SNotes.ActivePage() != &FStudent->TSZkousky || FStudent->QZkous.Editing())
    return;
  FStudent->ZkNastavZapis();
  ShowCommands(*FStudent);
});

static const StudentCommands commands([](TFStudent& f) {
  SetupExamGridFields(f.QZkous, f.GZkous);
  // The map is global and would otherwise keep the kinds of a plan loaded for an earlier window.
  PlanSubjectKinds.clear();
  f.GZkous.SetEditing(true);
  f.GZkous.OnCellStyle = [&f](Field& field, CellStyle& style) { ShowCell(f, field, style); };
  f.GZkous.OnDblClick = [&f](TComponent*) { TurnMark(f); };
  f.GZkous.OnKeyDown = [&f](TComponent*, KeyStroke& key) {
    if (key.Code != keySpace || !key.Ctrl) return;
    TurnMark(f);
    key.Code = 0;
  };
  f.LBzkousky.OnClick = [&f](TComponent*) { f.LBzkousky.SetVisible(true); };
  f.LBzkousky.OnDblClick = [&f](TComponent*) { GoToMarked(f); };
  f.LBzkousky.OnKeyDown = [&f](TComponent*, KeyStroke& key) { RemoveMarked(f, key); };
  f.BZkLadeniVisible.OnClick = [&f](TComponent*) { f.LBzkousky.SetVisible(!f.LBzkousky.Visible()); };
  f.bZamekZapis.OnClick = [&f](TComponent*) { UnlockEnrolment(f); };

  f.SZkous.OnDataChange = [&f](Field*) { ShowCommands(f); };
  f.QZkous.CalcFields = [&f] { FillExamCalcFields(f.QZkous, StudyLanguage); };
  f.QZkous.BeforeInsert = [&f] {
    // Stops rows that the grid would begin by itself; ExamAppendAllowed has to be set before a new
    // one is started.
    if (!f.ExamAppendAllowed) throw Abort();
  };
  f.QZkous.AfterInsert = [&f] {
    // Cleared at the start of an insert, so a note for KeepHistory has to be set after the new row
    // is begun and before it is posted.
    f.PendingRecognitionNote.clear();
    edit = { .Inserting = true };
  };
  f.QZkous.AfterEdit = [&f] {
    edit = { .Credits = f.QZkous["ZBODY"].AsInt(), .Fulfilment = f.QZkous["ZSPLSEM"].Text() };
  };
  f.QZkous.BeforePost = [&f] {
    if (const QString why = WhyOutOfReach(f.QZkous["ZIDENT"].Value()); !why.isEmpty()) throw Error(why);
    SignRow(f);
  };
  f.QZkous.AfterPost = [&f] { KeepHistory(f); };
  f.QZkous.BeforeDelete = [] { throw Abort(); };  // a command deletes them
});
