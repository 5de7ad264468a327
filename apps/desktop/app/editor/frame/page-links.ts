// Where a link of the open page leads: into the application, to another page of the workspace, or out.
import { openExternalUrl } from '../reports/external-links.ts';
import { addressFromPage, previewUrlToFilePath, rootAppShell } from './frame-address.ts';
import { ifPressed } from './pressed-in-page.ts';

export interface PageLinkTargets {
  filePath: string;
  previewMode: boolean;
  /** `at` is the address by which the page was named, with its query and the place in it. */
  onNavigate(filePath: string, options: { forcePreviewMode: boolean; fromInPageNav: true; at?: string }): void;
  /** An address of the application's own. */
  onAppAddress(address: string): void;
}

/** `href` is the link as the page writes it; `onPlace` gets one that leads to the open page itself. */
export function followPageLink(
  href: string,
  targets: PageLinkTargets & { onPlace(address: string): void },
): void {
  if (typeof href !== 'string' || href === '') return;
  const inApp = rootAppShell(href);
  const address = inApp ? null : addressFromPage(href, targets.filePath);
  const page = address && previewUrlToFilePath(address.href);
  if (inApp || !page) {
    ifPressed(() => {
      if (isSameAsLast()) return;
      if (inApp) targets.onAppAddress(inApp);
      else if (address) void openExternalUrl(address.href);
    });
  } else if (page !== targets.filePath) {
    const options = { forcePreviewMode: targets.previewMode, fromInPageNav: true } as const;
    targets.onNavigate(page, { ...options, at: address!.href });
  } else {
    targets.onPlace(address!.href);
  }
}

/**
 * Whether the press has led somewhere already. A page's own scripts can say the same as its links: they would open window after window.
 */
function isSameAsLast(): boolean {
  const now = performance.now();
  if (now - followedAt < APART_MS) return true;
  followedAt = now;
  return false;
}

let followedAt = Number.NEGATIVE_INFINITY;

/** One press counts for some seconds. */
const APART_MS = 500;
