# Writes the menu's entry to ENTRY, while the game is being installed. It says where the program is, which is known only
# then: a desktop may not look into every bin.
get_filename_component(PROGRAM "${CMAKE_INSTALL_PREFIX}/bin/attic" ABSOLUTE)
# Such a file has two backslashes before what would end the quotes or be replaced in them, and twice each %.
string(REGEX REPLACE "([\"`$])" "\\\\\\\\\\1" PROGRAM "${PROGRAM}")
string(REPLACE "%" "%%" PROGRAM "${PROGRAM}")
configure_file("${CMAKE_CURRENT_LIST_DIR}/attic.desktop" "${ENTRY}" @ONLY)
