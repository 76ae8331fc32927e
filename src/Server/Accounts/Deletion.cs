namespace GinRummy.Server;

partial class Player
{
    /// <summary>The account was deleted. Only the number is left, since past matches and seasons name it.</summary>
    public bool IsGone { get; set; }
}

partial class Mutation
{
    /// <summary>Whoever comes with the same device next is a new guest.</summary>
    [Asked]
    public string DeleteUser()
    {
        visit.World.Players.Delete(visit.Player);
        return "SUCCESS";
    }
}
