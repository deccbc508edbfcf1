/** One instruction, beside the control that it is about. */
export interface TourStep {
  title: string
  text: string
  selector: string
  /** The page that has to be open first. */
  route?: string
  /** An event of the control that leads on by itself, such as "change". */
  advanceOn?: string
  /** What to say when the control isn't there. */
  unavailable?: string
}

export interface GuidedTour {
  id: string
  title: string
  steps: readonly TourStep[]
  /** What the creator confirms at the end. */
  checks?: readonly string[]
}
