// Attachments of queued e-mails, which the web application keeps in its file manager.
#pragma once

QString MoveMailAttachmentToFileManager(const QString& mail);  // what went wrong; empty = done
