// For the faculty whose applicants choose pairs of half-fields, each with its own limit and capacity: which
// applications still have a partner, and how each ranks in its half-field.
#pragma once

void OpenHalfFieldRanking(int round);  // 1 and 2 = the rounds of the examination, 3 = the admission
