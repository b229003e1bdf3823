// Begins a new study of a person, and gives it its first values.
#pragma once
struct TComponent;

void MStNovyClick(TComponent* sender);
void SetNewStudyDefaults(const QString& personId);
