// The tab's icon tells that asks wait, also while another tab is in front. Its title is the page's own and stays.
import { badgedFavicon } from './favicon.ts';

export interface TabBadge {
  /** The tab's own icons. Browsers take only those that say that they are. */
  own: { link: HTMLLinkElement; rel: string }[];
}

export function applyTabBadge(page: Document, count: number, kept: TabBadge | null): TabBadge {
  const badge = page.head.querySelector<HTMLLinkElement>('link[data-tm-badge]') ?? page.createElement('link');
  const icons = page.head.querySelectorAll<HTMLLinkElement>('link[rel~="icon"]:not([data-tm-badge])');
  const own = [...(kept?.own ?? []), ...[...icons].map((link) => ({ link, rel: link.rel }))];
  for (const { link } of own) link.rel = 'tab-icon';
  badge.rel = 'icon';
  badge.type = 'image/svg+xml';
  badge.dataset.tmBadge = '';
  badge.href = badgedFavicon(count);
  if (!badge.isConnected) page.head.append(badge);
  return { own };
}

export function clearTabBadge(page: Document, kept: TabBadge | null): void {
  page.head.querySelector('link[data-tm-badge]')?.remove();
  for (const { link, rel } of kept?.own ?? []) link.rel = rel;
}
