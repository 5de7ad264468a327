// Asks the service whether people have answered a page's forms and quizzes.
import { isLocalContext } from '../../core/host/host.ts';
import { apiFetch } from '../../core/service/api-client.ts';
import { statusOf } from '../../core/service/network-error.ts';
import { openFile, openFileText } from '../open-page/open-file.ts';
import { resolveSourcePage } from './source-page.ts';

export interface ResponsesCheck {
  /** The service has answered. */
  ok: boolean;
  hasData: boolean;
  canCollect: boolean;
  /** The person may not see this page's answers. */
  denied?: true;
  /** The folder around the page, when other pages in it have answers. */
  folder: AnsweredFolder | null;
  schemaContract: string | null;
  capturePages: readonly unknown[];
}

export interface AnsweredFolder {
  id: string;
  publicId?: string;
  name?: string;
}

const NOT_KNOWN: ResponsesCheck = {
  ok: false,
  hasData: false,
  canCollect: false,
  folder: null,
  schemaContract: null,
  capturePages: [],
};

/** Never fails. */
export async function checkCollectedDataNow(
  path: string,
  { withFolderFallback = false } = {},
): Promise<ResponsesCheck> {
  const page = await resolveSourcePage(path);
  if (!page) return NOT_KNOWN;
  const question = { writeKeys: writeKeysOf(path), ...(withFolderFallback && { withFolderFallback }) };
  try {
    const route = `/pages/${encodeURIComponent(page.id)}/responses/collected-data`;
    return checkOf((await apiFetch<Answer | null>('POST', route, question, { credentials: 'include' })) ?? {});
  } catch (error) {
    return statusOf(error) === 403 ? { ...NOT_KNOWN, denied: true } : NOT_KNOWN;
  }
}

/** Has the service make the place where the page's answers are kept, unless it is there. Never fails. */
export async function ensureDataset(path: string): Promise<void> {
  if (isLocalContext()) return;
  const page = await resolveSourcePage(path);
  if (!page) return;
  const route = `/pages/${encodeURIComponent(page.id)}/ensure-dataset`;
  await apiFetch('POST', route, {}, { credentials: 'include', silent: true }).catch(() => {});
}

/** The open page may hold keys that aren't saved yet. They go with no other page. */
function writeKeysOf(path: string): string[] {
  if (openFile.get()?.filePath !== path) return [];
  return [...openFileText().matchAll(/writeKey\s*:\s*["']([\w-]{8,})["']/g)].map(([, key]) => key!);
}

type Answer = Partial<Record<keyof ResponsesCheck, unknown>>;

function checkOf({ hasData, canCollect, folder, schemaContract, capturePages }: Answer): ResponsesCheck {
  const folderId = (folder as Partial<AnsweredFolder> | null | undefined)?.id;
  return {
    ok: true,
    hasData: Boolean(hasData),
    canCollect: Boolean(canCollect ?? hasData),
    folder: typeof folderId === 'string' && folderId ? (folder as AnsweredFolder) : null,
    schemaContract: typeof schemaContract === 'string' ? schemaContract : null,
    capturePages: Array.isArray(capturePages) ? capturePages : [],
  };
}
