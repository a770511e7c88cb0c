namespace Talveria.Client.Ui;

/// <summary>Shows the operators' announcements as images. Each scene but the first requests them, and the window opens if there are any.</summary>
public sealed class UINotice(UIWindow window) : Panel
{
    readonly List<string> _notices = [];
    WebPicture _image = null!;
    Pager _page = null!;

    protected override Element Layout() => new Column
    {
        Gap = Theme.WideGap,
        Children = [_image = new WebPicture { Size = (720, 405) }, _page = new Pager { Changed = _ => ShowCurrent() }],
    };

    protected override void OnCreate()
    {
        Listen(SceneLoader.OnLoadScene, static scene =>
        {
            if (scene > SceneID.Privacy) OutPacket.Create(PacketCodeCSS.ANNOUNCEMENT_REQUEST).AddUInt8((byte)scene).SendCSS();
        });
        OnCSS(PacketCodeCSS.ANNOUNCEMENT_DATA, HandleData);
    }

    void HandleData(InPacket packet)
    {
        // While the window is open, new images are appended.
        if (!window.IsOpen)
        {
            _notices.Clear();
            _page.SetSilently(1);
        }
        var count = packet.GetUInt8();
        _notices.AddRange(packet.List(count, static packet =>
        {
            // The announcement's id is not needed.
            packet.GetUInt32();
            return packet.GetString();
        }));
        _page.Pages = _notices.Count;
        if (window.IsOpen || _notices.Count == 0) return;
        window.Show();
        ShowCurrent();
    }

    void ShowCurrent() => _image.Url = _notices[_page.Page - 1];
}
