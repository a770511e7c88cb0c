namespace Talveria.Realm;

/// <summary>Fault reports and languages.</summary>
sealed class FoundationAnswers : Answers
{
    public FoundationAnswers(PracticeRealm realm) : base(realm)
    {
        OnCSS(PacketCodeCSS.EXCEPTION, (_, packet) => realm.Reports.Add($"{packet.GetString()}\n{packet.GetString()}"));
        // The realm speaks one language, whichever the player chose.
        OnCSS(PacketCodeCSS.LANGUAGE, static (_, _) => { });
        OnStranger(PacketCode.LANGUAGE, static (_, _) => { });

        Command("feature", "id ...: switches features off", static (player, words) =>
            player.Send(PacketCode.FEATURE_MANAGER, packet =>
            {
                for (var i = 0; i < words.Length; i++) packet.AddInt32(words.Number<int>(i));
            }));
    }
}
