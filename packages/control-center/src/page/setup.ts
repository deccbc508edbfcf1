/** The step that is in view, for QIV Tavrin to read aloud. */
function qivGuidedSetupSpeech(): { creatorId: string; text: string } {
  const steps = [...document.querySelectorAll<HTMLElement>('[data-step]')]
  const step = steps.find((panel) => panel.getBoundingClientRect().bottom > 80) ?? steps[0]
  return {
    creatorId: document.documentElement.dataset.creatorId ?? '',
    text: (step?.dataset.step ?? '').slice(0, 1000),
  }
}

Object.assign(window, { qivGuidedSetupSpeech })
