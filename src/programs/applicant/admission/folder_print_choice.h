// "Tisk košilky / protokolu": asks what the web application is to print of an application.
#pragma once

struct FolderPrintChoice {
  QString Params = {};  // of the address, with the languages
  int Language = 0;     // 0 Czech, 1 English, 2 both
  QString NameBase = {};
  bool CoverSheet = false;  // it is among what is printed
};
std::optional<FolderPrintChoice> AskFolderPrintChoice(bool withBlankPages);
