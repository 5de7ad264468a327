// A model names files loosely. These find what it means, and say in words that it can go on with when there is nothing.
import { fileKind } from '#shared/files/file-kind.ts';
import { keyFromRel, relFromKey } from '#shared/files/local-key.ts';
import type { LocalStore } from '../../workspace/local-store.ts';

/** Empty for the top of the workspace; null for what can be no path, and for what whoever asks doesn't see. */
export function localRel(store: LocalStore, given: unknown): string | null {
  const rel = namedRel(store, given);
  try {
    return rel && store.relOf(store.keyOf(rel));
  } catch {
    return null;
  }
}

/** The same path whether or not they see what is there. Only to tell what is wrong with it. */
export function namedRel({ rules: { slug } }: LocalStore, given: unknown): string | null {
  const text = String(given ?? '')
    .trim()
    .replaceAll('\\', '/')
    .replace(/^\/+/, '')
    .replace(/(?<!\/)\/+$/, '');
  if (text === slug) return '';
  const rel = (text.startsWith(`${slug}/`) ? text.slice(slug.length + 1) : text)
    .replace(/^(?:\.\/)+/, '')
    .replace(/\/{2,}/g, '/');
  if (!rel || rel === '.') return '';
  try {
    // Also where the workspace shows some hidden folders, they aren't for a model.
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
  const rel = localRel(store, given);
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
