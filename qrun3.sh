cmake --preset dev >/dev/null; cmake --build --preset dev -j3 --target try_layout_test try_look_back_test 2>&1 | grep -iE 'error|warn' 
ctest --preset dev -R 'try_layout|try_look_back' -V 2>&1 | grep -E 'PASS|FAIL|Actual|Expected|Loc|across|gone'
