// The service knows what lies in the drive by ids, too, and these outlive the names: while a window is cut off, a file can get another name,
// and another file its old one.
import { type AnswerOf, ask } from '../../core/service/ask.ts';
import { statusOf } from '../../core/service/network-error.ts';

const STORAGE_PREFIX = /^~\/veskarune\//;

/** The drive path of a page; null when it has none. Rejects when the service can't say. */
export async function filePathOfPage(pageId: string): Promise<string | null> {
  const page = await ask('GET /pages/*', { rest: pageId }, { credentials: 'include', silent: true });
  const filePath: unknown = page?.filePath;
  return (typeof filePath === 'string' && filePath.replace(STORAGE_PREFIX, '')) || null;
}

/**
 * Where a page or text is by now, whatever has its old name; null when it is gone. Without an answer, it is taken to be where it was.
 */
export async function pathByNow(page: { filePath: string; lastingId?: string }): Promise<string | null> {
  const { filePath, lastingId } = page;
  if (!lastingId) return filePath;
  try {
    return (await filePathOfPage(lastingId)) ?? filePath;
  } catch (error) {
    return statusOf(error) === 404 ? null : filePath;
  }
}

/** The ids of a page or text. Fails where the service knows none, and without an answer. */
export function idsOf(filePath: string): Promise<AnswerOf<'GET /pages/resolve'>> {
  return ask('GET /pages/resolve', {}, { query: { filePath }, silent: true });
}

/** What leads to the file also when it gets another name. Undefined where nobody knows. */
export async function lastingIdOf(filePath: string): Promise<string | undefined> {
  const ids = await idsOf(filePath).catch(() => null);
  return ids?.lastingId;
}
