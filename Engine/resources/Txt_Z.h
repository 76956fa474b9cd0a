/// A text file inside an archive, read like one from the disc.
#pragma once

#include "File_Z.h"
#include "ResourceObject_Z.h"

class Txt_Z : public ResourceObject_Z {
public:
    void Load(DataReader_Z& in) override;
    File_Z& GetFile() { return file; }

private:
    File_Z file;
};
