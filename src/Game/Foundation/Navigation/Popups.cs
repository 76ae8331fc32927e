namespace GinRummy.Game;

/// <summary>The names of all popups.</summary>
static class PopupNames
{
    public const string
        RemoveFriend = "Popup_Remove_Buddy",
        NoOpponentFound = "Popup_Matching_NoOpponentFound",
        ErrorMessage = "Popup_Error_Messages",
        LeagueSeasonEnd = "LeaguesSeasonEnd",
        SeasonEnd = "SeasonEnd",
        ShopPurchase = "Popup_Shop",
        MultiOfferShopPopup = "Popup_Shop_MultiOffer",
        SubscriptionPurchase = "Popup_Subscription",
        LeaveGame = "Popup_leaveGame_confirmation",
        NotEnoughSoftCurrency = "Popup_NotEnoughChips",
        RewardChest = "RewardBox",
        OpponentProfile = "OpponentProfile_achievements",
        RewardsInfo = "Popup_RewardsInfo",
        ForceAccountConfirmation = "Popup_Settings_Confirmation",
        LogoutConfirmation = "Popup_Settings_Logout_Confirmation",
        RatingFlow = "Popup_RatingFlow",
        MissionInfo = "Popup_Mission_Info",
        WeeklyQuestRewardsPopup = "Missions_WeeklyQuest_Rewards",
        InventorySelection = "Popup_Inventory_Selection_03",
        InviteFriendConfirmation = "Popup_Invite_Friend",
        BackendSelection = "Popup_BackendSelection",
        MaxTrophy = "Popup_MaxTrophy",
        CollectReferralReward = "Popup_Collect_Referral_Reward",
        BlockChallenges = "Popup_Block_Challenges",
        ChallengeIntroduction = "Popup_ChallengeIntroduction",
        ChallengeDeclined = "Popup_ChallengeDeclined",
        PurchaseTable = "Popup_PurchaseTable",
        LeaguePromotionRewardInfo = "Popup_LeaguePromotion",
        WinStreakRewardInfo = "Popup_WinStreak",
        WinStreakRewardClaim = "Popup_WinStreak_Reward",
        Notifications = "Popup_Notifications",
        PRCampaignReward = "Popup_FacebookItemGranting",
        OutOfFunds = "Popup_OutOfFunds_v2",
        CreateEditClub = "Popup_CreateEditClub",
        LeaveClub = "Popup_Clubs_LeaveClub",
        EditClubLogo = "Popup_EditClubLogo",
        ClubMissionClaimReward = "Popup_Clubs_MissionReward",
        ClubMissionInfo = "Popup_Clubs_Mission_Info",
        GenericMessage = "Popup_Generic_Message",
        PersonalisedAds = "Popup_PersonalizedAds",
        RewardedVideoDisplay = "Popup_RewardedVideoDisplay",
        BoosterForRewardedVideo = "Popup_BoosterForRewardedVideo",
        ProfilePreview = "Popup_Profile_Preview",
        PackInventoryPopup = "PackInventoryScene",
        CollectionsDuplicatesPopup = "Collections_Duplicates",
        CollectionsRewardsPopup = "Collections_Reward",
        CollectionsShortAlbumPopup = "Collections_ShortAlbum",
        CollectionsJokerInventoryPopup = "Collections_JokerInventory",
        CollectionsUseJokerPopup = "Collections_UseJoker",
        DeleteAccountConfirmationPopup = "Popup_Settings_AccountDeletion",
        DeleteAccountSuccessPopup = "Popup_Settings_AccountDeletion_Confirmation",
        CombinedSeasonEnd = LeagueSeasonEnd,
        CollectionsOnboarding = "Popup_Collections_Onboarding";
}

/// <summary>One word for each popup.</summary>
static class Popups
{
    public static void ShowRemoveFriendPopup(this IPopupService popups) => popups.Show(PopupNames.RemoveFriend);
    public static void ShowNoOpponentFoundPopup(this IPopupService popups) => popups.Show(PopupNames.NoOpponentFound);
    public static void ShowErrorMessagePopup(this IPopupService popups) => popups.Show(PopupNames.ErrorMessage);
    public static void ShowLeagueSeasonEndPopup(this IPopupService popups) => popups.Show(PopupNames.LeagueSeasonEnd);
    public static void ShowSeasonEndPopup(this IPopupService popups) => popups.Show(PopupNames.SeasonEnd);
    public static void ShowShopPurchasePopup(this IPopupService popups) => popups.Show(PopupNames.ShopPurchase);
    public static void ShowMultiOfferShopPopup(this IPopupService popups) => popups.Show(PopupNames.MultiOfferShopPopup);
    public static void ShowSubscriptionPurchasePopup(this IPopupService popups) => popups.Show(PopupNames.SubscriptionPurchase);
    public static void ShowLeaveGamePopup(this IPopupService popups) => popups.Show(PopupNames.LeaveGame);
    public static void ShowNotEnoughSoftCurrencyPopup(this IPopupService popups) => popups.Show(PopupNames.NotEnoughSoftCurrency);
    public static void ShowRewardBoxPopup(this IPopupService popups) => popups.Show(PopupNames.RewardChest);
    public static void ShowOpponentProfile(this IPopupService popups) => popups.Show(PopupNames.OpponentProfile);
    public static void ShowRewardsInfoPopup(this IPopupService popups) => popups.Show(PopupNames.RewardsInfo);
    public static void ShowForceAccountConfirmationPopup(this IPopupService popups) => popups.Show(PopupNames.ForceAccountConfirmation);
    public static void ShowLogoutConfirmationPopup(this IPopupService popups) => popups.Show(PopupNames.LogoutConfirmation);
    public static void ShowRatingFlowPopup(this IPopupService popups) => popups.Show(PopupNames.RatingFlow);
    public static void ShowMissionInfoPopup(this IPopupService popups) => popups.Show(PopupNames.MissionInfo);
    public static void ShowWeeklyQuestRewardsPopup(this IPopupService popups) => popups.Show(PopupNames.WeeklyQuestRewardsPopup);
    public static void ShowInventorySelectionConfirmation(this IPopupService popups) => popups.Show(PopupNames.InventorySelection);
    public static void ShowInviteFriendConfirmation(this IPopupService popups) => popups.Show(PopupNames.InviteFriendConfirmation);
    public static void ShowBackendSelection(this IPopupService popups) => popups.Show(PopupNames.BackendSelection, blockBackground: false);
    public static void ShowMaxTrophy(this IPopupService popups) => popups.Show(PopupNames.MaxTrophy);
    public static void ShowCollectReferralRewardPopup(this IPopupService popups) => popups.Show(PopupNames.CollectReferralReward);
    public static void ShowBlockChallengesPopup(this IPopupService popups) => popups.Show(PopupNames.BlockChallenges);
    public static void ShowChallengeIntroductionPopup(this IPopupService popups) => popups.Show(PopupNames.ChallengeIntroduction);
    public static void ShowChallengeDeclinedPopup(this IPopupService popups) => popups.Show(PopupNames.ChallengeDeclined);
    public static void ShowPurchaseTablePopup(this IPopupService popups) => popups.Show(PopupNames.PurchaseTable);
    public static void ShowLeaguePromotionRewardInfoPopup(this IPopupService popups) => popups.Show(PopupNames.LeaguePromotionRewardInfo);
    public static void ShowWinStreakRewardInfoPopup(this IPopupService popups) => popups.Show(PopupNames.WinStreakRewardInfo);
    public static void ShowWinStreakRewardClaimPopup(this IPopupService popups) => popups.Show(PopupNames.WinStreakRewardClaim);
    public static void ShowNotificationsPopup(this IPopupService popups) => popups.Show(PopupNames.Notifications);
    public static void ShowPRCampaignRewardPopup(this IPopupService popups) => popups.Show(PopupNames.PRCampaignReward);
    public static void ShowOutOfFundsPopup(this IPopupService popups) => popups.Show(PopupNames.OutOfFunds);
    public static void ShowCreateClubPopup(this IPopupService popups) => popups.Show(PopupNames.CreateEditClub);
    public static void ShowLeaveClubPopup(this IPopupService popups) => popups.Show(PopupNames.LeaveClub);
    public static void ShowClubEditLogoPopup(this IPopupService popups) => popups.Show(PopupNames.EditClubLogo);
    public static void ShowClubJoinRequestAcceptedPopup(this IPopupService popups) => popups.ShowGenericMessagePopup();
    public static void ShowClubClaimMissionRewardPopup(this IPopupService popups) => popups.Show(PopupNames.ClubMissionClaimReward);
    public static void ShowClubsLockedPopup(this IPopupService popups) => popups.ShowGenericMessagePopup();
    public static void ShowClubMissionInfoPopup(this IPopupService popups) => popups.Show(PopupNames.ClubMissionInfo);
    public static void ShowGenericMessagePopup(this IPopupService popups) => popups.Show(PopupNames.GenericMessage);
    public static void ShowPersonalisedAdsPopup(this IPopupService popups) => popups.Show(PopupNames.PersonalisedAds);
    public static void ShowRewardedVideoDisplayPopup(this IPopupService popups) => popups.Show(PopupNames.RewardedVideoDisplay);
    public static void ShowBoosterForRewardedVideoPopup(this IPopupService popups) => popups.Show(PopupNames.BoosterForRewardedVideo);
    public static void ShowProfilePreviewPopup(this IPopupService popups) => popups.Show(PopupNames.ProfilePreview);
    public static void ShowPackInventoryPopup(this IPopupService popups) => popups.Show(PopupNames.PackInventoryPopup);
    public static void ShowCollectionsDuplicatesPopup(this IPopupService popups) => popups.Show(PopupNames.CollectionsDuplicatesPopup);
    public static void ShowCollectionsRewardsPopup(this IPopupService popups) => popups.Show(PopupNames.CollectionsRewardsPopup);
    public static void ShowCollectionsShortAlbumPopup(this IPopupService popups) => popups.Show(PopupNames.CollectionsShortAlbumPopup);
    public static void ShowCollectionsJokerInventoryPopup(this IPopupService popups) => popups.Show(PopupNames.CollectionsJokerInventoryPopup);
    public static void ShowCollectionsUseJokerPopup(this IPopupService popups) => popups.Show(PopupNames.CollectionsUseJokerPopup);
    public static void ShowDeleteAccountConfirmationPopup(this IPopupService popups) => popups.Show(PopupNames.DeleteAccountConfirmationPopup);
    public static void ShowDeleteAccountSuccessPopup(this IPopupService popups) => popups.Show(PopupNames.DeleteAccountSuccessPopup);
    public static void ShowCombinedSeasonEndPopup(this IPopupService popups) => popups.Show(PopupNames.CombinedSeasonEnd);
}
