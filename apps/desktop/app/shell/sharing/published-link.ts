// The address under which a page is on the web: copied for others, or opened to look at.
import { leafOf, parentOf, segmentsOf } from '#shared/files/drive-path.ts';
import { showToast } from '../../core/kit/notices/notices.ts';
import { createLogger } from '../../core/log/logger.ts';
import { ask } from '../../core/service/ask.ts';
import { errText } from '../../core/service/network-error.ts';
import { translateStandalone as t } from '../../core/words/translate.ts';
import { activeWorkspace } from '../../core/workspace/active-workspace.ts';
import type { DriveItem } from '../../drive/model/drive-item.ts';
import { linkFromStatus, type PublishedLink, shareableUrl } from '../../exports/published-link.ts';
import { openFile } from '../open-page/open-file.ts';
import { folderNamed } from './folder-facts.ts';

const log = createLogger('published-link');

/** Of the open page. */
export async function copyPublishedLink(): Promise<void> {
  const path = openFile.get()?.filePath;
  try {
    const link = path && activeWorkspace.get() ? await linkOf(parentOf(path), leafOf(path)) : null;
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
export async function onViewLive({ path, type }: Pick<DriveItem, 'path' | 'type'>): Promise<void> {
  try {
    const url = await (type === 'folder' ? liveAddressOf(path) : publishedUrlOf(path));
    if (url) window.open(url, '_blank', 'noopener,noreferrer');
  } catch (error) {
    log.warn('view-live failed', errText(error, 'no reason given'));
  }
}

/** Where everybody finds a published folder, or a workspace's own site. Rejects when the service can't say. */
export async function liveAddressOf(folderPath: string): Promise<string | null> {
  return segmentsOf(folderPath).length ? (await linkOf(folderPath)).url : null;
}

/** Null for a file that isn't published. Rejects when the service can't say. */
export async function publishedUrlOf(filePath: string): Promise<string | null> {
  return (await linkOf(parentOf(filePath), leafOf(filePath))).url;
}

async function linkOf(folderPath: string, file?: string): Promise<PublishedLink> {
  const [workspace = '', ...below] = segmentsOf(folderPath);
  const folder = below.join('/');
  if (folder) {
    const route = 'GET /workspaces/:workspace/folders/:folder/publish/status';
    return linkFromStatus(await ask(route, folderNamed(folderPath, folder), { query: { file }, silent: true }));
  }
  const query = { file: file ?? 'index.html' };
  return linkFromStatus(
    await ask('GET /workspaces/:workspace/publish-root/file', { workspace }, { query, silent: true }),
  );
}

function complain(key: string): void {
  showToast(t(key), { kind: 'error', code: 'link_copy_failed' });
}
