#pragma once
#include <map>
#include <memory>
#include <mutex>
#include <string>

namespace muravel {

// Something large that is worth keeping for each project in use. A third project drives the other
// two out, but whoever still holds a value keeps it. Any thread.
template <class T>
class PodreczneProjektow {
 public:
  std::shared_ptr<const T> znajdz(std::string_view id) const {
    const std::lock_guard straz(blokada_);
    const auto znalezione = wartosci_.find(id);
    return znalezione == wartosci_.end() ? nullptr : znalezione->second;
  }

  void wstaw(std::string_view id, std::shared_ptr<const T> wartosc) {
    const std::lock_guard straz(blokada_);
    if (wartosci_.size() >= 2)
      std::erase_if(wartosci_, [&](const auto& wpis) { return wpis.first != id; });
    wartosci_.insert_or_assign(std::string(id), std::move(wartosc));
  }

  void usun(std::string_view id) {
    const std::lock_guard straz(blokada_);
    std::erase_if(wartosci_, [&](const auto& wpis) { return wpis.first == id; });
  }

 private:
  mutable std::mutex blokada_;
  std::map<std::string, std::shared_ptr<const T>, std::less<>> wartosci_;
};

}  // namespace muravel
