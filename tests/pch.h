#pragma once
#include "api/json.h"
#include "cmake/pch.h"
#include "platform/async/wait_for.h"
#include "platform/state/provider.h"

#include <QRandomGenerator>
#include <QTemporaryDir>
#include <QTest>
