namespace Talveria.Realm;

/// <summary>Fault reports and languages.</summary>
sealed class FoundationAnswers : Answers
{
    public FoundationAnswers(PracticeRealm realm) : base(realm)
    {
        OnCSS(PacketCodeCSS.EXCEPTION, (_, packet) => realm.Reports.Add($"{packet.GetString()}\n{packet.GetString()}"));
        OnCSS(PacketCodeCSS.LANGUAGE, static (player, packet) => player.Language = packet.GetString());
        OnStranger(PacketCode.LANGUAGE, static (player, packet) => player.Language = packet.GetString());

        Command("feature", "id ...: switches features off", static (player, words) =>
            player.Send(PacketCode.FEATURE_MANAGER, packet =>
            {
                for (var i = 0; i < words.Length; i++) packet.AddInt32(words.Number<int>(i));
            }));
    }
}
