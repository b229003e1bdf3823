// Rules about single fields of a study that its windows and batches share.
#pragma once
#include "common/sql/row_helpers.h"

class Dataset;

bool UsesRewardRules2018(QChar state, const QDate& stateDate);

struct ChangeDateOfField {
  bool Editing = false, FieldVisible = true, Suppressed = false, Empty = false;
  bool Readable = true;  // the field, by the role's rights
};
bool ShowFieldChangeDate(const ChangeDateOfField& field);

// The study plan that belongs to the present field, and to its specialisation where that has plans of its own: the one
// that the study has, if it does, be it of another year of admission; else the only one that does, or `otherwise` when
// there is none. Empty when the user has to choose, and for a visitor who has none. Throws DbError.
QString PlanOfField(Dataset& study, const QString& otherwise = {});
QString DescribePlanChange(const QString& before, const QString& now);  // "" when they are the same
// What a student has fulfilled by one plan says nothing about another one, but the preparation of the next year goes by
// it. A result that is entered in the same edit stays, and so does that of a student who is prepared: it belongs to the
// year that ends, and the advance writes it into the history.
void DropResultsOfFormerPlan(Dataset& study);  // before the edited row is posted
bool IsJudgedByPlan(Dataset& study);           // its evaluated year would be dropped with the present plan
// A new field that begins after the whole academic year was evaluated changes nothing of that year.
bool IsYearJudgedBefore(Dataset& study, const QDate& since);
// The same before one statement changes the plans of many; the condition that selects them is added to it.
extern const char* const kDropResultsOfFormerPlans;

// A specialisation ends with its field, unless the new one has it, too. What the student has chosen for the time after
// the common base comes true with the new field, or is void. After the field has changed; returns what the user should
// hear.
QString FollowSpecialisation(Dataset& study);
// The diploma is that of the new field's partner universities, or an ordinary one, as where the field is changed by
// hand. Whoever has studied without those of his former field goes on without, and so he does where they are his own
// choice.
QString FollowPartnerUniversities(Dataset& study, const QString& formerFid);    // likewise
Where BuildSpecializationCondition(const QString& kind, const QString& field);  // on SPEC
