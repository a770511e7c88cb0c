using Talveria.Client.Ui;

namespace Talveria.Client.Startup;

/// <summary>Buttons for the web pages that the server has sent links to, such as terms or support.</summary>
public sealed class Legal : Panel
{
    // The labels of the buttons, in the order of their links in the packet.
    static readonly Caption[] s_labels = [T("Privacy"), T("Terms"), T("Community"), T("Ranking"), T("Credits"), T("Support"), T("Guide")];
    static string[]? s_links;

    Row _buttons = null!;

    static Legal() => Game.OnRestart(Init);

    /// <summary>Clears the links, because another server may have others.</summary>
    public static void Init() => s_links = null;

    protected override Element Layout() => _buttons = new Row();

    protected override void OnCreate()
    {
        OnCSS(PacketCodeCSS.EXTERNAL_URL_LINKS, packet =>
        {
            s_links ??= [.. s_labels.Select(_ => packet.GetString())];
            Fill();
        });
        if (s_links is null) OutPacket.SendSimpleCSS(PacketCodeCSS.EXTERNAL_URL_LINKS);
        else Fill();
    }

    void Fill()
    {
        _buttons.DestroyChildren();
        foreach (var (label, link) in s_labels.Zip(s_links!))
            if (link != "") _buttons.Add(new Button(label)
            {
                Kind = ButtonKind.Flat, Look = Look.Quiet,
                Clicked = () => Confirm(T(2946, "This opens a page in your browser. Do you want to go there?"),
                    () => AppHelper.OpenURL(link), acceptText: T("Open the page")),
            });
    }
}
