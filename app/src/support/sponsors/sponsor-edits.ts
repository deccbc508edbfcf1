/*
 * Works out changes to a project's sponsors and returns them as partial configurations, holding
 * either new assets or new scenes. Banner, goal, chat and campaign changes go through one merge
 * that normalises its result, and so does a new order of turns. Whether a sponsor appears in a
 * format is kept in the open project's scene instead, so those changes return no assets.
 */
import type { OverlayStudioScene } from '../../stream/overlay-projects/overlay-project.ts'
import type { OverlayStudioAsset } from '../../stream/overlay-projects/overlay-studio-asset.ts'
import type { OverlayStudioConfig } from '../../stream/overlay-projects/overlay-studio-config.ts'
import type { OverlayStudioCanvasFormat } from '../../stream/overlay-projects/widget-placement.ts'
import { normalizeSponsorBanner, type SponsorBanner } from './sponsor-banner.ts'
import { normalizeSponsorDetails, type SponsorChat, type SponsorDetails, type SponsorGoal } from './sponsor-details.ts'
import { restSponsorIn, shareSponsorAcrossFormats, showSponsorIn } from './sponsor-formats.ts'

type Config = Pick<OverlayStudioConfig, 'assets' | 'scenes' | 'activeScene'>

/**
 * A part that is left out stays as it was saved; within a part, only the given fields replace
 * saved ones.
 */
export interface SponsorEdit {
  banner?: Partial<SponsorBanner>
  goal?: Partial<SponsorGoal>
  chat?: Partial<SponsorChat>
  details?: Partial<Pick<SponsorDetails, 'campaignStart' | 'campaignEnd' | 'rotationOrder'>>
}

function edited(asset: OverlayStudioAsset, { banner, goal, chat, details }: SponsorEdit): OverlayStudioAsset {
  // The edit is merged into complete details and normalised again as a whole, because fields
  // depend on each other: moving campaignStart to 2026-12-10 while campaignEnd is 2026-12-01
  // empties the end.
  const saved = normalizeSponsorDetails(asset.sponsorDetails)
  const next = { ...saved, ...details, goal: { ...saved.goal, ...goal }, chat: { ...saved.chat, ...chat } }
  // bannerOf prefers accentColor to the banner's accent, so a newly chosen accent shows only once
  // accentColor is undefined.
  return {
    ...asset,
    ...(banner && {
      sponsorBanner: normalizeSponsorBanner({ ...normalizeSponsorBanner(asset.sponsorBanner), ...banner }),
    }),
    // Chosen anew, it goes before what the picture had of its own.
    ...(banner?.accent && { accentColor: undefined }),
    ...((goal || chat || details) && { sponsorDetails: normalizeSponsorDetails(next) }),
  }
}

export function withSponsor({ assets }: Config, id: string, edit: SponsorEdit): Partial<OverlayStudioConfig> {
  return { assets: assets.map((asset) => (asset.id === id ? edited(asset, edit) : asset)) }
}

function withOpenProject(
  { scenes, activeScene }: Config,
  change: (project: OverlayStudioScene) => OverlayStudioScene,
): Partial<OverlayStudioConfig> {
  // If no scene has the active id, the scenes come back unchanged.
  return { scenes: scenes.map((scene) => (scene.id === activeScene ? change(scene) : scene)) }
}

/** Lets a picture take its turns in both formats of the open project. */
export function withSharedSponsor(config: Config, asset: OverlayStudioAsset): Partial<OverlayStudioConfig> {
  return withOpenProject(config, (project) => shareSponsorAcrossFormats(project, asset))
}

/** Lets a sponsor take its turns in one format of the open project, or rest there. */
export function withSponsorIn(
  config: Config,
  asset: OverlayStudioAsset,
  { format, shown }: { format: OverlayStudioCanvasFormat; shown: boolean },
): Partial<OverlayStudioConfig> {
  return withOpenProject(config, (project) =>
    shown ? showSponsorIn(project, asset, format) : restSponsorIn(project, asset.id, format),
  )
}

/** In this order they take their turns from now on. */
export function withSponsorOrder({ assets }: Config, ids: readonly string[]): Partial<OverlayStudioConfig> {
  return {
    assets: assets.map((asset) => {
      // The position in ids becomes the place, counted from 0: with b before a, b gets 0 and a
      // gets 1. Pictures not named in ids keep the place they had.
      const rotationOrder = ids.indexOf(asset.id)
      return rotationOrder < 0 ? asset : edited(asset, { details: { rotationOrder } })
    }),
  }
}
