/*
 * Runs each card operation either at once, under a Mounted guard or between Begin and Finish, or
 * as a chain of callbacks that Then links together. Both ways share the one file handle, transfer
 * buffer and channel, which is why a running chain shuts out the rest. Saving also needs the two
 * pictures from the disc: Init requests them and Update hands them over once both have arrived.
 * Callers follow a chain through CardSync, while Update ends it if the card is pulled out.
 */
#include "GCMcManager_Z.h"
#include "Globals_Z.h"
#include "Log_Z.h"
#include "console_os.h"
#include "disc.h"
#include "worker_threads.h"
#include <algorithm>

using enum SaveResult;

namespace {
bool IsBroken(CardResult answer) { return answer == CardResult::Broken || answer == CardResult::Encoding; }

/// Translates a card's answer, with `failure` for any trouble but a missing card or a full one.
SaveResult OkOr(CardResult answer, SaveResult failure) {
    // Unlike Translate, this leaves the slot's status as it is.
    return answer == CardResult::Ready     ? Ok
           : answer == CardResult::NoCard  ? NoCard
           : answer == CardResult::NoSpace ? NoSpace
                                           : failure;
}
} // namespace

// ---- The pictures

McFiles_Z::~McFiles_Z() {
    if (IsRequesting() && gData.StreamMgr) gData.StreamMgr->Close(this, true);
}

void McFiles_Z::Opened(s32 error, s32 size) {
    // After an error `loaded` stays false, so Update never takes the pictures and saves answer
    // NoPictures.
    if (error) return;
    if (size == 0) return Readed(0, 0, 0);
    if (bytes.SetSize(size) && gData.StreamMgr->Read(bytes.begin(), 0, size, this)) return;
    LogLine("A picture for the saves can't be read: nothing can be saved");
    gData.StreamMgr->Close(this, true);
}

void McFiles_Z::Readed(s32 error, s32 size, s32) {
    // A failed read still counts as loaded, but with no bytes. Update then goes on, and
    // SetPictures rejects the empty file and logs it.
    bytes.SetSize(error ? 0 : size);
    loaded = true;
    gData.StreamMgr->Close(this, true);
}

bool GCMcManager_Z::Init() {
    gData.StreamMgr->Open("Icon.tpl", &iconFile);
    gData.StreamMgr->Open("opening.bnr", &bannerFile);
    return true;
}

GCMcManager_Z::~GCMcManager_Z() { CARDUnmount(channel); }

void GCMcManager_Z::Shut() {
    constexpr s32 LongestChain = 16; // no operation needs more calls of the card than this
    // Each pass lets card calls that have ended start the next step of their chain. A load doesn't
    // count as busy, so it isn't waited for: it ends below with IoError and its data is not
    // delivered.
    for (s32 step = 0; IsBusy() && step < LongestChain; ++step) runCompletions();
    if (state == SaveState::Running) Finish(IoError);
}

void GCMcManager_Z::Update(f32) {
    if (picturesAwaited && iconFile.loaded && bannerFile.loaded) {
        picturesAwaited = false;
        image.SetPictures(bannerFile.bytes, iconFile.bytes);
    }

    if (!CARDProbe(channel)) {
        Slot().presence = Presence::NoCard;
        if (state == SaveState::Running) Finish(NoCard);
    } else if (Slot().presence == Presence::NoCard) {
        // A newly inserted card counts as usable until a card call shows otherwise. Only the
        // change from NoCard comes here, so a broken card keeps its status while it stays in the
        // slot.
        Slot() = {Presence::Card, true};
    }
}

void GCMcManager_Z::SetGameName(const char* name) {
    if (name) titleName.StrCpy(name);
}

void GCMcManager_Z::SetTitleName(const char* name) {
    if (!name) return;
    // A name that is too long leaves titleName unchanged, but the comment still takes its first 32
    // characters. Saves with SaveFile use this comment; the asynchronous ones build theirs anew
    // from titleName in Write.
    if (std::strlen(name) < titleName.Capacity()) titleName.StrCpy(name);
    comment = MakeCardComment(name, "Mirtu Studio.");
}

// ---- The card

/// Translates a card's answer, and updates the slot's status accordingly.
SaveResult GCMcManager_Z::Translate(CardResult answer) {
    // Starts from a usable card, and the cases below correct that. Answers such as NoFile or
    // NoSpace therefore also clear an earlier bad status.
    SlotStatus& slot = Slot() = {Presence::Card, true};
    switch (answer) {
    case CardResult::Ready: return Ok;
    case CardResult::NoCard: slot.presence = Presence::NoCard; return NoCard;
    case CardResult::Broken:
    case CardResult::Encoding: slot.usable = false; return Broken;
    case CardResult::NoFile: return NoFile;
    case CardResult::NoSpace: return NoSpace;
    case CardResult::WrongDevice: slot.presence = Presence::WrongDevice; return WrongDevice;
    case CardResult::IoError: slot = {Presence::IoError, false}; break;
    case CardResult::Busy: break;
    }
    return IoError;
}

SaveResult GCMcManager_Z::GetCardStatus() const {
    // Answers from the remembered status without asking the card.
    switch (slots[channel].presence) {
    case Presence::Card: return slots[channel].usable ? Ok : Broken;
    case Presence::WrongDevice: return WrongDevice;
    case Presence::IoError: return IoError;
    case Presence::NoCard: break;
    }
    return NoCard;
}

// Waits until the card is no longer busy, and runs completions meanwhile so that the wait can end.
// It updates the presence but not whether the card is usable.
CardResult GCMcManager_Z::Probe() {
    CardResult answer;
    while ((answer = CARDProbeEx(channel)) == CardResult::Busy) runCompletions();
    Slot().presence = answer == CardResult::NoCard        ? Presence::NoCard
                      : answer == CardResult::WrongDevice ? Presence::WrongDevice
                                                          : Presence::Card;
    return answer;
}

SaveResult GCMcManager_Z::Mount() {
    const CardResult answer = CARDMount(channel);
    // A broken answer from the mount isn't final: the check decides. A card that mounts well is
    // not checked here.
    return Translate(IsBroken(answer) ? CARDCheck(channel) : answer);
}

bool GCMcManager_Z::ReadCardInfo() {
    // Stops at the first failure, which leaves older values in the fields, so use them only after
    // true.
    return CARDGetSectorSize(channel, sectorSize) == CardResult::Ready && CARDCheck(channel) == CardResult::Ready &&
           CARDFreeBlocks(channel, freeBytes, freeFiles) == CardResult::Ready;
}

/// Keeps the card mounted while a synchronous operation runs.
class GCMcManager_Z::Mounted {
public:
    explicit Mounted(GCMcManager_Z& cards)
        : result(cards.state == SaveState::Running ? IoError : cards.Mount()), cards(cards) {}
    ~Mounted() {
        // The card and the buffer belong to the running chain, so they must be left alone.
        if (cards.state == SaveState::Running) return;
        CARDUnmount(cards.channel);
        cards.transfer.Flush();
    }
    explicit operator bool() const { return result == Ok; }

    const SaveResult result;

private:
    GCMcManager_Z& cards;
};

SaveResult GCMcManager_Z::SetPortAndSlot(s32 slot) {
    // The later calls of a chain read `channel`, so it can't change while one runs.
    if (state == SaveState::Running) return IoError;
    // As u32, a slot of -1 becomes 4,294,967,295, so one comparison refuses negative numbers too.
    if (u32(slot) >= CardSlots) return NoCard;
    channel = u32(slot);
    return Mounted(*this).result;
}

s32 GCMcManager_Z::GetCardFreeSpace() {
    const Mounted card(*this);
    // Counts whole sectors only, in kilobytes: 20,000 free bytes in sectors of 8,192 are 2
    // sectors, or 16. Without a free file entry there is no room, however many bytes are left.
    return card && ReadCardInfo() && freeFiles > 0 ? s32(freeBytes / sectorSize * sectorSize / 1024) : 0;
}

// Formats nothing, in spite of its name: it mounts the card and tells its state, which is Broken
// for a card that needs formatting.
SaveResult GCMcManager_Z::UnFormatCard() { return Probe() == CardResult::Ready ? Mounted(*this).result : NoCard; }

SaveResult GCMcManager_Z::FormatCard() {
    if (!Begin(Kind::Format)) return IoError;
    if (Probe() != CardResult::Ready) return Finish(NoCard);
    // A broken card is let through, because formatting is what makes it usable again.
    if (const SaveResult mount = Mount(); mount != Ok && mount != Broken) return Finish(mount);
    return Finish(Translate(CARDFormat(channel)) == Ok ? Ok : CantFormat);
}

void GCMcManager_Z::ResetManageMC() {
    // Lets a running save, deletion or format come to its end before the console restarts.
    Shut();
    OSResetSystem(1, 0, true);
}

// ---- Files

s32 GCMcManager_Z::CalculateSpaceNeededForOneFile(s32 length) {
    const Mounted card(*this);
    if (!card || CARDGetSectorSize(channel, sectorSize) != CardResult::Ready) return -1;
    return s32(image.GetFileSize(u32(length), sectorSize));
}

SaveResult GCMcManager_Z::QueryFile(const char* name) {
    if (Probe() != CardResult::Ready) return NoCard;
    const Mounted card(*this);
    if (!card) return card.result;
    return CARDOpen(channel, name, file) == CardResult::Ready ? Ok : NoFile;
}

SaveResult GCMcManager_Z::GetDirectory(std::span<FileInfo_Z> entries) {
    const Mounted card(*this);
    if (!card) return card.result;
    std::ranges::fill(entries, FileInfo_Z());
    const DVDDiskID& game = DVDGetCurrentDiskID();
    auto entry = entries.begin();
    for (s32 number = 0; number < CardMaxFiles && entry != entries.end(); ++number) {
        CardStatus status;
        // File numbers can have gaps, so one that gives no status is skipped and the search goes
        // on. Files of other games are passed over as well. When `entries` is full the rest are
        // left out without an error, and unused entries stay blank.
        if (CARDGetStatus(channel, number, status) != CardResult::Ready) continue;
        if (std::strcmp(status.gameCode, game.gameCode) || std::strcmp(status.makerCode, game.makerCode)) continue;
        entry->name.StrCpy(status.name);
        entry->changed = status.changed;
        entry->size = s32(status.length);
        ++entry;
    }
    return Ok;
}

SaveResult GCMcManager_Z::ComposeFile(const CardComment_Z& lines, std::span<const u8> data) {
    // The length comes from the file handle, so the file must have been created or opened first.
    if (!transfer.SetSize(s32(file.length))) return NoMemory;
    image.Compose(lines, data, transfer);
    return Ok;
}

SaveResult GCMcManager_Z::SaveFile(const char* name, std::span<const u8> data) {
    if (!image.HasPictures()) return NoPictures;
    const Mounted card(*this);
    if (!card || !ReadCardInfo()) return CantCreate;

    const u32 size = image.GetFileSize(u32(data.size()), sectorSize);
    // Each step runs only if the one before succeeded. The status comes last, so an IoError from
    // it means that the data itself was already written.
    SaveResult outcome = OkOr(CARDCreate(channel, name, size, file), CantCreate);
    if (outcome == Ok) outcome = ComposeFile(comment, data);
    if (outcome == Ok) outcome = OkOr(CARDWrite(file, transfer), NoFile);
    return outcome == Ok ? OkOr(CARDSetStatus(file, image.Describe()), IoError) : outcome;
}

/// Opens a file of the mounted card and makes room for the whole file. `length`: the size of the data in it.
SaveResult GCMcManager_Z::OpenToLoad(const char* name, size_t length) {
    if (const SaveResult opened = Translate(CARDOpen(channel, name, file)); opened != Ok) return opened;
    if (const SaveResult asked = Translate(CARDGetSectorSize(channel, sectorSize)); asked != Ok) return asked;
    // The expected size depends on the current pictures as well as on the data, so a save made
    // with others may be refused here.
    if (file.length != image.GetFileSize(u32(length), sectorSize)) return WrongSize;

    // If the file's status is lost, assume the layout that this game writes.
    CardStatus status;
    CARDGetStatus(channel, file.number, status);
    dataOffset =
        (status.pictures.iconAddress != CardPictures::Nowhere ? status.pictures : image.Describe()).dataOffset();
    // The offset may come from the card, so it is checked before TakeData relies on it. With a
    // file of 8,192 bytes and 400 bytes of data, it can be at most 7,792.
    if (dataOffset > file.length - length) return WrongSize;
    return transfer.SetSize(s32(file.length)) ? Ok : NoMemory;
}

void GCMcManager_Z::TakeData(std::span<u8> data) const {
    // Needs a finished read and the same data length that OpenToLoad was given, since only that
    // length was checked against the buffer.
    std::copy_n(transfer.begin() + dataOffset, data.size(), data.begin());
}

SaveResult GCMcManager_Z::LoadFile(const char* name, std::span<u8> data) {
    const Mounted card(*this);
    SaveResult outcome = card ? OpenToLoad(name, data.size()) : card.result;
    if (outcome == Ok) outcome = OkOr(CARDRead(file, transfer), NoFile);
    if (outcome == Ok) TakeData(data);
    return outcome;
}

SaveResult GCMcManager_Z::DelFile(const char* name) {
    // Although it runs at once, this goes through Begin and Finish, so CardSync reports it like a
    // chain. A file that doesn't exist gives NoFile here, but counts as success in DelFileA.
    if (!Begin(Kind::Delete)) return IoError;
    const SaveResult mount = Mount();
    return Finish(mount == Ok ? Translate(CARDDelete(channel, name)) : mount);
}

// ---- The chains
//
//     save     mount, check, create, write, set the status
//     delete   mount, check, delete
//     format   mount, check unless the card is broken, format
//     load     read

bool GCMcManager_Z::Begin(Kind what) {
    if (state == SaveState::Running) return false;
    // From here on every way out must pass through Finish, or the state stays Running and blocks
    // all later operations.
    state = SaveState::Running;
    result = Ok;
    kind = what;
    donePolls = 0;
    return true;
}

/// Ends the operation. Unmounting the card discards a card call that is still running.
SaveResult GCMcManager_Z::Finish(SaveResult outcome) {
    CARDUnmount(channel);
    // The buffer is freed only after the unmount, because a card call may be using it until then.
    transfer.Flush();
    state = SaveState::Done;
    return result = outcome;
}

void GCMcManager_Z::CardSync(SaveState& seen, SaveResult& outcome) {
    // A caller sees Done on two polls and Idle on the third: the count goes 0, 1, 2. A poll whose
    // `seen` isn't Done yet sets it back to 0, so another caller that arrives late still gets to
    // see the result.
    donePolls = seen == SaveState::Done && state == SaveState::Done ? donePolls + 1 : 0;
    if (donePolls >= 2) state = SaveState::Idle;
    seen = state;
    outcome = result;
}

CardCallback GCMcManager_Z::Then(Step step) {
    return [this, step](CardResult answer) {
        // Only the mount is followed by Check, so this is a broken answer to the mount: the format
        // chain goes straight on to formatting. A broken answer to the check itself ends the chain
        // below.
        if (kind == Kind::Format && step == &GCMcManager_Z::Check && IsBroken(answer)) return Checked();
        // The file is gone either way, so deleting one that doesn't exist succeeds.
        if (kind == Kind::Delete && answer == CardResult::NoFile) return Succeeded();
        if (const SaveResult outcome = Translate(answer); outcome != Ok)
            Finish(outcome);
        else
            (this->*step)();
    };
}

/// Call this after each asynchronous card call of a chain, with the call's `answer`. If the card has refused the call,
/// this ends the chain. The chain's result is then `ifBusy` if the card was busy, or else the translated answer.
void GCMcManager_Z::Started(CardResult answer, SaveResult ifBusy) {
    if (answer != CardResult::Ready) Finish(answer == CardResult::Busy ? ifBusy : Translate(answer));
}

SaveResult GCMcManager_Z::BeginWithMount(Kind what, const char* name) {
    if (!Begin(what)) return IoError;
    // The chain uses the name after this method has returned, so it keeps a copy.
    fileName.StrCpy(name);
    // Its answer isn't needed: this waits for a busy card and updates the status, and the mount
    // reports any trouble. The Ok returned below means only that the chain has started.
    Probe();
    Started(CARDMountAsync(channel, Then(&GCMcManager_Z::Check)), NoCard);
    return result;
}

SaveResult GCMcManager_Z::SaveFileA(const char* name, std::span<const u8> data) {
    if (!image.HasPictures()) return NoPictures;
    if (!data.data()) return Ok;
    // Only a view is kept, so the caller's bytes must stay unchanged in memory until Write has
    // copied them. During another chain `toSave` still belongs to that one, and BeginWithMount
    // then refuses the new save.
    if (state != SaveState::Running) toSave = data;
    return BeginWithMount(Kind::Save, name);
}

SaveResult GCMcManager_Z::DelFileA(const char* name) { return BeginWithMount(Kind::Delete, name); }
SaveResult GCMcManager_Z::FormatCardA() { return BeginWithMount(Kind::Format, ""); }

void GCMcManager_Z::Check() { Started(CARDCheckAsync(channel, Then(&GCMcManager_Z::Checked))); }

// The three chains part here; what follows the two returns is for saves only. ReadCardInfo
// supplies the sector size that the new file's length is computed from.
void GCMcManager_Z::Checked() {
    if (kind == Kind::Format) return Started(CARDFormatAsync(channel, Then(&GCMcManager_Z::Succeeded)));
    if (kind == Kind::Delete) return Started(CARDDeleteAsync(channel, fileName, Then(&GCMcManager_Z::Succeeded)));
    if (!ReadCardInfo()) {
        Finish(CantCreate);
        return;
    }
    const u32 size = image.GetFileSize(u32(toSave.size()), sectorSize);
    Started(CARDCreateAsync(channel, fileName, size, file, Then(&GCMcManager_Z::Write)), CantCreate);
}

void GCMcManager_Z::Write() {
    // The text is made only now, so a title or file comment set since the save began is used.
    comment = MakeCardComment(titleName, fileComment);
    if (const SaveResult composed = ComposeFile(comment, toSave); composed != Ok)
        Finish(composed);
    else
        Started(CARDWriteAsync(file, transfer, Then(&GCMcManager_Z::SetStatus)), NoFile);
}

void GCMcManager_Z::SetStatus() {
    Started(CARDSetStatusAsync(file, image.Describe(), Then(&GCMcManager_Z::Succeeded)));
}

SaveResult GCMcManager_Z::LoadFileA(const char* name, std::span<u8> data) {
    if (!Begin(Kind::Load)) return IoError;
    // Mounting and opening happen at once, and only the read runs in the background. `data` must
    // stay valid until the operation has ended, and it is filled only on success.
    SaveResult outcome = Mount();
    if (outcome == Ok) outcome = OpenToLoad(name, data.size());
    if (outcome != Ok) return Finish(outcome);
    toLoad = data;
    Started(CARDReadAsync(file, transfer, Then(&GCMcManager_Z::Loaded)), CantRead);
    return result;
}

void GCMcManager_Z::Loaded() {
    // The data must be copied out first, because Succeeded ends in Finish, which empties the
    // buffer.
    TakeData(toLoad);
    Succeeded();
}
