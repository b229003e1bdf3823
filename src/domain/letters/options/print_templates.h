// Finds the text template from which the web application prints a document, and the fields that it asks for. The
// letters dispatcher and the form of a template's values call it.
#pragma once
#include "shell/session_state.h"

class Dataset;

struct TemplateSearch {
  Dataset& Record;    // the person's row: SIDENT and SOIDENT, or UIDENT and UOIDENT
  QString Code = {};  // of a document; a number is the code of a template type
  QString Language = "CZE";
  bool ShowMessages = true;  // why there is none
  QString Faculty = CurrentFaculty;
  QString TemplateId = {};  // empty: any
};

struct TemplateFields {                         // a line each
  QStringList Texts = {}, Areas = {};           // with their prefix: "text_name:label"
  QStringList Codes = {};                       // the others without it: "TABLE__name:label"
  QStringList Choices = {}, MultiChoices = {};  // "name:[code|Czech|English;…] label"
};

struct PrintTemplate {
  int Id = 0;             // 0 none applies, -1 failed
  QString TypeCode = {};  // what the document's code stands for; the code itself when no type was found
  QString Text = {}, Filter = {};
  TemplateFields Fields = {};
  bool Found() const { return Id > 0; }
};
PrintTemplate LoadPrintTemplate(const TemplateSearch& search);
