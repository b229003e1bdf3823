// The reservation system of a faculty: dates of events for students or for applicants, and who has signed on. People
// sign on in the web application; the office keeps the dates and may sign them off.
#pragma once

void ShowReservations(const QString& faculty, QChar program);  // S of students, U of applicants
