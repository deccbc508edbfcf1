/** What the status line says of the connection while something is still open. */
export const connectionLines = {
  connecting: 'Connecting to your QIV account…',
  checking: 'Checking connection… Your account and settings are saved.',
  unreachable: 'QIV cannot be reached. Your account and settings are saved, and the app keeps trying.',
  refused: 'QIV is online but did not accept the check-in. The app keeps trying; you do not need to reconnect.',
  expired: "This computer's connection expired. Choose Sign In and Connect This Computer to connect it again.",
  rejected: 'The QIV service rejected this computer. Choose Sign In and Connect This Computer to try again.',
  loading: 'This computer is connected. Loading your profile…',
  noProfile: 'This computer is connected, but your profile could not be loaded yet. The app keeps trying.',
  noDetails: 'This computer is connected, but your account details could not be refreshed yet. The app keeps trying.',
}

/**
 * Stands apart from connectionLines because that table holds only what is said while something is
 * still open, and this sentence is for when nothing is. Code that walks through the table's values
 * therefore never meets it, and adding it there would mix the settled state with the waiting ones.
 */
export const connected = 'Your QIV account is connected.'
