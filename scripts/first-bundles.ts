// What the first screen loads: the shell, and the one of two screens that a window opens on. Each comes in few files,
// and the start page fetches both at once. What stands around them follows in one more, and so do the screens that a window
// loads ahead.
import { dirname, join } from 'node:path';
import type { Plugin } from 'vite';
import { beginPage } from '../apps/desktop/app/editor/frame/begin-page.ts';
import { FEATURES, SANDBOX } from '../apps/desktop/app/editor/frame/frame-rights.ts';
import { FRAME_ADDRESS_HEADER } from '../shared/shell/local-hosts.ts';
import { hasFeed } from './feed-ahead.ts';
import { headScript } from './head-script.ts';

/**
 * By itself the bundler makes a file of every piece that some screens share: dozens that the start would wait for. The
 * parts of a first screen are what it has in common with screens that open without it.
 */
const BUNDLES = [
  'react',
  'shell',
  'first-screens',
  'drive-site-parts',
  'site-parts',
  'drive-parts',
  'page-parts',
  'drive-screen',
  'editor-screen',
  'merging',
  'quick-open',
  'around-screens',
  'ahead-parts',
  'ahead-screens',
];

/**
 * What a press on the teammate's door waits for, in the order in which it is run. While nobody does anything, each is run by
 * itself: `TEAMMATE` in `app/ahead.ts`. The readers of asks know the letters of many languages.
 */
const TEAMMATE_BUNDLES = [
  'sodium',
  'sync-client',
  'teammate-parts',
  'sealing-parts',
  ...['ask-lexicons', 'ask-families', 'ask-times', 'ask-readers'],
  'teammate-screen',
];

/** With the small files by which the app asks for them. */
const TEAMMATE_FILES = [...TEAMMATE_BUNDLES, 'teammate-place', 'web-host', 'unlock-key'];

/** What draws all screens, with the file of ours that begins it. */
const REACT = /\/node_modules\/(?:react|react-dom|scheduler)\/|\/react-root\.ts$/;

/** All of an open page. */
const PAGE = ['/editor-screen.tsx', '/install-open-page.ts', '/header/page-header.tsx'];

/** What comes right after the first screen, whichever it is. */
const AROUND = ['/rail/sidebar.tsx', '/around-screens.tsx', '/people-overlays.tsx', '/ai-runs/page-ai.tsx'];

/** What brings an open page together with changes of its file. Alone, that is no part of the large libraries of those who write with others. */
const MERGING = ['/changes/merged-page.ts'];

/** Ctrl+O opens a file as soon as a page is there, and waits for nothing that stands around it. */
const QUICK_OPEN = ['/find/quick-open.tsx'];

/** What a window loads ahead once it is idle: `app/ahead.ts` names them. */
const AHEAD = [
  ...['/ai-folder-panel.tsx', '/new-item-host.tsx', '/templates-screen.tsx', '/kit-picker-screen.tsx'],
  ...['/sharing/share-screens.tsx', '/publish-screen.tsx', '/media-gallery-screen.tsx'],
  '/workspace-settings-screen.tsx',
];

/** All of the teammate's screen. */
const TEAMMATE = [
  ...['/teammate/teammate-place.tsx', '/teammate/hosts/web-host.ts'],
  '/devices/passkeys/unlock-key.ts',
];
/** The files that begin the other bundles of the teammate's screen. */
const BEFORE_TEAMMATE: Readonly<Record<string, string>> = {
  sodium: '/crypto/sodium.ts',
  'sync-client': '/sync/sync-client.ts',
  'ask-lexicons': '/asks/words/lexicons.ts',
  'ask-families': '/asks/families/all-families.ts',
  'ask-times': '/asks/time/read-when.ts',
  'ask-readers': '/asks/request/parse-request-v2.ts',
};
/** Nobody else leads there. */
const OF_TEAMMATE = /\/(?:app\/(?:shell\/)?teammate|shared\/asks|kit-page)\//;

/** Whose lazy parts show by themselves, or at an address of their own. */
const LEAD_ON = [
  ...['/app/screens.ts', '/app/outer-screens.tsx', '/shell/app.tsx', '/drive-screen.tsx', '/editor-screen.tsx'],
  '/open-page/page-bars.tsx',
  ...['/account-button.tsx', '/around-screens.tsx', '/people-overlays.tsx'],
];

/**
 * What the public pages need. Whatever of it the app has, too, lies where both look first, so that they need no screen of the
 * app.
 */
const PUBLIC = [
  '/marketing/frame/marketing-shell.tsx',
  '/counting/install-counting.ts',
  '/feed/feed-screen.tsx',
];

/** Which of them holds a file. */
let bundles = new Map<string, string>();

/** Their texts are written so that a browser reads them fast. */
export const FIRST_BUNDLES: readonly string[] = BUNDLES;

/** A file draws those that it imports along, so the ones that everything needs are taken first. */
export const BUNDLE_GROUPS = [...BUNDLES, ...TEAMMATE_BUNDLES].map((name, place, { length }) => ({
  name,
  test: (id: string) => bundles.get(id) === name,
  priority: length - place,
}));

/** Finds out what belongs to which of them. */
export function bundleFirstScreens(): Plugin {
  return {
    name: 'bundle-first-screens',
    renderStart() {
      const all = [...this.getModuleIds()];
      const entry = (file: string): string => all.find((id) => id.endsWith(file))!;
      // Asked thousands of times, and the bundler answers slowly.
      const imports = new Map<string, readonly string[]>();
      const importsOf = (id: string): readonly string[] => {
        const known = imports.get(id);
        if (known) return known;
        const { code, importedIds = [] } = this.getModuleInfo(id) ?? {};
        const found = importedIds.flatMap((next) =>
          next.endsWith(ALL_ICONS)
            ? iconsNamedIn(code ?? '', next, this.getModuleInfo(next)?.code ?? '')
            : next,
        );
        imports.set(id, found);
        return found;
      };
      const screensOf = (id: string): readonly string[] => this.getModuleInfo(id)?.dynamicallyImportedIds ?? [];
      // The two scripts of the start page.
      const start = reached(['/app/start.tsx', '/standalone/ad-tag.ts'].map(entry), importsOf);
      // Half a megabyte, and nothing runs until it is compiled. One import of a mere name brings it in.
      const heavy = [...start].find((id) => id.includes('/libsodium'));
      if (heavy) throw new Error(`The first screen would wait for ${heavy}`);
      const [drive, page] = [['/drive-screen.tsx'], PAGE].map((files) => {
        const screen = files.map(entry);
        const needed = reached(screen, importsOf);
        const without = reached(start, (id) =>
          [...importsOf(id), ...screensOf(id)].filter((next) => !screen.includes(next)),
        );
        return { has: (id: string) => needed.has(id), shares: (id: string) => without.has(id) };
      });
      const around = reached(AROUND.map(entry), importsOf);
      const merging = reached(MERGING.map(entry), importsOf);
      const quickOpen = reached(QUICK_OPEN.map(entry), importsOf);
      const ahead = reached(AHEAD.map(entry), importsOf);
      const teammate = reached(TEAMMATE.map(entry), importsOf);
      // Neither what shows a moment later nor a screen that somebody comes to by a link waits for those.
      const others = reached(LEAD_ON.map(entry).flatMap(screensOf), importsOf);
      const site = reached(
        all.filter((id) => PUBLIC.some((file) => id.endsWith(file))),
        importsOf,
      );
      bundles = new Map();
      for (const id of all) {
        if (REACT.test(id)) bundles.set(id, 'react');
        else if (start.has(id)) bundles.set(id, 'shell');
        else if (page!.has(id) && (drive!.has(id) || site.has(id))) bundles.set(id, 'first-screens');
        else if (drive!.has(id) && site.has(id)) bundles.set(id, 'drive-site-parts');
        else if (site.has(id) && [around, ahead, teammate].some((screens) => screens.has(id)))
          bundles.set(id, 'site-parts');
        else if (drive!.has(id)) bundles.set(id, drive!.shares(id) ? 'drive-parts' : 'drive-screen');
        else if (page!.has(id)) bundles.set(id, page!.shares(id) ? 'page-parts' : 'editor-screen');
        else if (merging.has(id)) bundles.set(id, 'merging');
        else if (quickOpen.has(id)) bundles.set(id, 'quick-open');
        else if (around.has(id)) bundles.set(id, 'around-screens');
        else if (ahead.has(id)) bundles.set(id, others.has(id) ? 'ahead-parts' : 'ahead-screens');
      }
      const elsewhere = reached(start, (id) => [
        ...importsOf(id),
        ...screensOf(id).filter((next) => !OF_TEAMMATE.test(next)),
      ]);
      // The sign-in page and the menus have some of these parts, too, and wait for nothing that seals.
      const seals = (id: string): boolean => reached([id], importsOf).has(entry(BEFORE_TEAMMATE.sodium!));
      for (const name of TEAMMATE_BUNDLES) {
        const first = BEFORE_TEAMMATE[name];
        const whole = first ? reached([entry(first)], importsOf) : teammate;
        for (const id of name.endsWith('-parts') ? whole.intersection(elsewhere) : whole) {
          if (!bundles.has(id) && !(name === 'teammate-parts' && seals(id))) bundles.set(id, name);
        }
      }
      const ofStaff = [...bundles.keys()].find((id) => id.includes('/app/admin/'));
      if (ofStaff) throw new Error(`Everybody would load the staff’s ${ofStaff}`);
    },
  };
}

/** Everything that the steps lead to, the beginning included. */
function reached(from: Iterable<string>, next: (id: string) => readonly string[]): Set<string> {
  const found = new Set(from);
  for (const id of found) for (const one of next(id)) found.add(one);
  return found;
}

const ALL_ICONS = '/lucide-react.mjs';

/** The package's list leads to every icon of every screen. The start needs those that its own files name. */
function iconsNamedIn(code: string, list: string, listed: string): string[] {
  const names = [...code.matchAll(/import\s*\{([^}]*)\}\s*from\s*["']lucide-react["']/g)]
    .flatMap(([, inside]) => inside!.split(','))
    .map((name) => name.trim().split(' ')[0]!)
    .filter(Boolean);
  return names.map((name) => {
    const file = new RegExp(`\\bdefault as ${name}\\b[^}]*\\} from '([^']+)'`).exec(listed)?.[1];
    if (!file) throw new Error(`lucide-react has no icon ${name}`);
    return join(dirname(list), file);
  });
}

/** The screen that a window opens on comes along with the shell, not after it: a page, the chat, the teammate, or else the drive. */
export function firstScreenAhead(): Plugin {
  return {
    name: 'first-screen-ahead',
    transformIndexHtml: {
      order: 'post',
      handler(html, { bundle = {} }) {
        const filesOf = (...names: string[]): string[] =>
          Object.values(bundle).flatMap((file) =>
            file.type === 'chunk' && ['first-screens', ...names].includes(file.name)
              ? [file.fileName, ...(file.viteMetadata?.importedCss ?? [])]
              : [],
          );
        const screens = {
          page: filesOf('page-parts', 'editor-screen', 'page-header', 'page-copy', 'install-open-page'),
          drive: filesOf('drive-site-parts', 'drive-parts', 'drive-screen'),
          chat: filesOf(
            ...['site-parts', 'drive-site-parts', 'drive-parts', 'page-parts', 'merging', 'quick-open'],
            ...['around-screens', 'chat-screen'],
          ),
          teammate: filesOf(
            ...['site-parts', 'drive-site-parts', 'drive-parts', 'page-parts', 'merging', 'quick-open'],
            ...['around-screens', ...TEAMMATE_FILES],
          ),
        };
        // For `app/ahead.ts`.
        const teammate = filesOf(...TEAMMATE_FILES).filter((file) => file.endsWith('.js'));
        // Behind a stylesheet, the browser would hold the scripts back until that has come.
        const scripts =
          `<meta name="lx-teammate-files" content="${teammate.join(' ')}" />\n    ` +
          headScript(beginPage, SANDBOX, FEATURES, FRAME_ADDRESS_HEADER) +
          headScript(fetchFirstScreen, screens, hasFeed(bundle));
        return html.replace(/(?=<link\b)/, () => scripts);
      },
    },
  };
}

/** Runs in the head of the start page. What stands in place of the app needs nothing of it. */
function fetchFirstScreen(
  files: Record<'page' | 'drive' | 'chat' | 'teammate', string[]>,
  isHomePublic: boolean,
): void {
  const { pathname, search } = location;
  const isTeammate = /^\/(?:teammate|tiravel)(?:\/|$)/.test(pathname);
  const isApp = isTeammate || /^\/app(?:\/|$)/.test(pathname) || (pathname === '/' && !isHomePublic);
  if (!isApp) return;
  const isPage = /^\/app\/[^/]+\/[^/]/.test(pathname);
  let isChat = !isPage && /[?&]view=chat\b/.test(search);
  try {
    // Whoever has the chat lands in it; `follow-feature.ts` keeps whether they do.
    isChat ||= /^\/app\/?$/.test(pathname) && /"on":true/.test(localStorage.getItem('lx_chat_feature') ?? '');
  } catch {
    // Then the drive is as good a guess.
  }
  for (const file of files[isTeammate ? 'teammate' : isPage ? 'page' : isChat ? 'chat' : 'drive']) {
    const link = document.createElement('link');
    const kind = file.endsWith('.css') ? { rel: 'preload', as: 'style' } : { rel: 'modulepreload' };
    document.head.append(Object.assign(link, kind, { crossOrigin: '', href: `/${file}` }));
  }
}
