/*
 * Shows the program's messages, questions and choices, all in one kind of window. A public
 * function makes a TZprava of its own, fills and shows just the parts it needs, and calls Ask,
 * which sets title and focus and passes the window to ShowMessageWindow. The window takes its size
 * only on being shown, when Fit measures what it was given. ShowMessageWindow handles the keys and
 * hooks and serves other forms as well. Messages take a longer way through ShowPrepared, which may
 * write to the log instead, and ShowMsg puts them off during a write transaction.
 */
#include "shell/message_window.h"

#include "common/program_kind.h"
#include "common/text/text_file_output.h"
#include "platform/data/session.h"
#include "platform/house.h"
#include "platform/sql/czech_order.h"
#include "platform/typed_date.h"
#include "platform/ui/hourglass.h"
#include "platform/ui/message_keys.h"
#include "platform/ui/pictures.h"
#include "platform/ui/rich_edit.h"
#include "platform/ui/string_grid.h"
#include "shell/base_window.h"
#include "shell/icon_message_windows.h"
#include "shell/program_variant.h"
#include "shell/safe_save.h"
#include "shell/session_state.h"

// The pair must be replaced first; otherwise "\r\n" would become two line ends and each line would
// be followed by an empty one.
QString ShownLines(const QString& text) { return QString(text).replace("\r\n", "\n").replace('\r', '\n'); }

namespace {
constexpr int kReadable = 460, kLarge = 640;  // widest lines of texts, at 100 %

// One window for each call, so that a message may be shown while another one is open.
struct TZprava : TVanteroForm {
  UI(TLabel, LMess)
  UI(TRichEdit, RichEdit1)
  UI(TMemo, mmo1)
  UI(StringGrid, strngrd1)
  UI(TRadioGroup, RGVyber)
  UI(TEdit, edtDateTime)
  UI(TCheckBox, cbPristeIgnorovat)
  UI(TBitBtn, btnSave, btnCSV, bOK, bCancel)
  UI(TPopupMenu, pmSave)
  TZprava();
  void SetText(const QString& text, int widest = kReadable);
  void SetMarkedText(const QString& text);  // the part between two "$" stands out
  void SetReport(const QString& text);
  void SetLinkedText(const QString& text, Align alignment);
  void SetButtons(const QString& ok, const QString& cancel = {});
  void SetRows(const std::vector<QStringList>& rows, int selected, const QSize& size = { 0, 0 });
  void OfferLists(const QString& existing, const QString& missing);
  bool Ask(TControl* first = nullptr);  // gets the focus; unset: the button that changes nothing

 private:
  void Fit();
  void FitRows();
  void btnSaveClick(TComponent*);
  void SaveList(const QString& title, const QString& list);
  // The whole text with plain "\n", whichever control shows it: Fit measures it, btnSave writes
  // it, and Ask passes it on.
  QString text_;
  int widest_ = kReadable;
  QSize rowsSize_{ 0, 0 };      // at least so wide, at most so high
  TControl* content_ = &LMess;  // what shows the text
};

// All optional parts start hidden, and what remains is a plain message with "&OK".
TZprava::TZprava() : TVanteroForm("Zprava", " ") {
  Body({ Fill(LMess), Fill(RichEdit1), Fill(mmo1), Fill(RGVyber), Fill(strngrd1), edtDateTime, cbPristeIgnorovat,
         Row({ Spring, btnSave, btnCSV("&CSV"), bOK, bCancel, Spring }) });
  LMess.SetWordWrap(true);
  // An "&" in a message is to appear as such and not underline the next letter.
  LMess.SetAccelerator(false);
  LMess.SetAlignment(Align::Center);
  RichEdit1.SetReadOnly(true);
  RichEdit1.SetBorder(false);
  RichEdit1.SetGround(clBtnFace);
  RichEdit1.SetTabStop(false);
  mmo1.SetReadOnly(true);
  btnSave.SetSymbol(Symbol::Save);
  btnSave.SetHint("Uložit obsah reportu");
  bOK.ModalResult = mrOk;
  bCancel.ModalResult = mrCancel;
  SetVisible({ RichEdit1, mmo1, RGVyber, strngrd1, edtDateTime, cbPristeIgnorovat, btnSave, btnCSV }, false);
  SetButtons("&OK");
  ON(btnSave, Click);
  btnCSV.OnClick = [this](TComponent*) { pmSave.Popup(btnCSV.ScreenArea().bottomLeft()); };
  // Sizing waits until the window is shown, so callers may set texts, fonts and parts in any order
  // before Ask.
  OnShow = [this] { Fit(); };
}

// Exactly one button is the window's cancel button: the second when it has a caption, else OK, so
// that a plain message can be dismissed the same way.
void TZprava::SetButtons(const QString& ok, const QString& cancel) {
  bOK.SetCaption(ok);
  bCancel.SetCaption(cancel);
  bCancel.SetVisible(!cancel.isEmpty());
  bCancel.SetCancel(!cancel.isEmpty());
  bOK.SetCancel(cancel.isEmpty());
}

// Also called for texts that another control will show, because Fit measures them by the label.
void TZprava::SetText(const QString& text, int widest) {
  text_ = ShownLines(text);
  widest_ = widest;
  LMess.SetText(text_);
}

void TZprava::SetMarkedText(const QString& text) {
  const QStringList parts = ShownLines(text).split('$');
  // Two "$" give three parts. Any other number, or nothing between them, shows the text unchanged
  // with its "$".
  if (parts.size() != 3 || parts[1].isEmpty()) return SetText(text);
  SetLinkedText(parts.join(""), Align::Center);
  LMess.SetBold();  // it measures the text
  // For "Uložit změny studia $71230145$?" this selects 8 characters from position 20, counted
  // without the "$".
  RichEdit1.Select(int(parts[0].size()), int(parts[1].size()));
  RichEdit1.SetSelBold(true);
  RichEdit1.SetSelInk(Readable(clRed, clBtnFace));
  RichEdit1.Select(0, 0);
}

// Alignment and marks work on the selection, so everything is selected first and the selection is
// then taken back, lest the user see it.
void TZprava::SetLinkedText(const QString& text, Align alignment) {
  SetText(text);
  RichEdit1.SetText(text_);
  RichEdit1.SelectAll();
  RichEdit1.SetAlignment(alignment);
  RichEdit1.Select(0, 0);
  content_ = &RichEdit1;
}

// The memo shows the text without blank edges, while saving writes it whole.
void TZprava::SetReport(const QString& text) {
  SetText(text, kLarge);
  mmo1.SetText(text_.trimmed());
  content_ = &mmo1;
  btnSave.SetVisible(true);
}

// As large as the text needs: the label measures it, also for the controls that show it in its place. A text that
// the screen cannot hold is scrolled.
void TZprava::Fit() {
  // A grid is measured by its cells; the label has no part in it.
  if (strngrd1.Visible()) return FitRows();
  const auto px = [this](int pixels) { return qRound(pixels * Scale()); };
  const int highest = DesktopArea().height() * 2 / 3;
  // Only the first hundred lines are measured, which keeps very long reports from slowing the
  // opening.
  const QStringList lines = text_.trimmed().split('\n').mid(0, 100);
  int widest = px(220);
  for (const QString& line : lines) widest = std::max(widest, LMess.TextWidth(line) + px(4));
  widest = std::min(widest, px(widest_));
  LMess.SetText(lines.join('\n'));
  LMess.SetMinWidth(widest);
  SetSize(widest + px(40), 0);
  FitHeight();
  // A plain text higher than two thirds of the screen moves to the memo, which can scroll. The
  // rich text keeps its own control.
  if (content_ == &LMess && Height() > highest) {
    mmo1.SetText(text_);
    content_ = &mmo1;
  }
  // Must be taken before the label is hidden: the difference is the height of everything except
  // the text.
  const int text = LMess.Height(), around = Height() - text;
  if (content_ == &mmo1) {
    LMess.SetVisible(false);
    mmo1.SetVisible(true);
    return SetSize(Width() + px(24), std::min(highest, around + text + px(16)));
  }
  if (content_ == &RichEdit1) {
    LMess.SetVisible(false);
    RichEdit1.SetVisible(true);
    RichEdit1.SetHeight(text + px(20));
  }
  // A date field or options below the text already give it distance, so the spare 20 pixels are
  // only for a text alone.
  const bool onlyText = !edtDateTime.Visible() && !RGVyber.Visible();
  SetSize(Width(), around + text + px(onlyText ? 20 : 0));
  SetFixedSize(true);
}

static int PlainWidth(const StringGrid& grid, int column) {
  int widest = 0;
  for (int row = 0; row < grid.RowCount(); ++row) widest = std::max(widest, grid.TextWidth(grid.Cell(column, row)));
  return widest;
}

// The first row decides the number of columns, so all rows should be equally long. A selection of
// -1, from a search that found nothing, becomes the first row.
void TZprava::SetRows(const std::vector<QStringList>& rows, int selected, const QSize& size) {
  rowsSize_ = size;
  LMess.SetVisible(false);
  strngrd1.SetVisible(true);
  strngrd1.SetFixed(0, 0);
  strngrd1.SetRowSelect(true);
  strngrd1.SetLines(false);
  strngrd1.SetColumnCount(rows.empty() ? 1 : int(rows[0].size()));
  strngrd1.SetRowCount(int(rows.size()));
  for (int row = 0; row < int(rows.size()); ++row) strngrd1.SetRowTexts(row, rows[size_t(row)]);
  strngrd1.Select(0, std::max(0, selected));
  strngrd1.OnDblClick = [this](TComponent*) { bOK.Click(); };
}

// The last column takes what the others leave of the room. At 100 % with no size asked for, on a
// wide screen, the room is 300 - 39 = 261; a first column of 96 leaves 165 for the last, and the
// window comes to 300 again.
void TZprava::FitRows() {
  const auto px = [this](int pixels) { return qRound(pixels * Scale()); };
  const QRect desktop = DesktopArea();
  const int last = strngrd1.ColumnCount() - 1, around = px(24 + 15);  // margins and the scroll bar
  int room = std::min(std::max(px(300), px(rowsSize_.width())), desktop.width() * 2 / 3) - around;
  for (int column = 0; column <= last; ++column) {
    const int width = PlainWidth(strngrd1, column) + px(16);
    strngrd1.SetColumnWidth(column, column < last ? width : std::max(width, room));
    room -= width;
  }
  int width = around;
  for (int column = 0; column <= last; ++column) width += strngrd1.ColumnWidth(column);
  const int rows = strngrd1.RowCount() * strngrd1.RowHeight(0) + px(cbPristeIgnorovat.Visible() ? 94 : 66);
  // A height of 0 sets no limit of its own, and two thirds of the screen still hold. Fewer rows
  // make the window lower than the height asked for.
  const int highest = std::min(rowsSize_.height() ? px(rowsSize_.height()) : rows, desktop.height() * 2 / 3);
  SetSize(std::min(width, desktop.width() * 2 / 3), std::min(rows, highest));
  // Keeps up to five rows above the selected one in sight.
  strngrd1.SetTopRow(std::max(0, strngrd1.Row() - 5));
}

// True only for OK. Closing the window in another way counts as no, and so does a message that
// ShowMessageWindow withholds.
bool TZprava::Ask(TControl* first) {
  // The constructor's title is a single blank, which counts as unset; a title from the caller
  // stays.
  if (Caption().trimmed().isEmpty()) SetCaption(bCancel.Visible() ? "Dotaz" : Variant().Title);
  ActiveControl = first ? first : bCancel.Visible() ? &bCancel : &bOK;
  const bool confirmed = ShowMessageWindow(*this, text_) == mrOk;
  PaintWindows();  // what it covered is painted before the caller goes on
  return confirmed;
}

void SaveText(const QString& title, const QString& filter, const QString& ending, const QString& text) {
  TSaveDialog dialog;
  dialog.Filter = filter;
  dialog.DefaultExt = ending.mid(1);
  dialog.InitialDir = LastSaveFolder.isEmpty() ? DocumentsDir : LastSaveFolder;
  dialog.Title = title;
  if (!dialog.Execute()) return;
  // The ending is added only when the name lacks it, in whatever case: "zprava" becomes
  // "zprava.TXT", "zprava.txt" stays.
  if (!dialog.FileName.contains(ending, Qt::CaseInsensitive)) dialog.FileName += ending;
  WriteTextFile(dialog.FileName, ShownLines(text).split('\n'));
}

void TZprava::btnSaveClick(TComponent*) { SaveText(btnSave.Hint, "Text|*.TXT", ".TXT", text_); }
void TZprava::SaveList(const QString& title, const QString& list) {
  SaveText(title, "Excel(*.CSV)|*.CSV", ".CSV", list);
}

// Call it after SetReport, because the CSV button appears only where btnSave is already visible
// and at least one list has content.
void TZprava::OfferLists(const QString& existing, const QString& missing) {
  const QString kind = AgendaLetter();
  const auto offer = [this](const QString& name, const QString& caption, const QString& head, const QString& list) {
    // The menu item runs after this function has returned, so it keeps copies of the caption and
    // the list.
    pmSave.Add(name, caption, [=, this](TComponent*) { SaveList(caption, head + "\n" + list); })
        .SetEnabled(!list.isEmpty());
  };
  offer("mniSaveExists", "Uložit " + kind + "IDENT existujících spisů", "Seznam " + kind + "IDENTů existujících spisů",
        existing);
  offer("mniSaveNotExists", "Uložit " + kind + "IDENT neexistujících spisů",
        "Seznam" + kind + "IDENTů neexistujících spisů", missing);
  btnCSV.SetVisible(btnSave.Visible() && !(existing + missing).isEmpty());
}
}  // namespace

static const Picture picture("Zprava", [](const QString& text) {
  auto* window = new TZprava;
  window->SetMarkedText(text.isEmpty() ? "Uložit změny studia $71230145$?" : text);
  window->SetCaption("Dotaz");
  window->SetButtons("&Ano", "&Ne");
  return window;
});

int ShowMessageWindow(TForm& window, const QString& text) {
  // A withheld message is answered with cancel, so a question in such a run changes nothing.
  if (WithholdMessage()) return mrCancel;
  SetScreenPointer(Pointer::Default);
  std::vector<TButton*> buttons;
  for (TComponent* component : window.Components) {
    if (auto* button = dynamic_cast<TButton*>(component)) buttons.push_back(button);
  }
  // Enter presses the button that has the focus. The handlers stay on the window after this
  // function returns, so they hold their own copy of the button list.
  const auto mark = [buttons](TComponent* pressedByEnter) {
    for (TButton* button : buttons) button->SetDefault(button == pressedByEnter);
  };
  for (TButton* button : buttons) button->OnEnter = mark;
  TControl* first = window.ActiveControl;
  // When the focus starts on something else, such as a memo or a list, Enter goes to "bOK".
  mark(dynamic_cast<TButton*>(first) ? first : window.FindComponent("bOK"));
  window.OnKeyPress = [&window, buttons](TComponent*, QChar& letter) {  // "A" answers "&Ano" without Alt
    // Letters answer only while a button has the focus; in a text field they must remain ordinary
    // typing.
    if (!dynamic_cast<TButton*>(window.ActiveControl)) return;
    for (TButton* button : buttons) {
      const int at = button->Caption().indexOf('&');
      if (at < 0 || !button->Visible() || !button->Enabled() || button->Caption()[at + 1].toLower() != letter.toLower())
        continue;
      // Clearing the letter uses it up, so nothing else handles the same key.
      letter = {};
      return button->Click();
    }
  };
  TakeNoHastyAnswer(window);
  if (!AtMessage) return window.ShowModal();
  // AtModal is lent to AtMessage for this one window, so that it gets the text too. The guard puts
  // the former hook back even after an exception, before the reference to the text becomes
  // invalid.
  const auto others = std::exchange(AtModal, [&text](TForm& shown) { AtMessage(shown, text); });
  const auto back = qScopeGuard([&] { AtModal = others; });
  return window.ShowModal();
}

// ---- messages

static bool ShowPrepared(const QString& given, const MsgOptions& options, const QString& existing = {},
                         const QString& missing = {}) {
  // When the given text contains the pending one, only the pending one is shown, without what was
  // wrapped around it.
  const QString text = !PendingAbortText.isEmpty() && given.contains(PendingAbortText) ? PendingAbortText : given;
  // This program runs without a user: the text goes to the log, and the caller hears true as after
  // a shown message.
  if (RunningProgram == 'K') {
    AppendLogLine(LogFileName, text);
    return true;
  }
  TZprava window;
  // From 201 characters on a text becomes a report that can scroll and be saved, unless it is rich
  // text.
  const bool report = !options.RichText && (options.AsMemo || text.size() > 200);
  if (options.RichText) {
    window.SetLinkedText(text, options.Alignment);
    window.RichEdit1.SetLinks(true);
    window.RichEdit1.OnLink = [](const QString& address) {
      // With "@" but no ":" it is a bare mail address and needs the scheme; with ":" it already
      // has one.
      OpenWithShell(address.contains('@') && !address.contains(':') ? "mailto:" + address : address);
    };
  } else if (report) {
    window.SetReport(text);
    window.OfferLists(existing, missing);
  } else {
    window.SetText(text);
    window.LMess.SetAlignment(options.Alignment);
  }
  // The focus goes to the memo so that the keyboard scrolls the report at once.
  window.Ask(report ? &window.mmo1 : nullptr);
  // Used up by one message, so that it cannot replace a later one.
  PendingAbortText.clear();
  SetScreenPointer(options.Cursor);
  return true;
}

// True does not mean that the user has seen the message: inside a write transaction it is only
// queued. The queued call asks again, and puts it off once more if another transaction is then
// open.
bool ShowMsg(const QString& text, const MsgOptions& options) {
  if (!MainSession().InWriteTransaction()) return ShowPrepared(text, options);
  Later([=] { ShowMsg(text, options); });  // the caller ends it first: nobody may wait for the user
  return true;
}

// Lets the same check serve one record, with a message at once, and a batch, which passes a list
// and tells all at its end.
void TellOrCollect(const QString& text, QStringList* errors) {
  if (errors) {
    *errors << text;
  } else {
    ShowMsg(text);
  }
}

// Abort ends the step without a word, and other standard exceptions go to ReportError. In both
// cases the caller goes on, so nothing after this call may rely on the step having finished.
void Attempt(const std::function<void()>& step) {
  try {
    step();
  } catch (const Abort&) {
  } catch (const std::exception& error) {
    ReportError(error);
  }
}

// The lists can be saved only when the text becomes a report, by AsMemo or by its length; a short
// or rich text ignores them.
bool ShowMsgWithIdentLists(const QString& text, const QString& existing, const QString& missing,
                           const MsgOptions& options) {
  return ShowPrepared(text, options, existing, missing);
}

// The control is made visible first, since a hidden one cannot take the focus. After the message
// the user is back in the field concerned.
bool ShowMsgAndFocus(TControl& control, const QString& text) {
  control.SetVisible(true);
  control.BringIntoView();
  control.SetFocus();
  return ShowMsg(text);
}

bool ShowMsgLarge(const QString& text) {
  TZprava window;
  window.SetText(text, kLarge);
  window.Ask();
  return true;
}

// ---- questions

bool AskYesNo(const QString& text, bool addQuestionMark) {
  TZprava window;
  window.SetMarkedText(text + (addQuestionMark ? " ? " : ""));
  window.SetButtons("&Ano", "&Ne");
  return window.Ask();
}

bool AskYesNoBold(const QString& text) {
  TZprava window;
  window.SetText(text + " ? ");
  // Set before Ask, because bold letters are wider and Fit measures the label with them.
  window.LMess.SetBold();
  window.LMess.SetInk(Color::Rgb(232, 9, 14));
  window.SetButtons("&Ano", "&Ne");
  return window.Ask();
}

bool AskYesNoLarge(const QString& text) {
  TZprava window;
  window.SetText(text + " ? ", kLarge);
  window.SetButtons("&Ano", "&Ne");
  return window.Ask();
}

// Has no initial control, so the focus is on "&Ne" and not in the memo as with a long message.
bool AskWithMemo(const QString& text) {
  TZprava window;
  window.SetReport(text);
  window.SetButtons("&Ano", "&Ne");
  return window.Ask();
}

bool AskWithButtons(const ButtonQuestion& question) {
  TZprava window;
  window.SetText(question.Text + (question.AddQuestionMark ? " ? " : ""));
  window.SetButtons(question.YesCaption, question.NoCaption);
  if (question.LargeButtons) {
    for (TButton* button : { &window.bOK, &window.bCancel }) {
      button->SetMinWidth(180);
      button->SetWordWrap(180);
      button->SetMinHeight(45);
    }
  }
  return window.Ask();
}

bool AskYesNoOnce(const QString& text, const QString& checkCaption, bool& dontAskAgain, bool checked) {
  // A question switched off earlier counts as no, so callers must put the action that needs
  // consent behind true.
  if (dontAskAgain) return false;
  TZprava window;
  window.SetMarkedText(text);
  window.SetButtons("&Ano", "&Ne");
  window.cbPristeIgnorovat.SetCaption(checkCaption);
  window.cbPristeIgnorovat.SetChecked(checked);
  window.cbPristeIgnorovat.SetVisible(true);
  const bool yes = window.Ask();
  // The tick is kept after "&Ne" as well.
  dontAskAgain = window.cbPristeIgnorovat.Checked();
  return yes;
}

bool IsDateTimeText(const QString& text) { return ReadTypedDateTime(text).isValid(); }

// The field starts with the present time, which is valid, and OK is off whenever the text cannot
// be read as a date. The answer is the text as typed, so callers still have to convert it; empty
// means that the user went back.
std::optional<QString> AskDateTime(const QString& caption) {
  TZprava window;
  window.SetText(caption);
  window.SetButtons("&OK", "&Návrat");
  window.edtDateTime.SetVisible(true);
  window.edtDateTime.SetText(Clock().toString("dd.MM.yyyy HH:mm:ss"));
  window.edtDateTime.SelectAll();
  window.edtDateTime.OnChange = [&window](TComponent*) {
    window.bOK.SetEnabled(IsDateTimeText(window.edtDateTime.Text()));
  };
  return window.Ask(&window.edtDateTime) ? window.edtDateTime.Text() : std::optional<QString>();
}

// ---- choices

int ChooseOption(const OptionChoice& choice) {
  TZprava window;
  // The options end at the first empty one: "A", "B", "", "C" offers two. Without an empty one the
  // index is -1, and mid then takes them all.
  const int end = int(choice.Options.indexOf(QString()));
  const QStringList options = choice.Options.mid(0, end);
  window.RGVyber.SetWordWrap(kReadable / std::max(1, choice.Columns));
  window.RGVyber.SetItems(options);
  for (int i = 0; i < 2 && i < options.size() && choice.Mode == 1 && NameOfFieldOfStudy; ++i)
    window.RGVyber.SetItemHint(i, options[i] + " " + NameOfFieldOfStudy(options[i]));
  window.RGVyber.SetColumns(std::max(1, choice.Columns));
  // An index past the end selects nothing instead of some other option.
  window.RGVyber.SetItemIndex(choice.ItemIndex < options.size() ? choice.ItemIndex : -1);
  window.RGVyber.SetVisible(true);
  window.SetButtons("&OK", "&Návrat");
  // Mode 2 shows the caption as a text above and keeps OK off until something is chosen. In the
  // other modes OK is on from the start, so -1 may also come back after OK.
  if (choice.Mode == 2) {
    window.SetText(choice.Caption);
    window.bOK.SetEnabled(window.RGVyber.ItemIndex() >= 0);
    window.RGVyber.OnClick = [&window](TComponent*) { window.bOK.SetEnabled(true); };
  } else {
    window.LMess.SetVisible(false);
    window.RGVyber.SetCaption(choice.Caption);
  }
  return window.Ask(&window.RGVyber) ? window.RGVyber.ItemIndex() : -1;
}

std::optional<std::pair<QString, QString>> ChooseFromTwoColumnList(const PairChoice& choice) {
  std::vector<QStringList> rows;
  for (int i = 0; i < choice.Values.size(); ++i) rows.push_back({ choice.Captions.value(i), choice.Values[i] });
  // Up to ten rows keep the caller's order; longer lists are sorted by the Czech alphabet so that
  // a name can be found.
  if (rows.size() > 10)
    std::stable_sort(rows.begin(), rows.end(), [](const QStringList& a, const QStringList& b) {
      return CompareCzech(a[0].toUtf8(), b[0].toUtf8()) < 0;
    });
  // Searched after the sorting, so that the index fits the order shown.
  const auto found =
      std::find_if(rows.begin(), rows.end(), [&](const QStringList& row) { return row[1] == choice.Preselect; });
  const int selected = choice.Preselect.isEmpty() || found == rows.end() ? 0 : int(found - rows.begin());
  // The window gets a copy without the values, while rows keeps them in the same order; the
  // selected row number therefore fits both.
  std::vector<QStringList> shown = rows;
  if (!choice.Wide) {
    for (QStringList& row : shown) row.removeLast();
  }
  TZprava window;
  window.SetCaption(choice.Title);
  window.SetRows(shown, selected);
  window.SetButtons("&OK", "&Zmiz");
  // OK on an empty list is no choice, and there would be no row to read.
  if (!window.Ask(&window.strngrd1) || rows.empty()) return {};
  const QStringList& row = rows[size_t(window.strngrd1.Row())];
  // The value comes first and its caption second, the reverse of the columns.
  return std::pair(row[1], row[0]);
}

ListAnswer ChooseFromList(const ListChoice& choice) {
  TZprava window;
  window.SetCaption(choice.Title);
  std::vector<QStringList> rows;
  for (const QString& item : choice.Items) rows.push_back({ item });
  // An item that is not found gives -1, which SetRows turns into the first row.
  window.SetRows(rows, int(choice.Items.indexOf(choice.Preselect)), { choice.Width, choice.Height });
  window.SetButtons("&OK", "&Zmiz");
  window.cbPristeIgnorovat.SetVisible(!choice.CheckCaption.isEmpty());
  window.cbPristeIgnorovat.SetCaption(choice.CheckCaption);
  // Going back returns the default answer, and the state of the check box is then lost.
  if (!window.Ask(&window.strngrd1) || rows.empty()) return {};
  return { window.strngrd1.Row(), window.cbPristeIgnorovat.Checked() };
}
