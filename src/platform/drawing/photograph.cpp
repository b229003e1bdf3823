/*
 * Reads a picture from bytes: those beginning with the JPEG mark go to libjpeg, the others to
 * QImageReader, which is held to three formats. Decode sets up the library so that errors, signs
 * of a cut file and too many scans jump back into it and end in false. ReadPhotograph then
 * releases the library's memory and sets the image upright. ReadPicture throws when no image came
 * out and otherwise scales down what is still larger than asked.
 */
#include "platform/drawing/photograph.h"

#include <jpeglib.h>
#include <csetjmp>

#include <jerror.h>

#include <QBuffer>
#include <QImage>
#include <QImageReader>
#include <QTransform>
#include <QtEndian>

static constexpr qint64 kMostPixels = 100'000'000;  // of the whole picture
static constexpr long kMostMemory = 400l << 20;     // while it is decoded
static constexpr int kMostScans = 100;              // a small file may ask for thousands over the same pixels

namespace {
// Lives in the frame of ReadPhotograph, not of Decode, so a jump out of the library skips no
// destructor of its image.
struct Decoder {
  jpeg_decompress_struct Picture = {};  // the first member: the handlers below get its address only
  jpeg_error_mgr Errors = {};
  jpeg_progress_mgr Progress = {};
  std::jmp_buf Failed;
  QImage Image;
  int Orientation = 1;
};
}  // namespace

static Decoder& Owner(j_common_ptr picture) { return *reinterpret_cast<Decoder*>(picture); }

// The turn that a camera noted in the file, 1 to 8; 1 is upright.
static int ReadOrientation(const uchar* data, unsigned length) {
  // 14 bytes are the 6 of the Exif mark and the 8 of the head after it. All offsets below count
  // from the end of the mark, and the later subtraction of 2 cannot wrap.
  if (length < 14 || std::memcmp(data, "Exif\0\0", 6) != 0) return 1;
  data += 6;
  length -= 6;
  const bool little = data[0] == 'I';
  const auto word = [&](unsigned at) {
    return little ? qFromLittleEndian<quint16>(data + at) : qFromBigEndian<quint16>(data + at);
  };
  const unsigned first = little ? qFromLittleEndian<quint32>(data + 4) : qFromBigEndian<quint32>(data + 4);
  if (first > length - 2) return 1;
  const unsigned entries = word(first);
  // An entry takes 12 bytes after a count of 2, and is read only if it lies wholly inside: with
  // the list at 8, the first entry needs a length of 22.
  for (unsigned i = 0; i < entries && first + 2 + 12 * (i + 1) <= length; ++i) {
    const unsigned entry = first + 2 + 12 * i;
    if (word(entry) == 0x0112) return word(entry + 8);
  }
  return 1;
}

static QImage Upright(const QImage& image, int orientation) {
  // 5 to 8 are lying pictures: 6 and 8 need the quarter turn alone, 5 and 7 also a mirroring from
  // left to right. Numbers outside 2 to 8 change nothing.
  const QImage turned = orientation >= 5 && orientation <= 8
                            ? image.transformed(QTransform().rotate(orientation <= 6 ? 90 : -90))
                            : image;
  switch (orientation) {
    case 2:
    case 5:
    case 7:
      return turned.mirrored(true, false);
    case 3:
      return turned.mirrored(true, true);
    case 4:
      return turned.mirrored(false, true);
    default:
      return turned;
  }
}

// Files for printing hold inverted CMYK.
static void FromCmyk(QRgb* line, int width) {
  for (int x = 0; x < width; ++x) {
    // The four inks lie in the very bytes that the pixel will take, so they are all read before it
    // is written. Inverted means 255 is no ink: 200 with a black of 128 gives 100.
    const auto inks = reinterpret_cast<const uchar*>(line + x);
    const int black = inks[3];
    line[x] = qRgb(inks[0] * black / 255, inks[1] * black / 255, inks[2] * black / 255);
  }
}

// Jumps out of the library on an error; so nothing here may need a destructor.
static bool Decode(Decoder& decoder, const QByteArray& bytes, const QSize& largest) {
  jpeg_decompress_struct& picture = decoder.Picture;
  picture.err = jpeg_std_error(&decoder.Errors);
  decoder.Errors.error_exit = [](j_common_ptr common) { std::longjmp(Owner(common).Failed, 1); };
  decoder.Errors.output_message = [](j_common_ptr) {};
  // The library would fill in what a file that was cut short lacks. One that lacks only its end mark is whole.
  decoder.Errors.emit_message = [](j_common_ptr common, int) {
    const int warning = common->err->msg_code;
    // A baseline file that ends without its mark passes; a progressive one does not, as later
    // scans that refine the whole picture may be missing.
    if (warning == JWRN_HIT_MARKER || (warning == JWRN_JPEG_EOF && Owner(common).Picture.progressive_mode))
      std::longjmp(Owner(common).Failed, 1);
  };
  decoder.Progress.progress_monitor = [](j_common_ptr common) {
    if (Owner(common).Picture.input_scan_number > kMostScans) std::longjmp(Owner(common).Failed, 1);
  };
  // Every jump lands here with a value other than zero, so this must stand before the first
  // library call that can fail.
  if (setjmp(decoder.Failed)) return false;
  jpeg_create_decompress(&picture);
  // Set only now, because creating the object clears all its fields but the error handler.
  picture.progress = &decoder.Progress;
  picture.mem->max_memory_to_use = kMostMemory;
  jpeg_mem_src(&picture, reinterpret_cast<const uchar*>(bytes.constData()), static_cast<unsigned long>(bytes.size()));
  // Must precede the reading of the header, or the Exif marker would be skipped and its turn lost.
  jpeg_save_markers(&picture, JPEG_APP0 + 1, 0xFFFF);
  jpeg_read_header(&picture, TRUE);
  if (qint64(picture.image_width) * picture.image_height > kMostPixels) return false;
  for (jpeg_saved_marker_ptr marker = picture.marker_list; marker && decoder.Orientation == 1; marker = marker->next) {
    decoder.Orientation = ReadOrientation(marker->data, marker->data_length);
  }

  const bool cmyk = picture.num_components == 4;
  // Both choices give four bytes a pixel, so the library can write straight into the rows of the
  // image.
  picture.out_color_space = cmyk ? JCS_CMYK : JCS_EXT_BGRX;
  picture.scale_denom = 8;
  picture.scale_num = 8;
  if (!largest.isEmpty()) {  // the smallest step that still holds every pixel shown, whichever way it is turned
    const int side = std::max(largest.width(), largest.height());
    const int longer = static_cast<int>(std::max(picture.image_width, picture.image_height));
    // Eighths, rounded up: for 4000 pixels shown at 1200 this is 3, which decodes to 1500. The
    // clamp keeps it from enlarging; ReadPicture does the rest of the scaling.
    picture.scale_num = static_cast<unsigned>(std::clamp((8 * side + longer - 1) / longer, 1, 8));
  }
  jpeg_start_decompress(&picture);
  const int width = static_cast<int>(picture.output_width);
  decoder.Image = QImage(width, static_cast<int>(picture.output_height), QImage::Format_RGB32);
  if (decoder.Image.isNull()) return false;
  while (picture.output_scanline < picture.output_height) {
    uchar* line = decoder.Image.scanLine(static_cast<int>(picture.output_scanline));
    // The library itself advances output_scanline, which ends the loop.
    jpeg_read_scanlines(&picture, &line, 1);
    if (cmyk) FromCmyk(reinterpret_cast<QRgb*>(line), width);
  }
  return true;
}

static QImage ReadPhotograph(const QByteArray& bytes, const QSize& largest) {
  Decoder decoder;
  const bool read = Decode(decoder, bytes, largest);
  // Needed after success and failure alike, since a jump leaves the library's memory allocated.
  jpeg_destroy_decompress(&decoder.Picture);
  return read ? Upright(decoder.Image, decoder.Orientation) : QImage();
}

static QImage ReadOther(const QByteArray& bytes) {
  QByteArray data = bytes;
  QBuffer buffer(&data);
  QImageReader reader(&buffer);
  reader.setDecideFormatFromContent(true);
  if (!QList<QByteArray>{ "png", "bmp", "gif" }.contains(reader.format())) return {};
  const QSize size = reader.size();
  return qint64(size.width()) * size.height() > kMostPixels ? QImage() : reader.read();
}

QImage ReadPicture(const QByteArray& bytes, const QSize& largest) {
  const QImage image = bytes.startsWith("\xFF\xD8") ? ReadPhotograph(bytes, largest) : ReadOther(bytes);
  if (image.isNull()) throw Error("Obrázek nelze načíst.");
  const bool fits = largest.isEmpty() || (image.width() <= largest.width() && image.height() <= largest.height());
  return fits ? image : image.scaled(largest, Qt::KeepAspectRatio, Qt::SmoothTransformation);
}
