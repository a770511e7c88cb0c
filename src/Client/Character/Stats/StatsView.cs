/*
 * Draws a character's portrait, name, stats, free points and fruits, and holds no rules about
 * changing them. Layout builds one row per stat, and a page then pushes values in through the Show
 * methods, which overwrite what is displayed. Stats are addressed by index: the same number picks
 * the icon, the text, the row and the control beside it. The page's own controls come in through
 * the constructor and are placed during Layout.
 */
using Talveria.Client.Items;
using Talveria.Client.Ui;
using Talveria.Client.World;

namespace Talveria.Client.Character;

/// <summary>Shows a character's name, class and stats. Pages that can change them add their own controls.</summary>
/// <param name="besideName">An element to the right of the name.</param>
/// <param name="besideStats">A control for each stat, at the end of its row.</param>
/// <param name="actions">Buttons and other controls in the footer.</param>
public sealed class StatsView(Element? besideName = null, IReadOnlyList<Element>? besideStats = null, params Element[] actions) : Composite
{
    /// <summary>The buff icon of each stat.</summary>
    static readonly int[] s_buffIcons = [1, 11, 7, 12, 111];

    public static void ShowStatIcon(Picture picture, int stat) => picture.SetBuffIcon(s_buffIcons[stat], version: 1);

    readonly Portrait _portrait = new(size: 48);
    readonly Label _nameText = new() { Look = Look.Name, Lines = 1, IsPlainText = true }, _classText = new() { Look = Look.Quiet, Lines = 1 };
    readonly Label _pointsText = new() { Look = Look.Large }, _fruitText = new() { Look = Look.Quiet, Lines = 1 };
    /// <summary>
    /// Sized by the icon table, and indexed by stat up to CharacterStats.Max in Layout, so a new
    /// stat needs an icon there too.
    /// </summary>
    readonly Label[] _statText = [.. s_buffIcons.Select(static _ => new Label("-") { Look = Look.Value, Lines = 1 })];
    readonly Picture[] _statPicture = [.. s_buffIcons.Select(static _ => new Picture { Size = (36, 36), Corner = Theme.Corner })];

    /// <summary>
    /// Null until Layout has run, so ShowCharacter, ShowPoints and ShowFruits must not be called
    /// earlier.
    /// </summary>
    Row[] _statRow = null!;
    Card _points = null!;
    Row _fruits = null!;
    Footer _foot = null!;

    public RadarStats Radar { get; } = new();

    protected override Element Layout()
    {
        _statRow = [.. Enumerable.Range(0, CharacterStats.Max).Select(StatRow)];
        _points = new Card(new Row { Gap = 9, Children = [new Pips(1, 1), new Label(T("Free points")) { Grow = 1 }, _pointsText] });
        _fruits = new Row { Gap = 9, Visible = false, Children = [new Picture(ItemArt.Apple.Sprite) { Size = (24, 24) }, _fruitText] };
        var head = new Row { Gap = Theme.WideGap, Children = [_portrait, new Column { Grow = 1, Children = [_nameText, _classText] }] };
        if (besideName is not null) head.Add(besideName);
        return new Column
        {
            Gap = Theme.WideGap,
            Children =
            [
                head,
                new Row
                {
                    Grow = 1, Gap = Theme.WideGap, AlignChildren = Align.Start,
                    Children = [Radar, new Column { Grow = 1, Gap = 15, Children = [_points, .. _statRow] }],
                },
                _foot = new Footer([_fruits, new Spacer(), .. actions]),
            ],
        };
    }

    Row StatRow(int stat)
    {
        var name = new Label(CharacterStats.GetStatName(stat)) { Look = Look.Quiet, Lines = 1 };
        var row = new Row
        {
            Height = 42, Gap = 9, TakesPointer = true, With = [new UIToolTip(CharacterStats.GetStatDescription(stat))],
            Children = [_statPicture[stat], new Column { Grow = 1, Gap = -2, Children = [name, _statText[stat]] }],
        };
        // Needs an entry for each stat, in stat order; a shorter list throws here.
        if (besideStats is not null) row.Add(besideStats[stat]);
        return row;
    }

    protected override void OnEnable()
    {
        // Loads the icons when they are first seen.
        foreach (var (stat, picture) in _statPicture.Index()) ShowStatIcon(picture, stat);
    }

    /// <summary>
    /// An invalid class gives the portrait null. The Leadership row, with its control, is visible
    /// only for the Dark Lord.
    /// </summary>
    public void ShowCharacter(string name, CharacterClassData classData, int level)
    {
        _portrait.Show(classData.IsValid() ? classData : null);
        _nameText.Text = name;
        _classText.Caption = T("{0}, level <b>{1}</b>", DatabaseManager.GetCharacterName(classData), level);
        _statRow[CharacterStats.Leadership].Visible = classData.Id == CharacterClass.DarkLord;
    }

    /// <summary>
    /// Takes what is left to spend: UIMainStats passes its points minus the pending ones, so 10
    /// points with 4 distributed show 6 in amber. At 0 or below, the number turns ash and the card
    /// is not claimable.
    /// </summary>
    public void ShowPoints(long points)
    {
        _pointsText.Text = CurrencyConverter.ConvertToString(points);
        _pointsText.Color = points > 0 ? Theme.Amber : Theme.Ash;
        _points.IsClaimable = points > 0;
    }

    /// <summary>Shows the stat points added and removed by fruits, unless the server has no fruits.</summary>
    public void ShowFruits(StatFruits fruits)
    {
        _fruitText.Caption = T("Fruit added <b>{0} / {1}</b>, removed <b>{2} / {3}</b>", fruits.Added, fruits.AddedMax, fruits.Removed, fruits.RemovedMax);
        _fruits.Visible = fruits != default;
        // An empty footer is hidden: it stays only for fruits or for at least one action.
        _foot.Visible = _fruits.Visible || actions.Length > 0;
    }

    /// <summary>Shows a stat in its row. The <see cref="Radar"/> is updated separately.</summary>
    public void ShowStat(int stat, int value, int bonus)
    {
        var own = CurrencyConverter.ConvertToString(value);
        var added = $"+{CurrencyConverter.ConvertToString(bonus)}".SetColorID(ItemColorType.OPTION);
        var whole = bonus > 0 ? $"{own} ({added})" : own;
        // Value 60 with bonus 5 reads 60 (+5), and with bonus 0 just 60. A value of 0 gives a
        // dash, whatever the bonus.
        _statText[stat].Text = value > 0 ? whole : "-";
    }
}
