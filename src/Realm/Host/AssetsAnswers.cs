namespace Talveria.Realm;

/// <summary>Tells the game which bundles there are, and where to fetch them.</summary>
sealed class AssetsAnswers : Answers
{
    public AssetsAnswers(PracticeRealm realm) : base(realm)
    {
        OnCSS(PacketCodeCSS.UPDATE_BUNDLES, SendBundles);
        OnCSS(PacketCodeCSS.BUNDLE_DATA, SendBundle);
    }

    void SendBundles(Session player, InPacket _) => player.Send(PacketCodeCSS.UPDATE_BUNDLES, packet =>
    {
        packet.AddUInt8(0).AddString(Realm.Web.BundleUrl)
            .AddWideList(Realm.Web.Bundles.All, bundle => packet.AddString(bundle.Id).AddUInt32(bundle.Size).AddString(bundle.Version));
        packet.AddBool(false);
        LoginAnswers.AddRules(packet);
        packet.AddString("").AddBool(false).AddString("").AddString("");
    });

    void SendBundle(Session player, InPacket request)
    {
        var id = request.GetString();
        player.Send(PacketCodeCSS.BUNDLE_DATA, packet =>
        {
            if (Realm.Web.Bundles.Find(id) is { } bundle)
                packet.AddUInt8(0).AddString(Realm.Web.BundleUrl).AddString(id).AddUInt32(bundle.Size).AddString(bundle.Version);
            else
                packet.AddUInt8(1).AddString("").AddString(id);
        });
    }
}
