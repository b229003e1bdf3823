/*
 * Turns coded columns of a study into the letters and Czech words for its state, its
 * specialisation and its language of instruction, without changing the data.
 */
#include "domain/rules/study_labels.h"

#include "common/program_kind.h"
#include "common/sql/sql_dialect.h"
#include "domain/rules/study_codes.h"
#include "platform/data/dataset.h"

QString GetStudyStateGroup(QChar state, bool asLetter) {
  // 'A' and 'Z' differ as letters, k and K, but in words both become "Skončil", so a caller that
  // must tell them apart has to ask for the letter.
  const QString group = state == 'A'                ? "k"
                        : state == 'Z'              ? "K"
                        : state == 'P'              ? "P"
                        : IsStudyingOrClosed(state) ? "S"
                                                    : "?";
  if (asLetter) return group;
  if (group.toUpper() == "K") return "Skončil";
  return group == "P" ? "Přerušeno" : group == "S" ? "Studuje" : "Není student";
}

SpecializationLabel GetSpecializationLabel(const QString& programme, const QString& field, const QString& kind) {
  SpecializationLabel label;
  label.NewProgramme = programme.size() >= 6;
  // A field shorter than 16 characters leaves both flags false, yet a new programme still gets a
  // label: "Profilace" for kind D, otherwise "Specializace".
  if (label.NewProgramme && field.size() >= 16) {
    label.NoSpecialisation = field.endsWith("0000");
    label.HasSpecialisation = !label.NoSpecialisation;
  }
  label.Label = !label.NewProgramme      ? "Obor SIMS"
                : label.NoSpecialisation ? "Bez special."
                : kind == "D"            ? "Profilace"
                                         : "Specializace";
  return label;
}

QString GetInstructionLanguage(Dataset& record) {
  const QString language = record[AgendaLetter() + QString("VYJAZYK")].Text();
  return language.isEmpty() || language == "CZE" ? "CZE" : "ENG";
}
