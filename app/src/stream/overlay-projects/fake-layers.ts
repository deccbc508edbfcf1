/*
 * Sample layers, a camera and a looping sound, that share one centred, visible and unlocked box.
 */
import type { BroadcastCaptureLayer } from './capture-layer.ts'
import type { BroadcastMediaLayer } from './media-layer.ts'

/**
 * Spread first in each layer, so a field of the same name written there overrides this one.
 */
const box = {
  xPercent: 50,
  yPercent: 50,
  widthPercent: 20,
  heightPercent: 20,
  opacity: 1,
  visible: true,
  locked: false,
}

export const cameraLayer: BroadcastCaptureLayer = {
  ...box,
  id: 'capture-1',
  name: 'Face',
  kind: 'camera',
  deviceId: 'cam',
}

export const songLayer: BroadcastMediaLayer = {
  ...box,
  id: 'media-1',
  name: 'Song',
  assetId: '0123456789abcdef0123456789abcdef',
  library: 'alert',
  kind: 'audio',
  volume: 1,
  loop: true,
  restartOnScene: false,
  muted: false,
  plane: 'under-capture',
}
