import { normalizeOverlayStudioAsset } from '../../stream/overlay-projects/overlay-studio-asset.ts'

/** A sponsor that doesn't exist, for whoever wants to see one on their stream before they have any. */
export const sponsorSample = normalizeOverlayStudioAsset({
  id: '00000000-0000-4000-8000-000000000000',
  fileName: '00000000-0000-4000-8000-000000000000.png',
  mimeType: 'image/png',
  sponsor: true,
  sponsorBanner: { composed: true, name: 'Northlight Tea', offer: '10 % off your first order', code: 'FRIDAY' },
})!
