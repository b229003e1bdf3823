// What a study is called by its state, its language and its specialisation. Windows and letters ask here.
#pragma once

class Dataset;

// K finished, K ended, S studies, P interrupted, ?; or in words.
QString GetStudyStateGroup(QChar state, bool asLetter);

struct SpecializationLabel {
  QString Label = {};
  bool NoSpecialisation = false, HasSpecialisation = false, NewProgramme = false;
};
SpecializationLabel GetSpecializationLabel(const QString& programme, const QString& field, const QString& kind);

QString GetInstructionLanguage(Dataset& record);  // of a study or application: "CZE" or "ENG"
