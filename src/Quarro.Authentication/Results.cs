global using AttachResult = Quarro.Core.Util.Result<
    Quarro.Authentication.AccountDetails, Quarro.Core.Util.Either<Quarro.Authentication.AttachConflict, Quarro.Authentication.LoginErrorInfo>>;
global using LoginResult = Quarro.Core.Util.Result<Quarro.Authentication.AccountDetails, Quarro.Authentication.LoginErrorInfo>;
