/*
 * Starts the alert page: one stage, one alert widget, and a feed that hands project states to the
 * widget. A preview reports nothing and plays the tests posted to it, while a live source also
 * polls the alert feed, which calls the widget's show or miss.
 */
import './alert-card.css'
import './reward-looks.css'
import { pollFeeds } from '../../overlay-server/overlay/poll-feeds.ts'
import { readPageData } from '../../overlay-server/overlay/read-page-data.ts'
import { createStage } from '../../overlay-server/overlay/stage.ts'
import { normalizeOutputPageData } from '../../overlay-studio/output-page-data.ts'
import { createStudioStateFeed } from '../../overlay-studio/overlay/studio-state-feed.ts'
import { createAlertFeed } from './alert-feed.ts'
import { reportAlert } from './alert-reports.ts'
import { createAlertWidget } from './alert-widget.ts'
import { onPrivateTest } from './private-test.ts'

const { project } = normalizeOutputPageData(readPageData())
const stage = createStage(new URLSearchParams(location.search))
const report = stage.preview ? () => {} : reportAlert

const alerts = createAlertWidget(stage, report)
const widgets = [alerts]

const appearance = createStudioStateFeed(project, stage, (state) => {
  for (const widget of widgets) widget.update(state)
})
if (stage.preview) {
  onPrivateTest('alert', (alert) => alerts.show([alert]))
  pollFeeds([appearance])
} else {
  // The preview leaves this feed out, so it doesn't read /events.
  pollFeeds([appearance, createAlertFeed(stage.format, alerts)])
}
