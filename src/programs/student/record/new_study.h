// Begins a new study of a person, and gives it its first values. The study is saved like an edited one.
#pragma once
#include "domain/persons/person_opening_modes.h"
struct TComponent;

// Of a trainee whose study is being entered; the save completes the person and the application with them.
inline bool TraineeNewStudy = false;
inline QString TraineePhotoId, TraineeApplicationId;
inline QVariantMap TraineePersonChanges;  // column of the person → value

void MStNovyClick(TComponent* sender);  // asks for the person first; MStNovyStaz and MStazisti: of a trainee
void EnterNewStudy(const ChosenPerson& person);
void SetNewStudyDefaults(const QString& personId);
