namespace Talveria.Client.Foundation;

/// <summary>The features that a server can disable.</summary>
public enum FeatureId
{
    Tournament, Tovra, Achievements, DailyQuest, SocialMedia, Ranking, VisualEffects, LoginBonus, WheelOfFortune, SkillUpgrade,
    SkillTreeMaster, SkillTreeMajestic, Pandora, DailyPlaytime, HuntingLog, Elemental, Earrings, Tesseract, CharacterAuctionHouse,
    Trade, Leaderboard, SeasonPass, Finder,
}

/// <summary>Destroys the UI of features that the server has disabled, both existing elements and those created later.</summary>
public static class FeatureManager
{
    static readonly List<FeatureElement> s_elements = [];
    static readonly List<int> s_disabled = [];

    static FeatureManager() => Game.OnRestart(s_disabled.Clear);

    [RunAtStart]
    static void Init() => PacketReceiver.RegisterHandler(PacketCode.FEATURE_MANAGER, HandleFeature);

    public static bool IsFeatureDisabled(FeatureId featureId) => s_disabled.Contains((int)featureId);

    public static void HandleFeature(InPacket packet)
    {
        s_disabled.Clear();
        // Leftover bytes that are too short for an id would read as feature 0.
        while (packet.Left >= sizeof(int)) s_disabled.Add(packet.GetInt32());
        foreach (var element in s_elements.ToArray())
            if (IsFeatureDisabled(element.Feature)) element.Remove();
    }

    internal static void Join(FeatureElement element)
    {
        if (IsFeatureDisabled(element.Feature)) element.Remove();
        else s_elements.Add(element);
    }

    internal static void Leave(FeatureElement element) => s_elements.Remove(element);
}

/// <summary>Marks its node and <see cref="Objects"/> as part of a feature.</summary>
public sealed class FeatureElement(FeatureId feature) : Component
{
    public FeatureId Feature { get; } = feature;

    /// <summary>Whether the component's own node is destroyed too.</summary>
    public bool IsSelfDestroy { get; init; } = true;
    public IReadOnlyList<Node> Objects { get; init; } = [];

    protected override void OnCreate() => FeatureManager.Join(this);
    protected override void OnDestroy() => FeatureManager.Leave(this);

    internal void Remove()
    {
        foreach (var node in Objects) node.Destroy();
        if (IsSelfDestroy) Node.Destroy();
        else FeatureManager.Leave(this);
    }
}
