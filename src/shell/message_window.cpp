#include "shell/message_window.h"

static bool Print(const QString& text) {
  std::fprintf(stderr, "%s\n", qUtf8Printable(text));
  return true;
}

bool ShowMsg(const QString& text, const MsgOptions&) { return Print(text); }
std::optional<QString> AskDateTime(const QString&) { return {}; }
QString StdMessage(int) { return {}; }
void ShowStdMsg(int, const QString& detail) { Print(detail); }
void ShowStdMsgEx(int, const QString& item, const QString&) { Print(item); }
void ShowFieldMsg(int, const QString& item, const QString&, const QString&) { Print(item); }
bool ShowMsgAndFocus(TControl&, const QString& text) { return Print(text); }
bool ShowMsgLarge(const QString& text) { return Print(text); }
bool AskYesNo(const QString&, bool) { return false; }
bool AskYesNoBold(const QString&) { return false; }
bool AskYesNoLarge(const QString&) { return false; }
bool AskWithMemo(const QString&) { return false; }
bool AskWithButtons(const ButtonQuestion&) { return false; }
bool AskYesNoOnce(const QString&, const QString&, bool&, bool) { return false; }
int ShowMessageDlgCz(const DialogQuestion&) { return mrCancel; }
int ChooseOption(const OptionChoice&) { return -1; }
std::optional<std::pair<QString, QString>> ChooseFromTwoColumnList(const PairChoice&) { return {}; }
ListAnswer ChooseFromList(const ListChoice&) { return {}; }
std::optional<QString> ChooseSaveFile(const FileChoice&) { return {}; }
QString KeepFileNameChars(const QString& text) { return text; }
bool ShowMsgWithIdentLists(const QString& text, const QString&, const QString&, const MsgOptions&) { return Print(text); }
void ShowErrorsInMessages() {}
void AppendLogLine(const QString&, const QString&, const QString&) {}
QString JoinLines(const QString& text) { return text; }
