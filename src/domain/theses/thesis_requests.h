// The requests that were filed on a thesis in the web application, for reading. The thesis editor and the student
// window open them.
#pragma once

void ShowThesisRequests(int thesis);
// For who has copied the thesis for its student: what was granted, as that it is not published, holds for the former
// one only. "" = nothing was.
QString RequestsLeftBehind(int thesis);
