/*
 * Checks what two connected players see and what the realm keeps when guilds gain, lose or expel
 * members, or take up hostilities, wars and alliances. The own player, Corva, mostly acts through
 * the windows of GameInTown, and the other, Bertram, through packets sent and read by way of
 * Other. A typical test prepares guilds directly in the realm's Guilds, sends a request with
 * Choose or a packet, and has the other player reply with Answer. Several tests change the guilds
 * between request and reply, so the order of those steps is what they check.
 */
using Talveria.Client.Social;
using Talveria.Client.Ui;
using Talveria.Realm;

namespace Talveria.Tests.Client;

public sealed class GuildTogetherTests : TwoPlayers
{
    /// <summary>The last chat message sent to the other player.</summary>
    string LastMessage()
    {
        var line = Other.Last(PacketCode.MESSAGE);
        // Skips the channel and the colour.
        line.Skip(sizeof(byte) + sizeof(uint));
        // The text follows 1 + 4 = 5 bytes of other fields, so reading it without the skip would
        // take those bytes for the start of the text.
        return line.GetString();
    }

    /// <summary>
    /// The invitation is sent twice because a refusal must leave the player able to invite the same
    /// person again.
    /// </summary>
    [Fact]
    public void An_invitation_to_a_guild_can_be_refused_or_accepted()
    {
        GameInTown.Command("found");
        Choose("Guild");
        Answer(PacketCode.GUILD_JOIN_ANSWER, NO);
        Assert.Equal("Your invitation was refused.", GameInTown.PopUp.Text);
        GameInTown.Accept();

        Choose("Guild");
        Answer(PacketCode.GUILD_JOIN_ANSWER, YES);
        Assert.Equal("Bertram has joined Saltborn.", LastMessage());
        Assert.Contains("Bertram", GameInTown.Open<UIGuild>().Tab(1).Texts);
    }

    /// <summary>
    /// With null the inviter ends up without a guild. With a name they are in a different one,
    /// which catches a check that merely asks whether the inviter has some guild: the invitation
    /// was to Saltborn and must not lead into Keelwardens.
    /// </summary>
    [Theory]
    [InlineData(null)]
    [InlineData("Keelwardens")]
    public void An_invitation_ends_when_the_inviter_has_left_the_guild(string? nextGuild)
    {
        GameInTown.Command("found");
        Choose("Guild");
        var guilds = GameInTown.Realm.Get<Guilds>();
        // The invitation is already open here, so the realm has to look at the inviter's guild
        // again when the answer comes in.
        guilds.Disband(guilds.Of(OwnSession)!);
        if (nextGuild is not null) guilds.Join(guilds.Find(nextGuild)!, OwnSession.Person!);
        // Set before the answer, because the refusal is worded in the language of the player who
        // receives it.
        Other.Session.Language = "Portuguese";
        Answer(PacketCode.GUILD_JOIN_ANSWER, YES);
        Assert.Null(guilds.Of(Other.Session));
        Assert.Equal("Corva não está mais em Saltborn.", LastMessage());
    }

    [Fact]
    public void A_hostility_does_not_begin_with_a_disbanded_guild()
    {
        var guilds = GameInTown.Realm.Get<Guilds>();
        var own = guilds.GetOrCreate(OwnSession);
        var theirs = guilds.GetOrCreate(Other.Session);
        // Both guilds were made directly in the realm, so the game runs for a moment before the
        // player uses the menu.
        GameInTown.Step(0.5);
        Choose("Hostility");
        guilds.Disband(theirs);
        Answer(PacketCode.GUILD_HOSTILE_ANSWER, YES);
        Assert.Empty(own.Hostiles);
        // The name is still read from the disbanded guild, both by the message and by the test.
        Assert.Contains($"Bertram is no longer in {theirs.Name}.", GameInTown.Locate<UIChat>().Tab((int)ChatType.System).Texts);
    }

    [Fact]
    public void A_war_does_not_begin_with_a_disbanded_guild()
    {
        const byte OPEN_WAR = 0;

        var guilds = GameInTown.Realm.Get<Guilds>();
        guilds.GetOrCreate(OwnSession);
        var theirs = guilds.GetOrCreate(Other.Session);
        OutPacket.Create(PacketCode.GUILD_WAR_REQUEST).AddUInt32(Other.Session.Index).AddUInt8(OPEN_WAR).Send();
        // Delivers the request before the guild disappears. Without this step the disbanding would
        // come first and the answer would have no open question to settle.
        GameInTown.Step();
        guilds.Disband(theirs);
        Answer(PacketCode.GUILD_WAR_ANSWER, YES);
        Assert.Null(GameInTown.Realm.Get<RingFights>().Bout);
    }

    /// <summary>
    /// Both players join the same guild, but one reads Portuguese and the other English, so a
    /// single stored text in one language would fail one of the two assertions.
    /// </summary>
    [Fact]
    public void Members_read_the_announcement_of_a_simulated_master_in_their_languages()
    {
        var guilds = GameInTown.Realm.Get<Guilds>();
        var guild = guilds.Find("Keelwardens")!;
        guilds.Join(guild, OwnSession.Person!);
        guilds.Join(guild, Other.Session.Person!);
        Other.Session.Language = "Portuguese";
        Other.Send(PacketCode.GUILD_DATA);
        var data = Other.Last(PacketCode.GUILD_DATA);
        // Skips the score and the number of members.
        data.Skip(2 * sizeof(int));
        Assert.StartsWith("Quem vai ao cerco", data.GetString());
        Assert.Contains(GameInTown.Open<UIGuild>().Texts, static text => text.StartsWith("Who goes to the siege"));
    }

    [Fact]
    public void Members_are_told_who_accepted_the_invitation_of_a_simulated_master()
    {
        var guilds = GameInTown.Realm.Get<Guilds>();
        // The other player has to be a member before Corva accepts, since the message under test
        // goes to those already in the guild.
        guilds.Join(guilds.Find("Keelwardens")!, Other.Session.Person!);
        GameInTown.Command("guild Keelwardens").Locate<UIPlayerRequest>().Click("_acceptButton");
        GameInTown.Step();
        Assert.Equal("Corva has joined Keelwardens.", LastMessage());
    }

    /// <summary>
    /// Leaving and expelling use the same packet with the same character id. The sender makes the
    /// difference: Bertram sending his own id leaves, while Corva sending Bertram's id expels him.
    /// </summary>
    [Fact]
    public void Messages_say_who_left_the_guild_and_who_expelled_a_member()
    {
        var guilds = GameInTown.Realm.Get<Guilds>();
        var guild = guilds.GetOrCreate(OwnSession);
        guilds.Join(guild, Other.Session.Person!);
        Other.Send(PacketCode.GUILD_LEAVE, packet => packet.AddUInt32(Other.Session.Character.Id));
        Assert.Contains("Bertram has left Saltborn.", GameInTown.Locate<UIChat>().Tab((int)ChatType.System).Texts);

        // The first half has removed Bertram, so he must join again before he can be expelled.
        guilds.Join(guild, Other.Session.Person!);
        OutPacket.Create(PacketCode.GUILD_LEAVE).AddUInt32(Other.Session.Character.Id).Send();
        GameInTown.Step();
        Assert.Equal("Corva has expelled you from Saltborn.", LastMessage());
    }

    [Fact]
    public void The_open_member_list_shows_who_has_gone_offline()
    {
        var guilds = GameInTown.Realm.Get<Guilds>();
        guilds.Join(guilds.GetOrCreate(OwnSession), Other.Session.Person!);
        GameInTown.Step(0.5);
        // The list is fetched once and read again after the change, so the update has to reach a
        // window that stays open.
        var members = GameInTown.Open<UIGuild>().Tab(1).Find<Rows<GuildMember>>("_members");
        GameInTown.Step();
        // Proves that the member starts as online; otherwise the last assertion could pass without
        // a change.
        Assert.True(members.Models.Single(static member => member.Name == "Bertram").Online);
        GameInTown.Realm.Leave(Other.Session);
        GameInTown.Step(1);
        Assert.False(members.Models.Single(static member => member.Name == "Bertram").Online);
    }

    [Fact]
    public void The_open_enemy_list_shows_the_beginning_and_end_of_a_hostility()
    {
        var guilds = GameInTown.Realm.Get<Guilds>();
        var own = guilds.GetOrCreate(OwnSession);
        var theirs = guilds.GetOrCreate(Other.Session);
        GameInTown.Step(0.5);
        var enemies = GameInTown.Open<UIGuild>().Tab(3).Find<Rows<RelatedGuild>>("_hostiles");
        GameInTown.Step();
        Choose("Hostility");
        Answer(PacketCode.GUILD_HOSTILE_ANSWER, YES);
        Assert.Equal(theirs.Name, Assert.Single(enemies.Models).Name);

        // Here the guild that had accepted the hostility ends it, naming the enemy by id.
        Other.Send(PacketCode.GUILD_HOSTILE_REMOVE, packet => packet.AddUInt32(own.Id));
        Assert.Empty(enemies.Models);
        Assert.Contains($"{theirs.Name} and {own.Name} have made peace.", GameInTown.Locate<UIChat>().Tab((int)ChatType.System).Texts);
    }

    [Fact]
    public void The_master_is_offered_an_alliance_even_if_an_assistant_invited_the_third_member()
    {
        var world = GameInTown.Realm.World;
        var guilds = GameInTown.Realm.Get<Guilds>();
        guilds.Join(guilds.Create(Other.Session.Person!, "Netters", []), OwnSession.Person!, GuildRankingType.ASSISTANT);
        var recruit = world.SimulatedPlayers.First(person => guilds.Of(person) is null);
        // Brings the player to the recruit's place before the invitation is sent.
        world.Teleport(OwnSession.Person!, recruit.Place);
        OutPacket.Create(PacketCode.GUILD_JOIN).AddUInt32(recruit.Index).Send();
        // Gives the simulated recruit time to answer by themselves.
        GameInTown.Step(8);
        // Master, assistant and recruit make three, the size at which the alliance is expected to
        // be offered.
        Assert.Equal(3, guilds.Of(OwnSession)!.Members.Count);
        // Throws if no offer was sent.
        Other.Last(PacketCode.GUILD_ALLIANCE_JOIN_ANSWER);
    }
}
