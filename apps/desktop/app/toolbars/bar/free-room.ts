// How much room the bar's tools have beside the name of the page's place.

/** So much stays free between them. */
export const TAKEOVER_BREATH = 24;

/** In pixels of the page; negative when the tools already reach into the name. */
export function freeBeside(row: HTMLElement): number {
  const tools = row.parentElement;
  const header = tools?.parentElement;
  if (!tools?.classList.contains('eb-tools') || !header?.classList.contains('eb-header')) return 0;
  if (header.dataset.layout === 'stacked' || tools.firstElementChild !== row) return 0;
  const crumbs = header.querySelector(':scope > .eb-crumbs');
  if (!crumbs) return 0;
  const { direction, columnGap } = getComputedStyle(header);
  const [place, mine] = [crumbs.getBoundingClientRect(), row.getBoundingClientRect()];
  const space = direction === 'rtl' ? place.left - mine.right : mine.left - place.right;
  return space - (Number.parseFloat(columnGap) || 0) - TAKEOVER_BREATH;
}
