// The format of a packed stream:
// - First the unpacked size and the packed size, both little-endian. The packed size includes these 8 bytes. Then the
//   groups.
// - A group is a flag word and 30 items; the last group has only as many as it needs.
// - Bits 31 to 2 of the flag word belong to the items, from the first to the last. 0: the item is a literal byte. 1: it
//   is a token, which repeats earlier output. Bits 1 and 0 are the group's split.
// - The first 2 + split bits of a token are its length, the rest its distance. Flag words and tokens are big-endian.
#include "Pack_Z.h"
#include "Numbers_Z.h"
#include <algorithm>
#include <bit>
#include <cstring>

namespace {

constexpr u32 HeaderSize = 8;
constexpr u32 ItemsPerGroup = 30;
constexpr u32 FlagsSize = 4;
constexpr u32 ShortestToken = 3;
constexpr u32 NbSplits = 4;
constexpr u32 DistanceBits(u32 split) { return 14 - split; }
constexpr u32 Window(u32 split) { return 1u << DistanceBits(split); }
constexpr u32 LongestToken(u32 split) { return (4u << split) - 1 + ShortestToken; }
constexpr u32 Longest = LongestToken(NbSplits - 1);
/// No group unpacks to more than 16 times its size.
constexpr u32 MostExpansion = 16;

u32 ReadBig16(const u8* p) { return u32(p[0] << 8 | p[1]); }
u32 ReadBig32(const u8* p) { return ReadBig16(p) << 16 | ReadBig16(p + 2); }
u32 ReadLittle32(const u8* p) { return u32(p[0] | p[1] << 8 | p[2] << 16) | u32(p[3]) << 24; }
u8* WriteBig16(u8* p, u32 value) {
    p[0] = u8(value >> 8);
    p[1] = u8(value);
    return p + 2;
}
void WriteBig32(u8* p, u32 value) { WriteBig16(WriteBig16(p, value >> 16), value); }
void WriteLittle32(u8* p, u32 value) {
    for (s32 i = 0; i < 4; ++i) p[i] = u8(value >> (8 * i));
}

struct Token {
    Token(u32 word, u32 split)
        : length((word >> DistanceBits(split)) + ShortestToken), distance((word & (Window(split) - 1)) + 1) {}
    u32 length, distance;
};

// ---- Unpacking

/// Bytes that the fast loop copies at once. It may read and write too much, so it only unpacks groups that are far
/// enough from the end.
constexpr u32 Step = 16;
constexpr u32 MostRead = FlagsSize + ItemsPerGroup * 2 + 2 * Step;
constexpr u32 MostWritten = ItemsPerGroup * Longest + 3 * Step;

void CopyStep(u8* to, const u8* from) {
    u8 step[Step];
    std::memcpy(step, from, Step);
    std::memcpy(to, step, Step);
}

/// Repeats the bytes that are `distance` back. May write a few steps more than `length`.
void RepeatFast(u8* to, u32 distance, u32 length) {
    const u8* end = to + length;
    // Double a short distance until a whole step can be copied: what repeats every 3 bytes also repeats every 6 and
    // every 12.
    for (; distance < Step; distance *= 2) {
        CopyStep(to, to - distance);
        to += distance;
    }
    for (; to < end; to += Step) CopyStep(to, to - distance);
}

/// Unpacks `in` until the output is full, or up to the first damage. Answers where the output ends.
u8* Decode(const u8* in, const u8* inEnd, u8* const out, u8* const outEnd) {
    u8* to = out;

    // While enough is left of both the input and the output, unpack whole groups: no item can go beyond their ends.
    while (inEnd - in >= s64(MostRead) && outEnd - to >= s64(MostWritten)) {
        u32 flags = ReadBig32(in);
        in += FlagsSize;
        u32 split = flags & 3;
        flags &= ~3u;
        u32 items = ItemsPerGroup;
        while (flags) {
            u32 literals = u32(std::countl_zero(flags));
            CopyStep(to, in);
            if (literals > Step) CopyStep(to + Step, in + Step);
            in += literals;
            to += literals;
            Token token(ReadBig16(in), split);
            in += 2;
            if (token.distance > u32(to - out)) return to;
            RepeatFast(to, token.distance, token.length);
            to += token.length;
            items -= literals + 1;
            flags <<= literals;
            flags <<= 1;
        }
        CopyStep(to, in);
        CopyStep(to + Step, in + Step);
        in += items;
        to += items;
    }

    // Near the end of the input or the output, check every item.
    while (to < outEnd) {
        if (inEnd - in < s64(FlagsSize)) return to;
        u32 flags = ReadBig32(in);
        in += FlagsSize;
        u32 split = flags & 3;
        for (u32 item = 0; item < ItemsPerGroup && to < outEnd; ++item, flags <<= 1) {
            if (!(flags & 0x80000000)) {
                if (in == inEnd) return to;
                *to++ = *in++;
                continue;
            }
            if (inEnd - in < 2) return to;
            Token token(ReadBig16(in), split);
            in += 2;
            if (token.distance > u32(to - out) || token.length > u32(outEnd - to)) return to;
            for (u32 i = 0; i < token.length; ++i, ++to) *to = *(to - token.distance);
        }
    }
    return to;
}

} // namespace

bool UnPack_Z::ReadHeader(const u8* packed, u32 packedSize, u32& unpackedSize, u32& storedSize) {
    if (packedSize < HeaderSize) return false;
    unpackedSize = ReadLittle32(packed);
    storedSize = ReadLittle32(packed + 4);
    return true;
}

UnPack_Z::UnPack_Z(const u8* packed, u32 packedSize, u8* out, u32 outSize) : data(out) {
    u32 wanted = 0;
    bool sound = ReadHeader(packed, packedSize, wanted, storedSize) && storedSize >= HeaderSize &&
                 storedSize <= packedSize && wanted / MostExpansion <= storedSize;
    if (out) {
        sound = sound && wanted <= outSize;
        unpackedSize = sound ? wanted : outSize;
    } else if (sound && wanted > 0) {
        data = static_cast<u8*>(Z_Alloc(wanted, "UnPack_Z"));
        owned = data != nullptr;
        sound = owned;
        unpackedSize = owned ? wanted : 0;
    }
    u8* end = data + unpackedSize;
    u8* reached = sound ? Decode(packed + HeaderSize, packed + storedSize, data, end) : data;
    valid = sound && reached == end;
    if (reached != end) std::memset(reached, 0, size_t(end - reached));
}

void UnPack_Z::Flush() {
    if (owned) Z_Free(data);
    data = nullptr;
    unpackedSize = storedSize = 0;
    owned = valid = false;
}

// ---- Packing

namespace {

struct Match {
    u16 length; ///< 0: a literal
    u16 distance;
};

/// The next group of the input, packed with one of the splits.
struct Packet {
    u32 covered = 0; ///< bytes of the input that it covers
    u32 count = 0;
    bool atEnd = false; ///< whether it reaches the end of the input
    Match items[ItemsPerGroup];
};

} // namespace

/// Finds earlier bytes that match those at a position: the longest match, and of equally long ones the nearest. Each
/// split limits the length and the distance differently, so there is a match for each split.
class Pack_Z::Matcher {
public:
    void Start(const u8* newData, u32 newSize) {
        data = newData;
        size = newSize;
        nbEntered = 0;
        std::fill_n(newest, 1 << KeyBits, Never);
        for (Found& f : found) f.position = Never;
    }
    Match Find(u32 position, u32 split) {
        Found& f = found[position % NbFound];
        if (f.position != position) Search(position, f);
        return f.best[split];
    }

private:
    static constexpr u32 Never = 0x80000000;
    static constexpr u32 KeyBits = 15;
    /// The size of `older`, which covers the widest window before a position, and as many bytes after it.
    static constexpr u32 NbOlder = 2 * Window(0);
    static constexpr u32 NbFound = 2048; ///< positions that are remembered: more than a packet covers

    /// The matches for a position. They are kept, since the different splits ask for the same positions.
    struct Found {
        u32 position;
        Match best[NbSplits];
    };

    /// A number for the three bytes at `p`. Equal bytes have the same key.
    static u32 Key(const u8* p) { return (u32(p[0] | p[1] << 8 | p[2] << 16) * 0x9E3779B1u) >> (32 - KeyBits); }
    static u32 MatchLength(const u8* a, const u8* b, u32 most) {
        u32 n = 0;
        while (n < most && a[n] == b[n]) ++n;
        return n;
    }
    void EnterUpTo(u32 position) {
        for (; nbEntered <= position; ++nbEntered) {
            u32& last = newest[Key(data + nbEntered)];
            u32 back = nbEntered - last;
            older[nbEntered % NbOlder] = u16(back <= Window(0) ? back : 0);
            last = nbEntered;
        }
    }
    /// Of the keys in the `length` + 1 bytes from `position` on, finds the one whose previous occurrence is farthest
    /// back. Answers how many bytes after `position` this key begins.
    u32 RarestKey(u32 position, u32 length) {
        EnterUpTo(position + length + 1 - ShortestToken);
        u32 rarest = 0;
        u32 farthest = 0;
        for (u32 i = 0; i + ShortestToken <= length + 1; ++i) {
            u32 back = older[(position + i) % NbOlder];
            if (back == 0) return i;
            if (back <= farthest) continue;
            farthest = back;
            rarest = i;
        }
        return rarest;
    }
    void Search(u32 position, Found& f);

    const u8* data;
    u32 size;
    u32 nbEntered;
    u32 newest[1 << KeyBits]; ///< the last position of each key
    u16 older[NbOlder];       ///< how far before each position its key last occurred; 0: too far
    Found found[NbFound];
};

void Pack_Z::Matcher::Search(u32 position, Found& f) {
    f = {position, {}};
    u32 left = size - position;
    if (left < ShortestToken) return;
    EnterUpTo(position);

    const u8* here = data + position;
    u32 longest = ShortestToken - 1;
    u32 split = NbSplits - 1; // allows the longest tokens, but reaches back the least
    u32 most = Min(LongestToken(split), left);
    // The search goes back from one occurrence of a key to the one before it, and compares the bytes there. `followed`:
    // how many bytes after `position` this key begins.
    u32 followed = 0;
    u32 distance = 0;
    u32 searched = 0;
    while (u32 step = older[(position + followed - distance) % NbOlder]) {
        distance += step;
        if (distance <= searched) continue;
        if (distance > position) return;
        searched = distance;
        while (distance > Window(split)) {
            if (split == 0) return;
            most = Min(LongestToken(--split), left);
            if (longest >= most) return;
        }
        const u8* there = here - distance;
        if (there[longest] != here[longest]) continue;
        u32 length = MatchLength(there, here, most);
        if (length <= longest) continue;
        longest = length;
        for (u32 s = 0; s <= split; ++s) {
            u32 fits = Min(length, LongestToken(s));
            if (fits > f.best[s].length) f.best[s] = {u16(fits), u16(distance)};
        }
        if (longest >= most) return;

        // A longer match must repeat all keys of the first `longest` + 1 bytes. So follow the rarest of these keys from
        // now on: then there are fewer places to compare.
        u32 rarest = RarestKey(position, longest);
        if (rarest != followed) {
            followed = rarest;
            distance = 0;
        }
    }
}

void Pack_Z::Init(u32 size) {
    Flush();
    // Input without any repetition grows by a flag word for each group.
    u64 most = HeaderSize + u64(size) + (u64(size) / ItemsPerGroup + 1) * FlagsSize;
    if (most > 0x7FFFFFFF) return;
    capacity = size;
    output = static_cast<u8*>(Z_Alloc(u32(most), "Pack_Z"));
    matcher = static_cast<Matcher*>(Z_Alloc(sizeof(Matcher), "Pack_Z"));
}

void Pack_Z::Flush() {
    Z_Free(output);
    Z_Free(matcher);
    output = nullptr;
    matcher = nullptr;
    capacity = packedSize = 0;
}

s32 Pack_Z::Pack(const u8* data, u32 size) {
    packedSize = 0;
    if (!output || !matcher || size > capacity) return 0;
    matcher->Start(data, size);

    u32 position = 0;
    auto encode = [&](u32 split) {
        Packet packet;
        while (packet.count < ItemsPerGroup && !packet.atEnd) {
            Match match = matcher->Find(position + packet.covered, split);
            packet.items[packet.count++] = match;
            packet.covered += match.length ? match.length : 1;
            packet.atEnd = position + packet.covered == size;
        }
        return packet;
    };

    u8* to = output + HeaderSize;
    while (position < size) {
        // Try the other splits, too, as long as one of them may cover more of the input. A group that reaches the end
        // of the input is taken at once.
        struct Trial {
            u32 split;
            u32 upTo; ///< the most bytes of the input that a group with this split can cover
        };
        static constexpr Trial Trials[] = {{2, 540}, {1, 300}, {0, 180}};
        u32 split = 3;
        Packet best = encode(split);
        for (const Trial& trial : Trials) {
            if (best.atEnd || best.covered > trial.upTo) break;
            Packet packet = encode(trial.split);
            bool wins = packet.covered > best.covered || (trial.split == 0 && packet.covered == best.covered);
            if (!wins) continue;
            best = packet;
            split = trial.split;
        }

        u8* flagsAt = to;
        to += FlagsSize;
        u32 flags = split;
        for (u32 i = 0; i < best.count; ++i) {
            Match match = best.items[i];
            if (match.length) {
                flags |= 0x80000000 >> i;
                to = WriteBig16(to, u32(match.length - ShortestToken) << DistanceBits(split) | u32(match.distance - 1));
                position += match.length;
            } else {
                *to++ = data[position++];
            }
        }
        WriteBig32(flagsAt, flags);
    }
    packedSize = u32(to - output);
    WriteLittle32(output, size);
    WriteLittle32(output + 4, packedSize);
    return size ? 100 - s32(u64(packedSize) * 100 / size) : 0;
}
