// An attached document or spreadsheet is opened as a page, which is made beside it the first time. It stays that page, with all that
// is written in it, also where it is saved into Files.
import type { ChatArtifact } from '#shared/chat/chat-thread.ts';
import { extensionOf } from '#shared/files/file-kind.ts';
import { showToast } from '../../core/kit/notices/notices.ts';
import { createLogger } from '../../core/log/logger.ts';
import { translateStandalone as t } from '../../core/words/translate.ts';
import { convertToSheetPage } from '../../drive/viewer/convert-file.ts';
import { probeFile } from '../../drive/viewer/probe-file.ts';
import { convertDocxToDocPage } from '../../generation/convert/convert-docx.ts';
import { chatApi } from '../client/chat-api.ts';
import { type OpenThread, putArtifact } from '../store/chat-store.ts';

export interface OpeningAsPage {
  /** The conversation that is open. */
  thread: OpenThread | null;
  onOpenPage(path: string): void;
  /** Shows the file itself instead. */
  onShowFile(artifact: ChatArtifact): void;
}

const SHEETS = ['csv', 'tsv', 'xlsx', 'xls'];
const FIRST_ROWS = /^ \(first [\d,]+ rows\)\.html$/;

const log = createLogger('chat');
let isOpening = false;

export function opensAsPage({ name }: Pick<ChatArtifact, 'name'>): boolean {
  return ['docx', ...SHEETS].includes(extensionOf(name).toLowerCase());
}

/** One at a time. */
export async function openAttachmentAsPage(artifact: ChatArtifact, host: OpeningAsPage): Promise<void> {
  if (isOpening) return;
  isOpening = true;
  try {
    const page = (await itsPage(artifact, host.thread)) ?? (await makePage(artifact, host.thread));
    host.onOpenPage(page);
  } catch (error) {
    const { message } = error as Error;
    log.warn('[chat-doc] open as doc failed', String(error).slice(0, 120));
    showToast(message || t('chat.art.openDocFailed'), { kind: 'error', code: 'open_as_page' });
    host.onShowFile(artifact);
  } finally {
    isOpening = false;
  }
}

async function itsPage({ id }: ChatArtifact, thread: OpenThread | null): Promise<string | undefined> {
  const made = thread?.artifacts.findLast(({ madeOf }) => madeOf === id);
  const page = made && (made.openPath ?? made.path);
  // Another one is made only where it has gone for good: without a connection it may be there all the same.
  return page && (await probeFile(page)).status !== 404 ? page : undefined;
}

async function makePage(artifact: ChatArtifact, thread: OpenThread | null): Promise<string> {
  // What was attached lies where no page can be made: a copy stands in for it.
  const path = artifact.kind === 'upload' ? (await chatApi.copyArtifact(artifact.id)).path : artifact.path;
  const page = (await madeBefore(path, thread)) ?? (await convert(path));
  await record(page, artifact, thread);
  return page;
}

/** The page of a long table names the rows that it has. */
async function madeBefore(path: string, thread: OpenThread | null): Promise<string | undefined> {
  const stem = path.replace(/\.[^./]+$/, '');
  const ofFirstRows = (thread?.artifacts ?? [])
    .map((artifact) => artifact.openPath ?? artifact.path)
    .filter((page) => page.startsWith(stem) && FIRST_ROWS.test(page.slice(stem.length)));
  for (const page of [`${stem}.html`, ...ofFirstRows]) if ((await probeFile(page)).ok) return page;
  return undefined;
}

function convert(path: string): Promise<string> {
  return SHEETS.includes(extensionOf(path).toLowerCase())
    ? convertToSheetPage(path)
    : convertDocxToDocPage(path);
}

async function record(page: string, { id, name }: ChatArtifact, thread: OpenThread | null): Promise<void> {
  const isKnown = thread?.artifacts.some(
    ({ kind, path, openPath }) => kind === 'page' && [path, openPath].includes(page),
  );
  if (!thread || isKnown) return;
  try {
    const title = name.replace(/\.(?:docx|csv|tsv|xlsx?)$/i, '');
    const { artifact } = await chatApi.recordPage(thread.id, {
      folderPath: page,
      openPath: page,
      title,
      madeOf: id,
    });
    putArtifact(thread.id, artifact);
  } catch (error) {
    log.warn('[chat-doc] record doc failed', String(error).slice(0, 120));
  }
}
