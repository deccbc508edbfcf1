import { builtInProjects, isBrowserSlug, type OverlayStudioScene } from './overlay-project.ts'
import type { OverlayStudioConfig } from './overlay-studio-config.ts'
import { withFields } from './project-layout.ts'

type NamedProject = Pick<OverlayStudioScene, 'id' | 'name' | 'browserSlug'>

/** Where browser sources of older releases still point. */
export const OLDER_ADDRESS = '/studio-overlay'

const LONGEST_READABLE = 54
const OUTPUT_PATH = /^\/browser\/(background|foreground|alerts-giveaways|credits)\/([a-z0-9-]+)$/i

function readableName(name: string): string {
  const words = name
    .normalize('NFKD')
    .replace(/[\u0300-\u036f]/g, '')
    .toLowerCase()
    .replace(/[^a-z0-9]+/g, '-')
  return words.replace(/^-/, '').slice(0, LONGEST_READABLE).replace(/-$/, '') || 'layout'
}

function firstFree(base: string, taken: ReadonlySet<string>): string {
  if (!taken.has(base)) return base
  for (let count = 2; ; count += 1) if (!taken.has(`${base}-${count}`)) return `${base}-${count}`
}

/** By project id, the name that stands for each project in the addresses of its pages. None hides another project's id. */
export function projectBrowserSlugs(projects: readonly NamedProject[]): Map<string, string> {
  const taken = new Set(projects.map(({ id }) => id))
  const slugs = new Map<string, string>()
  for (const { id, browserSlug = '' } of projects) {
    const slug = Object.hasOwn(builtInProjects, id) ? id : browserSlug
    if (slug !== id && (!isBrowserSlug(slug) || taken.has(slug))) continue
    slugs.set(id, slug)
    taken.add(slug)
  }
  for (const { id, name } of projects) {
    if (slugs.has(id)) continue
    const slug = firstFree(readableName(name), taken)
    slugs.set(id, slug)
    taken.add(slug)
  }
  return slugs
}

/** The id of the project that an address names by its id or its readable name. */
export function projectIdNamed(named: string, projects: readonly NamedProject[]): string | undefined {
  if (projects.some(({ id }) => id === named)) return named
  return [...projectBrowserSlugs(projects)].find(([, slug]) => slug === named)?.[0]
}

/** Where a page really lies whose address names a project by its readable name; nothing for every other address. */
export function projectBrowserRedirect(
  { pathname, search }: Pick<URL, 'pathname' | 'search'>,
  projects: readonly NamedProject[],
): string | undefined {
  const [, kind = '', named] = OUTPUT_PATH.exec(pathname) ?? []
  const id = named && projectIdNamed(named, projects)
  return id && id !== named ? `/browser/${kind.toLowerCase()}/${encodeURIComponent(id)}${search}` : undefined
}

/**
 * Gives each new project its readable name for good, so that an address that was copied into streaming software leads
 * to it whatever the project is called later.
 */
export function withBrowserSlugs(config: OverlayStudioConfig, saved: OverlayStudioConfig): OverlayStudioConfig {
  const known = new Map(saved.scenes.map(({ id, browserSlug }) => [id, browserSlug]))
  const taken = new Set(known.values())
  const named = config.scenes.map(({ id, name, browserSlug }) => {
    const own = known.get(id) ?? (taken.has(browserSlug) ? undefined : browserSlug)
    return { id, name, ...(own && { browserSlug: own }) }
  })
  const slugs = projectBrowserSlugs(named)
  const scenes = config.scenes.map((scene) => {
    const browserSlug = slugs.get(scene.id)
    const settled = browserSlug === scene.browserSlug || Object.hasOwn(builtInProjects, scene.id)
    return settled ? scene : withFields(scene, scene.canvasFormat, { browserSlug })
  })
  return { ...config, scenes }
}
