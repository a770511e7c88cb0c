using Talveria.Client.Ui;

namespace Talveria.Client.Commerce;

/// <summary>The bonus on top-ups, visible while there is one. A click requests the time left.</summary>
/// <param name="label">Packets of this code contain the percentage. Sending one without data requests the pop-up.</param>
/// <param name="popUp">The pop-up with the time left.</param>
sealed class ShopPromotion(UIWindow window, (ushort Code, Caption Text) label, (ushort Code, Caption Text) popUp) : Panel
{
    Chip _promotionText = null!;

    protected override Element Layout() => new Pickable { Clicked = () => OutPacket.SendSimple(label.Code), Children = [_promotionText = new Chip()] };

    protected override void OnCreate()
    {
        Visible = false;
        On(label.Code, HandleTextPromo);
        On(popUp.Code, packet =>
            PopUp.Show(ShopTexts.Shop, popUp.Text.With(packet.GetUInt8(), MyUtil.SecToString(packet.GetInt32(), seconds: false))));
        Listen(window.OnStateChangeEvent, _ => Visible = false);
    }

    void HandleTextPromo(InPacket packet)
    {
        var percent = packet.GetUInt8();
        _promotionText.Show(label.Text.With(percent), Theme.Good, Icon.Sparkles);
        Visible = percent > 0;
    }
}
