// The teammate's mark as a tab's icon. While asks wait, its halves stand level, and a dot stands beside them.
import { BRAND } from '../../brand-mark.ts';

/** A data address. */
export function badgedFavicon(count: number): string {
  const { ink, paper, teal } = BRAND;
  const waits = count > 0;
  const theirs = waits ? 'M17 10a8 8 0 0 1 0 16Z' : 'M17 5a8 8 0 0 1 0 16Z';
  const dot = `<circle cx="26" cy="6" r="5" fill="${teal}" stroke="${paper}" stroke-width="2"/>`;
  const svg =
    '<svg xmlns="http://www.w3.org/2000/svg" width="32" height="32" viewBox="0 0 32 32">' +
    `<rect width="32" height="32" rx="7.04" fill="${ink}"/>` +
    `<path d="M15 10a8 8 0 0 0 0 16Z" fill="${paper}"/><path d="${theirs}" fill="${paper}"/>` +
    `${waits ? dot : ''}</svg>`;
  return `data:image/svg+xml,${encodeURIComponent(svg)}`;
}
