/**
 * Does the same small piece of work again and again, as an app does that rests in between. What a process needs beside it
 * is told against this, since a busy or slow computer makes both dearer.
 */

const TIMES_A_SECOND = 40

const evening = Array.from({ length: 2500 }, (_, line) => ({
  line,
  name: `Viewer ${line % 40}`,
  text: 'gg '.repeat(line % 9),
}))

setInterval(() => JSON.parse(JSON.stringify(evening)), 1000 / TIMES_A_SECOND)
