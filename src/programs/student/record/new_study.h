// Begins a new study of a person, and gives it its first values. The study is saved like an edited one.
#pragma once
#include "domain/persons/person_opening_modes.h"
struct TComponent;

// These describe a trainee whose study is being entered; the save completes the person and the application with them.
inline bool TraineeNewStudy = false;
inline QString TraineePhotoId, TraineeApplicationId;
inline QVariantMap TraineePersonChanges;  // column of the person → value

// Asks for the person first. The senders MStNovyStaz and MStazisti begin the study of a trainee.
void MStNovyClick(TComponent* sender);
void EnterNewStudy(const ChosenPerson& person);
void SetNewStudyDefaults(const QString& personId);
