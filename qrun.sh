cmake --build --preset dev -j3 --target try_writing_test tamiro-devserver 2>&1 | tail -25
cd build/dev/tests
export QT_QPA_PLATFORM=offscreen QT_QUICK_BACKEND=software QT_FORCE_STDERR_LOGGING=1 TZ=Asia/Seoul DBUS_SESSION_BUS_ADDRESS=disabled:
timeout 500 ./try_writing_test $TESTS 2>&1 | tail -150
