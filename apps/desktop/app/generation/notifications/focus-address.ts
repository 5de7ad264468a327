// The address that a notification about a file opens, and the name under which it speaks of that file.
import { decoded } from '#shared/text/decoded.ts';
import { API_ORIGIN } from '../../core/settings.ts';

/** Undefined for a path that names no file. */
export function buildGenFocusUrl(filePath: string): string | undefined {
  const path = filePath.replace(/^~\/(?:veskarune\/)?/, '');
  const segments = path.split('/').filter(Boolean);
  return segments.length > 0 ? `/app/${segments.map(encodeURIComponent).join('/')}` : undefined;
}

/** The workspace path that the address opens. Older ones carry it in their query. Empty for any other address. */
export function readFocusPath(address: string): string {
  try {
    const origin = typeof location === 'undefined' || location.origin === 'null' ? API_ORIGIN : location.origin;
    const { pathname, searchParams } = new URL(address, origin || 'http://localhost');
    const named = searchParams.get('file');
    if (named) return decoded(named);
    if (!pathname.startsWith('/app/')) return '';
    return pathname.slice('/app/'.length).split('/').filter(Boolean).map(decoded).join('/');
  } catch {
    return '';
  }
}

/** A page that only stands for its folder goes by the folder's name. */
export function deriveGenName(filePath: string): string | null {
  const segments = filePath.split('/').filter(Boolean);
  const name = (segments.at(-1) ?? '').replace(/\.html?$/i, '').trim();
  const folder = segments.at(-2);
  if (folder !== undefined && (!name || name.toLowerCase() === 'index')) return folder.trim() || null;
  return name || null;
}
