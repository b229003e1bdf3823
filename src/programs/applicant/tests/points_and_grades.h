// What has come from elsewhere and is not in the applications yet.
#pragma once
class Dataset;

// By the column of the examination: the points of the person's national tests that are more than those of this row of
// PRIHLASKA. "Přenos NSZ -> Uzk" takes them over.
QVariantMap MorePointsFromTests(Dataset& application);
