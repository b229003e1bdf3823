// The dates of events for which a student or an applicant has signed on in the reservation system.
#pragma once

void OpenReservationRecords(QChar kind, int record);  // S a study, U an application
