// Packs and unpacks zip files in the background.
#pragma once
#include <cstdint>
#include <filesystem>
#include <functional>
#include <memory>
#include <string>
#include <vector>

#include "engine/owner.h"

namespace engine {

class Archives {
 public:
  using Path = std::filesystem::path;
  explicit Archives(App&);
  ~Archives();
  // Unpacks one entry into a folder. A missing entry is a failure.
  Task extract(Owner&, Path zip, std::string entry, Path folder, std::function<void(bool done)>);
  Task pack(Owner&, Path file, Path zip, std::function<void(bool done)>);
  struct Entry {
    std::string name;
    std::uint64_t size;
  };
  struct Source {
    Path file;
    std::string name;  // within the archive
  };
  // Unpacks many entries. If one is missing, damaged or of another size than given, none of them is unpacked.
  Task extract(Owner&, Path zip, std::vector<Entry>, Path folder, std::function<void(bool done)>);
  Task pack(Owner&, std::vector<Source>, Path zip, std::function<void(bool done)>);
  void settle();  // waits until all packing and unpacking has finished

 private:
  friend class App;
  void step();
  struct Inner;
  std::unique_ptr<Inner> inner;
};

}
