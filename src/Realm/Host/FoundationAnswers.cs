/*
 * Stores the language that a client reports to either server in its session and, after login, its
 * account, and collects client error reports.
 */
namespace Talveria.Realm;

/// <summary>Receives error reports and language changes.</summary>
sealed class FoundationAnswers : Answers
{
    public FoundationAnswers(PracticeRealm realm) : base(realm)
    {
        OnCSS(PacketCodeCSS.EXCEPTION, (_, packet) => realm.ClientErrors.Add($"{packet.GetString()}\n{packet.GetString()}"));
        OnCSS(PacketCodeCSS.LANGUAGE, ChangeLanguage);
        OnAnyone(PacketCode.LANGUAGE, ChangeLanguage);

        Command("feature", T("id ...: switches features off"), static (player, words) =>
            player.Send(PacketCode.FEATURE_MANAGER, packet =>
            {
                // A word that is no int throws a CommandFault, which CommandAnswers.Run answers
                // with the usage.
                for (var i = 0; i < words.Length; i++) packet.AddInt32(words.Number<int>(i));
            }));
    }

    void ChangeLanguage(Session player, InPacket packet)
    {
        player.Language = packet.GetString();
        player.Account?.Language = player.Language;
        // Handlers send texts again, so the new language must be stored first.
        if (player.IsPlaying) Realm.Hooks.LanguageChanged.Raise(player);
    }
}
