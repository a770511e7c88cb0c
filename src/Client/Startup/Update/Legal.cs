using Talveria.Client.Ui;

namespace Talveria.Client.Startup;

/// <summary>Buttons to the pages that the server names: rules, help, ranking. Without a page there is no button.</summary>
public sealed class Legal : Panel
{
    // The names of the buttons, in the order in which the packet holds their pages.
    static readonly Caption[] s_names = [T("Privacy"), T("Terms"), T("Community"), T("Ranking"), T("Credits"), T("Support"), T("Guide")];
    static string[]? s_links;

    Row _buttons = null!;

    static Legal() => Game.OnRestart(Init);

    /// <summary>Forgets the pages; another server may have others.</summary>
    public static void Init() => s_links = null;

    protected override Element Layout() => _buttons = new Row();

    protected override void OnCreate()
    {
        OnCSS(PacketCodeCSS.EXTERNAL_URL_LINKS, packet =>
        {
            s_links ??= [.. s_names.Select(_ => packet.GetString())];
            Fill();
        });
        if (s_links is null) OutPacket.SendSimpleCSS(PacketCodeCSS.EXTERNAL_URL_LINKS);
        else Fill();
    }

    void Fill()
    {
        _buttons.DestroyChildren();
        foreach (var (name, link) in s_names.Zip(s_links!))
            if (link != "") _buttons.Add(new Button(name)
            {
                Kind = ButtonKind.Flat, Look = Look.Quiet,
                Clicked = () => Confirm(T(2946, "This opens a page in your browser. Do you want to go there?"),
                    () => AppHelper.OpenURL(link), deed: T("Open the page")),
            });
    }
}
