/** All that a designer may tell the creator in place of a design. Nothing else of its words is ever shown. */
export const clarifications = {
  busy: 'Heavy design AI is paused while a stream, recording or source preview is active. Your previous design is kept. Try again after stopping output.',
  cancelled: 'Request cancelled. Your previous preview is kept.',
  widthPercentage: 'What frame width would you like? Use a percentage from 8% to 100%.',
  opacityPercentage: 'What opacity would you like? Use a percentage from 5% to 100%.',
  horizontalPercentage:
    'What horizontal position would you like? Use a percentage from 0% to 100%, measured from the left.',
  verticalPercentage: 'What vertical position would you like? Use a percentage from 0% to 100%, measured from the top.',
  ambiguous: 'What would you like to change? Specify a position, width, opacity or border for the selected frame.',
  target: 'Select the frame you named first, or describe a change to the currently selected frame.',
  conflict: 'This request gives more than one value for the same setting. Which value should I use?',
  percentage: 'Specify the position, width or opacity as an exact percentage.',
  range: 'Use a frame width of 8–100%, opacity of 5–100%, or a position of 0–100%.',
  borderWidth: 'Specify border width as a whole number from 1 to 16 pixels.',
  borderColor: 'Specify a six-digit hex border color or a supported color name.',
  borderStyle:
    'Choose a supported border style: off, solid, neon or pulse. Other creative requests still need model review.',
  partial:
    'I could resolve only part of that request. Please separate the changes so nothing is silently left out. Your preview is unchanged.',
} as const

export type ClarificationCode = keyof typeof clarifications

/** What only this program's own rules say to the creator: a designer's words never come as one. */
export class DesignQuestion extends Error {}

/** A question back to the creator, or why a request can't be carried out now. */
export class CreatorDesignClarification extends DesignQuestion {
  readonly code: ClarificationCode

  /** The code may come from another process: one that isn't known shows nothing of it. */
  constructor(code: ClarificationCode) {
    if (!Object.hasOwn(clarifications, code)) throw new Error('Unsupported design clarification.')
    super(clarifications[code])
    this.code = code
  }
}
