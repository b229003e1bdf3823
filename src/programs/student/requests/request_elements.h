// What a student entered into the form of a web request, and the office's corrections of it.
#pragma once
class Dataset;

void ShowRequestElements(Dataset& requests, bool editable);  // of the current request
