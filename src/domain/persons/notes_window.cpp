/*
 * Shows the texts of one study or application, and lets two of them be edited. Load reads the text
 * that the radio group selects into stored_, the memo and, for applications, the web view.
 * SetEditing then derives from the view, the rights and the editing state which controls are seen
 * and enabled. Save compares the stored text with the database before it writes, so that a
 * colleague's change is not lost unnoticed. The list may move on during an edit: listed_ follows
 * it at once, record_ with the next Load.
 */
#include "domain/persons/notes_window.h"

#include "common/feature_switches.h"
#include "common/files_and_mime_types.h"
#include "common/program_kind.h"
#include "common/sql/row_helpers.h"
#include "common/sql/sql_execution.h"
#include "common/sql/statements.h"
#include "common/text/text_file_output.h"
#include "domain/agenda/beside_list.h"
#include "domain/applicants/applicant_records.h"
#include "platform/files/file_bytes.h"
#include "platform/ui/html_view.h"
#include "platform/ui/pictures.h"
#include "shell/base_window.h"
#include "shell/message_window.h"
#include "shell/rights.h"
#include "shell/session_state.h"
#include "shell/window_list_window.h"

namespace {

// The values are the positions in rgCo and in the captions of Load, so the three orders must
// agree. Studies offer just the first two.
enum View { kOwnText, kSpecialNeeds, kInterests, kSurvey, kSources };
constexpr qint64 kLargestText = 1 << 20;

// Where a text is kept, and the column of the study or application that holds its key.
struct Document {
  QString Table, Type, Link;
};

// The last line takes whatever is not named above, so the survey and the sources must not be asked
// for here. Load branches them off beforehand, and neither can be edited.
Document DocumentOf(int view) {
  if (view == kSpecialNeeds) return { "WUCHA_DOCY", "zvlastni", WorksOnStudies() ? "SZVLASTNITXT" : "UZVLASTNITXT" };
  if (view == kInterests) return { "WUCHA_DOCY", "zajmy", "UZAJMY" };
  return WorksOnStudies() ? Document{ "DOCY", "SNOTES", "SNOTES" }
                          : Document{ "WUCHA_DOCY", "zivotopis", "UZIVOTOPIS" };
}

struct StoredText {
  int Id = 0;  // 0 = there is no document
  QString Text = {};
};

// A link such as 57 is the DOCID of a row. Words in the column give 0 in toInt and are returned as
// the text itself with Id 0. When such a text is edited, WriteText therefore makes a row and
// replaces the words by its number.
StoredText ReadText(const Document& document, int record) {
  const QString link =
      Value("select " + document.Link +
                (WorksOnStudies() ? " from STUDIUM where SIDENT = :ID" : " from NUCHA where UIDENT = :ID"),
            { { "ID", record } })
          .toString();
  if (link.toInt() == 0) return { .Text = link };  // older installations keep the proposals in the column itself
  QueryRows row =
      Rows("select DOCID, DOCUMENT from " + document.Table + " where DOCTYP = :TYP and DOCID = :ID",
           { { "TYP", document.Type }, { "ID", link.toInt() } }, "Nepodařilo se otevřít dotaz do tabulky DOCY");
  return { row["DOCID"].AsInt(), row["DOCUMENT"].Text() };
}

// AgendaLetter completes the column names: with S they are SKDO, SDT and SIDENT. An empty id takes
// the link away.
void LinkDocument(const Document& document, int record, const QString& id) {
  Change(QString("update %1 set %2 = :DOCUMENT, %3KDO = :LOGIN, %3DT = sysdate where %3IDENT = :ID")
             .arg(WorksOnStudies() ? "STUDIUM" : "PRIHLASKA", document.Link, AgendaLetter()),
         { { "DOCUMENT", id }, { "LOGIN", CurrentLogin }, { "ID", record } },
         id.isEmpty() ? "Nepovedlo se zrušit označení ve STUD..." : "Nepovedlo se uložit záznam do tabulky...");
}

// A text that was emptied leaves neither its row nor its link.
void WriteText(const Document& document, int record, int id, const QString& text) {
  // The link is cleared even when id is 0, because the text may have stood in the column itself.
  if (text.isEmpty()) {
    Change("delete from " + document.Table + " where DOCID = :ID", { { "ID", id } });
    LinkDocument(document, record, {});
  } else if (id) {
    // The row keeps its DOCID, so the link in the study or application still holds and is not
    // written again.
    Change("update " + document.Table + " set DOCUMENT = :TEXT where DOCID = :ID", { { "TEXT", text }, { "ID", id } });
  } else {
    const bool dated = document.Table == "DOCY";
    Query insert;
    insert.SetSql(QString("insert into %1 (DOCID, DOCTYP, DOCUMENT%2) values (0, :TYP, :TEXT%3)")
                      .arg(document.Table, dated ? ", KDY" : "", dated ? ", sysdate" : ""),
                  { { "TYP", document.Type }, { "TEXT", text } });
    QStringList errors{ "Nepovedlo se založit nový záznam..." };
    // The row goes in with DOCID 0, and the key it really got comes back from here. Without a
    // positive key there is nothing to link, so the insert counts as failed.
    const int made = ExecInsertReturning(insert, "DOCID", &errors);
    if (made <= 0) throw Error(errors.join("\r\n"));
    LinkDocument(document, record, QString::number(made));
  }
}

// Makes one heading for a question and an indented line for each of its answers, with the text
// after a colon and the score in brackets. The query must keep the answers of a question together,
// since a heading is written whenever KOD changes. PORADI is padded to five digits so that 00002
// sorts before 00010, which 2 and 10 as text would not.
QString ReadSourcesOfInformation(int application) {
  QStringList lines;
  QString question;
  for (Dataset& answer : Rows(R"(
         select p.KOD, p.NAZEV, z.NAZEV ZDROJ, o.TEXT, o.HODNOCENI
           from ODPOVEDI o join PROCSEM p on p.KOD = o.PROCSEMKOD left join ZDROJINFO z on z.KOD = o.ZDROJINFOKOD
          where o.UIDENT = :ID
          order by nvl(lpad(p.PORADI, 5, '0'), p.KOD), p.KOD, z.PORADI, z.KOD)",
                              { { "ID", application } }, "Nepovedlo se otevřít dotaz (CV/Zvl/Poz)... ")) {
    if (std::exchange(question, answer["KOD"].Text()) != question) lines << answer["NAZEV"].Text();
    lines << "     " + answer["ZDROJ"].Text();
    if (!answer["TEXT"].IsNull()) lines.last() += ": " + answer["TEXT"].Text();
    if (!answer["HODNOCENI"].IsNull()) lines.last() += " [" + answer["HODNOCENI"].Text() + "]";
  }
  return lines.join("\r\n");
}

struct TFSNotes : TVanteroForm {
  UI(TOraQuery, QSN)
  DataSource DSSN{ &QSN };
  UI(TRadioGroup, rgCo)
  UI(TMemo, mSNotes)
  UI(THtmlView, Web)
  UI(TDBGrid, dbGrid)
  UI(TButton, bZmena, bClear, bNacist, bSaveCV, BtnOK, BtnCancel, BZmiz)

  TFSNotes();
  void Open(const NotesOpening& opening);
  void Follow(int record);

 private:
  void Load();
  void OpenSurvey();
  void SetEditing(bool editing);
  bool MayDropText(const QString& question);
  void Save();
  void LoadFromFile();
  void SaveToFile();

  int record_ = 0;
  int listed_ = 0;  // differs from record_ while an edit keeps the window behind the list
  bool editable_ = true, editing_ = false;
  StoredText stored_;
  QString untouched_;  // the stored text with the memo's line ends
};

// The one window beside the main window, made at the first opening and used again afterwards.
TFSNotes* shown = nullptr;

TFSNotes::TFSNotes() : TVanteroForm("FSNotes", "Studentův notýsek") {
  Body({ rgCo("Co zobrazit"), Fill(mSNotes), Fill(Web), Fill(dbGrid),
         Buttons({ bZmena("&Přidat/Upravit"), bClear("&Vymazat"), bNacist("N&ačíst"), bSaveCV("&Uložit") },
                 { BtnOK("&OK"), BtnCancel("&Návrat"), BZmiz("&Zmiz") }) },
       620, 420);
  ClosesWithMainWindow = true;
  AsksAtEscape = false;
  rgCo.SetColumns(2);
  for (TControl* text : std::initializer_list<TControl*>{ &mSNotes, &Web }) text->SetFieldLabel("Text");
  dbGrid.AddColumn("NAZEV", "Otázka", 240);
  dbGrid.AddColumn("ODPOVED", "Odpověď", 240);
  dbGrid.SetDataSource(&DSSN);
  QSN.ReadOnly = true;

  bZmena.OnClick = [this](TComponent*) {
    {
      // The block ends this transaction before the edit begins, so it is not held while the user
      // types.
      const DbTransaction looking;
      RequireOpenFile(listed_);
    }
    // The text is read afresh before an edit, which also moves record_ to the listed record. Load
    // ends by switching editing off, so SetEditing has to follow it.
    Load();
    SetEditing(true);
  };
  bClear.OnClick = [this](TComponent*) {
    // This empties just the memo; the document is deleted when the user presses OK.
    mSNotes.SetText({});
    mSNotes.SetFocus();
  };
  bNacist.OnClick = [this](TComponent*) { LoadFromFile(); };
  bSaveCV.OnClick = [this](TComponent*) { SaveToFile(); };
  BtnOK.OnClick = [this](TComponent*) { Save(); };
  const QString dropChanges = "Změny nebyly uloženy. Opravdu je chcete zahodit";
  BtnCancel.OnClick = [this, dropChanges](TComponent*) {
    if (MayDropText(dropChanges)) Load();
  };
  KeepCommandsBesideList(*this, [this] { return editing_; });
  OnCloseQuery = [this, dropChanges] { return MayDropText(dropChanges); };
  OnKeyDown = [this](TComponent*, KeyStroke& key) {
    if (key.Code == keyF9 && key.Plain()) TFOkna::Ukaz(this);
  };
}

void TFSNotes::Open(const NotesOpening& opening) {
  // An unfinished edit is left as it is, with its record and view.
  if (editing_) return;
  editable_ = opening.Editable && RunningProgram != 'O';
  listed_ = opening.Record;
  const int view = opening.SpecialNeeds ? kSpecialNeeds : kOwnText;
  // The handler is off while the items and the position change, so a click raised by them cannot
  // load a half-prepared view.
  rgCo.OnClick = nullptr;
  rgCo.SetItems(WorksOnStudies()
                    ? QStringList{ "Studentův notýsek", "návrhy na modifikaci podmínek" }
                    : QStringList{ "životopis", "návrhy na modifikaci podmínek", "zájmy uch. ve vztahu k oboru",
                                   "anketní otázky a odpovědi", "zdroj informací o studiu na VŠ" });
  rgCo.SetItemIndex(view);
  rgCo.OnClick = [this](TComponent*) { Load(); };
  Load();
}

// The user is asked once; when he keeps his text, the window catches up after the edit.
void TFSNotes::Follow(int record) {
  // Say record 5 is being edited and the list goes to 7: the window was not behind, so the
  // question comes. If the user keeps his text, record_ stays 5 and listed_ is 7. A move to 8 then
  // finds the window behind and asks nothing, and so does a return to 5. After OK or Návrat, Load
  // shows the record listed by then.
  const bool behind = std::exchange(listed_, record) != record_;
  if (editing_ && (behind || record == record_)) return;
  if (MayDropText("Text v notýsku předchozího záznamu není uložen. Chcete ho zahodit")) Load();
}

// True means that the caller may go on, and editing has ended. The question comes only during an
// edit that changed the text. The memo is compared with untouched_, because different line ends
// alone would make it differ from the stored text.
bool TFSNotes::MayDropText(const QString& question) {
  if (editing_ && mSNotes.Text() != untouched_ && !AskYesNo(question, true)) return false;
  if (editing_) SetEditing(false);
  return true;
}

void TFSNotes::OpenSurvey() {
  // For questions of type R the answer A is shown as Ano and everything else as Ne. The answers
  // are limited to the current faculty and to the USKR of the application.
  QSN.SetSql(R"(
    select q.NAZEV, decode(a.TYP, 'R', decode(a.ODPOVED, 'A', 'Ano', 'Ne'), a.ODPOVED) ODPOVED
      from NUCHOTAZKA q, NUCHODPOVED a
     where a.OTAZKA = q.KOD and a.UIDENT = :ID and a.FAKULTA = :FACULTY
       and a.USKR = (select USKR from PRIHLASKA where UIDENT = :ID)
     order by q.PORADI nulls last, q.KOD)",
             { { "ID", record_ }, { "FACULTY", CurrentFaculty } });
  RunQuery(QSN, "Nepovedlo se otevřít dotaz (CV/Zvl/Poz)... ");
}

void TFSNotes::Load() {
  const int view = rgCo.ItemIndex();
  const QStringList captions{ WorksOnStudies() ? "Studentův notýsek" : "Uchazečův životopis",
                              "Návrhy na modifikaci podmínek", "Zájmy uchazeče ve vztahu ke zvolenému oboru",
                              "Odpovědi uchazeče na anketní otázky", "Zdroj informací o studiu na VŠ" };
  SetCaption(captions[view]);
  record_ = listed_;
  // Emptied before anything is read, so that the guard below has no old text to show if a query
  // throws.
  stored_ = {};
  QSN.Close();
  const auto show = qScopeGuard([this] {  // after a failure it shows nothing of the record before
    mSNotes.SetText(stored_.Text);
    untouched_ = mSNotes.Text();
    if (!WorksOnStudies()) Web.SetText(stored_.Text);
    SetEditing(false);
  });
  if (view == kSurvey) {
    OpenSurvey();
  } else if (view == kSources) {
    stored_.Text = ReadSourcesOfInformation(record_);
  } else {
    stored_ = ReadText(DocumentOf(view), record_);
  }
}

void TFSNotes::SetEditing(bool editing) {
  editing_ = editing;
  const int view = rgCo.ItemIndex();
  const bool keptApart = IsFeatureOn(Feature::NeedsInDocuments);
  // Proposals can be edited only where the feature is on; the survey, the sources and the
  // interests are just read. Without a record nothing is writable.
  const bool writable = editable_ && record_ && CurrentRights.MayWrite(WorksOnStudies() ? tbSTUD : tbNUCHA) &&
                        (view == kOwnText || (view == kSpecialNeeds && keptApart));
  // The own text of an application is shown as a page, and in the memo while it is edited.
  const bool page = !WorksOnStudies() && view == kOwnText && !editing;
  Web.SetVisible(page);
  dbGrid.SetVisible(view == kSurvey);
  mSNotes.SetVisible(!page && view != kSurvey);
  mSNotes.SetReadOnly(!editing);
  SetVisible({ bZmena, bClear, bSaveCV }, writable);
  bNacist.SetVisible(writable && keptApart);
  SetVisible({ BtnOK, BtnCancel }, editing);
  BZmiz.SetVisible(!editing);
  SetEnabled({ bClear, bNacist }, editing);
  // The radio group is locked during an edit because Save takes the document from its position;
  // another position would send the text to the wrong place.
  SetEnabled({ bZmena, bSaveCV, rgCo }, !editing);
  if (editing) mSNotes.SetFocus();
}

void TFSNotes::Save() {
  const Document document = DocumentOf(rgCo.ItemIndex());
  if (mSNotes.Text() != untouched_) {
    DbTransaction together;
    RequireOpenFile(record_);
    // Locks the study row until the transaction ends, so that two users saving the same study take
    // turns and the second compares with what the first has written.
    if (WorksOnStudies()) Rows("select SIDENT from STUDIUM where SIDENT = :ID for update", { { "ID", record_ } });
    const StoredText now = ReadText(document, record_);
    // The exchange makes the current text the new basis even when it throws. Loaded "a", a
    // colleague saved "b": the first OK reports "b" and leaves the user's text in the memo, the
    // second finds "b" unchanged and overwrites it.
    if (std::exchange(stored_, now).Text != now.Text) {
      throw Error("Text mezitím změnil někdo jiný. Dalším stiskem \"OK\" jeho změnu přepíšete. Uloženo je nyní:\r\n" +
                  now.Text);
    }
    // After trimming, a text of mere blanks is empty and removes the document. The id is the one
    // just read, since a colleague may have made or deleted the row since Load.
    WriteText(document, record_, now.Id, mSNotes.Text().trimmed());
    together.Commit();
  }
  SetEditing(false);
  // Reads the listed record, which may be another one than was saved.
  Load();
  if (NotesSaved) NotesSaved();
}

void TFSNotes::LoadFromFile() {
  TOpenDialog dialog;
  dialog.Title = "Načtení souboru";
  dialog.Filter = "Textový soubor|*.txt|Všechny soubory|*.*";
  dialog.DefaultExt = "txt";
  dialog.InitialDir = DocumentsDir;
  if (!dialog.Execute()) return;
  const QByteArray bytes = LoadFile(dialog.FileName, kLargestText);
  // A zero byte is taken as the sign of a file that is not plain text, and the memo stays as it
  // was.
  if (bytes.contains('\0')) throw Error("Soubor " + dialog.FileName + " není textový.");
  // UTF-8 is tried first, because text in an ANSI code page with accented letters is seldom valid
  // UTF-8. Pure ASCII reads the same both ways. The text is stored only with OK.
  mSNotes.SetText(bytes.isValidUtf8() ? QString::fromUtf8(bytes) : AnsiBytesToString(bytes));
}

void TFSNotes::SaveToFile() {
  const QString key = QString::number(record_);
  const bool proposals = rgCo.ItemIndex() == kSpecialNeeds;
  const QString name = proposals          ? AgendaLetter() + ("_zvlastni_" + key + ".txt")
                       : WorksOnStudies() ? QString("zivotopis_" + key + ".htm")
                                          : QString("notysek_" + key);
  const std::optional<QString> file =
      ChooseSaveFile({ .DefaultExt = "htm",
                       .Filter = "Textový soubor|*.txt|Soubor HTML|*.htm|Libovolný (*.*)|*.*",
                       .Title = "HTML soubor pro uložení CV",
                       .FileName = name,
                       .FilterIndex = WorksOnStudies() && !proposals ? 2 : 1 });
  // What is written is the text as last loaded, not the memo; the button is off during an edit. No
  // file means that the user cancelled.
  if (file) WriteTextFile(*file, { stored_.Text });
}

}  // namespace

void OpenNotesWindow(const NotesOpening& opening) {
  if (!shown) shown = new TFSNotes;
  shown->Open(opening);
  shown->Show();
}

void LoadNotesTexts(int record) {
  if (shown && shown->Visible()) shown->Follow(record);
}

// The picture gets a window of its own and leaves shown alone; without a key it opens record 1.
static const Picture picture("FSNotes", [](const QString& study) {
  auto* window = new TFSNotes;
  window->Open({ .Record = study.isEmpty() ? 1 : study.toInt() });
  return window;
});
