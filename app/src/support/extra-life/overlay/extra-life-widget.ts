import { onStreamMoment } from '@qiv/events/stream-moment'
import type { WidgetModulePreference } from '../../../base/core/service-contract.ts'
import { hearPreview } from '../../../stream/overlay-widgets/overlay/hear-preview.ts'
import type { WidgetEntry } from '../../../stream/overlay-widgets/overlay/widget.ts'
import { LIVE_MODULES } from '../../../stream/overlay-widgets/studio-state.ts'
import type { StreamDesignSettings } from '../../../stream/stream-design/stream-design.ts'
import { STREAM_COMMUNITY_CUE } from '../community-cue.ts'
import { REACTION_EVENT, type ReactionSignal } from '../reaction-signal.ts'
import { createExtraLifeCueReceiver } from './community-cue-receiver.ts'
import { onDonation } from './donation-signal.ts'
import { installExtraLifeReactions, setExtraLifeReactionAvailability } from './extra-life-reactions.ts'

/** A widget wears its design on the place that it has; what reacts is the panel there. */
function install(element: HTMLElement, design: Partial<StreamDesignSettings> | undefined): void {
  installExtraLifeReactions(element.querySelector<HTMLElement>(':scope > .panel.charity') ?? element, design)
}

// By this name a page offers its decorations to whatever wears a design.
Object.assign(globalThis, { installExtraLifeReactions: install })

/** Within so many milliseconds, a page hears twice of one alert. */
const SAME_ALERT = 500

/** Lets a page's Extra Life design react to what happens on the stream. It shows nothing itself. */
export const extraLifeWidget: WidgetEntry = {
  live: [LIVE_MODULES, STREAM_COMMUNITY_CUE],
  create({ preview }) {
    const cues = createExtraLifeCueReceiver()
    function react(kind: string): void {
      const signal = { type: REACTION_EVENT, kind, id: crypto.randomUUID(), at: Date.now() } as const
      const detail: ReactionSignal = preview ? { ...signal, preview } : signal
      document.dispatchEvent(new CustomEvent(REACTION_EVENT, { detail }))
    }
    let thanked = Number.NEGATIVE_INFINITY
    const stopDonations = onDonation(() => {
      thanked = performance.now()
      react('donation')
    })
    const stopMoments = onStreamMoment((moment) => {
      // To all other decorations, the alert of a donation is a "follow".
      const isDonation = moment === 'follow' && performance.now() - thanked < SAME_ALERT
      if (!isDonation) react(moment === 'goal' ? 'milestone' : moment)
    })
    if (preview) hearPreview('qiv-extra-life-test', ({ kind }) => react(String(kind)))
    return {
      update() {},
      show(parts) {
        const modules = parts[LIVE_MODULES]
        setExtraLifeReactionAvailability(Array.isArray(modules) ? (modules as WidgetModulePreference[]) : [])
        cues.receive(parts[STREAM_COMMUNITY_CUE])
      },
      lost() {},
      dispose() {
        stopDonations()
        stopMoments()
      },
    }
  },
}
