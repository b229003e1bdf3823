// Documents that the web application makes as PDF: certificates, transcripts, results, enrolment sheets.
#pragma once

class Dataset;

struct WebPrint {
  Dataset& Record;
  int Document = 0;                  // its number
  QString Params = {};               // of the address
  QString Language = {}, Name = {};  // CZE, ENG; Name: of the file
  QString Folder = {};               // of a single print; the chosen one comes back
  bool ToWorkFolder = false;         // without asking
  bool ShowMessages = true;
  QStringList* Errors = nullptr;  // takes the web application's; null = they are shown
  QString FileName = {};          // out: what was written
};
bool PrintDocumentViaWeb(WebPrint& print);
