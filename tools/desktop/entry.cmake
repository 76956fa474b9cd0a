# Writes the game's entry in the desktop's menu to ENTRY, while the game is being installed. The entry has the full path
# of the program, which is known only then: some desktops wouldn't find the program by its name.
get_filename_component(PROGRAM "${CMAKE_INSTALL_PREFIX}/bin/attic" ABSOLUTE)
# In such a file, two backslashes come before each character that would end the quotes or be replaced in them, and each
# % is written twice.
string(REGEX REPLACE "([\"`$])" "\\\\\\\\\\1" PROGRAM "${PROGRAM}")
string(REPLACE "%" "%%" PROGRAM "${PROGRAM}")
configure_file("${CMAKE_CURRENT_LIST_DIR}/attic.desktop" "${ENTRY}" @ONLY)
