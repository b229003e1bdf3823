// The window of a person's employments at the school.
#pragma once

void ShowEmployment(const QString& personNumber, const QString& faculty);
