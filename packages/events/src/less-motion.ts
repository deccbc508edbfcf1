/** Matches while the system asks for less motion, which can change while a page stands. */
export const lessMotion = (): MediaQueryList => matchMedia('(prefers-reduced-motion: reduce)')

export const wantsLessMotion = (): boolean => lessMotion().matches
