// Where a link of the open page leads: into the application, to another page of the workspace, or out.
import { openExternalUrl } from '../reports/external-links.ts';
import { addressFromPage, previewUrlToFilePath, rootAppShell } from './frame-address.ts';

export interface PageLinkTargets {
  filePath: string;
  previewMode: boolean;
  onNavigate(filePath: string, options: { forcePreviewMode: boolean; fromInPageNav: true }): void;
  /** An address of the application's own. */
  onAppAddress(address: string): void;
}

/** `href` is the link as the page writes it. */
export function followPageLink(href: string, targets: PageLinkTargets): void {
  if (typeof href !== 'string' || href === '') return;
  const inApp = rootAppShell(href);
  const address = inApp ? null : addressFromPage(href, targets.filePath);
  const page = address && previewUrlToFilePath(address.href);
  if (inApp) targets.onAppAddress(inApp);
  else if (address && !page) void openExternalUrl(address.href);
  else if (page && page !== targets.filePath) {
    targets.onNavigate(page, { forcePreviewMode: targets.previewMode, fromInPageNav: true });
  }
}
