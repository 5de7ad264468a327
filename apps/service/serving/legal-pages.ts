// "/terms" and "/privacy", which the ways into the app name.
import { servicePage } from './choice-page.ts';

/** Null for another address. */
export function legalPage(pathname: string): Response | null {
  // Only own keys count: "toString", which every object inherits, gives null. The match is exact,
  // so "/terms/" finds nothing.
  const page = Object.hasOwn(PAGES, pathname) ? PAGES[pathname]! : null;
  // The words go in as HTML, unescaped: a "<" or "&" in `PAGES` has to be written as an entity.
  return page && servicePage(page.title, page.words.map((words) => `<p>${words}</p>`).join(''));
}

const PAGES: Record<string, { title: string; words: string[] }> = {
  '/terms': {
    title: 'Terms of service',
    words: [
      'This is the development service. It runs on this computer, for trying the app out.',
      'Everything in it is a sample. Use it as you like; there is no promise that it keeps anything.',
    ],
  },
  '/privacy': {
    title: 'Privacy policy',
    words: [
      'What you enter here stays in a folder on this computer. It is sent to nobody, not even by email.',
      'Delete the folder, and it is gone.',
    ],
  },
};
