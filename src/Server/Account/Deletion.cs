namespace GinRummy.Server;

partial class Player
{
    /// <summary>The account was deleted. Only its number is kept, since past matches and seasons refer to it.</summary>
    public bool IsGone { get; set; }
}

partial class Mutation
{
    /// <summary>The next player to sign in with the same device is a new guest.</summary>
    [Asked]
    public string DeleteUser()
    {
        visit.World.Players.Delete(visit.Player);
        return "SUCCESS";
    }
}
