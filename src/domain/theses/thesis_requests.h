// The requests that were filed on a thesis in the web application, for reading. The thesis editor and the student
// window open them.
#pragma once

void ShowThesisRequests(int thesis);
