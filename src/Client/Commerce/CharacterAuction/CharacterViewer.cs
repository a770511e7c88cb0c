using Talveria.Client.Ui;

namespace Talveria.Client.Commerce;

/// <summary>A page about a character on sale, filled by one packet. The packet has no listing ID, so the latest one always replaces the content.</summary>
public abstract class CharacterViewer : Panel
{
    readonly ushort _code;

    protected CharacterViewer(ushort code) => (_code, Grow, Visible) = (code, 1, false);

    protected UiCharacterAH.CharacterData? Listed { get; private set; }

    /// <summary>Clears the page and waits for the new character's packet.</summary>
    public void OnShowCharacterInfo(UiCharacterAH.CharacterData listed)
    {
        Listed = listed;
        Clear(listed);
        Request.Await(this, ShowWaiting, _code);
    }

    protected abstract void Clear(UiCharacterAH.CharacterData listed);
    protected abstract void Read(InPacket packet);

    protected override void OnCreate() => On(_code, Read);
}
