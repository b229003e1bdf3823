// Which letters of a text would vanish on paper. Letters to students and applicants use it.
#pragma once

QString MissingLetters(const QString& text);  // those that no installed font has, each once
