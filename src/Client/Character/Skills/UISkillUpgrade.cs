/*
 * Lets the player view a skill's ranks and buy the next one, while the server decides what each
 * rank costs and whether it can be had. Show stores the skill and asks for its ranks;
 * HandleInformation turns the reply into Rank records, which the rows draw. Upgrade asks for
 * confirmation and then only sends the request: the rows change when the next information packet
 * arrives.
 */
using Talveria.Client.Combat;
using Talveria.Client.Items;
using Talveria.Client.Ui;

namespace Talveria.Client.Character;

/// <summary>Shows the effects and requirements of a skill's ranks, and buys the next one.</summary>
public sealed class UISkillUpgrade(UIWindow window) : Panel
{
    [InGameplayScene(Dock.Windows)]
    static UIWindow Window() => new(T("Upgrade skill"), static window => new UISkillUpgrade(window))
    {
        Kind = WindowKind.Picker, Size = WindowSize.Narrow, With = [new FeatureElement(FeatureId.SkillUpgrade)],
    };

    [Gallery]
    static Locator Sample(GameDriver driver)
    {
        driver.Command("level 60").Command("runes").Command($"skill {SkillManager.GetSortedList()[0].Id} 2").Open(WindowId.Skill).Click("_upgradeButton");
        return driver.Locate<UISkillUpgrade>();
    }

    ushort _skillId = SkillManager.NO_SKILL;

    SectionHead _head = null!;
    Rows<UISkillUpgradeItem.Rank> _items = null!;
    Button _button = null!;

    protected override Element Layout() => new Column
    {
        Gap = Theme.WideGap,
        Grow = 1,
        Children =
        [
            _head = new SectionHead(""),
            _items = new(static _ => new UISkillUpgradeItem()) { Gap = Theme.Gap, Grow = 1 },
            new Footer(_button = new Button(T("Upgrade")) { Kind = ButtonKind.Primary, Clicked = Upgrade }) { HasEqualWidths = true },
        ],
    };

    protected override void OnCreate()
    {
        On(PacketCode.SKILL_UPGRADE_INFORMATION, HandleInformation);
        // Despite its name, this clip is a success sound.
        On(PacketCode.SKILL_UPGRADE, static packet => { if (packet.GetSuccess()) AudioManager.PlayClip(nameof(UIClip.SnowMine_Attack)); });
        // The server decides what is affordable, so a change of funds needs a new reply rather
        // than a local check.
        WhenFundsChange(window, AskForRanks);
    }

    /// <summary>
    /// Empties the window and locks the button before asking, so that ranks of the previous skill
    /// cannot be seen or bought while the reply is on its way.
    /// </summary>
    public void Show(ushort skillId)
    {
        _skillId = skillId;
        _head.Title.Text = "";
        _button.Interactable = false;
        _items.Clear();
        AskForRanks();
    }

    void AskForRanks() => SendRequest(PacketCode.SKILL_UPGRADE_INFORMATION, packet => packet.AddUInt16(_skillId));

    /// <summary>
    /// Reads the fields in the order of the packet: a flag, the skill id, the current rank, the
    /// rank count, the ranks, and the state of the button. Without ranks, only the flag is read,
    /// and the window closes.
    /// </summary>
    void HandleInformation(InPacket packet)
    {
        var hasRanks = packet.GetBool();
        if (!hasRanks)
        {
            window.Hide();
            return;
        }
        // The selection may have moved on since the request, so a reply about another skill is
        // dropped.
        if (packet.GetUInt16() != _skillId) return;
        var rank = packet.GetUInt8();
        var count = packet.GetUInt8();
        var level = 0;
        var ranks = packet.List(count, ReadRank);
        _button.Interactable = packet.GetBool();
        _head.Title.Text = $"{new Skill(_skillId).Name} ({rank}/{count})";
        // Extra ranks are still read above, because the button's flag comes after them in the
        // packet; only the display is cut.
        _items.Fill(ranks.Take(SkillRank.HIGHEST));

        UISkillUpgradeItem.Rank ReadRank(InPacket packet)
        {
            // Raised before use, so the first row previews level 1 and the third level 3.
            level++;
            return UISkillUpgradeItem.Rank.Read(new Skill(_skillId).AddChainedValue(SkillChainedId.LEVEL, level), packet);
        }
    }

    void Upgrade()
    {
        // A copy, because Show can change _skillId while the question is open, and the answer must
        // buy the skill that was asked about.
        var id = _skillId;
        var question = T(1445, "Do you want to raise this skill to its next rank?");
        // The next rank is missing here if the server has more ranks than the window shows.
        if (_items.Models.FirstOrDefault(static rank => rank.IsNext) is { } next)
            question = QuestionAbout(question, $"{next.Preview.Name}: {SkillRank.NameOf(next.Preview)}", Item.PriceText(next.Currency, next.Price));
        Confirm(T(1872, "Upgrade skill"), question, () => SendRequest(PacketCode.SKILL_UPGRADE, packet => packet.AddUInt16(id)),
            acceptText: T("Upgrade"), findIssue: () => _button.Interactable ? default : Phrase.CannotPay);
    }
}

/// <summary>A rank that the skill has, can get next, or cannot get yet.</summary>
sealed class UISkillUpgradeItem : Card, IRow<UISkillUpgradeItem.Rank>
{
    const byte LOCKED = 0, NEXT = 1, OWNED = 2;

    /// <param name="Preview">The skill at this rank.</param>
    /// <param name="TextId">The id of the text about the rank's effect, formatted with <paramref name="Value"/>.</param>
    public sealed record Rank(Skill Preview, byte State, int RequiredLevel, bool IsLevelMet, Item Currency, int Price, bool IsAffordable, int TextId, int Value)
    {
        public bool IsNext => State == NEXT;

        /// <summary>
        /// C# evaluates arguments in the order they are written, which here is the packet's order.
        /// Moving one, even though they are named, would misread the packet.
        /// </summary>
        public static Rank Read(Skill preview, InPacket packet) => new(preview,
            State: packet.GetUInt8(), RequiredLevel: packet.GetInt32(), IsLevelMet: packet.GetBool(),
            Currency: packet.GetItem(), Price: packet.GetInt32(), IsAffordable: packet.GetBool(),
            TextId: packet.GetInt32(), Value: packet.GetInt32());
    }

    readonly UISpellSlot _slot = new() { BlocksPointer = false };
    readonly Label _descriptionText = new() { Look = Look.Value, Lines = 2 }, _requiredLevelText = new() { Look = Look.Quiet, Lines = 1 };
    readonly UICurrency _currency = new();
    readonly Glyph _tick = new(Icon.Check, 18) { Color = Theme.Good };

    public UISkillUpgradeItem()
    {
        Height = 78;
        Padding = (9, 0, Theme.WideGap, 0);
        Add(new Row
        {
            Gap = Theme.WideGap, Children = [_slot, new Column { Grow = 1, Children = [_descriptionText, _requiredLevelText] }, _currency, _tick],
        });
    }

    public void Show(Rank rank)
    {
        _slot.Assign(rank.Preview);
        var gain = CurrencyConverter.Fill(LanguageManager.GetText(LanguageFile.SkillUpgradeToolTip, rank.TextId, ""), rank.Value);
        // A rank without an effect text shows its name alone, without a colon.
        _descriptionText.Text = gain == "" ? $"{SkillRank.NameOf(rank.Preview)}" : $"{SkillRank.NameOf(rank.Preview)}: {gain}";
        _requiredLevelText.Caption = T(425, "From level {0}", rank.RequiredLevel);
        _requiredLevelText.Color = ColorOf(rank.IsLevelMet);
        _currency.SetPrice(rank.Currency, rank.Price).Color = ColorOf(rank.IsAffordable);
        _currency.Visible = rank.State != OWNED;
        _tick.Visible = rank.State == OWNED;
        IsClaimable = rank.IsNext;
        _slot.IsGrey = rank.State == LOCKED;
        Alpha = rank.State == LOCKED ? .5f : 1;

        // Only the next rank shows in colour whether a requirement is met; owned and locked ranks
        // stay ash.
        Color ColorOf(bool isMet)
        {
            if (!rank.IsNext) return Theme.Ash;
            return isMet ? Theme.Bone : Theme.Bad;
        }
    }
}
