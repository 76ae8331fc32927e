namespace GinRummy.Server;

partial class Player
{
    /// <summary>The account was deleted. Only the number is left, since past matches and seasons name it.</summary>
    public bool IsGone { get; set; }
}

partial class World
{
    public void Delete(Player player)
    {
        foreach (var feature in Features) feature.Forget(player);
        Records.Remove<GivenAnswers>(player.UserId);
        Records.Remove<Player>(player.UserId);
        var nobody = NewGuest();
        nobody.IsGone = true;
        Players.Add(player.Id, nobody);
    }
}

partial class Mutation
{
    /// <summary>Whoever comes with the same device next is a new guest.</summary>
    [Asked]
    public string DeleteUser()
    {
        visit.World.Delete(visit.Player);
        return "SUCCESS";
    }
}
