/**
 * Tells the first failure of the alert updates, and the first success after it, from all the others. A scope is one
 * creator's stream session; what is heard of another one says nothing about it.
 */
export class AlertDeliveryStatus {
  #scope = ''
  #delayed = false

  reset(scope = ''): void {
    this.#scope = scope
    this.#delayed = false
  }

  result(scope: string, success: boolean): 'delayed' | 'recovered' | undefined {
    if (scope !== this.#scope || success !== this.#delayed) return undefined
    this.#delayed = !success
    return success ? 'recovered' : 'delayed'
  }
}
