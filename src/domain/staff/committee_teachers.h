// The teachers of doctoral boards: who chairs one and who may supervise. The fields of supervisors ask here.
#pragma once
#include "common/sql/row_helpers.h"

QString GetFieldBoardChair(const QString& field);  // teacher who chairs the doctoral board today

// The teachers (code list ZAM) who may supervise in the field; empty = all.
Where MakeCommitteeTeacherCondition(const QString& faculty, const QString& field, const QString& form);
