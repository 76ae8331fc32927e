namespace GinRummy.Game;

/// <summary>Something on a profile page, with its texts.</summary>
abstract class ProfileCellModel
{
    /// <summary>How many cells of this kind fit side by side.</summary>
    public virtual int PerLine => 1;
}

sealed class ProfileCardCellModel(ProfileCardViewData card) : ProfileCellModel
{
    public ProfileCardViewData card = card;
}

/// <summary>Who the player is.</summary>
sealed record ProfileCardViewData
{
    public string userName = "";
    public ProfileUrls profileUrls = new(null, null);
    public long xpLevel;

    /// <summary>Only for the player's own card; other players have a status.</summary>
    public XpDataModel? xp;

    /// <summary>"ONLINE", "IN_GAME" or "OFFLINE".</summary>
    public string? onlineStatus;

    /// <summary>The league; null: the player is in none.</summary>
    public string? division, divisionBadge;

    /// <summary>The place in the player's own group, and among the best of all; 0: none.</summary>
    public int rank, leaderboardRank;

    /// <summary>Null: the player is in no club.</summary>
    public ClubInfoDTO? club;

    /// <summary>From which level there are leagues and clubs, for players who haven't reached it.</summary>
    public int? leaguesLevel, clubsLevel;

    /// <summary>The relationship between this player and the one at this machine; null: they are the same.</summary>
    public ProfileSocialStatus? social;
}

/// <summary>A thing in use.</summary>
sealed class ProfileEquippedItemCellModel(UserInventoryItem item, int count) : ProfileCellModel
{
    public readonly UserInventoryItem item = item;
    public override int PerLine => count;
}

/// <summary>How far the player has come with the current album.</summary>
sealed class ProfileAlbumProgressItemCellModel(AlbumOverviewDTO album, int count) : ProfileCellModel
{
    public readonly AlbumOverviewDTO album = album;
    public override int PerLine => count;
}

/// <summary>The title of a section, or of a part of one.</summary>
sealed class ProfileHeaderCellModel(string header, bool isSub = false) : ProfileCellModel
{
    public readonly string header = header;
    public readonly bool isSub = isSub;

    /// <summary>The prizes that follow.</summary>
    public AchievementItemCategoryType? prizes;
}

/// <summary>The title of the statistics, with the switch between all time and the last month.</summary>
sealed class ProfileHeaderToggleCellModel : ProfileCellModel
{
    public bool is30Days;
}

/// <summary>One of the player's statistics, for all time and for the last month.</summary>
/// <param name="picture">The most important ones have a picture, and are shown larger.</param>
sealed class ProfileStatsCellModel(string name, string allTime, string day30, string? picture) : ProfileCellModel
{
    public bool is30Day;

    public readonly string name = name;
    public string value => is30Day ? day30 : allTime;
    public readonly string? picture = picture;

    /// <summary>There is nothing beside it, so it has the line to itself.</summary>
    public bool isAlone;

    public override int PerLine => picture != null ? 3 : isAlone ? 1 : 2;
}

/// <summary>The number by which customer service finds the player.</summary>
sealed class ProfilePlayerIdCellModel(string playerId) : ProfileCellModel
{
    public readonly string playerId = playerId;
}

/// <summary>A thing that was won, perhaps more than once.</summary>
/// <param name="wearer">The winner's face; null: the player's own.</param>
sealed class ProfileAchievementCellModel(UserInventoryItem item, AchievementItemCategoryType kind, int count, string? wearer)
    : ProfileCellModel
{
    public readonly AchievementItemCategoryType kind = kind;
    public readonly string? wearer = wearer;
    public readonly UserInventoryItem item = item;
    public readonly int count = count;
    public override int PerLine => 4;
}
