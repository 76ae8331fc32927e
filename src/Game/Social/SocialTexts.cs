using static GinRummy.Game.LocaleDataKeys;

namespace GinRummy.Game;

/// <summary>Lets texts say whatever there is to know about friends, and about what they bring.</summary>
static class SocialTexts
{
    public static void Describe(this LocalizationService texts, SocialBaseNotification news) => texts.SetLocaleData(
        (FriendNews, $"{news.type}"), (NameIn(news.type), texts.NameOf(news.user.profile?.name)),
        (ChallengeGameMode, (string?)news.challenge?.gameVariant));

    static string NameIn(SocialNotificationType news) => news switch
    {
        SocialNotificationType.BuddyInvitationSent => InvitedBuddyName,
        SocialNotificationType.BuddyInvitationRevoked => RevokedBuddyName,
        SocialNotificationType.BuddyInvitationAccepted => NewBuddyName,
        _ => InvitationSenderName,
    };

    /// <summary>What a friend who joins the game brings, before and after it is collected.</summary>
    public static void DescribeReferral(this LocalizationService texts, Reward reward)
    {
        texts.SetLocaleData(
            (ReferralAmount, reward.amount), (ReferralCollected, reward.amount), (ReferralIcon, (int)RewardPictures.SignOf(reward.name)));
        if (!SuitcaseUtil.IsSuitcase(reward.name)) return;
        texts.SetLocaleData(ReferralBox, SuitcaseUtil.GetSuitcaseTierPrefix(reward.name));
        texts.SetLocaleData(ReferralName,
            texts.LocalizeString("referralReward.chest.name") ?? texts.Say(SuitcaseUtil.GetNameKey(reward.name)));
    }
}

partial class LocaleDataKeys
{
    public const string
        FriendNews = "socialNotificationType",
        InvitedBuddyName = "invitedBuddyName",
        InvitationSenderName = "invitationSenderName",
        RevokedBuddyName = "revokedBuddyName",
        NewBuddyName = "newBuddyName",
        ChallengeGameMode = "challengeGameMode",
        ReferralLink = "referralLink",
        ReferralAmount = "referralRewardAmount",
        ReferralCollected = "collectReferralReward.popup.content.amount",
        ReferralIcon = "referralRewardIcon",
        ReferralName = "referralRewardName",
        ReferralBox = "referralReward.chest.type",
        RatingStep = "ratingFlow.step";
}
