/*
 * Lists keys beside what they do, in two sections that share one kind of row. The section on
 * playing comes from a fixed table, and the one on windows from the entries of MenuTile. OnEnable
 * fills both, so the windows match the menu each time the list is shown.
 */
using Talveria.Client.Ui;

namespace Talveria.Client.Hud;

/// <summary>The list of all keys and mouse buttons. The keys of windows come from the menu, which leaves out disabled windows.</summary>
sealed class KeyTable : ScrollView
{
    /// <summary>
    /// Written by hand, so a key that changes elsewhere has to be changed here too.
    /// </summary>
    static readonly (Caption Keys, Caption Does)[] s_others =
    [
        (T("Left click"), T("Walk, talk, strike")), (T("Right click"), T("Use the skill")),
        (T("1 to 0"), T("Choose a skill")), (T("1 to 6"), T("Pages of a bag")),
        (T("Wheel"), T("Zoom")), ("W A S D", T("Walk (settings)")),
        ("Esc", T("Close, or menu")), ("Enter", T("Chat")),
        ("F3", T("Whisper")), ("F4", T("Size of the chat")),
        ("F5", T("Shade of the chat")), ("F12", T("Take a picture")),
    ];

    readonly Rows<(Caption, Caption)> _playing = NewList(), _windows = NewList();

    public KeyTable() => (Gap, Children) = (3, [new SectionHead(T("Playing")), _playing, new Spacer(3), new SectionHead(T("Windows")), _windows]);

    /// <summary>
    /// The fixed width around the chip lines up the descriptions, whatever the length of the key's
    /// name.
    /// </summary>
    static Rows<(Caption Keys, Caption Does)> NewList() => new(static key => new Row
    {
        Height = 24, Gap = 9, Children = [new Row { Width = 93, Children = [new Chip(key.Keys)] }, new Label(key.Does) { Lines = 1, Grow = 1 }],
    })
    { Columns = 2, Gap = 3 };

    protected override void OnEnable()
    {
        base.OnEnable();
        _playing.Fill(s_others);
        // Entries without a shortcut are left out, and those with the same Order keep their
        // sequence from MenuTile.All.
        var entries = MenuTile.All.Select(static tile => tile.Entry).Where(static entry => entry.Shortcut != default).OrderBy(static entry => entry.Order);
        _windows.Fill(entries.Select(static entry => ((Caption)$"{entry.Shortcut}", entry.Text)));
    }
}
