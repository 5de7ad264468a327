// The public home asks for its first pages while its code is on the way. It does so from the day on which it is built: as long
// as there is no such screen, "/" is the app.
import type { Plugin, Rollup } from 'vite';
import { TOP_COUNT } from '../shared/service/feed.ts';
import { headScript } from './head-script.ts';

/** Its file's name: `app/feed/feed-screen.tsx`. */
const FEED = 'feed-screen';

export function hasFeed(bundle: Rollup.OutputBundle = {}): boolean {
  return Object.values(bundle).some((file) => file.type === 'chunk' && file.name === FEED);
}

export function feedAhead(): Plugin {
  return {
    name: 'feed-ahead',
    transformIndexHtml: {
      order: 'post',
      handler: (html, { bundle }) =>
        hasFeed(bundle) ? html.replace(/(?=<link\b)/, () => headScript(askForFeed, TOP_COUNT)) : html,
    },
  };
}

/** Runs in the head of the start page. The screen takes the answer if it asks the same. */
function askForFeed(count: number): void {
  const { hostname, pathname, search } = location;
  const isFeed = /^\/feed\/?$/.test(pathname) || (pathname === '/' && /^(?:\?utm_|$)/.test(search));
  // The workspace on this computer has none, and phones go to the app.
  if (!isFeed || hostname.includes('lxlocal') || 'LXNative' in window) return;
  let lang: string | null = null;
  try {
    lang = localStorage.getItem('veskarune_locale');
  } catch {
    // The browser's own language says it.
  }
  // Which other one the app would take needs its code.
  if (!lang && /^en\b/i.test(navigator.languages?.[0] ?? navigator.language)) lang = 'en';
  if (!lang) return;
  const query = new URLSearchParams({ type: 'all', limit: String(count), lang, onlyNativeLanguage: '1' });
  const list = fetch(`/api/v1/feed?${query}`).then((answer) => answer.json());
  list.catch(() => {});
  Object.assign(window, { __qzFeedPreload: { lang, list } });
}
