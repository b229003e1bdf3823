// What has come from elsewhere and is not in the applications yet.
#pragma once
class Dataset;

// Answers for one row of PRIHLASKA after the other, by the column of the examination: the points of the person's
// national tests that are more than those of the row. "Přenos NSZ -> Uzk" takes them over.
std::function<QVariantMap(Dataset& application)> MorePointsFromTests();
