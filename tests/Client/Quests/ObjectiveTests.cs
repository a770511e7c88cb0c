/*
 * Tests how the client reads quest objectives from packets and puts them into words, and how quest
 * marks follow the realm's packets. Read sends a handmade packet through the client's receiver and
 * builds the ObjectiveData in a listener. The marks are added to the current scene and change
 * through packets, a new id or a lost connection.
 */
using Talveria.Client.Quests;

namespace Talveria.Tests.Client;

public sealed class ObjectiveTests : IDisposable
{
    readonly TestGame _game = TestGame.InTown();

    public void Dispose() => _game.Dispose();

    /// <summary>The objective that the client reads from a packet with this body.</summary>
    ObjectiveData Read(Action<OutPacket> body, bool isAmount = true)
    {
        ObjectiveData? objective = null;
        // The listener must be registered before Receive, because the objective is built while the
        // packet is handled.
        using var listener = PacketReceiver.Listen(PacketCode.QUEST_OBJECTIVE, packet => objective = new(packet, isAmount));
        _game.Receive(PacketCode.QUEST_OBJECTIVE, body);
        return objective!;
    }

    [Fact]
    public void Parameters_are_named_by_their_type_in_both_sentence_forms()
    {
        const ushort DRIVE_OFF = 1, REACH_LEVEL = 4;
        const byte NUMBER = 2;

        (int Id, byte Type, string Name, string Shown)[] cases =
        [
            (3, ObjectiveParam.MONSTER, "", "Sailback Hound"), (3, ObjectiveParam.MONSTER, "Rex", "Rex"),
            (7181, ObjectiveParam.ITEM, "", "Bright Pearl"),
            (3, ObjectiveParam.EVENT, "", "Ghost Tide"), (7, ObjectiveParam.EVENT, "", ""),
            (1, ObjectiveParam.JOB_QUEST, "", "The First Lamp"), (77, ObjectiveParam.JOB_QUEST, "", ""),
            (120, NUMBER, "", "120"),
        ];
        foreach (var (id, type, name, shown) in cases)
        {
            var objective = Read(packet => packet
                .AddUInt16(DRIVE_OFF).AddUInt8(1).AddInt32(id).AddUInt8(type).AddString(name).AddInt32(2).AddInt32(8));
            Assert.Equal($"Drive off: {shown}", ObjectiveDefines.Build(objective, isObjective: true));
            Assert.Equal($"Drive off 8 × {shown}", ObjectiveDefines.Build(objective, isObjective: false));
            Assert.Equal(.25f, objective.Progress);
        }

        // This packet ends after the level. With isAmount false, no further amount may be read
        // from it.
        var withoutAmount = Read(static packet => packet.AddUInt16(REACH_LEVEL).AddUInt8(0).AddInt32(9), isAmount: false);
        Assert.Equal(0, withoutAmount.Amount);
        Assert.Equal("Reach level 9", ObjectiveDefines.Build(withoutAmount, isObjective: true));

        // The amounts are 5 of 0. The progress must be 0, not the result of a division by zero.
        var nothingToDo = Read(static packet => packet.AddUInt16(REACH_LEVEL).AddUInt8(0).AddInt32(5).AddInt32(0));
        Assert.Equal(0, nothingToDo.Progress);
    }

    [Fact]
    public void Quest_marks_follow_the_server_until_the_connection_is_lost()
    {
        // Sent before any mark exists, so a mark that is added later must look up the current
        // state.
        SetMark(QuestMarkType.Teleport, 55, true);
        var warp = Add(QuestMarkType.Teleport);
        var package = Add(QuestMarkType.InGameShopPackage);
        var none = Add(QuestMarkType.None);
        SetMark(QuestMarkType.None, 55, true);
        Assert.True(warp.Visible);
        Assert.False(package.Visible);
        Assert.False(none.Visible);

        SetMark(QuestMarkType.Teleport, 55, true);
        // The mark was switched on more than once, but switching it off once is enough. The client
        // must not count.
        SetMark(QuestMarkType.Teleport, 55, false);
        SetMark(QuestMarkType.InGameShopPackage, 56, true);
        package.Id = 56;
        Assert.False(warp.Visible);
        Assert.True(package.Visible);

        _game.CutConnection();
        Assert.False(package.Visible);

        void SetMark(QuestMarkType type, uint id, bool isOn) =>
            _game.Receive(PacketCode.QUEST_UI_MARK, packet => packet.AddUInt32((uint)type).AddUInt32(id).AddBool(isOn));

        static UIQuestMark Add(QuestMarkType type) => Game.Scene!.Add(new UIQuestMark(type) { Id = 55 });
    }
}
