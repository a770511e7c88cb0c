using Talveria.Client.Map;
using Talveria.Client.World;

namespace Talveria.Client.Social;

/// <summary>The own character's party: who is in it, how they fare, and what can be asked for.</summary>
public static partial class PartyManager
{
    static readonly SortedList<byte, PartyMember> s_members = [];

    public static bool IsParty { get; private set; }

    /// <summary>The members by their places in the party, in rising order.</summary>
    public static IReadOnlyDictionary<byte, PartyMember> Members => s_members;

    public static Signal OnJoinEvent { get; } = new();
    public static Signal OnLeaveEvent { get; } = new();

    /// <summary>A whole list has come, and every record is a new one.</summary>
    public static Signal OnUpdateMembers { get; } = new();
    public static Signal<PartyMember> OnUpdateMember { get; } = new();
    public static Signal<byte> OnRemoveMember { get; } = new();

    [Wakes]
    static void Init()
    {
        Game.OnRestart(static () =>
        {
            IsParty = false;
            s_members.Clear();
        });
        ClaimPackets();
        UserManager.OnUpdateName.Bind(HandleUpdateName);
        NetworkManager.OnDisconnect.Bind(Leave);
        SceneLoader.OnLoadScene.Bind(static _ => Leave());

        WorldQuestions.IsInParty = static () => IsParty;
        WorldQuestions.IsPartyMember = IsPartyMember;
        WorldQuestions.GetPartyMembers = static () => s_members.Values.Select(static member => member.Index);
        WorldQuestions.FindLowestHPMember = static (percent, range) => FindLowestHPMember(percent, range);
    }

    public static bool IsPartyMember(uint index) => FindMember(index) is not null;
    public static PartyMember? GetMember(byte id) => s_members.GetValueOrDefault(id);
    public static PartyMember? GetMe() => s_members.Values.FirstOrDefault(static member => member.IsMe);

    public static PartyMember? FindMember(uint index)
    {
        // Name plates and the map ask for everybody in view, so nothing is allocated here.
        for (var i = 0; i < s_members.Count; i++)
        {
            var member = s_members.GetValueAtIndex(i);
            if (member.Index == index) return member;
        }
        return null;
    }

    public static bool IsLeader() => FindMember(UserManager.Index) is { IsLeader: true };

    /// <summary>Anybody may invite, except a member who does not lead the party.</summary>
    public static bool IsAllowedToInvite() => FindMember(UserManager.Index) is not { IsLeader: false };

    /// <summary>Whom to heal: the weakest of the other living members that has at most so many percent and can be reached from here.</summary>
    public static WorldPlayer? FindLowestHPMember(byte percent, float range)
    {
        if (ViewportManager.Me is not { } me) return null;
        WorldPlayer? weakest = null;
        for (var i = 0; i < s_members.Count; i++)
        {
            var member = s_members.GetValueAtIndex(i);
            if (member.Index == me.ID || member.HP > percent) continue;
            if (ViewportManager.FindPlayer(member.Index) is not { IsLive: true } player) continue;
            if (WorldData.DistanceFloor(me.Position, player.Position) > range || WorldManager.IsWall(me, player)) continue;
            weakest = player;
            percent = member.HP;
        }
        return weakest;
    }

    public static void Join()
    {
        if (IsParty) return;
        IsParty = true;
        OnJoinEvent.Invoke();
    }

    public static void Leave()
    {
        if (!IsParty) return;
        IsParty = false;
        var former = s_members.Values.ToArray();
        s_members.Clear();
        foreach (var member in former) ShowHealth(member, false);
        OnLeaveEvent.Invoke();
    }

    public static void AddMember(PartyMember member)
    {
        s_members[member.Id] = member;
        ShowHealth(member, true);
    }

    public static void RemoveMember(byte id)
    {
        if (s_members.Remove(id, out var member)) ShowHealth(member, false);
        OnRemoveMember.Invoke(id);
    }

    static void ShowHealth(PartyMember member, bool isShown) => ViewportManager.FindUnit(member.Index)?.SetDisplayHP(isShown);

    static void HandleUpdateName(uint index, string name)
    {
        foreach (var member in s_members.Values.Where(member => member.Index == index).ToArray())
        {
            member.Name = name;
            OnUpdateMember.Invoke(member);
        }
    }
}
