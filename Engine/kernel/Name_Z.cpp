/*
 * Compares two names by their IDs, so that sorting puts lower IDs first.
 */
#include "Name_Z.h"

s32 Name_ZSortingFunction(const void* a, const void* b) {
    return static_cast<const Name_Z*>(a)->GetID() >= static_cast<const Name_Z*>(b)->GetID() ? 1 : -1;
}
