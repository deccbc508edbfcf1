/** Part of a picture, in whatever measures both sides of a question use. */
export interface Area {
  left: number
  top: number
  right: number
  bottom: number
}

export const sizeOf = ({ left, top, right, bottom }: Area) => (right - left) * (bottom - top)

/** How large the part is that both cover. */
export function shared(one: Area, other: Area): number {
  const across = Math.min(one.right, other.right) - Math.max(one.left, other.left)
  const down = Math.min(one.bottom, other.bottom) - Math.max(one.top, other.top)
  return across > 0 && down > 0 ? across * down : 0
}
