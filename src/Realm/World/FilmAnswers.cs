namespace Talveria.Realm;

/// <summary>Plays a cinematic when a player first talks to the old fisher, who tells how the sea went away.</summary>
sealed class FilmAnswers : Answers
{
    const ushort OLD_FISHER = 312;

    sealed class Films
    {
        public bool HasSeenEbb { get; set; }
    }

    public FilmAnswers(PracticeRealm realm) : base(realm)
    {
        OnDeed(static (player, deed) => { if (deed is { Kind: Deed.TALK, Id: OLD_FISHER } && !player.Character.GetSaved<Films>().HasSeenEbb) Play(player); });
        // The client sends the first code when a cinematic starts, and the second when it ends or is skipped.
        On(PacketCode.CINEMATIC_RECEIVED, static (_, _) => { });
        On(PacketCode.CINEMATIC_SKIP, static (player, _) => player.Character.GetSaved<Films>().HasSeenEbb = true);
        Command("film", T("shows the old fisher's tale"), static (player, _) => Play(player));
    }

    static void Play(Session player) => player.Send(PacketCode.CINEMATIC_PLAY, static packet => packet.AddString("Ebb"));
}
