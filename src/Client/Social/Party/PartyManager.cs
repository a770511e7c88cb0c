using Talveria.Client.Map;
using Talveria.Client.World;

namespace Talveria.Client.Social;

/// <summary>The player's party: its members, their state, and the requests to the server.</summary>
public static partial class PartyManager
{
    static readonly SortedList<byte, PartyMember> s_members = [];

    public static bool IsParty { get; private set; }

    /// <summary>The members by slot, in ascending order.</summary>
    public static IReadOnlyDictionary<byte, PartyMember> Members => s_members;

    public static Signal OnJoinEvent { get; } = new();
    public static Signal OnLeaveEvent { get; } = new();

    /// <summary>The server has sent the whole list, which replaces every <see cref="PartyMember"/>.</summary>
    public static Signal OnUpdateMembers { get; } = new();
    public static Signal<PartyMember> OnUpdateMember { get; } = new();
    public static Signal<byte> OnRemoveMember { get; } = new();

    [RunAtStart]
    static void Init()
    {
        Game.OnRestart(static () =>
        {
            IsParty = false;
            s_members.Clear();
        });
        ClaimPackets();
        UserManager.OnUpdateName.AddPermanentListener(HandleUpdateName);
        NetworkManager.OnDisconnect.AddPermanentListener(Leave);
        SceneLoader.OnLoadScene.AddPermanentListener(static _ => Leave());

        WorldCallbacks.IsInParty = static () => IsParty;
        WorldCallbacks.IsPartyMember = IsPartyMember;
        WorldCallbacks.GetPartyMembers = static () => s_members.Values.Select(static member => member.Index);
        WorldCallbacks.FindLowestHPMember = static (percent, range) => FindLowestHPMember(percent, range);
    }

    public static bool IsPartyMember(uint index) => FindMember(index) is not null;
    public static PartyMember? GetMember(byte id) => s_members.GetValueOrDefault(id);
    public static PartyMember? GetMe() => s_members.Values.FirstOrDefault(static member => member.IsMe);

    public static PartyMember? FindMember(uint index)
    {
        // Called for every unit in view by name plates and the map, so it must not allocate.
        for (var i = 0; i < s_members.Count; i++)
        {
            var member = s_members.GetValueAtIndex(i);
            if (member.Index == index) return member;
        }
        return null;
    }

    public static bool IsLeader() => FindMember(UserManager.Index) is { IsLeader: true };

    /// <summary>Whether the player may invite others: without a party, or as its leader.</summary>
    public static bool IsAllowedToInvite() => FindMember(UserManager.Index) is not { IsLeader: false };

    /// <summary>Finds the member to heal: the one with the lowest HP, at most this percentage, who is alive, in range and not behind a wall.</summary>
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
        // Cleared first, because the name plates then call IsPartyMember.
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
