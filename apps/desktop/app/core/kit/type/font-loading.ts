// Font families that a page uses beyond the few that every computer has are loaded when they are first wanted.
import { FONT_SERVICE } from '../../settings.ts';

/** Adds a link to a style sheet once in the life of the page. */
export function injectStylesheet(address: string): void {
  if (requested.has(address)) return;
  requested.add(address);
  if (typeof document === 'undefined') return;
  const link = document.createElement('link');
  link.rel = 'stylesheet';
  link.href = address;
  link.setAttribute('data-veskarune-lazy-font', '1');
  document.head.append(link);
}

/** Asks the web-font service for a family once. */
export function ensureFontFamilyLoaded(family: string): void {
  if (!family || AT_HAND.has(family)) return;
  const name = family.trim().split(/\s+/).map(encodeURIComponent).join('+');
  if (name) injectStylesheet(`${FONT_SERVICE}/css2?family=${name}&display=swap`);
}

const AT_HAND = new Set(['Arial', 'Helvetica', 'Inter', 'JetBrains Mono']);
const requested = new Set<string>();
