/**
 * The page that a link such as `corvane://settings/brokerage` leads to, or null when there is none.
 * The first part of the page's path stands where other links have their host, but a link may also
 * name a real host before the path.
 */
export function pageOfLink(link: string, hasPage: (path: string) => boolean): string | null {
  const { host, pathname } = new URL(link)
  const candidates = [`/${host}${pathname}`, pathname]
  return candidates.find((path) => path.replaceAll('/', '') !== '' && hasPage(path)) ?? null
}
