/** The first argument of the shell's events: a listener may refuse what is about to happen. */
export type ShellEvent<Fields extends object = object> = Fields & {
  readonly defaultPrevented: boolean
  preventDefault(): void
}

export function shellEvent<Fields extends object>(fields: Fields): ShellEvent<Fields> {
  let prevented = false
  return Object.defineProperties(fields, {
    defaultPrevented: { get: () => prevented },
    preventDefault: {
      value: () => {
        prevented = true
      },
    },
  }) as ShellEvent<Fields>
}
