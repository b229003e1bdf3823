// The window "Body, plnění povinností": the points of the current study, the check of its two obligations, their
// fulfilment codes and the lock of its examinations. The tab of examinations opens it.
#pragma once

class Dataset;

struct StudyPointsAnswer {
  bool Stored = false;   // a fulfilment code or a lock
  bool Checked = false;  // a check has run, which may have changed examinations and the last result
};
StudyPointsAnswer ComputeStudyPoints(Dataset& study, bool mayEdit, const QString& studentName);
