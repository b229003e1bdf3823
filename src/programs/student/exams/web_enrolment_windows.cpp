/*
 * Two windows about the subjects that a student has enrolled over the web. One lists them for a
 * range of years and deletes those that were dropped; from its current row it opens the other,
 * which shows the journal of that student for one subject or for all. Both read through OpenRows
 * into Shown, and their colours and calculated values come from its current row. The history fills
 * its grid only when its button is pressed, as reading everything may take long.
 */
#include "programs/student/exams/web_enrolment_windows.h"

#include "common/forms/rows_window.h"
#include "common/sql/statements.h"
#include "domain/validation/date_year_checks.h"
#include "platform/ui/pictures.h"
#include "programs/student/exams/journal_authors.h"
#include "shell/message_window.h"
#include "shell/rights.h"

namespace {

// ---- the history

const QString kJournalFailure = "Chyba při práci s tabulkou ZZZL_PZAPIS";
const QString kHistoryCaption = "Historie předmětu zapsaného po webu: ";

struct TFZkWebHist : RowsWindow {
  UI(TComboBox, cbPredmet)
  UI(TCheckBox, chbVse)
  UI(TButton, bVyber)

  explicit TFZkWebHist(Dataset& enrolled);  // a row of PZAPIS
  const QString Term;

 private:
  void AddColumns();
  void ListSubjects(Dataset& enrolled);
  void bVyberClick(TComponent*);

  const int study_;
  FacultiesOfPersons faculties_;
  bool current_ = false;  // the rows are those of the present choice
};

TFZkWebHist::TFZkWebHist(Dataset& enrolled)
    : RowsWindow("FZkWebHist", kHistoryCaption + "--- NEVYBRÁNO ---", "GWebHist"),
      Term("akad. rok " + enrolled["PZSKR"].Text() + ", " + enrolled["PZSEMZAC"].Text() + ". semestr"),
      study_(enrolled["PZSIDENT"].AsInt()) {
  Body({ Row({ Label("&Předměty zapsané po webu pro " + Term + ":"), Fill(cbPredmet), chbVse("vš&echny předměty"),
               bVyber("&Výběr") }),
         Fill(Grid), Buttons({}, { BZmiz("&Zmiz") }) },
       1200, 440);
  bVyber.SetDefault(true);
  chbVse.SetHint(
      "Zobrazení historie přihlašování/odhlašování\r\nvšech předmětů zapsaných po webu.\r\n! Časově náročnější akce.");
  AddColumns();
  ListSubjects(enrolled);
  // A new choice does not read anything. The old rows stay, and the repaint turns them grey until
  // bVyberClick has read the rows of the new choice.
  cbPredmet.OnChange = chbVse.OnClick = [this](TComponent*) {
    cbPredmet.SetEnabled(!chbVse.Checked());
    current_ = false;
    Grid.Repaint();
  };
  ON(bVyber, Click);
}

void TFZkWebHist::AddColumns() {
  const std::pair<const char*, const char*> columns[] = { { "PNAZEV", "Název předmětu" },
                                                          { "KDY", "Datum" },
                                                          { "AKCE", "Událost" },
                                                          { "PZSKR", "Ak. rok" },
                                                          { "PZSEMZAC", "Sem." },
                                                          { "PZPOVINN", "Kód předm." },
                                                          { "PZVERSE", "Verze" },
                                                          { "PZZDROJ", "Zdroj" },
                                                          { "PZKOMENTAR", "Komentář" },
                                                          { "KDO", "Kdo-login" },
                                                          { "JMENOPRIJMENI", "Kdo-jméno, příjmení" },
                                                          { "FAK", "Kdo-fakulta" },
                                                          { "MAIL", "Kdo-email" },
                                                          { "IPADR", "Odkud (IP)" },
                                                          { "PZKDO", "PZ Kdo" },
                                                          { "IGNORREQ", "Ignor. rekv." } };
  for (const auto& [field, title] : columns) Grid.AddColumn(field, title, 40);
  Grid.OnCellStyle = [this](Field&, CellStyle& style) {
    if (Shown["AKCE"].Text() == "Výmaz") style.Ground = Color::Rgb(236, 196, 196);
    // Comes last so that the grey of outdated rows also covers the colour of deletions.
    if (!current_) style.Ground = clSilver;
  };
  Shown.AddCalculated("FAK", DataType::Text, 250);
  // The query does not supply FAK. It is put together for each row from the faculties where the
  // author of the entry teaches or studies, each name once, and cut to the 250 characters of the
  // field.
  Shown.CalcFields = [this] {
    QStringList names = faculties_.Teaching(Shown["XOIDENT"].AsInt()) + faculties_.Studying(Shown["XOIDENT"].AsInt());
    names.removeDuplicates();
    Shown["FAK"].Set(names.join(' ').left(250));
  };
}

// Offers the subjects that the journal knows for the year and semester of the given row, even if
// they are no longer enrolled. A code without a POVINN record valid in that year is left out by
// the join.
void TFZkWebHist::ListSubjects(Dataset& enrolled) {
  const QString subjects = R"(
    select distinct PZPOVINN, PNAZEV
      from ZZZL_PZAPIS join POVINN on POVINN = PZPOVINN and PZSKR between VPLATIOD and VPLATIDO
     where PZSIDENT = :STUDY and PZSKR = :SKR and PZSEMZAC = :SEM
     order by PZPOVINN)";
  const QVariantMap term{ { "STUDY", study_ },
                          { "SKR", enrolled["PZSKR"].Value() },
                          { "SEM", enrolled["PZSEMZAC"].Value() } };
  for (Dataset& row : Rows(subjects, term, kJournalFailure)) {
    const QString code = row["PZPOVINN"].Text();
    cbPredmet.Add(code + " - " + row["PNAZEV"].Text(), code);
    // The first subject is selected until the one of the given row turns up. With A, B and C
    // listed and B given, the selection moves from A to B and C leaves it there; if the given code
    // is not listed, A stays.
    if (cbPredmet.Count() == 1 || code == enrolled["PZPOVINN"].Text()) cbPredmet.SetItemIndex(cbPredmet.Count() - 1);
  }
}

// Only the choice of subjects is limited to one term. The history read here covers all years and
// semesters of the student.
void TFZkWebHist::bVyberClick(TComponent*) {
  const QString question =
      "Upozornění: Akce může být časově náročnější.\r\nOpravdu zobrazit celou historii všech předmětů\r\nzapsaných po webu";
  if (chbVse.Checked() && !AskYesNo(question, true)) return;
  // An empty subject reaches Oracle as null; nvl then compares PZPOVINN with itself, and all
  // subjects pass.
  const QString subject = chbVse.Checked() ? QString() : cbPredmet.Data(cbPredmet.ItemIndex()).toString();
  // Each entry gets the name that was valid in its own year. Within a name the newest entry comes
  // first, and MASTER_ID decides between entries of the same time.
  const QString sql = R"(
    select h.*, p.PNAZEV, decode(h.PZIGNORREQ, '1', 'A') IGNORREQ
      from (%1) h join POVINN p on p.POVINN = h.PZPOVINN and h.PZSKR between p.VPLATIOD and p.VPLATIDO
     order by p.PNAZEV, h.KDY desc, h.MASTER_ID desc)";
  OpenRows(sql.arg(JournalWithAuthors("ZZZL_PZAPIS", "j.PZSIDENT = :STUDY and j.PZPOVINN = nvl(:SUBJECT, j.PZPOVINN)")),
           { { "STUDY", study_ }, { "SUBJECT", subject } }, kJournalFailure);
  // Set only after the read, so if that throws, the old rows still count as outdated.
  current_ = true;
  SetCaption(kHistoryCaption + (subject.isEmpty() ? "--- VŠECHNY PŘEDMĚTY ---" : subject));
}

// The window is built first because its constructor finds the subjects; with none there would be
// nothing to choose, and the user gets a message instead.
void ShowWebSubjectHistory(Dataset& enrolled) {
  TFZkWebHist window(enrolled);
  if (window.cbPredmet.Count() == 0) {
    ShowMsg("Pro " + window.Term + "\r\nnebyl v historii nalezen žádný záznam.");
  } else {
    window.ShowModal();
  }
}

// ---- the subjects

std::pair<QString, QString> keptYears;  // as the user chose them last

struct TFZkWeb : RowsWindow {
  UI(TEdit, eRokOd, eRokDo)
  UI(TShape, shZapsany, shSmazany)
  UI(TButton, bVyber, bHistorie, bSmazat)

  explicit TFZkWeb(int study);

 private:
  // Version 2 alone is not enough. ZK counts the examinations with ZNSEM '1' for the same study,
  // subject, year and semester, and a single one keeps the row among the enrolled. So version 2
  // with ZK 0 is grey and may be deleted, version 2 with ZK 1 is green, and other versions have no
  // colour.
  bool IsDropped() { return !Shown.Empty() && Shown["PZVERSE"].Text() == "2" && Shown["ZK"].AsInt() == 0; }
  void ReadSubjects();
  void bSmazatClick(TComponent*);

  const int study_;
};

TFZkWeb::TFZkWeb(int study) : RowsWindow("FZkWeb", "Seznam předmětů zapsaných po webu", "GWeb"), study_(study) {
  Body({ Row({ Label("Školní rok &od"), eRokOd(keptYears.first), Label("&do"), eRokDo(keptYears.second), bVyber("&Výběr"),
               Spring }),
         Fill(Grid), Legend({ shZapsany, shSmazany }),
         Buttons({ bHistorie("&Historie"), bSmazat("&Smazat") }, { BZmiz("&Zmiz") }) },
       860, 440);
  for (TEdit* year : { &eRokOd, &eRokDo }) year->SetMaxLength(4);
  shZapsany.SetGround(Color::Rgb(223, 255, 223));
  shZapsany.SetHint("Zapsaný předmět");
  shSmazany.SetGround(clSilver);
  shSmazany.SetHint("Smazaný předmět");
  bSmazat.SetHint("Smazat smazaný předmět");
  Grid.AddColumn("PZSKR", "Školní rok", 70, Align::Center);
  Grid.AddColumn("PZSEMZAC", "Semestr", 60, Align::Center);
  Grid.AddColumn("PZPOVINN", "Kód př.", 80);
  Grid.AddColumn("PNAZEV", "Název předmětu", 240);
  Grid.AddColumn("ZAPSANO", "Zapsáno", 120, Align::Center);
  Grid.AddColumn("ZAMEK", "Ukončený zápis", 100, Align::Center);
  Grid.AddColumn("IGNORREQ", "Ignor. rekv.", 80, Align::Center);
  Grid.OnCellStyle = [this](Field&, CellStyle& style) {
    if (Shown["PZVERSE"].Text() == "2") style.Ground = (IsDropped() ? shSmazany : shZapsany).Ground();
  };
  // Follows the current row: deleting is offered only on a dropped subject and to users who may
  // write the examinations, and the history needs a row to start from.
  Source.OnDataChange = [this](Field*) {
    bSmazat.SetVisible(IsDropped() && CurrentRights.MayWrite(tbZKOUS));
    bHistorie.SetEnabled(!Shown.Empty());
  };
  bVyber.SetDefault(true);
  // The second year is checked only when the first one passes, and the list stays as it is unless
  // both do.
  bVyber.OnClick = [this](TComponent*) {
    if (CheckAcademicYear({ eRokOd, "Školní rok od" }) && CheckAcademicYear({ eRokDo, "do" })) ReadSubjects();
  };
  bHistorie.OnClick = [this](TComponent*) { ShowWebSubjectHistory(Shown); };
  ON(bSmazat, Click);
  // Read already here, with the kept years, so that ShowRowsOrSay has rows to judge by.
  ReadSubjects();
}

// Reads the list again and returns to the row that was current. Its key must be noted before
// OpenRows replaces the rows; on the first call there is none, and the key consists of empty
// texts.
void TFZkWeb::ReadSubjects() {
  const QStringList key{ "PZPOVINN", "PZSKR", "PZSEMZAC" };
  QStringList current;
  for (const QString& column : key) current << (Shown.Active() ? Shown[column].Text() : QString());
  // An empty year opens its side of the range, since nvl puts PZSKR in its place: 2020 with no
  // upper year lists 2020 and everything later. The left join keeps subjects that have no POVINN
  // record valid in their year, only without a name.
  OpenRows(R"(
    select PZSIDENT, PZSKR, PZSEMZAC, PZPOVINN, PNAZEV, PZVERSE, decode(PZZDROJ, 'T', 'uzamčeno') ZAMEK,
           to_char(PZDT, 'DD.MM.YYYY  HH24:MI') ZAPSANO, decode(PZIGNORREQ, '1', 'A') IGNORREQ,
           (select count(*) from ZKOUS
             where ZIDENT = PZSIDENT and ZPOVINN = PZPOVINN and ZSKR = PZSKR and ZSEM = PZSEMZAC and ZNSEM = '1') ZK
      from PZAPIS left join POVINN on POVINN = PZPOVINN and PZSKR between VPLATIOD and VPLATIDO
     where PZSIDENT = :STUDY and PZSKR between nvl(:SINCE, PZSKR) and nvl(:UNTIL, PZSKR)
     order by PZSKR desc, PZSEMZAC desc, PZPOVINN, PZVERSE)",
           { { "STUDY", study_ }, { "SINCE", eRokOd.Text() }, { "UNTIL", eRokDo.Text() } });
  Shown.Locate(key, current);
  // A range that finds nothing is forgotten, so the next window starts without limits instead of
  // being empty again.
  keptYears = Shown.Empty() ? decltype(keptYears)() : std::pair(eRokOd.Text(), eRokDo.Text());
}

void TFZkWeb::bSmazatClick(TComponent*) {
  if (!AskYesNo("Opravdu smazat studentovi předmět " + Shown["PZPOVINN"].Text(), true)) return;
  // Repeats the conditions of IsDropped in the database, as the row on the screen may be out of
  // date. If the subject has been enrolled again in the meantime, nothing is deleted and the count
  // is 0.
  const int deleted = Change(R"(
    delete from PZAPIS
     where PZSIDENT = :STUDY and PZPOVINN = :SUBJECT and PZSKR = :SKR and PZSEMZAC = :SEM and PZVERSE = '2'
       and not exists (select 1 from ZKOUS where ZIDENT = PZSIDENT and ZPOVINN = PZPOVINN and ZSKR = PZSKR and ZSEM = PZSEMZAC
                                             and ZNSEM = '1'))",
                             { { "STUDY", study_ },
                               { "SUBJECT", Shown["PZPOVINN"].Value() },
                               { "SKR", Shown["PZSKR"].Value() },
                               { "SEM", Shown["PZSEMZAC"].Value() } });
  // Reading comes before the message, so the user already sees the present state of the subject
  // behind it.
  ReadSubjects();
  if (deleted == 0) ShowMsg("Předmět nebyl smazán, jeho zápis se mezitím změnil.");
}

}  // namespace

void ShowWebEnrolledSubjects(int study) { TFZkWeb(study).ShowRowsOrSay("Student nemá žádný předmět zapsaný po webu."); }

// Without a given study it takes the lowest one that has a subject from the web, so there is
// something to show.
static const Picture subjects("FZkWeb", [](const QString& study) {
  return new TFZkWeb(study.isEmpty() ? Value("select min(PZSIDENT) from PZAPIS").toInt() : study.toInt());
});
// The constructor leaves the grid empty, so the button is pressed here in place of the user.
static const Picture history("FZkWebHist", [](const QString&) {
  QueryRows enrolled = Rows("select * from PZAPIS order by PZSIDENT, PZPOVINN");
  auto* window = new TFZkWebHist(enrolled);
  window->bVyber.Click();
  return window;
});
