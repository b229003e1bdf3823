#include "platform/pdf/foreign_file.h"

#include <sys/resource.h>
#include <unistd.h>

#include <QDeadlineTimer>
#include <QFile>

static constexpr ptrdiff_t kMostStack = 1 << 20;
static constexpr int kLongestSeconds = 20, kDeepestPageTree = 200;
static constexpr size_t kMostObjects = 1'000'000, kLargestPage = 32 << 20, kLargestContents = 512 << 20;

namespace {
struct BeyondBounds {};  // no std::exception: the library takes those for damage and goes on

// The library reads an object that another one needs by calling itself, and every such step passes here.
class WatchedSource : public BufferInputSource {
 public:
  explicit WatchedSource(const QByteArray& bytes) : BufferInputSource("PDF", bytes.toStdString()) {}
  void seek(qpdf_offset_t offset, int whence) override {
    if (top_ && (top_ - Frame() > kMostStack || end_.hasExpired())) throw BeyondBounds();
    BufferInputSource::seek(offset, whence);
  }
  void EndWatch() { top_ = nullptr; }

 private:
  static const char* Frame() { return static_cast<const char*>(__builtin_frame_address(0)); }
  const char* top_ = Frame();
  const QDeadlineTimer end_{ kLongestSeconds * 1000 };
};

// The library unpacks tables of objects into memory and has no limit of its own. While this lives, an allocation beyond
// the room fails, and the library takes the stream for damaged.
class MemoryRoom {
 public:
  explicit MemoryRoom([[maybe_unused]] rlim_t room) {
    getrlimit(RLIMIT_DATA, &before_);
#ifndef __SANITIZE_ADDRESS__  // its allocator ends the program in place of failing
    QFile use("/proc/self/statm");
    if (!use.open(QIODevice::ReadOnly | QIODevice::Unbuffered)) return;
    const rlim_t used = use.read(200).split(' ').value(5).toULongLong() * rlim_t(sysconf(_SC_PAGESIZE));
    const rlimit bound{ std::min(used + room, before_.rlim_cur), before_.rlim_max };
    setrlimit(RLIMIT_DATA, &bound);
#endif
  }
  ~MemoryRoom() { setrlimit(RLIMIT_DATA, &before_); }

 private:
  rlimit before_;
};

struct ContentSize : Pipeline {
  size_t OfPage = 0, OfAll = 0;
  ContentSize() : Pipeline("size", nullptr) {}
  void write(unsigned char const*, size_t length) override {
    if ((OfPage += length) > kLargestPage || (OfAll += length) > kLargestContents) throw BeyondBounds();
  }
  void finish() override {}
};
}  // namespace

static void BoundPageTree(QPDF& document) {
  std::set<QPDFObjGen> seen;
  std::vector<QPDFObjectHandle> level{ document.getRoot().getKey("/Pages") };
  for (int depth = 0; !level.empty(); ++depth) {
    if (depth > kDeepestPageTree) throw BeyondBounds();
    std::vector<QPDFObjectHandle> below;
    for (QPDFObjectHandle node : level) {
      if (!node.isDictionary() || (node.isIndirect() && !seen.insert(node.getObjGen()).second)) continue;
      QPDFObjectHandle kids = node.getKey("/Kids");
      if (!kids.isArray() || (kids.isIndirect() && !seen.insert(kids.getObjGen()).second)) continue;
      for (QPDFObjectHandle kid : kids.aitems()) below.push_back(kid);
    }
    level = std::move(below);
  }
}

static void BoundContents(QPDF& document) {
  ContentSize size;
  for (QPDFObjectHandle page : document.getAllPages()) {
    if (!page.isDictionary()) throw Error("Soubor není platný dokument PDF.");
    size.OfPage = 0;
    QPDFObjectHandle contents = page.getKey("/Contents");
    for (QPDFObjectHandle part : contents.isArray() ? contents.getArrayAsVector() : std::vector{ contents }) {
      if (part.isStream()) part.pipeStreamData(&size, 0, qpdf_dl_specialized, true);
    }
  }
}

void ReadForeignDocument(QPDF& document, const QByteArray& bytes) {
  const auto source = std::make_shared<WatchedSource>(bytes);
  const auto end = qScopeGuard([&] { source->EndWatch(); });
  try {
    const MemoryRoom room((rlim_t(384) << 20) + 20 * rlim_t(bytes.size()));
    document.setSuppressWarnings(true);
    document.processInputSource(source);
    if (document.getXRefTable().size() > kMostObjects) throw BeyondBounds();
    document.getObjectCount();  // reads them all
    BoundPageTree(document);
    BoundContents(document);
  } catch (const BeyondBounds&) {
    throw Error("Dokument PDF je příliš rozsáhlý.");
  }
}
