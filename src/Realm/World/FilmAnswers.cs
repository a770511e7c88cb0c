namespace Talveria.Realm;

/// <summary>The old fisher tells everybody, once, how the sea went away.</summary>
sealed class FilmAnswers : Answers
{
    const ushort OLD_FISHER = 312;

    sealed class Films
    {
        public bool HasSeenEbb { get; set; }
    }

    public FilmAnswers(PracticeRealm realm) : base(realm)
    {
        Done(static (player, deed) => { if (deed is { Kind: Deed.TALK, Id: OLD_FISHER } && !player.Character.Kept<Films>().HasSeenEbb) Play(player); });
        // The game sends the first code when a film begins, and the second when it is over, skipped or not.
        On(PacketCode.CINEMATIC_RECEIVED, static (_, _) => { });
        On(PacketCode.CINEMATIC_SKIP, static (player, _) => player.Character.Kept<Films>().HasSeenEbb = true);
        Command("film", T("shows the old fisher's tale"), static (player, _) => Play(player));
    }

    static void Play(Session player) => player.Send(PacketCode.CINEMATIC_PLAY, static packet => packet.AddString("Ebb"));
}
