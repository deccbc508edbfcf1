/** The colours of a Halloween look, softer than their names. */
export const halloweenColours: Readonly<Record<string, string>> = {
  purple: '#b88aff',
  orange: '#ffa348',
  green: '#a3ef7c',
  blue: '#a8cfff',
  pink: '#f6a9d0',
  white: '#f3edff',
  red: '#ef7979',
  gold: '#efc97b',
}

/** Two colours that belong together. */
export const halloweenMoods: Readonly<Record<string, readonly string[]>> = {
  moonlight: ['blue', 'white'],
  potion: ['green', 'purple'],
}

/** All words that a request may hold: nothing is guessed. */
export const halloweenWords: ReadonlySet<string> = new Set(
  `can could would you please make create design me a an the my our stream streaming overlay inspired with and it this to
  for look style like theme halloween spooky pumpkin pumpkins bat bats fog eyes more less fewer some subtle balanced bold
  gentle gentler softer soft calmer calm intensity reduce reduced increase lower higher no without turn off on remove stop
  disable enable animation animations motion animated animate movement glow glowing bright brighter dim dimmer frame frames
  border borders thin thinner thick thicker slow slower fast faster speed often frequent frequency occasionally occasional
  regular purple orange green blue pink white red gold moonlight potion color colors colour colours use keep only bit very
  slightly much primary secondary`.split(/\s+/),
)
