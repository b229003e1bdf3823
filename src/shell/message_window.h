// Messages, questions and small choices: nearly every text that the programs say to the user passes here.
#pragma once
#include "platform/ui/forms.h"

struct MsgOptions {
  bool RichText = false;  // web addresses can be clicked
  Align Alignment = Align::Center;
  bool AsMemo = false;                // a report that can be saved; texts over 200 characters always are
  Pointer Cursor = Pointer::Default;  // of the screen afterwards
};
bool ShowMsg(const QString& text, const MsgOptions& options = {});  // always true
// Adds the text to the caller's list, or shows it in a message when there is no list.
void TellOrCollect(const QString& text, QStringList* errors);
// Runs a step that follows finished work: its failure is shown, an Abort ends only the step, and the caller goes on.
void Attempt(const std::function<void()>& step);
std::optional<QString> AskDateTime(const QString& caption);  // text of a date and time; none = cancelled
bool IsDateTimeText(const QString& text);                    // "24.12.2026 8:30", with or without seconds

QString StdMessage(int number);  // 1 to 38
void ShowStdMsg(int number, const QString& detail = {});
void ShowStdMsgEx(int number, const QString& item, const QString& suffix = {});
void ShowFieldMsg(int number, const QString& item, const QString& value, const QString& suffix = {});
bool ShowMsgAndFocus(TControl& control, const QString& text);  // always true
bool ShowMsgLarge(const QString& text);

bool AskYesNo(const QString& text, bool addQuestionMark = false);  // "$…$" stands out in red
bool AskYesNoBold(const QString& text);
bool AskYesNoLarge(const QString& text);
bool AskWithMemo(const QString& text);
struct ButtonQuestion {
  QString Text = {}, YesCaption = {}, NoCaption = {};
  bool LargeButtons = true, AddQuestionMark = false;
};
bool AskWithButtons(const ButtonQuestion& question);
bool AskYesNoOnce(const QString& text, const QString& checkCaption, bool& dontAskAgain, bool checked = false);

// A dialog with an icon and any buttons; the answer is one of the modal results, mrCancel when it was just closed.
struct DialogQuestion {
  QString Caption = {}, Text = {};
  Symbol Icon = Symbol::Question;              // one of those for messages
  std::vector<int> Buttons = { mrYes, mrNo };  // from left to right
  int Default = mrNone;
  QString YesCaption = "&Ano", NoCaption = "&Ne", YesToAllCaption = "Ano vše&m", CancelCaption = "&Storno";
  bool StayOnTop = false;
  std::function<void()> Help = {};  // set: there is a button "Nápověda"
};
int ShowMessageDlgCz(const DialogQuestion& question);

struct OptionChoice {
  QStringList Options = {};  // up to four
  QString Caption = {};
  int ItemIndex = -1, Columns = 1;
  int Mode = 0;  // 1: hints from the code list NOBOR; 2: the caption stands above, OK after a choice
};
inline std::function<QString(const QString& code)> NameOfFieldOfStudy;  // set when the code lists are loaded
int ChooseOption(const OptionChoice& choice);                           // -1 = cancelled

struct PairChoice {
  QStringList Captions = {}, Values = {};
  QString Preselect = {}, Title = {};
  bool Wide = false;
};
std::optional<std::pair<QString, QString>> ChooseFromTwoColumnList(const PairChoice& choice);  // value and caption

struct ListChoice {
  QStringList Items = {};
  QString Preselect = {}, Title = {}, CheckCaption = {};  // CheckCaption: offers the choice for all
  int Height = 0, Width = 0;                              // at most so high, at least so wide; 0 = as the items need
};
struct ListAnswer {
  int Index = -1;  // -1 = cancelled
  bool ForAll = false;
};
ListAnswer ChooseFromList(const ListChoice& choice);

struct FileChoice {
  QString DefaultExt = {}, Filter = {}, Title = {}, FileName = {};
  int FilterIndex = 0;
};
std::optional<QString> ChooseSaveFile(const FileChoice& choice);  // opens in the folder of the last file
QString KeepFileNameChars(const QString& text);

// A report beside which the keys of records with and without a records-service file can be saved as .csv.
bool ShowMsgWithIdentLists(const QString& text, const QString& existing, const QString& missing,
                           const MsgOptions& options = {});

void ShowErrorsInMessages();  // the program's start calls it: errors that ended an action are shown by ShowMsg

void AppendLogLine(const QString& fileName, const QString& text, const QString& text2 = {});
QString JoinLines(const QString& text);

inline QString LastSaveFolder;
inline QString PendingAbortText;  // the message of an action that is being aborted: the next message says only this

QString ShownLines(const QString& text);  // with the line ends that labels take

// For windows that are messages themselves: plain letters press their buttons, Enter the one with the focus.
int ShowMessageWindow(TForm& window, const QString& text);  // the modal result
// Tests: the user's hand in messages and questions; AtModal sees only the other windows (tests/shown_messages.h).
inline std::function<void(TForm& window, const QString& text)> AtMessage;
