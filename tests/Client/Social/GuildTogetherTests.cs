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
        return line.GetString();
    }

    [Fact]
    public void An_invitation_to_a_guild_can_be_refused_or_accepted()
    {
        Town.Command("found");
        Choose("Guild");
        Answer(PacketCode.GUILD_JOIN_ANSWER, NO);
        Assert.Equal("Your invitation was refused.", Town.PopUp.Text);
        Town.Accept();

        Choose("Guild");
        Answer(PacketCode.GUILD_JOIN_ANSWER, YES);
        Assert.Equal("Bertram has joined Saltborn.", LastMessage());
        Assert.Contains("Bertram", Town.Open<UIGuild>().Tab(1).Texts);
    }

    [Fact]
    public void The_guild_is_told_who_left_and_an_expelled_member_who_expelled_them()
    {
        var guilds = Town.Realm.Get<Guilds>();
        var guild = guilds.Provide(Own);
        guilds.Join(guild, Other.Session.Person!);
        Other.Send(PacketCode.GUILD_LEAVE, packet => packet.AddUInt32(Other.Session.Character.Id));
        Assert.Contains("Bertram has left Saltborn.", Town.Look<UIChat>().Tab((int)ChatType.System).Texts);

        guilds.Join(guild, Other.Session.Person!);
        OutPacket.Create(PacketCode.GUILD_LEAVE).AddUInt32(Other.Session.Character.Id).Send();
        Town.Step();
        Assert.Equal("Corva has expelled you from Saltborn.", LastMessage());
    }

    [Fact]
    public void The_open_member_list_shows_who_has_gone_offline()
    {
        var guilds = Town.Realm.Get<Guilds>();
        guilds.Join(guilds.Provide(Own), Other.Session.Person!);
        Town.Step(0.5);
        var members = Town.Open<UIGuild>().Tab(1).Find<Rows<GuildMember>>("_members");
        Town.Step();
        Assert.True(members.Models.Single(static member => member.Name == "Bertram").Online);
        Town.Realm.Leave(Other.Session);
        Town.Step(1);
        Assert.False(members.Models.Single(static member => member.Name == "Bertram").Online);
    }

    [Fact]
    public void The_open_enemy_list_shows_the_beginning_and_end_of_a_hostility()
    {
        var guilds = Town.Realm.Get<Guilds>();
        var own = guilds.Provide(Own);
        var theirs = guilds.Provide(Other.Session);
        Town.Step(0.5);
        var enemies = Town.Open<UIGuild>().Tab(3).Find<Rows<RelatedGuild>>("_hostiles");
        Town.Step();
        Choose("Hostility");
        Answer(PacketCode.GUILD_HOSTILE_ANSWER, YES);
        Assert.Equal(theirs.Name, Assert.Single(enemies.Models).Name);

        Other.Send(PacketCode.GUILD_HOSTILE_REMOVE, packet => packet.AddUInt32(own.Id));
        Assert.Empty(enemies.Models);
        Assert.Contains($"{theirs.Name} and {own.Name} have made peace.", Town.Look<UIChat>().Tab((int)ChatType.System).Texts);
    }

    [Fact]
    public void The_master_is_offered_an_alliance_even_if_an_assistant_invited_the_third_member()
    {
        var world = Town.Realm.World;
        var guilds = Town.Realm.Get<Guilds>();
        guilds.Join(guilds.Found(Other.Session.Person!, "Netters", []), Own.Person!, GuildRankingType.ASSISTANT);
        var recruit = world.People.First(person => guilds.Of(person) is null);
        world.Put(Own.Person!, recruit.Place);
        OutPacket.Create(PacketCode.GUILD_JOIN).AddUInt32(recruit.Index).Send();
        Town.Step(8);
        Assert.Equal(3, guilds.Of(Own)!.Members.Count);
        // Throws if no offer was sent.
        Other.Last(PacketCode.GUILD_ALLIANCE_JOIN_ANSWER);
    }
}
