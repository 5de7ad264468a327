// The address under which a page is on the web: copied for others, or opened to look at.
import { leafOf, segmentsOf } from '#shared/files/drive-path.ts';
import { extensionOf } from '#shared/files/file-kind.ts';
import { showToast } from '../../core/kit/notices/notices.ts';
import { createLogger } from '../../core/log/logger.ts';
import { ask } from '../../core/service/ask.ts';
import { errText } from '../../core/service/network-error.ts';
import { translateStandalone as t } from '../../core/words/translate.ts';
import { activeWorkspace } from '../../core/workspace/active-workspace.ts';
import { linkFromStatus, type PublishedLink, shareableUrl } from '../../exports/published-link.ts';
import { openFile } from '../open-page/open-file.ts';
import { folderNamed } from './folder-facts.ts';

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
  const [workspace = '', ...below] = segmentsOf(path);
  const file = extensionOf(leafOf(path)) ? leafOf(path) : undefined;
  const folder = (file ? below.slice(0, -1) : below).join('/');
  if (folder) {
    const route = 'GET /workspaces/:workspace/folders/:folder/publish/status';
    return linkFromStatus(await ask(route, folderNamed(path, folder), { query: { file }, silent: true }));
  }
  const query = { file: file ?? 'index.html' };
  return linkFromStatus(
    await ask('GET /workspaces/:workspace/publish-root/file', { workspace }, { query, silent: true }),
  );
}

function complain(key: string): void {
  showToast(t(key), { kind: 'error', code: 'link_copy_failed' });
}
