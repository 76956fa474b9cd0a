#include "CInputDef_G.h"
#include "Player_G.h"

// To build: the bodies.
Creatures_G::Creatures_G() {}
Creatures_G::~Creatures_G() {}
void Creatures_G::Init() { BaseAgent_G::Init(); }
void Creatures_G::UseNode(const Node_ZHdl& newNode) { BaseAgent_G::UseNode(newNode); }
void Creatures_G::RegisterWithGame(const Game_ZHdl& newGame) { BaseAgent_G::RegisterWithGame(newGame); }
void Creatures_G::UnRegisterFromGame(const Game_ZHdl& oldGame) { BaseAgent_G::UnRegisterFromGame(oldGame); }
void Creatures_G::Reset() { BaseAgent_G::Reset(); }
bool Creatures_G::MarkHandles() { return BaseAgent_G::MarkHandles(); }
CreaturesMove_G* Creatures_G::GetMover() const { return {}; }
bool Creatures_G::IsInState(u32 properties) const { return {}; }
CreaturesBoneManip* Creatures_G::GetBoneManip() const { return {}; }
f32 Creatures_G::Tuning(Slot slot) const { return {}; }
void Creatures_G::SetImpactSound() {}
void Creatures_G::HideCreature() {}
void Creatures_G::UnHideCreature() {}
void Creatures_G::RegenerateCreature() {}
void Creatures_G::Sleep() {}
void Creatures_G::WakeUp() {}
void Creatures_G::HideAllCreaturesForRtc(bool hide) {}
void Creatures_G::SetPointToAvoid(const Vec3f& point, f32 distance) {}
void Creatures_G::DoTeleportTo(const Vec3f& position, const Quat& rotation) {}
void Creatures_G::AddLinkedObject(s32 boneIndex, const Name_Z& name) {}
void Creatures_G::RemoveLinkedObject(const Name_Z& name) {}
void Creatures_G::RemoveLinkedObjects() {}
void Creatures_G::HideLinkedObjects() {}
void Creatures_G::DeleteLinkedObjects() {}
bool Creatures_G::IsLinkedObjectHidden(const Name_Z& name) const { return {}; }
void Creatures_G::UpdateLinkedObjects() {}
void Creatures_G::UpdateLinkedObject(const BoneNode_Z& bone, Node_Z& linked, Vec3f offset, Quat rotation, bool floating,
                                     bool absolute) {}
void Creatures_G::AnimChange() {}
void Creatures_G::Contact() {}
void Creatures_G::NoteTrackSample() {}
void Creatures_G::CheckRtcScriptMessage() {}
void Creatures_G::ExecuteTeleportZone() {}
void Creatures_G::EnterTeleportZone() {}
void Creatures_G::FX_WeaponBlur() {}
void Creatures_G::CheckFootOnGround() {}
void Creatures_G::CheckFootPrintOnGround() {}
void Creatures_G::CheckStartMission() {}
void Creatures_G::ParticlesEfx() {}
void Creatures_G::InitVars() {}
InGameCreatures_G* Creatures_G::GetWeaponTrail() const { return {}; }
void Creatures_G::FindParamBase() {}
void Creatures_G::SetPlayerNodeValues() {}
void Creatures_G::PlayFootstep(bool landed) {}
void Friends_G::Init() { BaseAgent_G::Init(); }
void Friends_G::RegisterWithGame(const Game_ZHdl& newGame) { BaseAgent_G::RegisterWithGame(newGame); }
void Friends_G::UnRegisterFromGame(const Game_ZHdl& oldGame) { BaseAgent_G::UnRegisterFromGame(oldGame); }
void Friends_G::Reset() { BaseAgent_G::Reset(); }
void Friends_G::GetCommandsFromUserdefine() {}
void Friends_G::CheckContextualSound() {}
void Friends_G::UseFriendBehaviors() {}
void Player_G::Init() { BaseAgent_G::Init(); }
void Player_G::RegisterWithGame(const Game_ZHdl& newGame) { BaseAgent_G::RegisterWithGame(newGame); }
void Player_G::UnRegisterFromGame(const Game_ZHdl& oldGame) { BaseAgent_G::UnRegisterFromGame(oldGame); }
void Player_G::ActivateGame() {}
void Player_G::Reset() { BaseAgent_G::Reset(); }
void Player_G::Suspend() { BaseAgent_G::Suspend(); }
void Player_G::Restore() { BaseAgent_G::Restore(); }
bool Player_G::MarkHandles() { return BaseAgent_G::MarkHandles(); }
PlayerMove_G* Player_G::GetPlayerMove() const { return {}; }
s32 Player_G::GetPlayerPad() const { return {}; }
void Player_G::SetActionContext() {}
const InputAction_Z& Player_G::GetAction(Action action) const { return ::GetAction(-1, action); }
InGamePlayer_G* Player_G::GetPlayerHud() const { return {}; }
void Player_G::ShowPlayerInterface() {}
void Player_G::HidePlayerInterface() {}
void Player_G::ActivatePlayerInterface() {}
void Player_G::UpdateNeedToBeDrawn() {}
void Player_G::CallMenuPause(MENU_TYPE menu, const MenuParams* params) {}
void Player_G::AddTextInfos(s32 text) {}
void Player_G::StopLoopingSounds() {}
bool Player_G::SetImpact(s32 damage) { return {}; }
bool Player_G::CantPickUpObject(const Name_Z& object) const { return {}; }
void Player_G::SetLastCheckPointPosAndRot(const Vec3f& position, const Quat& rotation) {}
bool Player_G::GetCollisionMessageIn(s32& id) { return {}; }
bool Player_G::GetCollisionMessageOut(s32& id) { return {}; }
void Player_G::ResetCollisionMessages() {}
void Player_G::CheckWarpColor() {}
void Player_G::CheckAnimEvent() {}
void Player_G::CheckHit() {}
void Player_G::Start() {}
void Player_G::SetCheckPointHere() {}
void Player_G::ReleaseActionContext() {}
void Player_G::ShowInViewport(s32 viewport) {}
