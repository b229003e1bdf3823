// The files of "Generování zkoušek": subjects to enrol, or results of examinations. A file has one record a line, with
// ";" between the fields and no heading. Everything here throws an Error with the text for the user.
#pragma once
#include "domain/filters/filter_slots.h"

struct TControl;

enum class InputKind {
  Subjects,  // study; academic year; semester; subject; year of study
  // study; academic year; -; semester; subject; kind of examination; its result; that of the course credit; yyyymmdd;
  // fulfilment; reason of a recognition; -; -; teacher
  Results
};

struct InputFile {
  InputKind Kind = InputKind::Subjects;
  QStringList Lines = {};
  std::optional<int> OnlyYear() const;   // none when its lines differ in the academic year
  QStringList StudiesNotListed() const;  // their numbers
};
InputFile OpenInputFile(const QString& path, InputKind kind);
void LoadFileKeys(const InputFile& file);  // into PZAPIS_TMP, which belongs to the session

// Between Begin and End the main window lists the studies of PZAPIS_TMP that the role may see.
class TemporaryListFilter {
 public:
  void Begin();
  void End();  // brings the filter and the quick selection back

 private:
  std::optional<FilTrid> own_;
  bool quickSelection_ = false;
};

// Each line becomes the next attempt of an examination of a listed study; what is stored stays. Lines that were not
// used, because they do not go with that either, and results that were refused are added to `errors`.
void ImportResultsOfFile(const InputFile& file, TControl& progress, QStringList& errors);
