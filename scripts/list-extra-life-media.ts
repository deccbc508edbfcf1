import { listClips } from './extra-life-media/list-clips.ts'

/** Run it when other files lie in `app/assets/extra-life-media`: `npm run script list-extra-life-media.ts`. */
await listClips()
