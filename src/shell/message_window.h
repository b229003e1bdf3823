// Messages, questions and small choices: nearly every text that the programs say to the user passes here.
#pragma once
#include "platform/ui/forms.h"

struct MsgOptions {
  bool RichText = false;  // web addresses can be clicked
  Align Alignment = Align::Center;
  bool AsMemo = false;  // a long report that can be saved
};
bool ShowMsg(const QString& text, const MsgOptions& options = {});
std::optional<QString> AskDateTime(const QString& caption);  // text of a date and time; none = cancelled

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
  bool NoGlyph = false, LargeButtons = true, AddQuestionMark = false;
};
bool AskWithButtons(const ButtonQuestion& question);
bool AskYesNoOnce(const QString& text, const QString& checkCaption, bool& dontAskAgain, bool checked = false);

struct OptionChoice {
  QStringList Options = {};  // up to four
  QString Caption = {};
  int ItemIndex = -1, Columns = 1;
  int Mode = 0;  // 1: hints from the code list NOBOR; 2: the caption stands above, OK after a choice
};
int ChooseOption(const OptionChoice& choice);  // -1 = cancelled

struct PairChoice {
  QStringList Captions = {}, Values = {};
  QString Preselect = {}, Title = {};
  bool Wide = false;
};
std::optional<std::pair<QString, QString>> ChooseFromTwoColumnList(const PairChoice& choice);  // value and caption

struct ListChoice {
  QStringList Items = {};
  QString Preselect = {}, Title = {}, CheckCaption = {};  // CheckCaption: offers the choice for all
  int Height = 0, Width = 0;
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

void AppendLogLine(const QString& fileName, const QString& text, const QString& text2 = {});
QString JoinLines(const QString& text);

inline QString LastSaveFolder;
inline QString PendingAbortText;                         // the message of an action that is being aborted
inline QString ExistingFilesList, NonExistingFilesList;  // offered for saving beside one message
