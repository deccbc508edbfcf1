const liveToolWindows = ['qiv-tool-queue', 'qiv-tool-subathon', 'qiv-tool-poll', 'qiv-tool-giveaway']

/** Whether the main window's page asks for one of the blank windows into which it moves a live tool. */
export function isLiveToolWindowRequest(address: string, windowName: string): boolean {
  return address === 'about:blank' && liveToolWindows.includes(windowName)
}
