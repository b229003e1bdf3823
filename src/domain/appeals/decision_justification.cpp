/*
 * Edits the justification of an appeal and the applicant's reasons behind it. FollowAppeal ties
 * the object to the appeal's row, and from then on SetTools decides from the state of that row
 * what can be used. Reasons are written straight to the database while the row is not in edit; the
 * text changes only while it is. The two generating buttons put proposed text into the editor and
 * keep UIOTISK in step, "A" standing for a complete justification. usesReasons_ remembers that a
 * proposal drew on the reasons until ReasonsWereUsed clears it.
 */
#include "domain/appeals/decision_justification.h"

#include "common/sql/sql_execution.h"
#include "common/sql/statements.h"
#include "domain/appeals/proposed_justification.h"
#include "domain/appeals/spell_check_dialog.h"
#include "domain/codelists/browsing_choice.h"
#include "shell/message_window.h"
#include "shell/program_variant.h"
#include "shell/session_state.h"

static constexpr int kUsualSize = 10, kSmallest = 6, kLargest = 40;

AppealJustification::AppealJustification() {
  orqryUPREZKUM2DUVODY.ReadOnly = true;
  reasons_.Attach(&orqryUPREZKUM2DUVODY);
  dbgrdUPREZKUM2DUVODY.SetDataSource(&reasons_);
  dbgrdUPREZKUM2DUVODY.AddColumn("KOD", "Kód", 80, Align::Center);
  dbgrdUPREZKUM2DUVODY.AddColumn("NAZEV", "Název", 300);
  dbgrdUPREZKUM2DUVODY.SetRowSelect(true);
  dbgrdUPREZKUM2DUVODY.SetHeight(96);
  dbgrdUPREZKUM2DUVODY.SetFieldLabel("Důvody odvolání uchazeče");
  dbgrdUPREZKUM2DUVODY.OnCellHint = [this](Field&) { return orqryUPREZKUM2DUVODY["TEXT"].Text(); };
  btnDuvody.SetHint("Číselník důvodů odvolání");
  btnDuvody.SetTabStop(true);
  btnDuvody.OnClick = [this](TComponent*) { ChooseReasons(); };
  Editor.DataField = "UIODUVOD";
  Editor.SetFieldLabel("Odůvodnění");
  Editor.SetFont({ .Size = kUsualSize });
  Editor.SetMinHeight(240);  // pages are written here
  ON(BGeneruj, Click);
  ON(bUplneOduvodneni, Click);
  ConnectTools();
}

Item AppealJustification::ReasonsBox() {
  return In(gbDuvody(" Důvody odvolání uchazeče "), { Row({ Fill(dbgrdUPREZKUM2DUVODY), Col({ btnDuvody, Spring }) }) });
}

Item AppealJustification::JustificationBox() {
  Items tools{ NewPage, ToolButton8, Gap(8),     BoldButton,  ItalicButton, UnderlineButton,
               Gap(8),  CutButton,   CopyButton, PasteButton, UndoButton,   ClearButton };
  // Only the layout depends on the variant; ConnectTools wires these buttons in any case.
  if (Variant().Appeals.ChecksSpelling)
    tools.insert(tools.end(), { Gap(8), btnHeightUp, btnHeightDown, pnlVelikost, btnPravopis });
  // The tools stand below, so that the tab key and the title's letter lead into the text.
  return In(gbOduvodneni(" Odů&vodnění "), { Fill(Editor), In(StandardToolBar, tools) });
}

Items AppealJustification::JustificationButtons() {
  return { BGeneruj("&Generuj ind. odůvodnění"), bUplneOduvodneni("Úplné o&důvodnění") };
}

// ---- the editor

void AppealJustification::ConnectTools() {
  const auto tool = [](TToolButton& button, const QString& caption, const QString& hint,
                       const std::function<void()>& work) {
    button.SetText(caption);
    button.SetHint(hint);
    button.OnClick = [work](TComponent*) { work(); };
  };
  // Both markers go into the text as plain characters, in the place of the selection.
  tool(NewPage, "Nová stránka", "Nová stránka", [this] { Editor.SetSelText("<NP>"); });
  tool(ToolButton8, "Nový řádek", "Nový řádek", [this] { Editor.SetSelText("<NL>"); });
  tool(CutButton, "Vystřihnout", "Vystřihnout (Ctrl+X)", [this] { Editor.Cut(); });
  tool(CopyButton, "Kopírovat", "Kopírovat (Ctrl+C)", [this] { Editor.Copy(); });
  tool(PasteButton, "Vložit", "Vložit (Ctrl+V)", [this] { Editor.Paste(); });
  tool(UndoButton, "Zpět", "Zpět (Ctrl+Z)", [this] { Editor.Undo(); });
  tool(ClearButton, "Vymazat text", "Vymazat text", [this] { Editor.ReplaceText({}); });
  tool(btnHeightUp, "A+", "Zvětšit písmo v okně", [this] { ShowLetterSize(letterSize_ + 1); });
  tool(btnHeightDown, "A−", "Zmenšit písmo v okně", [this] { ShowLetterSize(letterSize_ - 1); });
  tool(btnPravopis, "Kontrola pravopisu", "Kontrola pravopisu", [this] { CheckSpellingIn(Editor); });
  ShowLetterSize(kUsualSize);

  // One table serves the buttons and the keyboard, so a style added to it gets both. It refers to
  // the member buttons and does not copy them.
  struct StyleTool {
    TToolButton& Button;
    QString Caption, Hint;
    int Key;
    void (TRichEdit::*Set)(bool);
  };
  const std::vector<StyleTool> styles{ { BoldButton, "Tučně", "Tučně (Ctrl+B)", 'B', &TRichEdit::SetSelBold },
                                       { ItalicButton, "Kurzíva", "Kurzíva (Ctrl+I)", 'I', &TRichEdit::SetSelItalic },
                                       { UnderlineButton, "Podtrženě", "Podtrženě (Ctrl+U)", 'U',
                                         &TRichEdit::SetSelUnderline } };
  for (const StyleTool& style : styles) {
    style.Button.SetCheckable(true);
    // Applies the state the button already has, then reads the style back from the editor, so the
    // buttons show what the selection really has.
    tool(style.Button, style.Caption, style.Hint, [this, style] {
      (Editor.*style.Set)(style.Button.Down());
      ShowStyles();
    });
  }
  Editor.OnKeyDown = [this, styles](TComponent*, KeyStroke& key) {
    for (const StyleTool& style : styles) {
      // Only Ctrl with the letter alone counts. Other combinations, and keys in a read-only text,
      // are left as they came.
      if (key.Code != style.Key || !key.Ctrl || key.Alt || key.Shift || Editor.ReadOnly()) continue;
      key = {};
      // The click handler applies Down() as it finds it, so the state has to be turned over before
      // Click().
      style.Button.SetDown(!style.Button.Down());
      return style.Button.Click();
    }
  };
  Editor.OnSelectionChange = [this](TComponent*) { ShowStyles(); };
}

void AppealJustification::ShowStyles() {
  const TextFont font = Editor.SelStyle().Font;
  BoldButton.SetDown(font.Bold);
  ItalicButton.SetDown(font.Italic);
  UnderlineButton.SetDown(font.Underline);
}

// Changes the zoom of the window and not the font of the text. Size 12 gives 120 percent; sizes
// stay between 6 and 40, so a further click at either end has no effect.
void AppealJustification::ShowLetterSize(int points) {
  letterSize_ = std::clamp(points, kSmallest, kLargest);
  Editor.SetZoom(100 * letterSize_ / kUsualSize);
  pnlVelikost.SetText(QString::number(letterSize_));
}

// Keeps pointers to both arguments, so they must outlive this object or be replaced by another
// call.
void AppealJustification::FollowAppeal(DataSource& appeal, Dataset& application) {
  source_ = &appeal;
  application_ = &application;
  Editor.SetDataSource(&appeal);
  followed_.Attach(appeal.Data());
  followed_.OnStateChange = [this] { SetTools(); };
  followed_.OnDataChange = [this](Field* changed) {
    // A null field stands for a change of the whole record. Typing in a single field does not
    // alter what is enabled, so it is ignored.
    if (!changed) SetTools();
  };
  SetTools();
}

void AppealJustification::AllowReasons(bool allowed) {
  mayChoose_ = allowed;
  SetTools();
}

void AppealJustification::AllowJustification(bool allowed) {
  mayWrite_ = allowed;
  Editor.SetReadOnly(!allowed);
  SetTools();
}

// Choosing reasons and writing the text exclude each other: the first needs a row that is not
// being edited, the second one that is. It tests source_ first, as the Allow methods may be called
// before FollowAppeal.
void AppealJustification::SetTools() {
  const bool editing = source_ && Appeal().Editing();
  btnDuvody.SetEnabled(mayChoose_ && source_ && !editing);
  SetEnabled({ BGeneruj, bUplneOduvodneni }, mayWrite_ && editing);
  // The two size buttons stay enabled for reading, because they change only the view.
  for (TSpeedButton* tool : StandardToolBar.Buttons())
    tool->SetEnabled((mayWrite_ && editing) || tool == &btnHeightUp || tool == &btnHeightDown);
}

// ---- the reasons

void AppealJustification::LoadAppealReasons() {
  // Without a current appeal the query runs with -1, so the reasons of the appeal shown before
  // leave the grid all the same.
  const int appeal = Appeal().Active() && !Appeal().Empty() ? Appeal()["UPID"].AsInt() : -1;
  orqryUPREZKUM2DUVODY.Close();
  // Ordering by length first puts numeric codes in their natural order: "9" comes before "10".
  orqryUPREZKUM2DUVODY.SetSql(R"(
    select d.KOD, d.NAZEV, d.TEXT, p.UPDPOUZITO
      from UODVDUVODY d join UPREZKUM2DUVODY p on p.UPDDUVOD = d.KOD
     where d.NEPLATNOST is null and p.UPDUPID = :ID
     order by length(d.KOD), d.KOD)",
                              { { "ID", appeal } });
  ExecQuery(orqryUPREZKUM2DUVODY, { .Caption = "Nelze načíst důvody odvolání" });
}

// Each code is final at once; one that fails does not keep the others.
static void StoreReasons(int appeal, const QStringList& before, const QStringList& now) {
  // Only the differences are written. From 1, 2 to 2, 3, code 1 is deleted and 3 inserted; the row
  // of 2 is not touched and keeps its UPDPOUZITO.
  for (const QString& code : before) {
    if (!now.contains(code))
      Attempt([&] {
        Change("delete from UPREZKUM2DUVODY where UPDUPID = :ID and UPDDUVOD = :CODE",
               { { "ID", appeal }, { "CODE", code } }, "Nepodařilo se odebrat kód: " + code);
      });
  }
  for (const QString& code : now) {
    if (!before.contains(code))
      Attempt([&] {
        Change("insert into UPREZKUM2DUVODY (UPDUPID, UPDDUVOD) values (:ID, :CODE)",
               { { "ID", appeal }, { "CODE", code } }, "Nepodařilo se zaznamenat kód: " + code);
      });
  }
}

void AppealJustification::ChooseReasons() {
  // MakeAppealFirst is optional; when it is set and answers false, nothing is chosen. The row is
  // examined only after it, since the hook may be what provides the appeal.
  if (Appeal().Editing() || (MakeAppealFirst && !MakeAppealFirst())) return;
  if (!Appeal().Active() || Appeal().Empty()) return;
  const int appeal = Appeal()["UPID"].AsInt();
  LoadAppealReasons();  // a colleague may have chosen others meanwhile
  // When the load fails the query is closed. Going on would treat the appeal as having no reasons,
  // and codes already stored would be inserted again.
  if (!orqryUPREZKUM2DUVODY.Active()) return;
  const QString current = orqryUPREZKUM2DUVODY.Empty() ? QString() : orqryUPREZKUM2DUVODY["KOD"].Text();
  QStringList before;
  for (int row = 0; row < orqryUPREZKUM2DUVODY.Count(); ++row) {
    const Dataset::RowScope scope(orqryUPREZKUM2DUVODY, row);
    before << orqryUPREZKUM2DUVODY["KOD"].Text().trimmed();
  }
  BrowseChoice choice{ .Table = "UODVDUVODY", .Faculty = CurrentFaculty, .Codes = before };
  if (PickCodeBrowsing(choice)) StoreReasons(appeal, before, choice.Codes);
  // Read again whether or not something was chosen, so the grid shows what was really stored, also
  // when a single code failed.
  LoadAppealReasons();
  orqryUPREZKUM2DUVODY.Locate({ "KOD" }, { current });
}

void AppealJustification::MarkReasonsUsed() {
  // The flag is left set here, so a repeated save marks the reasons again; ReasonsWereUsed clears
  // it.
  if (!usesReasons_) return;
  Change("update UPREZKUM2DUVODY set UPDPOUZITO = 'A' where UPDUPID = :ID and UPDPOUZITO = 'N'",
         { { "ID", Appeal()["UPID"].AsInt() } }, "Nepodařilo se označit použité důvody odvolání.");
}

void AppealJustification::ReasonsWereUsed() {
  // Loads the reasons again only if they had been used, so that the grid's rows carry the new
  // mark.
  if (std::exchange(usesReasons_, false)) LoadAppealReasons();
}

// ---- proposed texts

void AppealJustification::BGenerujClick(TComponent*) {
  if (!Appeal().Editing()) return;
  // An empty text is replaced without a question. Otherwise yes replaces it and no appends the
  // proposal to it.
  const bool overwrite =
      Editor.Text().trimmed().isEmpty() || AskYesNo("Přepsat současný text individuálního odůvodnění", true);
  // A complete justification cannot be extended, only replaced.
  if (!overwrite && Appeal()["UIOTISK"].AsFlag()) {
    ShowMsg("Vygenerované úplné individuální odůvodnění rozhodnutí lze změnit jen přepsáním současného textu.");
    return;
  }
  // Once the look-ups have failed, the text that was there stays.
  const ProposedJustification proposed =
      ProposeJustification(Appeal(), *application_, orqryUPREZKUM2DUVODY, !overwrite);
  if (overwrite) {
    Editor.ReplaceText(proposed.Paragraphs.join('\n'));
    // The text is an individual justification again, so the complete one may be generated from it
    // anew.
    Appeal()["UIOTISK"].Set("N");
  } else if (!proposed.Paragraphs.isEmpty()) {
    // Moves to the end with nothing selected and resets the style, so the appended text does not
    // take on the bold or italic of the last letters.
    Editor.Select(Editor.Length(), 0);
    Editor.SetSelStyle({ Editor.Font() });
    Editor.SetSelText('\n' + proposed.Paragraphs.join('\n'));
  }
  // Once set, the flag survives a later proposal that uses no reasons.
  usesReasons_ = usesReasons_ || proposed.UsesReasons;
  Editor.SetFocus();
}

void AppealJustification::bUplneOduvodneniClick(TComponent*) {
  if (!Appeal().Editing()) return;
  if (Editor.Text().trimmed().isEmpty()) {
    ShowMsg("Nejprve vygenerujte individuálního odůvodnění.");
    return;
  }
  if (Appeal()["UIOTISK"].AsFlag()) {
    ShowMsg("Úplné individuální odůvodnění rozhodnutí je již vygenerováno.");
    return;
  }
  // Brings the typed text into the field first; otherwise Changed() would miss what has been typed
  // but not yet handed over.
  Appeal().StoreTypedText();
  if (Appeal()["UIODUVOD"].Changed() &&
      !AskYesNo(
          "Úplné odůvodnění vychází z uloženého textu. Změny textu, které ještě nejsou uložené, se ztratí.\r\n\r\nPřesto je vygenerovat",
          true))
    return;
  Editor.ReplaceText(ProposeCompleteJustification(Appeal(), *application_).join('\n'));
  // Set together with the new text: it blocks a second complete justification and the appending of
  // a proposal.
  Appeal()["UIOTISK"].Set("A");
  Editor.SetFocus();
}
