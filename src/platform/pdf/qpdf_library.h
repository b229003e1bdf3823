// The library that reads and writes PDF files, without its obsolete pointer class. Only files beside this one use it.
#pragma once
#define POINTERHOLDER_TRANSITION 4
#include <qpdf/BufferInputSource.hh>
#include <qpdf/Pipeline.hh>
#include <qpdf/QPDF.hh>
#include <qpdf/QPDFAcroFormDocumentHelper.hh>
#include <qpdf/QPDFExc.hh>
#include <qpdf/QPDFPageDocumentHelper.hh>
#include <qpdf/QPDFPageObjectHelper.hh>
#include <qpdf/QPDFWriter.hh>

void ReadDocument(QPDF& document, const QByteArray& bytes);  // keeps a copy of the bytes
QByteArray WriteDocument(QPDF& document);
