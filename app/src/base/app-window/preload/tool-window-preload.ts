// The preload script of the tool windows. It is empty on purpose: without a script of its own, such a window could get
// the main window's, and with it the bridge.
export {}
