namespace Talveria.Client.Foundation;

partial class Channels
{
    /// <summary>How many friend requests wait.</summary>
    public static Signal<int> IncomingFriendNumber { get; } = new();
}
