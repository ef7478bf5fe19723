// Puts the parts of the game together, nothing else.
Console.WriteLine("The window is not built yet.");
return 2;
