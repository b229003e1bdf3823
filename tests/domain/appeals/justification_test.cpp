/*
 * Checks the form part in which the justification of an appeal decision is edited, proposed from
 * flags and chosen reasons, and spell-checked. Desk puts that part on a bare form: Open loads one
 * appeal into its two queries, the editor shows the text of the current row, and Save stores the
 * row together with the use of its reasons. A test creates its AppealHouse first, because the
 * constructor of Desk already queries the database. It must also call Edit on QUPrezkum before it
 * types or generates a text.
 */
#include "domain/appeals/decision_justification.h"

#include "domain/appeals/appeal_house.h"
#include "domain/appeals/spell_check_dialog.h"
#include "failing_statement.h"
#include "shell/base_window.h"
#include "shell/safe_save.h"
#include "user_hand.h"
#include "window_hand.h"

namespace {
struct Desk : TVanteroForm, AppealJustification {
  UI(TOraQuery, QUPrezkum, QPrezkumy)
  DataSource Source{ &QUPrezkum };

  Desk() : TVanteroForm("FTest", "Odvolání") {
    // With AutoEdit off, a keystroke does not start an edit by itself, so an opened appeal can
    // only be read until Edit is called.
    Source.AutoEdit = false;
    Body({ ReasonsBox(), Fill(JustificationBox()), Buttons(JustificationButtons(), {}) }, 900, 600);
    FollowAppeal(Source, QPrezkumy);
    Open(901);
    Show();
    ProcessMessages();
  }
  void Open(int appeal) {
    // Only the first element spells out std::pair: the list takes its type from it and the second
    // is converted. The table names are literals and may be joined into the SQL, while the number
    // of the appeal goes in as a parameter.
    for (const auto& [query, table] : { std::pair(&QUPrezkum, "UPREZKUM"), { &QPrezkumy, "PREZKUMY" } }) {
      query->Close();
      query->SetSql("select * from " + QString(table) + " where UPID = :ID", { { "ID", appeal } });
      query->Open();
    }
    LoadAppealReasons();
  }
  bool Save() {
    // The row and the marks of its reasons are written in one Store step. ReasonsWereUsed follows
    // only when SaveRecord reports success, so a refused save skips it.
    const bool saved = SaveRecord(QUPrezkum, { .Store = [this](QStringList&) {
                                    QUPrezkum.Post();
                                    MarkReasonsUsed();
                                  } });
    if (saved) ReasonsWereUsed();
    return saved;
  }
};
}  // namespace

TEST_CASE("justification: styles come back from the editor as they were stored") {
  AppealHouse house('O');
  Desk desk;
  // Each pair is the stored text and what the editor gives back. Tags come back in capitals, and
  // those that open together in the order B, I, U, so <I><B>t</B></I> turns into <B><I>t</I></B>;
  // overlapping ones stay as they are. A "<" that opens no style tag is plain text, as in <NL>. A
  // lone \r or \n becomes \r\n, and an empty pair of tags disappears.
  const std::pair<QString, QString> cases[] = {
    { "a<B>b</B>c<i>d</i>", "a<B>b</B>c<I>d</I>" },
    { "<B>x<I>y</B>z</I>", "<B>x<I>y</B>z</I>" },
    { "<I><B>t</B></I> <U><I>u</I></U>", "<B><I>t</I></B> <I><U>u</U></I>" },
    { "1 < 2 <NL>a<NP> <<B>b</B> <", "1 < 2 <NL>a<NP> <<B>b</B> <" },
    { "a\r<B>!!! NEMAZAT !!!</B>\rb", "a\r\n<B>!!! NEMAZAT !!!</B>\r\nb" },
    { "<B>a\nb</B>\r\n\r\nc", "<B>a\r\nb</B>\r\n\r\nc" },
    { "<B></B>", "" },
  };
  for (const auto& [stored, written] : cases) {
    desk.Editor.SetParagraphs(ReadTaggedText(stored));
    CHECK(WriteTaggedText(desk.Editor.Paragraphs()) == written);
  }
}

TEST_CASE("justification: what is typed is stored with its styles, and survives a refused save") {
  AppealHouse house('O', {}, "update UPREZKUM set UIODUVOD = 'Staré <B>x</B>' where UPID = 901");
  Desk desk;
  CHECK((desk.Editor.Text() == "Staré x" && desk.Editor.ReadOnly() && !desk.BoldButton.Enabled()));
  desk.QUPrezkum.Edit();
  desk.Editor.SetFocus();
  Press("Ctrl+A");
  // The first x replaces the selected old text. Each key switches its style on for x and off again
  // for y, which gives the <B>x</B>y<I>x</I>y<U>x</U>y expected after the save.
  for (const char* key : { "Ctrl+B", "Ctrl+I", "Ctrl+U" }) {
    Press(key);
    Type("x");
    Press(key);
    Type("y");
  }
  desk.dbgrdUPREZKUM2DUVODY.SetFocus();
  desk.Source.RowsChanged();  // whatever makes the controls read the row again
  CHECK(desk.Editor.Text() == "xyxyxy");
  {
    // The block limits the failure to the first save; the same edit is then saved again without
    // retyping.
    const FailingStatement failing(house.House, 1);
    CHECK_FALSE(desk.Save());
  }
  CHECK((desk.QUPrezkum.Editing() && desk.Editor.Text() == "xyxyxy"));
  CHECK(house.Stored("UIODUVOD") == "Staré <B>x</B>");
  CHECK(desk.Save());
  CHECK(house.Stored("UIODUVOD") == "<B>x</B>y<I>x</I>y<U>x</U>y");
  desk.Open(902);
  CHECK(desk.Editor.Text() == "");
  desk.Editor.Undo();  // another appeal's text is no step back
  CHECK(desk.Editor.Text() == "");
}

TEST_CASE("justification: the proposed text follows the flags and the program") {
  // Each row holds the flags and the beginnings expected for programs 'U' and 'O'. The first row
  // sets two flags: UPIRNENI decides, since UPIROPOZD alone gives "Ze spisu vyplývá". The last row
  // has no flag, and SkipEmptyParts keeps its empty string from being taken for a field name.
  const std::tuple<const char*, const char*, const char*> cases[] = {
    { "UPIRNENI UPIROPOZD", "!!! Nejedná se o odvolání !!!", "!!! Nejedná se o odvolání !!!" },
    { "UPZPETVZETI", "!!! Zastaveno - zpětvzetí !!!", "kontaktujte právníka" },
    { "UPZRUSENOVPR", "!!! Zrušeno rozhodnutí děkana !!!", "Rozhodnutí je nutné napsat individuálně" },
    { "UPVYSLEDEK", "ve kterém uvádí …….\n<B>!!! NEMAZAT !!!</B>\nV souladu",
      "Rozhodnutí je nutné napsat individuálně" },
    { "UPIROPOZD", "Ze spisu vyplývá, že napadené", "Ze spisu vyplývá, že napadené" },
    { "", "neboť ze spisu vyplývá, že nezískala potřebný", "neboť ze spisu vyplývá, že nezískala potřebný" },
  };
  for (const char program : { 'U', 'O' }) {
    AppealHouse house(program);
    Desk desk;
    for (const auto& [flags, faculty, rectorate] : cases) {
      CAPTURE(flags);
      desk.QUPrezkum.Edit();
      for (const QString& flag : QString(flags).split(' ', Qt::SkipEmptyParts)) desk.QUPrezkum[flag].Set("A");
      desk.BGeneruj.Click();
      CHECK(desk.Editor.Text().startsWith(program == 'U' ? faculty : rectorate));
      // Cancel drops the flags and the proposed text, so the next case starts from the stored row.
      desk.QUPrezkum.Cancel();
    }
    for (const char* result : { "10", "21", "91" }) {  // refused for his documents, another condition, or absence
      house.House.Run(QString("update PRIHLASKA set UVPR = '%1' where UIDENT = 801").arg(result));
      desk.Open(901);
      desk.QUPrezkum.Edit();
      desk.BGeneruj.Click();
      CHECK(desk.Editor.Text().startsWith("neboť ze spisu vyplývá, že ……."));
      desk.QUPrezkum.Cancel();
    }
  }
}

TEST_CASE("justification: reasons are chosen, used once, and the complete text asks before it drops unsaved changes") {
  // The reason of appeal 902 is there to show that choosing and using reasons for 901 leaves
  // another appeal alone.
  AppealHouse house('O', { "Ne" }, "insert into UPREZKUM2DUVODY values (902, '1', 'N')");
  Desk desk;
  {
    const InWindow picker("FNum", [](TForm& form) {
      Click(form, "BitBtn2");
      Click(form, "BOk");
    });
    desk.btnDuvody.Click();
  }
  CHECK(house.House.Rows("select UPDUPID, UPDDUVOD, UPDPOUZITO from UPREZKUM2DUVODY order by 1, 2") ==
        QStringList{ "901|1|N", "901|2|N", "902|1|N" });
  house.House.Run("delete from UPREZKUM2DUVODY where UPDUPID = 901 and UPDDUVOD = '2'");
  desk.LoadAppealReasons();

  desk.QUPrezkum.Edit();
  desk.BGeneruj.Click();
  CHECK(desk.Editor.Lines().size() == 2);
  CHECK(desk.Editor.Lines().last() == "Bodování přijímací zkoušky bylo znovu prověřeno a chyba v něm nebyla shledána.");
  CHECK(desk.Save());
  house.House.Run("insert into UPREZKUM2DUVODY values (901, '2', 'N')");
  desk.LoadAppealReasons();
  desk.QUPrezkum.Edit();
  // Reason 1 is already marked 'A' by the save, so only reason 2 is added and the text grows from
  // two lines to three.
  desk.BGeneruj.Click();  // "Ne": the new reason goes behind the text
  CHECK(desk.Editor.Lines().size() == 3);
  // Take also empties the collected messages, so the next check sees only what the next click
  // says.
  house.Said.Take();
  desk.bUplneOduvodneni.Click();
  CHECK(house.Said.Take().find("ještě nejsou uložené") != std::string::npos);
  CHECK(desk.Editor.Lines().size() == 3);
  CHECK(desk.Save());
  CHECK(house.House.Rows("select UPDUPID, UPDPOUZITO from UPREZKUM2DUVODY order by 1") ==
        QStringList{ "901|A", "901|A", "902|N" });

  desk.QUPrezkum.Edit();
  // Nothing is unsaved now, so the text is replaced without a question. The complete text also
  // takes reasons that are already used, which BGeneruj would pass over.
  desk.bUplneOduvodneni.Click();
  CHECK(desk.Editor.Text().contains("Rozhodnutím děkana"));
  CHECK(WriteTaggedText(desk.Editor.Paragraphs()).count("<B>") == 0);
  CHECK(desk.Editor.Text().contains("nebyla shledána.\nZdravotní důvody"));
  desk.BGeneruj.Click();
  CHECK(house.Said.Take().ends_with("lze změnit jen přepsáním současného textu."));
  CHECK(desk.Save());
  CHECK(house.Stored("UIOTISK") == "A");
}

TEST_CASE("spelling: the corrected text replaces the editor's when the check is finished") {
  AppealHouse house('O');
  Desk desk;
  desk.QUPrezkum.Edit();
  const QString text = "Uchazeč nezískal <B>potřebný</B> pocett bodů.\nTaké pocett chyb <NL> 2x.";
  for (const bool finish : { false, true }) {
    desk.Editor.SetText(text);
    const InWindow dialog("FPravopis", [finish](TForm& form) {
      Fill(form, "EZmena", "počet");
      // This replaces both occurrences of "pocett" at once, so the dialog is shown only once. A
      // cancelled check must still leave the editor as it was, although the replacement was
      // already chosen.
      Click(form, "BZmenitVse");
      if (!finish) form.ModalResult = mrCancel;
    });
    desk.btnPravopis.Click();
    CHECK(dialog.Shown == 1);
    CHECK(desk.Editor.Text() == (finish ? QString(text).replace("pocett", "počet") : text));
  }
  // The messages of both passes are compared here, so the equality also shows that the cancelled
  // check announced nothing.
  CHECK(house.Said.Take() == "Kontrola pravopisu ukončena");
}
