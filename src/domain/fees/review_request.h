// "Detail žádosti o přezkum": a student's request to have a fee waived, reduced or deferred, the notes between
// rectorate and faculty about it, and the decision, which goes into the fee. The fee details open it.
#pragma once
#include <QVariant>

struct ReviewRequest {
  int Fee = 0, Payer = 0;
  int Request = 0;  // 0 = a new one
  bool Editable = false;
};
void OtevriPoprezkum(const ReviewRequest& review);  // returns when the window is closed

void DeleteReviewRequest(int request);  // with its notes; throws DbError

// What a decision that was taken back had set and its fee still has, for the user to put right; empty = nothing. Null:
// it had not set that.
QString LeftByDecision(int fee, const QVariant& amount, const QVariant& due);
