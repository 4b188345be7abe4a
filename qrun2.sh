cmake --preset dev >/dev/null; cmake --build --preset dev -j3 --target try_layout_test 2>&1 | tail -12
ctest --preset dev -R try_layout -V 2>&1 | tail -30
