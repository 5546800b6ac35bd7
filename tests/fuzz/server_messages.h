#pragma once

#include <tuple>

#include "activities/duel_messages.h"
#include "activities/fishing_messages.h"
#include "activities/henna_messages.h"
#include "activities/manor_messages.h"
#include "activities/olympiad_messages.h"
#include "activities/pet_messages.h"
#include "activities/records_messages.h"
#include "hud/hud_messages.h"
#include "items/augment_messages.h"
#include "items/enchant_messages.h"
#include "kit/bag_messages.h"
#include "kit/server_message.h"
#include "net/actor_info.h"
#include "net/crest_messages.h"
#include "net/effect_messages.h"
#include "net/friend_messages.h"
#include "net/game_messages.h"
#include "net/ground_item_messages.h"
#include "net/party_messages.h"
#include "net/quest_messages.h"
#include "net/sound_messages.h"
#include "net/world_messages.h"
#include "pages/page_messages.h"
#include "skills/auto_messages.h"
#include "skills/macro_messages.h"
#include "skills/shortcut_messages.h"
#include "skills/skill_messages.h"
#include "social/chat_messages.h"
#include "social/clan_messages.h"
#include "social/mail_messages.h"
#include "social/match_messages.h"
#include "social/question_messages.h"
#include "social/siege_messages.h"
#include "trade/exchange_messages.h"
#include "trade/preview_messages.h"
#include "trade/recipe_messages.h"
#include "trade/shop_messages.h"
#include "trade/store_messages.h"
#include "trade/trade_messages.h"
#include "trade/warehouse_messages.h"

namespace kv {

// What the client reads in the world.
using ServerMessages = std::tuple<
    DuelReady, DuelStart, DuelEnd, DuelParticipant, FishingFightStart, HennaDrawList,
    HennaRemovalList, HennaDrawDetails, HennaRemovalDetails, SeedBuyList, ManorCastleList,
    CastleSeedInfo, CastleCropInfo, ManorDefaultPrices, CropSellList, CropBuyers, OlympiadMode,
    OlympiadFighter, OlympiadFighterEffects, OlympiadMatchEnd, OlympiadMatchResult,
    ObserverModeEnter, ObserverModeLeave, PetInfo, PetStatus, PetFed, PetWindowOpen, PetItems,
    PetItemUpdate, SealContestStatus, RaidPoints, PcClubPoints, AugmentOpen, AugmentRemovalOpen,
    AugmentItemAnswer, LifeStoneAnswer, GemstonesAnswer, AugmentResult, AugmentRemovalAnswer,
    AugmentRemovalResult, EnchantChoice, EnchantResult, ItemList, ItemUpdate, ServerMessage,
    UserInfo, HennaInfo, NpcInfo, SummonInfo, PlayerInfo, RelationChanged, ClanCrest, AllyCrest,
    ClanName, AbnormalStatusUpdate, ShortBuffStatusUpdate, PartySpelled, FriendList, FriendUpdate,
    FriendStatus, KeyPacket, AuthLoginFail, CharSelectionInfo, CharSelected, Me, CharacterCreated,
    CharacterCreateFail, CharacterDeleted, TeleportNotice, RestartResponse, PingAnswer, SpawnItem,
    ItemTaken, PartyAll, PartyAdded, PartyEnded, PartyLeft, PartyUpdate, PartyPlaces, QuestList,
    QuestInfoShown, QuestMarked, PlaySound, MoveToLocation, MoveToPawn, StopMove, ValidateLocation,
    FlyToLocation, MoveTypeChange, WaitTypeChange, HeadingUpdate, MountChange, DeleteObject,
    SummonRemoved, SocialAction, TitleChange, CombatStanceOn, CombatStanceOff, AttackHits,
    MagicSkillUse, MagicSkillLaunched, SkillCastCancelled, StatusUpdate, Die, Revived,
    TargetSelected, ActorTargetSelected, TargetCleared, SkillList, ActionRefused, CreatureSay,
    MessageNumber, ScreenMessage, NpcPage, ShowBoard, ClientSetTime, DoorSpawn, DoorInfo, DoorState,
    Earthquake, RedSky, DropItem, Dice, FishingStart, FishingEnd, FishingFightUpdate, RadarControl,
    WebsiteNotice, TutorialPage, TutorialEnd, HintNotice, AwaitedDeeds, HeroList, AutoShotState,
    MacroNews, ShortcutList, ShortcutRegistered, SkillCooldowns, ItemCooldown, LearnableSkills,
    LearnableSkill, EnchantableSkills, EnchantableSkill, SaidByNumber, NpcSay, ClanMemberList,
    ClanMemberUpdate, ClanMemberAdded, ClanMemberRemoved, ClanMembersCleared, ClanUpdate,
    ClanLevelChanged, ClanJoined, ClanWarList, ClanSkillList, ClanSkillAdded, RankRights,
    RankRightsUpdate, ClanRankList, MemberRankChanged, ClanMemberInfo, Inbox, Outbox,
    ReceivedLetter, SentLetter, MailArrived, SendableItems, LettersRead, LetterOutcome, RoomList,
    RoomMembers, RoomInvitation, ChannelInfo, ChannelEntered, ChannelLeft, ConfirmRequest,
    ClanInvitation, AllianceInvitation, FriendInvitation, ChannelInvitation, DuelInvitation,
    OwnDeath, SiegeInfo, CastleOverview, ExchangePage, PreviewList, PreviewStart, RecipeBook,
    CraftAnswer, BuyList, SellingSign, BuyingSign, WorkshopSign, SellingSetup, BuyingSetup,
    WorkshopSetup, SellingStore, BuyingStore, Workshop, WorkshopAnswer, TradeInvitation, TradeStart,
    OwnOffer, PartnerOffer, TradeRest, PartnerConfirmed, TradeEnd, DepositList, WithdrawalList,
    FreightReceivers, FreightList, OwnRoom, RoomClosed, SeekerList, PartyInvitation, PartyOutcome,
    ChannelMembers, SellList, SiegeAttackers, SiegeDefenders, GaugeStart, Burdens, CompassZone>;

}  // namespace kv
