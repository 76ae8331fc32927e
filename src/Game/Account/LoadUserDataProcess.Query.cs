namespace GinRummy.Game;

partial class LoadUserDataProcess
{
    /// <summary>Asks for all that <see cref="AllUserData"/> holds.</summary>
    static readonly string Query = """
        {me {
        collections { previousAlbumOverviewList { albumId clientProperties { name value } itemsMaxCount itemsOwnedCount }
         currentAlbumOverview { albumId clientProperties { name value } itemsMaxCount itemsOwnedCount } currentAlbum { id endTs
         expireTs initialInventoryItemsAvailable shortAlbumId clientProperties { name value } collectionList { collectionId
         enabled clientProperties { name value } completableWithJokers hasNewItems itemsMaxCount itemsOwnedCount items {
         clientProperties { name value } name rarity status } rewardInfo { rewardsForCompletion { amount name } status } }
         packInfo { availablePackAmount packsByTypeList { type packItemList { amount name } } } rewardInfo { albumRewards {
         amount name } allRewards { amount name } collectedRewards { amount name } } shortAlbumChoiceInfo { available choices {
         shortAlbumId enabledCollections albumRewards { amount name } allRewards { amount name } clientProperties { name value
         } } } duplicates { collectCooldownUntilTs pointsRewardGoal pointsRewardProgress rewardSlotTypeList { slot type } }
         jokerInfo { availableJokerAmount itemList { name amount expireTs rarity } nextExpireTs } } }
         activeEffects { effectData effectType expireTs }
         statistics { category statsList { name value } }
         achievementItems { avatarFramesPermanent { item { name clientConfig } itemCounter } avatarFramesTemporary { item {
         name clientConfig } itemCounter } cardbacks { item { name clientConfig } itemCounter } tableBackgrounds { item { name
         clientConfig } itemCounter } }
         advertisement {personalized interstitials {cooldownUntilTs config }video {config }}
        clubsLeaderboardPreviousSeasonResult {maxSupportedRanking usersClubRanking { clubExists clubId clubName emblem {color
         shape symbol }leaderboardSeasonWonCounter score rank rankExceedsMaxSupportedRank } winners { clubExists clubId
         clubName emblem {color shape symbol }score rank rankExceedsMaxSupportedRank leaderboardSeasonWonCounter } }
        clubsLeaderboard {currentClubRanking {clubInfo {clubId currentLeaderboardSeasonScore name emblem {color shape symbol
         }leaderboardSeasonWonCounter }rank }endTs previousSeasonWinnerClub { clubExists clubId clubName emblem {color shape
         symbol }leaderboardSeasonWonCounter score } }
        userId
         winStreak {currentProgress goal lastGameLost lastRewardedTier safeStreakUsageCount displayFlameIcon piggyBankWinStreak
         piggyBankContent {name amount } rewardsAtProgress {streakPosition rewards {name amount } } safeStreakPurchasable
         {productId billing {currency price }shopGoods {amount itemName }businessConfigs {name value
         }}winStreakTableRewardsList {tableId tableRewardList {reward {name amount } displayOnTableSelection } } }
        autoRefundsForGamesEnabled
         referral {collectableRewards {amount name }rewards {amount name }isRewardBlocked }
        profile {name avatarURL shouldUpdateProfile }
        userMigrationStatus {status progress kelVlUid }
        subscriptionsInfo {availableSubscriptions { durationInDays isPurchasable subscriptionId subscriptionPurchasable {
         productId } features { name } } userSubscription {expireTsInSec subscriptionId } }
         consecutiveActivityBonus { status bonusDayCount featureRewards { baseValue featureName multiplier name total }
         bonusDayInformation { randomRewardList { tier reward { amount name } } bonusDay isCurrentBonusDay rewardTier } }
         specialEventsWinStreak {events {endDate eventName expireDate gameVariant startDate teasingDate streakModes {attempts
         graphicStyle freeEntryFeeTicketNames entryFeePurchasable {productId billing {currency price }shopGoods {amount
         itemName }businessConfigs {name value }} maxAmountOfLevels modeName modeId rewardsForLevel {level rewards {amount name
         }}highlightFinalReward isDefaultMode userEntry {lastGameLost lastRewardedTier progress remainingAttempts
         restartPossible purchasableForNewAttempt { productId shopGoods { amount itemName } billing { currency price } } } }}}
        buddyInvitations {receivedInvitations {validUntil user {xp {status {level }}buddyStatus userId profile {name avatarURL
         }publicInventory {activeAvatar {clientConfig }activeAvatarFrame {clientConfig }}}}}
        xp {status {level progression {complete current }}unlockedFeatures requirements {tables {level tableId }features {item
         level }}}
        inbox {type messageId creationDate attributes {name value }}
        customerServiceUserCategories
         shop {category shopPackages {buyLimit category endTs packageName purchasables {productId billing {currency price
         }shopGoods {amount itemName }businessConfigs {name value }}startTs }}
        inventory {currencies {chips gems }inventoryCategories {activationGroup category items {active {status }amount name
         expireTs clientConfig type }}}
        leagues {consecutiveParticipationInHighestDivInfo { collectable goal maxConsecutiveParticipationAmountInHighestDivision
         } divisionId endTs seasonId participatedBefore previousSeasonRankingEntries{ points position user{ userId } }
         divisionInfo {deltaToPreviousSeason numberOfDivisions warmingUpPhase leagueDivisionActivityBonusList
         {activityBonusPercentage divisionId }}divisionInstanceInfo {demotionNumberOfUsers points position
         promotionNumberOfUsers userId rewards {name }}ranking {points position userId rewards {name }user {profile {name
         avatarURL }userId }}rewards {rewards {name amount }divisionId points position seasonId }}
        clubs {defaultLanguage availableLanguages fees {clubCreationTicketPurchasable {productId }}invitationsToJoinReceived
         {allowedToCancel clubName user { userId  profile {name  } } clubId }membership {missions {current {clubProgress
         currentTier endTsInSec id memberProgress name qualifyAtProgress rewards {amount name } tiers {goal rewards {amount
         name } tier } topContributor {contribution userId } } previous {clubProgress currentTier endTsInSec id memberProgress
         name qualifyAtProgress rewards {amount name } tiers {goal rewards {amount name } tier } topContributor {contribution
         userId } } } clubInfo {clubId currentLeaderboardSeasonScore name type description emblem {color shape symbol }language
         leaderboardSeasonWonCounter currentMemberAmount maxMembers }invitationsToJoinSent {allowedToCancel clubName expireTs
         user { leagues { divisionId }userId profile { avatarURL name }publicInventory {activeAvatar {clientConfig
         }activeAvatarFrame {clientConfig }}}}memberInfo {memberType user {userId }mission { progress qualifiedForReward }
         }members {leaderboardScore leaderboardScoreConsidered memberType user {userId profile { avatarURL name
         }publicInventory {activeAvatar {name clientConfig }activeAvatarFrame {name clientConfig }}}mission { progress
         qualifiedForReward } }requestsToJoinReceived {allowedToCancel clubName expireTs user { leagues { divisionId }userId
         profile { avatarURL name }publicInventory {activeAvatar {clientConfig }activeAvatarFrame {clientConfig
         }}}}}requestToJoinSent {allowedToCancel clubName expireTs clubId user { userId } }clubInfoList {clubId
         currentLeaderboardSeasonScore name type description emblem {color shape symbol }language leaderboardSeasonWonCounter
         maxMembers currentMemberAmount }}
        tablesSelection {rematchWaitTimeout variants userDefaults {variant tableId }tables {collectionSpecialModifier
         possibleCollectionPacks freeEntryFeeItemName leagueEventTable expireTs id entryFee {chips }lockState trophies {forWin
         forLoss max curr }winnings {chips }xpMultiplier xpTableUnlockShopPurchasable {billing {currency price }businessConfigs
         {name value }productId shopGoods {additionalProperties {name value }amount itemName }}clientConfigsPerVariant {variant
         clientConfig}}}
        activityBonusList {nextClaimingTs type interactable rewards {name amount }}
        onboardingFlags temporaryUserFlags
         splittests {features {name }}
        boxInfo {baseName chipsMax chipsMin gemsMax gemsMin cardsMin cardsMax boostersMin boostersMax }
        appRating {isAllowedToRate minStarsSelection }
        missions {status missions {id claimed difficulty goal progress rewards {name amount }rewardQuestPoints
         delayNotificationInSec isSubscription isInteractable }endTsInSec skipRemaining missionsFinishedAmountInfo {
         collectable missionsFinishedAmount missionsFinishedGoals { rewardGoal rewards { amount name } } } }
         quest {status info { endTs stepPoints totalPoints step stepInfoList { goal step totalPoints rewardCollected rewards {
         amount name } } allRewardsCollected } } }
        configuration {
        network_quality_threshold_config bottom_bar helpshift legal locale_config asset_manager_config special_offer_styles
         social_config onboarding_config lobby_direct_challenge_configuration inventory_client_config sticker_config
         tracking_config win_streak subscription_feature_client_config game_variant_config out_of_funds_config
         clubs_client_config timed_effect_buffs limited_consecutive_bonus_config collections_client_pack_config
         lobby_feature_item_config }
        urls {
        tracking lobby media }}
        """.ReplaceLineEndings("");
}
