// What a graduation brings with it: education and titles of the person, the thesis, rewards and certificates.
#pragma once

class Dataset;

struct CompletedGraduation {
  Dataset& Study;
  QString Name = {};         // of the student
  int Thesis = 0;            // to be finalised; 0 = none
  bool AssignTitle = false;  // the title that the programme gives
  QString TitleBefore = {}, TitleAfter = {}, OldTitleBefore = {}, OldTitleAfter = {};
  QDate OldDefenceDate = {}, SuccessDate = {};
  bool WriteSuccessDate = false;
};
// A part of the save: it asks nothing. True: the person's data changed.
bool CompleteGraduation(const CompletedGraduation& graduation, QStringList& notes);
