import { photographApp } from './look/app-pictures.ts'

/** `npm run look -- command connections`: pictures of these routes, from a computer that was just paired. */
const routes = process.argv.slice(2)
if (routes.length === 0) {
  console.error('Name the routes to look at, for example: npm run look -- command connections')
  process.exit(1)
}

await photographApp('look', async ({ app, take }) => {
  await app.pair()
  for (const route of routes) {
    await app.openPage(route)
    await take(route)
  }
})
