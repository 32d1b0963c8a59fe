namespace Quarro.Payments.IAP;

/// <summary>The environments of the payments service.</summary>
public enum Environment { Production, Staging, Smoke, Smoke2, Smoke3, Smoke4, Local }

/// <summary>The stores through which a game can sell.</summary>
public enum Store { Apple, GooglePlay, Amazon, Facebook, Microsoft, Simulator, Stripe }

/// <summary>The stores among which a game on Android can choose.</summary>
public enum AndroidStore { GooglePlay, Amazon }

/// <summary>The stores among which a game in a browser can choose.</summary>
public enum WebStore { Facebook, Stripe }
