// Prints what the game logs only below the test that has failed.
[assembly: CaptureConsole]
