namespace Talveria.Client.Foundation;

partial class Channels
{
    /// <summary>The number of unanswered friend requests.</summary>
    public static Signal<int> IncomingFriendNumber { get; } = new();
}
