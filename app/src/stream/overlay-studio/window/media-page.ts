/*
 * Builds the media page: a list of the creator's pictures and videos, and beside it the details of
 * the chosen one. The page itself holds little more than the key of that choice, while the rest is
 * read from `editing` on each `update`. Switches and buttons change the configuration through
 * `editing`, whereas adding and deleting files go through the bridge. Both of these wait on the
 * creator, so they check afterwards what still holds.
 */
import { friendlyBridgeError } from '../../../base/core/bridge-error.ts'
import { counted } from '../../../base/core/counted.ts'
import {
  createButton,
  createCard,
  createEmptyState,
  createSwitch,
  element,
  onceAtATime,
  setAttribute,
  setText,
  show,
} from '../../../base/page-tools/window/index.ts'
import type { OverlayProjectsBridge } from '../../overlay-projects/bridge.ts'
import { type ItemKey, shownMedia, withMediaShown } from '../../overlay-projects/layout-items.ts'
import { studioAssetAddress } from '../../overlay-projects/overlay-studio-asset.ts'
import type { OverlayStudioConfig } from '../../overlay-projects/overlay-studio-config.ts'
import { canvasFormats } from '../../overlay-projects/widget-placement.ts'
import { chooseMedia, createItemForm } from '../../overlay-projects/window/index.ts'
import { shownColours } from '../../overlay-widgets/shown-colours.ts'
import { mediaNote, mediaRoles } from '../media-uses.ts'
import { createItemList, type ListedItem } from './item-list.ts'
import { createProjectStatus } from './project-status.ts'
import type { StudioCard, StudioTools } from './studio-card.ts'

/** All pictures and videos, with where the open project shows them. */
export function mediaItems(config: OverlayStudioConfig, origin: string): ListedItem[] {
  // Asked once for the open format, then looked up for each asset.
  const shown = shownMedia(config, config.canvasFormat)
  return config.assets.map(({ id, name, mediaType, sponsor }) => {
    const kind = mediaType === 'video' ? 'Video' : 'Picture'
    // The `asset:` in front is what `idOf` takes off again and what `find` compares with. A
    // sponsor's video gets a note that starts with 'Sponsor video', any other video one that
    // starts with 'Video'.
    return {
      key: `asset:${id}`,
      name,
      note: `${sponsor ? `Sponsor ${kind.toLowerCase()}` : kind} · ${mediaNote(config, id)}`,
      picture: mediaType === 'image' ? origin + studioAssetAddress(id) : undefined,
      shown: shown.has(id),
    }
  })
}

/** All pictures and videos of the creator, and how the open project shows the one that is chosen. */
export function createMediaPage(
  { editing, shell }: StudioTools,
  bridge: Pick<OverlayProjectsBridge, 'chooseOverlayStudioAsset' | 'deleteOverlayStudioAsset'>,
): StudioCard {
  const { overlayOrigin } = shell.settings
  // This can name an asset that has been deleted since. `find` then gives undefined, and the page
  // falls back to having nothing chosen.
  let chosen: ItemKey | undefined
  const status = createProjectStatus(editing, 'overlayMediaStatus')
  // Where the next file will show. The handlers are empty because `addMedia` reads the switches
  // when it runs.
  const wanted = {
    landscape: createSwitch('Landscape', () => {}),
    portrait: createSwitch('Portrait', () => {}),
  }
  for (const { input } of Object.values(wanted)) input.checked = true
  const add = createButton('Add picture or video', 'primary', () => onceAtATime(add, addMedia), {
    id: 'addOverlayAsset',
  })
  const count = element('span', { class: 'caption' })
  const list = createItemList({
    label: 'Your media',
    choose,
    // The button in the list works on the open format; the switches in the details have a format
    // of their own.
    place: (key, shown) =>
      void editing.changeAll((config) => withMediaShown(config, idOf(key), config.canvasFormat, shown)),
  })
  const empty = createEmptyState(
    'No pictures or videos yet',
    'Add a PNG, JPG, WebP, GIF, MP4 or WebM. It stays on this computer and can be used in every project.',
  )

  const hint = element(
    'div',
    { class: 'card' },
    createEmptyState('Nothing is chosen', 'Choose a picture or a video to say where it shows and how it looks.'),
  )
  const heading = element('h3')
  const picture = element('div', { class: 'mediaPicture' })
  const places = canvasFormats.map((format) => {
    const place = createSwitch(`Show in ${format}`, (shown) => {
      // The switches are made once and serve whichever asset is chosen, so the key is read at the
      // press.
      const key = chosen
      if (key) editing.changeAll((config) => withMediaShown(config, idOf(key), format, shown))
    })
    return { format, ...place }
  })
  // One form for all assets: `choose` points it at another item, and `update` redraws it.
  const form = createItemForm(editing, shownColours)
  const formTitle = element('p', { class: 'caption' })
  const sponsors = element(
    'div',
    { class: 'itemPart' },
    element('p', {
      class: 'help',
      text: 'It takes turns with your other sponsors. Their place on stream and the words beside it are set from Sponsors.',
    }),
    createButton('Open Sponsors', 'secondary', () => shell.navigation.openSidebarRoute('widget-sponsors')),
  )
  const remove = createButton('Delete from library', 'secondary', () => void removeMedia())
  const details = element(
    'section',
    { class: 'card mediaDetails' },
    heading,
    picture,
    ...places.map((place) => place.root),
    formTitle,
    form.root,
    sponsors,
    remove,
  )
  const root = element(
    'div',
    { class: 'studioColumns' },
    createCard(
      { title: 'Your pictures and videos', aside: count, findBy: 'images, videos, logo, background' },
      element('div', { class: 'addMedia' }, add, wanted.landscape.root, wanted.portrait.root),
      status.root,
      empty,
      list.root,
    ),
    element('div', {}, hint, details),
  )

  // For example, 'asset:7' gives '7'. The handlers above use this and `find` before they are
  // defined, which works because they run after the page has been built.
  const idOf = (key: ItemKey) => key.slice('asset:'.length)
  const find = () => editing.assets.find(({ id }) => chosen === `asset:${id}`)

  // The key is set first because `find` reads it. The form has to be pointed at the item before
  // `update`, which draws the form.
  function choose(key: ItemKey): void {
    chosen = key
    const asset = find()
    const address = asset && overlayOrigin + studioAssetAddress(asset.id)
    if (asset?.mediaType === 'video') {
      // The player is made here and not in `update`, so that a redraw of the page doesn't start a
      // playing video over.
      picture.replaceChildren(element('video', { src: address!, controls: true, muted: true, preload: 'metadata' }))
    } else picture.replaceChildren(element('img', { src: address ?? '', alt: '' }))
    form.select(key)
    update()
  }

  async function addMedia(): Promise<void> {
    // Kept to tell after the file dialog whether the same creator is still there.
    const { creator } = editing
    status.say('Choosing a local visual layer…')
    // Read before the dialog opens, so a switch that is moved meanwhile has no effect on this
    // file.
    const showLandscape = wanted.landscape.input.checked
    const showPortrait = wanted.portrait.input.checked
    if (!showLandscape && !showPortrait)
      return status.say('Choose Landscape, Portrait, or both before adding media.', 'waiting')
    try {
      const asset = await chooseMedia(editing, bridge, { showLandscape, showPortrait })
      // After a change of creator or a failure, neither the choice nor a message of success would
      // fit, so the line is just cleared.
      if (creator !== editing.creator || editing.state.failed) return status.say('')
      if (!asset) return status.say('No file selected.')
      // The new file is opened in the details at once, as if it had been pressed in the list.
      choose(`asset:${asset.id}`)
      const { name } = editing.project
      status.say(`✓ ${asset.name} added to ${name}. Drag it into place; changes save automatically.`, 'good')
    } catch (error) {
      // What became of another creator's file is nobody's business.
      if (creator !== editing.creator) status.say('')
      else status.say(friendlyBridgeError(error, 'The visual layer could not be added.'), 'bad')
    }
  }

  async function removeMedia(): Promise<void> {
    // Held through the question and the save, so the file named in the question is the one deleted
    // even if another is chosen meanwhile.
    const asset = find()
    if (!asset) return
    // Other uses of the file are added to the question. Two roles, A and B, give ' It is also A
    // and B.', and none adds nothing.
    const roles = mediaRoles(editing.config, asset.id)
    const loss = roles.length > 0 ? ` It is also ${roles.join(' and ')}.` : ''
    const question = `Remove ${asset.name} from the local media library and every stream scene?${loss}`
    if (!(await shell.frame.confirmInApp(question))) return
    // The guard starts after the question, so it covers the saving and the deleting.
    await onceAtATime(remove, async () => {
      // What isn't saved yet would be lost with the answer.
      if (!(await editing.save())) return
      try {
        await bridge.deleteOverlayStudioAsset(asset.id)
        // The deletion happened behind the bridge, so the configuration is loaded again to drop
        // the file from what the page shows.
        await editing.load()
        status.say('✓ Visual layer removed.', 'good')
        // The delete button disappears with the details of the removed file, which would leave the
        // keyboard focus nowhere.
        add.focus()
      } catch (error) {
        status.say(friendlyBridgeError(error, 'The visual layer could not be removed.'), 'bad')
      }
    })
  }

  function update(): void {
    const { config, assets } = editing
    status.update()
    const asset = find()
    list.show(mediaItems(config, overlayOrigin), chosen)
    // There are three states: no files shows the invitation to add one, files without a choice
    // show the hint, and a chosen file shows its details.
    show(empty, assets.length === 0)
    show(list.root, assets.length > 0)
    setText(count, assets.length > 0 ? counted(assets.length, 'file') : '')
    show(details, asset !== undefined)
    show(hint, asset === undefined && assets.length > 0)
    // What follows describes the chosen file. Without one the details are hidden, and their old
    // text can stay.
    if (!asset) return
    setText(heading, asset.name)
    setAttribute(heading, 'title', asset.name)
    setText(formTitle, `In ${config.canvasFormat}`)
    // Each switch reads its own format, so one file can be on in one and off in the other.
    for (const { format, input } of places) input.checked = shownMedia(config, format).has(asset.id)
    show(sponsors, asset.sponsor)
    form.update()
  }

  return { root, update }
}
