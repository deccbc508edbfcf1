export interface OwnerPreviewAvailabilityOptions {
  check(): Promise<boolean>
  show(available: boolean): void
}

/**
 * Shows what only the service's owner may use, for as long as the service says so. Call the answer with who is signed in,
 * as often as you like: one check runs at a time, and its answer counts for them alone.
 */
export function createOwnerPreviewAvailability({
  check,
  show,
}: OwnerPreviewAvailabilityOptions): (identity: string) => void {
  let seen: string | undefined
  let generation = 0
  let pending = false

  return (identity) => {
    if (identity !== seen) {
      seen = identity
      generation += 1
      pending = false
      show(false)
    }
    if (!identity || pending) return
    pending = true
    const asked = generation
    const answer = (available: boolean) => {
      if (asked !== generation) return
      pending = false
      show(available)
    }
    check().then(
      (available) => answer(available === true),
      () => answer(false),
    )
  }
}
