/*
 * Handlers that let made-up donors give to fundraisers and that change the fundraisers themselves.
 * Both work on the service's shared fundraisers and ignore the scene, so the creator picked by the
 * dispatcher plays no part. An id is optional in both, and undefined is passed on when none is
 * named.
 */
import { askedText, askedWhole, askedWords } from '../asked.ts'
import { Refusal } from '../refusal.ts'
import type { HandAction } from './hand.ts'

const NAME = 100
const MOST_DOLLARS = 1_000_000_000
const MOST_DONORS = 2000

/** What donors do, and the sites on which they do it. */
export const fundraiserActions: Record<string, HandAction> = {
  donate(asked, _scene, { service: { fundraisers } }) {
    // Defaults are spread before the asked fields, so a field that was sent wins and is still
    // checked against its limits.
    const name = askedWords({ name: 'Ada', ...asked }, 'name', NAME)
    const amount = askedWhole({ amount: 25, ...asked }, 'amount', 1, MOST_DOLLARS)
    const count = askedWhole({ count: 1, ...asked }, 'count', 1, MOST_DONORS)
    const id = asked.fundraiser === undefined ? undefined : askedWords(asked, 'fundraiser', NAME)
    // Numbers keep several donors apart: "Ada" with count 3 gives "Ada 1", "Ada 2" and "Ada 3",
    // each with the full amount. A single donor keeps the plain name.
    const gifts = Array.from({ length: count }, (_, index) => ({
      name: count > 1 ? `${name} ${index + 1}` : name,
      amount,
      hidden: asked.hidden === true,
      promised: asked.promised === true,
    }))
    const given = fundraisers.give(gifts, id)
    if (given === 0) throw new Refusal(400, 'Set up a fundraiser in QIV Tavrin first, or name one.')
    return { fundraisers: given }
  },

  fundraiser(asked, _scene, { service: { fundraisers } }) {
    const id = asked.fundraiser === undefined ? undefined : askedWords(asked, 'fundraiser', NAME)
    const amount = (field: string) =>
      asked[field] === undefined ? {} : { [field]: askedWhole(asked, field, 0, MOST_DOLLARS) }
    const name = asked.name === undefined ? {} : { name: askedText(asked, 'name', NAME) }
    // Fields that were not asked for are left out entirely, so a request with just raised does not
    // hand over an undefined name or target.
    fundraisers.change({ ...name, ...amount('raised'), ...amount('target') }, id)
    if (asked.restSeconds !== undefined) fundraisers.rest(askedWhole(asked, 'restSeconds', 0, 86_400))
    return {}
  },
}
