#include "shell/text_list_window.h"

QString ShowTextList(const TextList&) { return {}; }
