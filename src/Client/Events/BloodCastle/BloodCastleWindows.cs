/*
 * Lets the player pick up the blade, and reports how the assault ended. UIBloodCastleWeapon takes
 * its state from two static signals of BloodCastle: one shows or hides it, the other picks the
 * picture. Its button only sends a request. UIBloodCastleScore turns the result packet into lines
 * of text in HandleScore and hands them to Show.
 */
using Talveria.Client.Ui;

namespace Talveria.Client.Events;

/// <summary>The button that picks up the blade, visible while the player is near.</summary>
public sealed class UIBloodCastleWeapon : Panel
{
    /// <summary>
    /// Indexed by the kind that OnWeaponType sends, so the order must stay sword, staff, crossbow.
    /// </summary>
    static readonly ItemArt[] s_sprites = [ItemArt.GreatSword, ItemArt.Staff, ItemArt.Crossbow];

    [InGameplayScene(Dock.BottomLane, HudOrder.PickUp)] static UIBloodCastleWeapon Part() => new() { Visible = false };

    [Gallery]
    static Locator Sample(GameDriver driver)
    {
        BloodCastle.OnWeaponType.Invoke(0);
        BloodCastle.OnWeaponToggle.Invoke(true);
        return driver.Locate<UIBloodCastleWeapon>();
    }

    Picture _image = null!;
    Button _pickUpButton = null!;

    protected override Element Layout() => new HudPanel
    {
        Children =
        [
            new Row
            {
                Gap = Theme.WideGap,
                Children =
                [
                    _image = new Picture { Size = (48, 48) },
                    _pickUpButton = new Button(T("Pick up")) { Kind = ButtonKind.Primary, Large = true },
                ],
            },
        ],
    };

    protected override void OnCreate()
    {
        Listen(BloodCastle.OnWeaponToggle, isNear => Visible = isNear);
        // A kind outside the array, such as 3, leaves the former picture in place.
        Listen(BloodCastle.OnWeaponType, kind => { if (kind >= 0 && kind < s_sprites.Length) _image.Sprite = s_sprites[kind].Sprite; });
        // The request carries no data. A refusal comes back under the same packet code, and
        // BloodCastle.HandleWeaponGet shows it in the chat.
        _pickUpButton.Clicked = static () => OutPacket.SendSimple(PacketCode.EVENT_BLOOD_CASTLE_WEAPON_GET);
    }
}

/// <summary>The result of the assault.</summary>
public sealed class UIBloodCastleScore(UIWindow window) : EventScore(window, PacketCode.EVENT_BLOOD_CASTLE_SCORE, ItemArt.GreatSword)
{
    [InGameplayScene(Dock.Windows)] static UIWindow Window() => Window(T(1115, "Blood Keep"), static window => new UIBloodCastleScore(window));

    [Gallery] static Locator Sample(GameDriver driver) => driver.Command("event keep").Step(2).Command("verdict won").Step(1).Locate<UIBloodCastleScore>();

    protected override void HandleScore(InPacket packet)
    {
        var isSuccess = packet.GetBool();
        // The amounts are read while the arguments are evaluated, so these lines must keep the
        // packet's order: experience and coins as Int64, then tokens as Int32.
        Show(isSuccess, isSuccess ? T(1047, "Victory") : T(1048, "Defeat"),
            T(1049, "Experience: {0}", CurrencyConverter.ConvertToString(packet.GetInt64())),
            T(1050, "Coins: {0}", CurrencyConverter.ConvertToString(packet.GetInt64())),
            T(1051, "Shore Tokens: {0}", CurrencyConverter.ConvertToString(packet.GetInt32())));
    }
}
