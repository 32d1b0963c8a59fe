/*
 * Runs the migration flow of an install against planned answers of the back end, once with
 * refusals and once with a successful reply. A refusal must become a LoginError and a message,
 * while a success must reach the client's session, the flow's account and the stored accounts
 * alike.
 */
using System.Collections.ObjectModel;
using Quarro.Authentication;
using Quarro.Qdk.Services.Identity;
using Tallowmere.Backend;

namespace Quarro.Services.Tests.Authentication;

/// <summary>Tests of migrating players from the maker's older account system.</summary>
public sealed class MigrationTests : SignInTest
{
    static readonly LoginCredentials legacy = new(AuthenticationMethod.LegacyAnon, "5", "old");

    /// <summary>
    /// The two errors differ by entry point: Migrate reports an invalid token as such,
    /// RecoverAndMigrate reports it as Unknown, and a security challenge gives NoLoginAvailable in
    /// both.
    /// </summary>
    [Theory]
    [InlineData("qis.auth.invalidExtToken", LoginError.InvalidExtToken, "Migrate to QIS failed - invalid ext token", LoginError.Unknown)]
    [InlineData("qis.auth.securityChallenge", LoginError.NoLoginAvailable, "Create account failed because of security challenge", LoginError.NoLoginAvailable)]
    [InlineData("another", LoginError.Unknown, "Migrate to QIS failed.", LoginError.Unknown)]
    public void A_refused_migration_returns_the_reason(string category, LoginError error, string message, LoginError onRecovery)
    {
        var flow = Start().Migration;
        // Two refusals are planned because Migrate and RecoverAndMigrate below each have to meet
        // one.
        Server.Faults.Plan(Fault.Refused(category), times: 2);
        var migrated = Await(flow.Migrate(legacy, ReadOnlyCollection<LoginCredentials>.Empty, false));
        Assert.Equal((error, message), (migrated.ErrorValue.LoginError, migrated.ErrorInfo!.Message));
        Assert.Equal(onRecovery, ErrorOf(flow.RecoverAndMigrate(legacy)));
    }

    [Fact]
    public void A_migrated_player_is_signed_in()
    {
        var install = Start();
        // Missing credentials are reported as an error result, not as an exception.
        Assert.Equal(LoginError.Preconditions, ErrorOf(install.Migration.Migrate(null!, null!, false)));

        // The ids are strings in the reply but numbers in the account: "3" must be read as 3.
        Server.Faults.Plan(Fault.Reply(200, """
            {"http_code": 200, "data": {"install_credentials": {"id": "3", "secret": "s"}, "game_account": {"player_id": "30000000003"}, "qis_token": {"token": "t"}}}
            """), "migrate");
        Await(install.Migration.Migrate(legacy, ReadOnlyCollection<LoginCredentials>.Empty, false)).AssertSuccess();
        Assert.Equal((30000000003, 30000000003), (install.Client.Session!.PlayerId.Value, PlayerOf(install).Value));
        Assert.Equal(3, install.Accounts.GetLastUsedAccount()!.InstallCredentials!.Identifier);
    }
}
