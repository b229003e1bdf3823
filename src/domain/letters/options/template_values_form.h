// The fields that the text template of a letter asks the user for, in Czech and in English. The print dialog docks it.
#pragma once
#include "domain/documents/output/template_values_json.h"
#include "domain/letters/options/print_templates.h"
#include "shell/base_window.h"

class TemplateFieldList;

struct TFTiskSablona : TVanteroForm {
  UI(TPanel, pJazyk, pCj, pAj)
  UI(TRadioButton, rbCj, rbAj)
  UI(TLabel, lblLadeni)

  // A language in the search fixes that of the print. Throws Error when there is no template, Abort when the search
  // failed and has said why.
  explicit TFTiskSablona(const TemplateSearch& search);
  ~TFTiskSablona() override;
  bool ValidateTemplateValues();
  QString Language() const { return rbAj.Checked() ? "ENG" : "CZE"; }
  TemplateValues Values() const;  // of the chosen language

 private:
  std::unique_ptr<TemplateFieldList> czech_, english_;
};
