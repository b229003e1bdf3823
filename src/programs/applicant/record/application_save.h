// The end of an edit of an application: "&OK" checks and saves it, "&Návrat" discards it.
#pragma once
class Dataset;
struct TComponent;

void BUchaEndEdit(TComponent* sender);
// What stays as it was when an application is put right, for whoever has done it; "" = nothing.
QString OtherPriceOfAdmission(Dataset& application);  // before its changes are posted
QString FeeOfFormerCourse(int application);   // a run over the new course's applicants would charge him once more
QString FeeOfStoppedCourse(int application);  // of who withdraws; the fee of who has not paid is cancelled
QString NothingChangesInStudy(const QString& study);  // for who puts right what it has taken over from the application
