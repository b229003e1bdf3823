// Has the web application make the PDF of a template letter, for the dialog's preview and for the dispatcher.
#pragma once
#include "domain/letters/options/letter_options.h"

enum class TemplateCopy { Single, Original, Counterpart, Preview };  // the web application knows them by number

struct TemplateOrder {
  QString Ident = {};  // of the study or application
  TemplateCopy Copy = TemplateCopy::Preview;
  bool NoSeal = false;
  QString FileName = {};  // takes the PDF
};
// False: no PDF came, and the user has been told why. The hand-over row is gone afterwards.
bool RequestWebLetterPdf(const LetterOptions& options, const TemplateOrder& order);
