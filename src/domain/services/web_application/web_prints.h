// Documents that the web application makes as PDF: certificates, transcripts, results, enrolment sheets, decrees.
#pragma once

class Dataset;

struct DecreeSigning {  // it never travels in the address
  QString KeyFile = {}, Password = {};
  bool Token = false;
};

struct WebPrint {
  Dataset& Record;
  int Document = 0;                  // its number, 2 to 21; see the table in web_prints.cpp
  QString Params = {};               // of the address
  QString Language = {}, Name = {};  // CZE, ENG; Name: of the file
  QString Folder = {};               // of a single print; the chosen one comes back
  bool ToWorkFolder = false;         // without asking
  bool ShowMessages = true;
  QStringList* Errors = nullptr;  // takes the web application's; null = they are shown
  bool OpenFile = false;          // with ToWorkFolder
  bool Bulk = false;
  QString SaveFolder = {};  // of a bulk run
  int SequenceNo = 0;       // in a bulk run, from 1
  bool OnlyPassed = false;  // of the results
  bool DuplicateCopy = false;
  QString WebParams = {};        // for the hand-over row
  QString AppointmentType = {};  // of a decree
  DecreeSigning Signing = {};
  QString FileName = {};   // out: what was written
  bool Generated = false;  // out: it was made anew, and not taken from the storage
};
bool PrintDocumentViaWeb(WebPrint& print);
void RequireWebPrints();  // without the web application it shows so and ends the action, before anything is asked

// What to tell about an enrolment sheet that was there already; empty for anything else.
QString BuildPdfExistsMessage(int document, bool generated, bool lineBreaks);
