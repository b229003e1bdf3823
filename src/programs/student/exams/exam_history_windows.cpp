/*
 * Shows where an examination's record comes from: the sign-ups for its terms, the writing and
 * deleting of its results, and the places where its subject is used. The two histories are windows
 * of rows that set up their columns and run their query in the constructor; the caller then shows
 * them or, if there are no rows, a message. Texts that the query can't give are computed for each
 * row from code lists and from the faculties of the person who made the change. The registrations
 * at the end open the same windows with a row found in the database.
 */
#include "programs/student/exams/exam_history_windows.h"

#include "common/feature_switches.h"
#include "common/forms/rows_window.h"
#include "common/sql/statements.h"
#include "common/text/text_file_output.h"
#include "domain/checks/requisites.h"
#include "domain/codelists/code_list_metadata.h"
#include "platform/ui/pictures.h"
#include "programs/student/exams/journal_authors.h"
#include "shell/message_window.h"
#include "shell/session_state.h"

namespace {

using Titles = std::initializer_list<std::pair<const char*, const char*>>;

// Can be called repeatedly: further columns are added behind those already there, which the
// history of terms uses for its optional ones.
void AddColumns(DataGrid& grid, Titles columns) {
  for (const auto& [field, title] : columns) grid.AddColumn(field, title, 40);
}

// ---- sign-ups for terms

constexpr char kTermEvents[] = R"(
  select to_date(t.DATUM, 'YYYY-MM-DD HH24:MI:SS') KDY,
         to_date(t.ZTDATUM, 'YYYY-MM-DD HH24:MI:SS') KONANI,
         decode(t.CO, 'A', 'starý zázn.', 'F', '(F)', 'T', '(T)', t.CO) FRONTA,
         decode(t.AKTUALNI, 'A', 'aktuální', 'N', 'minulý', t.AKTUALNI) ZAZNAM,
         decode(t.KDO_LOGIN, 'WUCI', 'automat', 'STDOWNER', 'jiná změna v DB',
                nvl(trim(t.JMENO || ' ' || t.PRIJMENI), t.ALTNAZEV)) KDO_JMENO,
         decode(t.ZTSTTRM, -1, 'nenapsal', 0, 'propustka', to_char(t.ZTSTTRM)) NAVAZUJE,
         decode(t.ZTSTZAMEK, 'T', 'A', t.ZTSTZAMEK) PROPADL, decode(t.REQ, 'T', 'N', t.REQ) REKVIZITY, t.*
    from table(FCE_HISTORIE_TERMIN(:STUDY, :SUBJECT)) t
   order by t.DATUM, t.PORADI)";

// The keys are in lower case, and the code is lowered before the search, so "CHN.CAS" finds
// "chn.cas". An unknown code is shown as it came, so a new kind of event does not disappear from
// the history.
QString EventText(const QString& code) {
  static const QMap<QString, QString> texts = { { "cas", "Změna času zk." },
                                                { "chn", "Změna" },
                                                { "chn.body", "Změna výsl. písemky u KZ" },
                                                { "chn.cas", "Změna času" },
                                                { "chn.other", "Změna" },
                                                { "chn.propadly", "Nast./zruš. propadlého term." },
                                                { "chn.vysl", "Změna omluvy (T)" },
                                                { "del", "Odhlášení (T)" },
                                                { "del_fronta", "Odhl. z term. (F)" },
                                                { "f_chn.dokdy", "Nové 'Do kdy hlídat' (F)" },
                                                { "f_chn.req", "Změna rekv. (F)" },
                                                { "f_chn.other", "Kontr. rekv./update v DB" },
                                                { "f_del", "Odhlášení (F)" },
                                                { "f_ins", "Zápis (F)" },
                                                { "ins", "Zápis (T)" },
                                                { "other", "Jiná změna" } };
  return texts.value(code.toLower(), code);
}

bool IsCombinedExam(Dataset& exam, const QString& year) {
  // In the last condition "and" binds more tightly than "or". The value L is enough by itself; any
  // other filled value also needs a 4 in VZPUSZK1 or VZPUSZK2. The subject must be valid in the
  // given year, as the codelist can hold several periods of it.
  const QString sql = R"(
    select count(*) from WCONFIG, POVINN
     where CMODUL = 'term_uc2' and CNAME = 'kombinovana_zkouska' and CFAK = :FAK
       and POVINN = :SUBJECT and :SKR between VPLATIOD and VPLATIDO
       and (CVALUE = 'L' or CVALUE is not null and '4' in (VZPUSZK1, VZPUSZK2)))";
  const QVariantMap values{ { "FAK", exam["PFAKULTA"].Text() },
                            { "SUBJECT", exam["ZPOVINN"].Text() },
                            { "SKR", year } };
  return Value(sql, values, "Chyba při zjišťování KZ").toInt() > 0;
}

struct TFTerminZkHist : RowsWindow {
  TFTerminZkHist(Dataset& exam, const QString& yearOfStudent);

 private:
  void Describe();
  // One object serves all rows of the window, as the same person often appears in several of them.
  FacultiesOfPersons faculties_;
};

TFTerminZkHist::TFTerminZkHist(Dataset& exam, const QString& yearOfStudent)
    : RowsWindow("FTerminZkHist", "Historie přihlášených termínů ke zkoušce: " + exam["ZPOVINN"].Text(), "GTermHist") {
  Body({ Fill(Grid), Buttons({ Label("(F) - fronta; (T) - termín") }, { BZmiz("&Zmiz") }) }, 1200, 380);
  AddColumns(Grid, { { "KDY", "Datum události" },
                     { "CUDALOST", "Událost" },
                     { "FRONTA", "F/T" },
                     { "KONANI", "Termín" },
                     { "ZAZNAM", "Záznam" },
                     { "ZTSTSKR", "Ak. rok" },
                     { "ZTSTSEM", "Sem." },
                     { "ZTSTTYP", "Typ" },
                     { "ZTSTCAS", "Zač. zk." },
                     { "ZTSTVYSL", "Omluva" },
                     { "KDO_LOGIN", "Kdo - login" },
                     { "KDO_JMENO", "Kdo - jméno" },
                     { "CFAK", "Kdo - fak." },
                     { "KDO_MAIL", "Kdo - e-mail" },
                     { "IP_ADRESA", "Odkud IP" },
                     { "TERMIN", "Id termínu" } });
  // The columns of the combined examination are added only where the subject has one, and the
  // caption says so. The year decides which version of the subject is asked about.
  if (IsCombinedExam(exam, yearOfStudent)) {
    SetCaption(Caption() + " (KZ)");
    AddColumns(Grid, { { "ZTSTCAST", "Část KZ" },
                       { "ZTSTBODY", "Výsl. KZ" },
                       { "CUCIT", "Kdo výsl. KZ" },
                       { "NAVAZUJE", "Návaz./Prop." },
                       { "PROPADL", "Prop. term. KZ" } });
  }
  if (GetWConfigValue({ .Module = "term_st2", .Name = "hlidat_obs", .Faculty = exam["PFAKULTA"].Text() }) == "R")
    AddColumns(Grid, { { "REKVIZITY", "Spl. req." } });
  // The calculated columns and the handler that fills them have to be ready before OpenRows. CUCIT
  // is computed for every examination, even when its column is not in the grid.
  for (const char* column : { "CUDALOST", "CFAK", "CUCIT" }) Shown.AddCalculated(column, DataType::Text, 250);
  Shown.CalcFields = [this] { Describe(); };
  // The history covers one subject in one study, not one enrolment, so repeated enrolments of the
  // subject share it.
  OpenRows(kTermEvents, { { "STUDY", exam["ZIDENT"].Value() }, { "SUBJECT", exam["ZPOVINN"].Value() } },
           "Chyba při přípravě dat");
}

void TFTerminZkHist::Describe() {
  const int author = Shown["IDENT"].AsInt();
  const QStringList studied = faculties_.Studying(author);
  Shown["CUDALOST"].Set(EventText(Shown["UDALOST"].Text()));
  // The faculties where the person studies come first; those where he teaches are used only when
  // there are none. The text is cut to 250 characters, the declared size of the column.
  Shown["CFAK"].Set((studied.isEmpty() ? faculties_.Teaching(author) : studied).join(' ').left(250));
  Shown["CUCIT"].Set(GetCodeName("ZAM", Shown["ZTSTUCIT"].Text()));
}

// ---- results

struct TFZapisZkHist : RowsWindow {
  // The journal is searched by study, number, part and subject together, and MASTER_ID gives the
  // order of the rows. The examination is read only here, so the window does not need it later.
  explicit TFZapisZkHist(Dataset& exam)
      : RowsWindow("FZapisZkHist", "Historie zápisu a škrtání výsledků zkoušek ", "GZapisHist") {
    Body({ Fill(Grid), Buttons({}, { BZmiz("&Zmiz") }) }, 1000, 340);
    AddColumns(Grid, { { "ZSKR2", "Smí plnit" },
                       { "ZROC", "Roč." },
                       { "ZVYSL", "Výsl." },
                       { "ZPOKUS", "Pokus" },
                       { "ZVT", "Max. vyčerp. term." },
                       { "ZDATUM", "Datum" },
                       { "ZSPLSEM", "Pln. sem." },
                       { "ZSPLCELK", "Pln. celk." },
                       { "REKVIZITY", "Uznané rekvizity" },
                       { "ZKDO", "Změna - kdo" },
                       { "ZDT", "Změna - kdy" } });
    // A number may have belonged to another subject, which was deleted.
    OpenRows(R"(
      select j.*, decode(ZUZNANEREQ, 'T', 'Ano', 'Ne') REKVIZITY from ZZZL_ZKOUS j
       where ZIDENT = :STUDY and ZMARX = :MARX and ZNSEM = :PART and ZPOVINN = :SUBJECT
       order by MASTER_ID)",
             { { "STUDY", exam["ZIDENT"].Value() },
               { "MARX", exam["ZMARX"].Value() },
               { "PART", exam["ZNSEM"].Value() },
               { "SUBJECT", exam["ZPOVINN"].Value() } });
  }
};

// ---- uses of a subject

struct TFPovKde : TVanteroForm {
  UI(TListBox, LBKde)
  UI(TButton, BTisk, BZmiz)

  explicit TFPovKde(const QString& subject) : TVanteroForm("FPovKde", "Kde je použit předmět " + subject) {
    Body({ Fill(LBKde), Buttons({ BTisk("&Tisk") }, { BZmiz("&Zmiz") }) }, 760, 420);
    LBKde.SetFieldLabel("Použití předmětu");
    // The list is made once, for the faculty that is current when the window opens.
    LBKde.SetItems(ListSubjectPlanGroups(CurrentFaculty, subject));
    BTisk.OnClick = [this](TComponent*) {
      if (LBKde.Count() == 0) ShowMsg("Není co tisknout");
      SaveListToTextFile(LBKde.Items(), { .Kind = 3, .Cut250 = true });
    };
  }
};

}  // namespace

void ShowExamTermHistory(Dataset& exam, const QString& yearOfStudent) {
  // The message names the span of years: 2022 and 2023 give "2022 - 2023", while two equal years
  // are written once.
  const QString from = exam["ZSKR"].Text(), until = exam["ZSKR2"].Text();
  // The window is a temporary object that lives to the end of this statement, so it has to be
  // shown within it.
  TFTerminZkHist(exam, yearOfStudent)
      .ShowRowsOrSay("Tato zkouška nemá v historii pro akad. rok " + from + (until == from ? "" : " - " + until) +
                     "\r\nžádné záznamy o přihlášených termínech.");
}

void ShowExamWriteHistory(Dataset& exam) {
  TFZapisZkHist(exam).ShowRowsOrSay("Tato zkouška nemá žádné zapsané a škrtané výsledky.");
}

void ShowWhereSubjectUsed(const QString& subject) { TFPovKde(subject).ShowModal(); }

// Takes only examinations whose study has a sign-up for the same subject, so the histories have
// something to show. PFAKULTA is added as null, because the history of terms reads that column,
// which the grids compute and ZKOUS does not supply here.
static QueryRows ExamWithSignUps() {
  return Rows(R"(
    select z.*, null PFAKULTA from ZKOUS z join ZKTRMST on STUDENT = ZIDENT and ZTSTZPOV = ZPOVINN order by ZIDENT, ZMARX)");
}
static const Picture terms("FTerminZkHist", [](const QString&) {
  // The row may go when this function ends: the window takes what it needs in its constructor and
  // keeps no reference to it.
  QueryRows exam = ExamWithSignUps();
  return new TFTerminZkHist(exam, exam["ZSKR"].Text());
});
static const Picture results("FZapisZkHist", [](const QString&) {
  QueryRows exam = ExamWithSignUps();
  return new TFZapisZkHist(exam);
});
// The key is the code of the subject; without one a fixed code is used, so the window can be
// opened either way.
static const Picture uses("FPovKde", [](const QString& key) { return new TFPovKde(key.isEmpty() ? "INF101" : key); });
