// Precompiled for every source of the interface: what nearly all of them include, and is slow to
// read. Sources include what they use all the same.
#pragma once
#include <QCoroTask>
#include <QObject>
#include <QString>
#include <QTimer>
#include <algorithm>
#include <chrono>
#include <cmath>
#include <functional>
#include <map>
#include <memory>
#include <nlohmann/json.hpp>
#include <optional>
#include <ranges>
#include <string>
#include <vector>
#if __has_include(<QPainter>)
#include <QPainter>
#include <QPainterPath>
#endif
#if __has_include(<QWidget>)
#include <QMouseEvent>
#include <QWidget>
#endif
