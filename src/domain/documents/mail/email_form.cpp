#include "domain/documents/mail/email_form.h"

#include "shell/not_built_yet.h"

bool ShowEmailForm(const EmailDraft&) { NotBuiltYet("E-mail"); }
