/*
 * Tests how the game works with an app store for updates and reviews, with a publisher's host for
 * logins and payments, and with the events of two further SDKs. The nested Store plays both the
 * store and the host: it notes the calls in a shared list and lets the one named by its fault
 * fail. Tests put it in place through AppStore.Open or MirelSDK.Host before they trigger anything,
 * then compare the calls, packets and log lines.
 */
using Talveria.Client.Startup;

namespace Talveria.Tests.Client;

/// <summary>The app store and the publishers' SDKs, both replaced by fakes.</summary>
public sealed class PublisherTests : IDisposable
{
    /// <param name="fault">The call that fails, or "nothing new" for a store without an update.</param>
    sealed class Store(List<string> calls, string fault) : IAppStore, IHostActivity
    {
        /// <summary>
        /// Notes the call before it fails, so a failed call is in the list as well. The error is
        /// inside the task and appears when the game awaits it.
        /// </summary>
        Task<T> Answer<T>(string call, T value)
        {
            calls.Add(call);
            return call == fault ? Task.FromException<T>(new IOException("NoNetwork")) : Task.FromResult(value);
        }

        /// <summary>
        /// With "check throws" the method itself throws, before a task exists and before the call
        /// is noted. That is why this case expects no calls.
        /// </summary>
        public Task<bool> HasUpdate() => fault == "check throws" ? throw new IOException() : Answer("check", fault != "nothing new");
        public Task UpdateNow() => Answer("update", 0);
        public Task<object> RequestReview() => Answer<object>("request", "ticket");
        /// <summary>
        /// The ticket becomes part of the noted name, so "launch ticket" proves that the result of
        /// the request was passed on.
        /// </summary>
        public Task LaunchReview(object ticket) => Answer($"launch {ticket}", 0);
        public void Register(string nodeName) => calls.Add(nodeName);
        /// <summary>
        /// The arguments are joined without separators, so arguments of one letter show their
        /// order. The task is already completed, so reading its result does not block.
        /// </summary>
        public string Call(string method, params string[] arguments) => Answer($"{method}({string.Concat(arguments)})", "data").Result;
    }

    readonly TestGame _game = TestGame.InTown();
    readonly TestLog _log = new();
    readonly List<string> _calls = [];

    public void Dispose()
    {
        _log.Dispose();
        _game.Dispose();
    }

    /// <param name="calls">The expected calls to the store.</param>
    /// <param name="isAtOnce">Whether the bundle list is requested at once. Otherwise, the game waits a second before it asks the store.</param>
    /// <param name="reports">The expected number of reported errors.</param>
    [Theory]
    [InlineData("no store", "", true, 0)]
    [InlineData("other store", "", true, 0)]
    [InlineData("opening", "", true, 1)]
    [InlineData("check throws", "", false, 1)]
    [InlineData("check", "check", false, 0)]
    [InlineData("nothing new", "check", false, 0)]
    [InlineData("update", "check update", false, 0)]
    [InlineData("", "check update", false, 0)]
    public void The_bundle_list_is_requested_once_whatever_the_store_answers(string fault, string calls, bool isAtOnce, int reports)
    {
        // Without a store, AppStore.Open keeps its value. With "opening", the function itself
        // throws, so there is no store to call.
        if (fault != "no store") AppStore.Open = () => fault == "opening" ? throw new IOException() : new Store(_calls, fault);
        // The store of this package updates the game itself.
        if (fault == "other store") SceneLoader.TenantDatabase = SceneLoader.TenantDatabase with { Package = "reach.huawei" };
        Game.Root.Add(new Node("store", new GoogleInAppUpdate()));
        int ListRequests() => _game.SentCSS.Count(static packet => packet.Code == PacketCodeCSS.UPDATE_BUNDLES);

        _game.ReceiveCSS(PacketCodeCSS.IN_APP_UPDATE);
        _game.Step(0.5);
        Assert.Equal(isAtOnce ? 1 : 0, ListRequests());
        // After 2.5 seconds in all, the wait of one second is over. The count must be exactly one,
        // so a late answer may not cause a second request.
        _game.Step(2);
        Assert.Equal(1, ListRequests());
        Assert.Equal(calls, string.Join(' ', _calls));
        Assert.Equal(reports, _game.TakeErrors().Count);
    }

    [Theory]
    [InlineData("no store", 0, "Err 1. NoStore")]
    [InlineData("request", 2, "Err 1. NoNetwork")]
    [InlineData("launch ticket", 4, "Err 2. NoNetwork")]
    [InlineData("", 4, "")]
    public void Server_and_screens_can_request_a_review_and_failures_are_only_logged(string fault, int calls, string line)
    {
        if (fault != "no store") AppStore.Open = () => new Store(_calls, fault);
        // The review is requested twice, once by a screen and once by the server. The expected
        // calls and log lines are therefore doubled: a failed request makes 2 calls, a request
        // with a launch 4.
        Channels.RateApp.Invoke();
        _game.Receive(PacketCode.APP_RATE);
        _game.Step(0.2);
        Assert.Equal(calls, _calls.Count);
        // Each log line starts with its time.
        Assert.Equal(line == "" ? [] : [line, line],
            $"{_log}".Split(Environment.NewLine).Where(static one => one.Contains("Err ")).Select(static one => one[one.IndexOf("Err ")..]));
        Assert.Empty(_game.PopUps);

        // The node is hidden while the store itself reviews the game.
        LoginData.IsAppleTest = true;
        Assert.False(Game.Root.Add(new Node("review", new UIReviewAppContent())).Active);
    }

    [Fact]
    public void The_host_gets_all_arguments_in_order_and_its_answers_are_logged()
    {
        // No host is set yet, and a call without one must throw instead of being lost.
        Assert.Throws<InvalidOperationException>(MirelSDK.Login);
        MirelSDK.Host = new Store(_calls, "");
        var bridge = new MirelSDK();
        Game.Root.Add(new Node("bridge", bridge));
        // The step lets the component register its node's name with the host, which is the first
        // entry in the expected list.
        _game.Step();
        MirelSDK.Login();
        MirelSDK.Pay(roleId: "a", serverId: "b", order: "c", amount: "d", productId: "e",
            roleName: "f", serverName: "g", productName: "h", extend: "i", level: "j", notifyUrl: "k");
        Assert.Equal("data", MirelSDK.GetLoginData());
        Assert.Equal(["bridge", "login()", "pay(abcdefghijk)", "getLoginData()"], _calls);

        // Answers have the format "code|message|data".
        foreach (var answer in new[] { "0||secret", "3|fine|17", "11|late|", "7|odd|" }) bridge.OnSDKEvent(answer);
        // The option (?s) lets the dots match line breaks, so one pattern checks all four messages
        // and their order.
        Assert.Matches("(?s)Login Successful: .*Payment Successful: 17.*Payment Unknown: late.*Unhandled SDK event: 7 odd", $"{_log}");
        Assert.DoesNotContain("secret", $"{_log}");
        // The first answer has two parts instead of three, and the second has a code that is not a
        // number.
        Assert.All(["1|short", "x||"], answer => Assert.Throws<FormatException>(() => bridge.OnSDKEvent(answer)));
    }

    [Fact]
    public void Events_of_both_publishers_SDKs_reach_the_login_and_the_privacy_scene()
    {
        // The game already has this component, so a second one destroys itself.
        var second = Game.Root.Add(new Node("second", new TreloSDKEvents()));
        _game.Step();
        // A destroyed object is not a null reference by itself, so it is converted before the
        // check.
        Assert.Null(second.NullIfDestroyed());

        var trelo = TreloSDKEvents.Instance!.Events;
        var pallu = PalluSDKEvents.Instance!.Events;
        var login = new LoginHandler();
        Game.Root.Add(new Node("login", login));
        _game.Step();
        // The event must lead to a real login with the account it carries, which is complete once
        // an account id is set.
        pallu.Login.Invoke(TestGame.ACCOUNT, TestGame.PASSWORD);
        _game.WaitUntil(static () => LoginData.AccountID != 0);
        // The logout comes from the other SDK than the login, so it must work whichever of them
        // logged the player in.
        trelo.Logout.Invoke();
        Assert.Equal((LoginHandler.State.LOGIN, 0u), (login.CurrentState, LoginData.AccountID));

        Game.Root.Add(new Node("privacy", new PrivacyScene()));
        pallu.Privacy.Invoke(true);
        // Accepting stores the setting and keeps the game open, while the refusal below makes it
        // quit.
        Assert.True(SettingsManager.GetBool(SettingId.Privacy, false) && !Game.WantsToQuit);
        trelo.Privacy.Invoke(false);
        Assert.True(Game.WantsToQuit);
    }
}
