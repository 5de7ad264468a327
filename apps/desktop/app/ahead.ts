// What a window gets ready once its first screen stands, so that whatever the person opens next has its code here, also without
// a connection. It comes after that screen itself: another line here keeps nobody waiting.
import { loadCrashReport } from './core/boot/crash.tsx';
import { readAhead, warmUpAtRest, warmUpWhenIdle } from './core/boot/warm-up.ts';
import { loadScreen } from './core/host/lazy-named.ts';
import { keepFrameWaiting } from './editor/frame/waiting-frame.ts';
import { OVERLAYS, type OverlayScreenName } from './overlays.ts';
import { loadPageHeader } from './shell/header/shell-header.tsx';
import { loadAccountMenu } from './shell/session/account-button.tsx';
import { loadSignInPage } from './shell/session/entrance.tsx';
import { teammateOffered } from './shell/teammate/teammate-flag.ts';

/** People can sign out without a connection, too. */
const SCREENS = [
  () => import('./shell/open-page/editor-screen.tsx'),
  loadPageHeader,
  () => import('#shared/page/dom/carried-operation.ts'),
  () => import('./shell/ai-runs/page-ai.tsx'),
  () => import('./editor/find/find-bar.tsx'),
  () => import('./editor/menus/menu-search.tsx'),
  () => import('./toolbars/insert/palette-sheet.tsx'),
  () => import('./shell/files/drive-screen.tsx'),
  () => import('./drive/browser/pick-sheet.tsx'),
  () => import('./shell/rail/sidebar.tsx'),
  loadAccountMenu,
  loadSignInPage,
];

/** Creating leads to these. */
const NAMES: readonly OverlayScreenName[] = [
  ...(['aiFolder', 'newItem', 'templates', 'kitPicker', 'share', 'publish'] as const),
  ...(['publishWorkspaceRoot', 'sharePublished', 'mediaGallery', 'wsSettings'] as const),
];

/**
 * Only for those who have the teammate. What it reads asks with takes long to run for the first time: together with its screen it
 * would hold up the window, so it comes before that, in pieces.
 */
const TEAMMATE = [
  () => import('#shared/asks/words/lexicons.ts'),
  () => import('#shared/asks/families/all-families.ts'),
  () => import('#shared/asks/time/read-when.ts'),
  () => import('#shared/asks/request/parse-request.ts'),
  () => import('#shared/asks/request/parse-request-v2.ts'),
  () => import('#shared/crypto/sodium.ts'),
  () => import('./shell/teammate/teammate-place.tsx'),
  async () => (await import('./teammate/hosts/host-here.ts')).loadWebHost(),
];

export function fetchAhead(): void {
  const overlays = NAMES.map((name) => () => loadScreen(OVERLAYS[name]!));
  void warmUpWhenIdle([loadCrashReport, keepFrameWaiting, ...SCREENS, ...overlays]);
  // Whoever presses its door before it has run waits only for that.
  void readAhead('lx-teammate-files', teammateOffered());
  void warmUpAtRest(TEAMMATE, teammateOffered());
}
