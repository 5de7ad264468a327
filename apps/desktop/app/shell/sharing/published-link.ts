// The address under which a page is on the web: copied for others, or opened to look at.
import { leafOf, segmentsOf } from '#shared/files/drive-path.ts';
import { extensionOf } from '#shared/files/file-kind.ts';
import { isDesktopAppPage } from '#shared/shell/local-hosts.ts';
import { showToast } from '../../core/kit/notices/notices.ts';
import { createLogger } from '../../core/log/logger.ts';
import { apiFetch } from '../../core/service/api-client.ts';
import { errText } from '../../core/service/network-error.ts';
import { translateStandalone as t } from '../../core/words/translate.ts';
import { activeWorkspace } from '../../core/workspace/active-workspace.ts';
import { buildPublicUrl } from '../../exports/public-address.ts';
import { linkFromStatus } from '../../exports/published-link.ts';
import { openFile } from '../open-page/open-file.ts';
import { folderRoute } from './folder-facts.ts';

const log = createLogger('published-link');

/** Of the open page. */
export async function copyPublishedLink(): Promise<void> {
  const path = openFile.get()?.filePath;
  try {
    const url = path && activeWorkspace.get() && (await publishedUrlOf(path));
    if (!url) return complain('toolbar.copyPublishedLink.notPublished');
    const { success } = await window.veskarune.clipboardWrite(url);
    if (!success) throw new Error('The clipboard refused it');
    showToast(t('toolbar.copyPublishedLink.success'), { kind: 'success' });
  } catch (error) {
    log.error('copy-link failed', errText(error, 'no reason given'));
    complain('toolbar.copyPublishedLink.failed');
  }
}

/** Opens a published item of the drive as everybody sees it. */
export async function onViewLive({ path }: { path: string }): Promise<void> {
  try {
    const url = await liveAddressOf(path);
    if (url) window.open(url, '_blank', 'noopener,noreferrer');
  } catch (error) {
    log.warn('view-live failed', errText(error, 'no reason given'));
  }
}

/** Where everybody finds a published item of the drive. Rejects when the service can't say. */
export async function liveAddressOf(path: string): Promise<string | null> {
  const [workspaceSlug, ...below] = segmentsOf(path);
  if (!workspaceSlug) return null;
  // The host of a desktop window is this computer's: only the service knows where its sites are.
  if (isDesktopAppPage(location)) return publishedUrlOf(mainPageOf(path));
  return buildPublicUrl({ workspaceSlug, folderSlug: below.slice(0, -1).join('/'), pathTail: below.at(-1) });
}

/** Null for a file that isn't published. Rejects when the service can't say. */
export async function publishedUrlOf(path: string): Promise<string | null> {
  const [workspace = '', ...folders] = segmentsOf(path).slice(0, -1);
  const route = `${folderRoute(path, folders.join('/') || workspace)}/publish/status`;
  const address = `${route}?file=${encodeURIComponent(leafOf(path))}`;
  return linkFromStatus(await apiFetch('GET', address, undefined, { silent: true })).url;
}

function mainPageOf(path: string): string {
  return extensionOf(leafOf(path)) ? path : `${path}/index.html`;
}

function complain(key: string): void {
  showToast(t(key), { kind: 'error', code: 'link_copy_failed' });
}
