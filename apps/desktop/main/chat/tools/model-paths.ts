// A model names files loosely. These find what it means, and say in words that it can go on with when there is nothing.
import { keyFromRel, LOCAL_WORKSPACE_SLUG, relFromKey } from '#shared/files/local-key.ts';
import type { LocalStore } from '../../workspace/local-store.ts';

const KINDS: Record<string, string> = {
  page: 'html htm',
  document: 'doc docx odt rtf',
  spreadsheet: 'xls xlsx ods numbers',
  presentation: 'ppt pptx odp key',
  picture: 'png jpg jpeg gif webp svg avif heic',
  video: 'mp4 mov webm m4v',
  audio: 'mp3 wav m4a ogg aac',
  PDF: 'pdf',
  text: 'txt md markdown csv tsv json xml yml yaml css js ts py sql',
};
const KIND_OF = new Map(
  Object.entries(KINDS).flatMap(([kind, endings]) =>
    endings.split(' ').map((ending) => [ending, kind] as const),
  ),
);

export function fileKind(name: string): string {
  return KIND_OF.get(/\.([^./]*)$/.exec(name)?.[1]?.toLowerCase() ?? '') ?? 'other';
}

/** Empty for the top of the workspace; null for what can be no path. */
export function localRel(given: unknown): string | null {
  const text = String(given ?? '')
    .trim()
    .replaceAll('\\', '/')
    .replace(/^\/+/, '')
    .replace(/\/+$/, '');
  if (text === LOCAL_WORKSPACE_SLUG) return '';
  const rel = text
    .replace(new RegExp(`^${LOCAL_WORKSPACE_SLUG}/`), '')
    .replace(/^(?:\.\/)+/, '')
    .replace(/\/{2,}/g, '/');
  if (!rel || rel === '.') return '';
  try {
    return relFromKey(keyFromRel(rel));
  } catch {
    return null;
  }
}

/** A folder or page that something can be built into. */
export async function resolveInto(
  store: LocalStore,
  given: unknown,
): Promise<{ path: string; kind: 'page' | 'folder' } | { error: string }> {
  const rel = localRel(given);
  const named = `"${String(given ?? '').slice(0, 160)}"`;
  const nothing = {
    error: `Nothing at ${named} can be changed by this person. List their files to find the folder or page, or omit \`into\` to make it new here.`,
  };
  if (!rel) return nothing;
  const kind = /\.html?$/i.test(rel) ? 'page' : 'folder';
  if (kind === 'folder' && /\.[a-z\d]{1,8}$/i.test(rel) && (await store.stat(rel))?.type !== 'folder')
    return {
      error: `"${rel}" is a ${fileKind(rel)} file, not a folder or a page. Pass the folder it is in, or a page.`,
    };
  const item = await store.stat(rel).catch(() => null);
  return item?.type === (kind === 'page' ? 'file' : 'folder') ? { path: store.keyOf(rel), kind } : nothing;
}
