/**
 * What decides where the pages of a tab end, as one text: its sheet, its settings, and how high each of its blocks is. The
 * tab is laid out again only when this changes.
 */
export function pageLayoutKey(
  tab: HTMLElement,
  isChrome: (el: Element) => boolean,
  columnSplitAttr: string,
): string | null {
  // Columns are balanced by the layout itself, so nothing can be told without it.
  if (tab.querySelector(`[${columnSplitAttr}]`)) return null;
  const parts = [sheetKey(tab)];
  for (const block of tab.children as HTMLCollectionOf<HTMLElement>) {
    const height = block.offsetHeight;
    if (isChrome(block) || (!height && getComputedStyle(block).display === 'none')) continue;
    const endsPage = block.matches('hr[data-lx-break="page"]') ? '!' : '';
    parts.push(`${block.localName}.${block.className}.${height}${endsPage}`);
  }
  return parts.join('|');
}

/** The part of it that no text is: the sheet, the settings, and what stands on every page. */
export function sheetKey(tab: HTMLElement): string {
  const { paddingTop, paddingBottom, minHeight } = getComputedStyle(tab);
  const margins = tab.querySelectorAll(':scope > :is([data-lx-doc-header], [data-lx-doc-footer])');
  return [
    paddingTop,
    paddingBottom,
    minHeight,
    tab.clientWidth,
    settingsOf(tab.closest('[data-lx-doc]')),
    settingsOf(tab),
    ...Array.from(margins, ({ innerHTML }) => innerHTML),
  ].join('|');
}

function settingsOf(el: Element | null): string {
  const settings = [...(el?.attributes ?? [])].filter(({ name }) => name.startsWith('data-lx-'));
  return settings.map(({ name, value }) => `${name}=${value}`).join(';');
}
