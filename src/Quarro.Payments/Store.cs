namespace Quarro.Payments.IAP;

/// <summary>Which of the maker's payments services is spoken to.</summary>
public enum Environment { Production, Staging, Smoke, Smoke2, Smoke3, Smoke4, Local }

/// <summary>Where the game sells.</summary>
public enum Store { Apple, GooglePlay, Amazon, Facebook, Microsoft, Simulator, Stripe }

/// <summary>The stores among which a game on Android can choose.</summary>
public enum AndroidStore { GooglePlay, Amazon }

/// <summary>The stores among which a game in a browser can choose.</summary>
public enum WebStore { Facebook, Stripe }
