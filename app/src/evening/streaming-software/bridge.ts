import { push, request } from '../../base/core/bridge-table.ts'

/** The password itself never reaches the window. */
export interface ObsConnection {
  host?: string
  port?: number
  passwordSaved: boolean
}

export interface ObsScenes {
  currentScene: string
  scenes: string[]
}

/** The creator's studio saves a clip when this shortcut is pressed. */
export interface ClipSettings {
  program: string
  hotkey: string
}

export interface ClipResult {
  target: string
  ok: boolean
  message: string
  url?: string
}

export interface ClipAnswer {
  results: ClipResult[]
  message: string
}

export const streamingSoftwareBridge = {
  obsSettings: request<[], ObsConnection>('obs:settings'),
  saveObsSettings: request<[settings: { host?: string; port?: number; password?: string }], ObsConnection>(
    'obs:save-settings',
  ),
  testObs: request<[], { version: string }>('obs:test'),
  obsScenes: request<[], ObsScenes>('obs:scenes'),
  setObsScene: request<[scene: string], { message: string }>('obs:set-scene'),
  /** OBS Studio has another scene on air, whoever asked for it here. */
  onObsScene: push<void>('obs:scene-changed'),
  clipSettings: request<[], ClipSettings>('clip:settings'),
  saveClipSettings: request<[settings: Partial<ClipSettings>], ClipSettings>('clip:save-settings'),
  createClip: request<[title?: string], ClipAnswer>('clip:create'),
}
