using Talveria.Client.Items;
using Talveria.Client.Ui;
using Talveria.Client.World;

namespace Talveria.Client.Character;

/// <summary>The character's stats. The player distributes free points, sees the result, and then spends them all at once.</summary>
public sealed partial class UIMainStats : Panel
{
    /// <summary>The result code if the first stat is at its limit. The codes of the other stats follow.</summary>
    const byte FIRST_AT_LIMIT = 3;

    static readonly Caption s_tooMany = T(459, "You do not have that many points.");
    static readonly Caption s_resetTitle = T(2830, "Reset attributes");
    static readonly ResultTexts s_addTexts = new() { { 1, T(458, "This attribute cannot take these points.") }, { 2, s_tooMany } };
    static readonly ResultTexts s_resetTexts = new() { { 1, Phrase.CannotPay }, { 2, T(2833, "Take off your equipment first.") } };

    /// <summary>Points that are distributed but not spent yet.</summary>
    long Pending => _statsData.Sum(static row => row.Value);

    protected override void OnCreate()
    {
        On(PacketCode.ADD_POINTS, HandleAddPoints);
        On(PacketCode.RESET_STATS_INFO, HandleResetInfo);
        On(PacketCode.RESET_STATS_CONFIRM, HandleResetConfirm);
        Listen(UserManager.OnUpdateName, (_, _) => Refresh());
        Listen(UserManager.OnChangeName, _ => Refresh());
        Listen(UserManager.OnChangeClass, _ => DropPending());
        Listen(CharacterManager.OnUpdateLevel, _ => Refresh());
        Listen(CharacterManager.OnUpdateStat, (_, _, _) => Refresh());
        Listen(CharacterManager.OnUpdateFruit, _ => Refresh());
        Listen(CharacterManager.ResetButtonStateEvent, isOffered => _resetButton.Visible = isOffered);
        Listen(LanguageManager.OnChangeLanguage, Refresh);
    }

    protected override void OnEnable() => Refresh();

    void Refresh()
    {
        if (!IsOn) return;
        var points = CharacterManager.Points;
        var pending = Pending;
        var (min, max) = CharacterManager.GetStatRange();
        var totals = new int[CharacterStats.Max];
        foreach (var (stat, row) in _statsData.Index())
        {
            row.SetAvailable(points - pending + row.Value);
            totals[stat] = CharacterManager.GetTotalStat(stat) + (int)row.Value;
            _view.ShowStat(stat, CharacterManager.GetStat(stat) + (int)row.Value, CharacterManager.GetAddStat(stat));
        }
        // The server can rename the unit without changing UserManager.Name.
        _view.ShowCharacter(ViewportManager.Me?.Name ?? UserManager.Name, CharacterManager.ClassData, CharacterManager.Level);
        _view.ShowPoints(points - pending);
        // Each class has three texts, also shown in character creation. The third is about stats.
        var advice = LanguageManager.GetText(LanguageFile.ClassRecommendationsDesc, CharacterManager.ClassData.Id * 3 + 2);
        _adviceText.Caption = advice == "" ? default : T("Worth raising: {0}", advice);
        _view.ShowFruits(CharacterManager.Fruits);
        _view.Radar.Initialize(totals, min, Math.Max(max, totals.Max()), updateText: true);
        _confirmButton.Interactable = pending > 0 && _statsData.All(static row => row.IsValid);
    }

    // Spending points

    void HandleClickConfirm()
    {
        if (Pending > CharacterManager.Points)
        {
            PopUp.ShowError(s_tooMany);
            return;
        }
        SendRequest(PacketCode.ADD_POINTS, packet =>
        {
            foreach (var row in _statsData) packet.AddInt32((int)row.Value);
        });
        DropPending();
    }

    void DropPending()
    {
        foreach (var row in _statsData) row.SetSilently(0);
        Refresh();
    }

    static void HandleAddPoints(InPacket packet)
    {
        var stat = s_addTexts.Show(packet) - FIRST_AT_LIMIT;
        if (stat is >= 0 and < CharacterStats.Max)
            PopUp.ShowError(T(460, "{0} cannot rise any further.", CharacterStats.GetStatName(stat)));
    }

    // Resetting stats

    void AskResetPrice() => SendRequest(PacketCode.RESET_STATS_INFO);

    void HandleResetInfo(InPacket packet)
    {
        if (!packet.GetSuccess()) return;
        var currency = packet.GetUInt16();
        var price = packet.GetInt64();
        Confirm(new PopUpData
        {
            Title = s_resetTitle,
            Content = T(2831, "All the points that you have spent become free again. This costs {1} {0}.", Item.NameOf(currency), CurrencyConverter.ConvertToString(price)),
            FindIssue = () => CheckFunds((currency, price)),
            Accept = T(940, "Reset"),
            Cancel = T(783, "Keep them"),
            OnAccept = () => SendRequest(PacketCode.RESET_STATS_CONFIRM),
        });
    }

    static void HandleResetConfirm(InPacket packet)
    {
        if (s_resetTexts.CheckResult(packet)) PopUp.Show(s_resetTitle, T(2832, "Your points are free again."));
    }
}

/// <summary>The input for the points to add to a stat.</summary>
sealed class UIStatsData : NumberInput
{
    public UIStatsData() => (FieldWidth, Max) = (72, 0);

    /// <summary>Sets the maximum. At 0, the field is disabled, unless it has points that the player can take back.</summary>
    public void SetAvailable(long points)
    {
        Max = Math.Max(0, points);
        SetState(points > 0 || Value > 0);
    }
}

/// <summary>Marks the menu tile of the stats, and with it the character button, while there are free points.</summary>
sealed class UIStatAvailablePoints : Component
{
    protected override void OnCreate() => Listen(CharacterManager.OnUpdatePoints, static points => MenuTile.Of(MenuEntry.Stats)?.HasNews = points > 0);
}
