// The address under which a page is on the web: copied for others, or opened to look at.
import { leafOf, segmentsOf } from '#shared/files/drive-path.ts';
import { extensionOf } from '#shared/files/file-kind.ts';
import { showToast } from '../../core/kit/notices/notices.ts';
import { createLogger } from '../../core/log/logger.ts';
import { apiFetch } from '../../core/service/api-client.ts';
import { errText } from '../../core/service/network-error.ts';
import { translateStandalone as t } from '../../core/words/translate.ts';
import { activeWorkspace } from '../../core/workspace/active-workspace.ts';
import { linkFromStatus, type PublishedLink, shareableUrl } from '../../exports/published-link.ts';
import { openFile } from '../open-page/open-file.ts';
import { folderRoute } from './folder-facts.ts';

const log = createLogger('published-link');

/** Of the open page. */
export async function copyPublishedLink(): Promise<void> {
  const path = openFile.get()?.filePath;
  try {
    const link = path && activeWorkspace.get() ? await linkOf(path) : null;
    if (!link?.url) return complain('toolbar.copyPublishedLink.notPublished');
    const isUnlisted = link.state === 'live' && link.visibility === 'unlisted';
    const { success } = await window.veskarune.clipboardWrite(shareableUrl(link.url, isUnlisted));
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
  return segmentsOf(path).length ? publishedUrlOf(path) : null;
}

/** Null for a file or folder that isn't published. Rejects when the service can't say. */
export async function publishedUrlOf(path: string): Promise<string | null> {
  return (await linkOf(path)).url;
}

async function linkOf(path: string): Promise<PublishedLink> {
  return linkFromStatus(await apiFetch('GET', statusRoute(path), undefined, { silent: true }));
}

function statusRoute(path: string): string {
  const [workspace = '', ...below] = segmentsOf(path);
  const file = extensionOf(leafOf(path)) ? leafOf(path) : '';
  const query = file && `?file=${encodeURIComponent(file)}`;
  const folder = (file ? below.slice(0, -1) : below).join('/');
  if (folder) return `${folderRoute(path, folder)}/publish/status${query}`;
  return `/workspaces/${encodeURIComponent(workspace)}/publish-root/file${query || '?file=index.html'}`;
}

function complain(key: string): void {
  showToast(t(key), { kind: 'error', code: 'link_copy_failed' });
}
