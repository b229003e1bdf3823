// Rewards of supervisors for a doctoral student who graduates.
#pragma once

bool SmazOdmenySkolitelum(int study);  // the graduation was taken back; inside a transaction a part of it

// A doctoral student with a supervisor graduated: his reward is made or completed, and divided equally. Inside a
// transaction it is a part of it. A failure goes to the errors, or is shown when there is no list.
bool OdmenySkolitelum(int study, QStringList* errors = nullptr);

// The day of the graduation was put right, and the rates depend on how long the study took. Inside a transaction.
void CorrectRewardedLength(int study, QStringList& notes);
// The graduate had another supervisor than was entered. His share passes on until the office has set the amount.
void CorrectRewardedSupervisor(int study, const QString& former, QStringList& notes);

// The steps of it, for a transaction of the caller's. A reward has the key of its study. They throw what fails.
void EnsureReward(int study);                                   // also keeps colleagues off it until the commit
void VlozSkolitele(int reward, const QString& teacher);         // makes his share, or renews his faculty and relation
void ComputeRewardAmounts(int reward, const QString& faculty);  // of all shares, from the sum and their percentages
