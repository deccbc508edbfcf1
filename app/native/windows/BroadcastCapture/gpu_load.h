// How busy the busiest part of the graphics card is.
#pragma once

#include <windows.h>

#include <pdh.h>
#include <pdhmsg.h>

#include <algorithm>
#include <cmath>
#include <map>
#include <optional>
#include <string>
#include <vector>

class GpuLoad {
 public:
  GpuLoad() {
    ready_ = PdhOpenQueryW(nullptr, 0, &query_) == ERROR_SUCCESS &&
             PdhAddEnglishCounterW(query_, L"\\GPU Engine(*)\\Utilization Percentage", 0, &counter_) == ERROR_SUCCESS;
  }
  GpuLoad(const GpuLoad&) = delete;
  GpuLoad& operator=(const GpuLoad&) = delete;
  ~GpuLoad() {
    if (query_) PdhCloseQuery(query_);
  }

  bool ready() const { return ready_; }

  // Nothing when Windows tells nothing, as at the first time.
  std::optional<double> read() {
    if (PdhCollectQueryData(query_) != ERROR_SUCCESS) return {};
    DWORD size = 0, count = 0;
    if (PdhGetFormattedCounterArrayW(counter_, PDH_FMT_DOUBLE, &size, &count, nullptr) !=
            static_cast<PDH_STATUS>(PDH_MORE_DATA) ||
        size == 0 || size > kLargestList) {
      return {};
    }
    std::vector<char> list(size);
    auto* const items = reinterpret_cast<PDH_FMT_COUNTERVALUE_ITEM_W*>(list.data());
    if (PdhGetFormattedCounterArrayW(counter_, PDH_FMT_DOUBLE, &size, &count, items) != ERROR_SUCCESS ||
        count > kMostItems) {
      return {};
    }
    return busiest(items, count);
  }

 private:
  static constexpr DWORD kLargestList = 4 * 1024 * 1024;
  static constexpr DWORD kMostItems = 65536;

  // The name without the process: each part of the card is shared by all of them.
  static std::wstring engineOf(const wchar_t* name) {
    const std::wstring words = name ? name : L"";
    const size_t begin = words.find(L"_luid_");
    const size_t end = begin == std::wstring::npos ? begin : words.find(L"_engtype_", begin);
    if (end == std::wstring::npos || words.size() > 256 || words.rfind(L"pid_", 0) != 0) return {};
    const std::wstring engine = words.substr(begin, end - begin);
    const bool whole = engine.find(L"_phys_") != std::wstring::npos && engine.find(L"_eng_") != std::wstring::npos;
    return whole ? engine : L"";
  }

  static std::optional<double> busiest(const PDH_FMT_COUNTERVALUE_ITEM_W* items, DWORD count) {
    std::map<std::wstring, double> engines;
    for (DWORD place = 0; place < count; place += 1) {
      const PDH_FMT_COUNTERVALUE& value = items[place].FmtValue;
      const bool valid = value.CStatus == PDH_CSTATUS_VALID_DATA || value.CStatus == PDH_CSTATUS_NEW_DATA;
      const std::wstring engine = engineOf(items[place].szName);
      if (!valid || engine.empty() || !std::isfinite(value.doubleValue) || value.doubleValue < 0) continue;
      engines[engine] += value.doubleValue;
    }
    std::optional<double> most;
    for (const auto& engine : engines) most = std::max(most.value_or(0), std::min(100.0, engine.second));
    return most;
  }

  PDH_HQUERY query_ = nullptr;
  PDH_HCOUNTER counter_ = nullptr;
  bool ready_ = false;
};
