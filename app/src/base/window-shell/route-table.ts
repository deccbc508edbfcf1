import { type Route, routes } from './routes.ts'

export interface RouteTable {
  routeOf(key: string): Route | undefined
  /** The pages under a group's head. */
  pagesUnder(key: string): Route[]
  /** The route's place in the sidebar. */
  orderOf(key: string): number
  /** Takes in a feature's own route, behind its neighbours. */
  add(route: Route): void
}

/** The sidebar's table of one window, with the routes that features bring themselves. */
export function createRouteTable(): RouteTable {
  const table = [...routes]
  const orderOf = (key: string) => table.findIndex((route) => route.key === key)

  return {
    orderOf,
    routeOf: (key) => table.find((route) => route.key === key),
    pagesUnder: (key) => table.filter((route) => route.parent === key),
    add(route) {
      const { key, parent, area } = route
      const known = orderOf(key)
      const neighbour = table.findLastIndex((other) => other.parent === parent && (parent || other.area === area))
      if (known >= 0) table[known] = route
      else table.splice(neighbour < 0 ? table.length : neighbour + 1, 0, route)
    },
  }
}
