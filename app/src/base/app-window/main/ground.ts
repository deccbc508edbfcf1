/** The colour behind the interface, shown until a page has drawn itself, so that no window flashes white. */
export const GROUND = '#0e1016'
