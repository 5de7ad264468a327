// Addresses of an app that was loaded from files: its pictures resolve to places on the disk, and belong to the service
// or to the app's own folder.

export interface FileUrlParts {
  /** Decoded, without the drive letter. */
  path: string;
  /** As it stands in the address, without the drive letter; "/" when nothing is left. */
  encoded: string;
  /** In upper case; empty without one. */
  drive: string;
  search: string;
  hash: string;
}

/** Null for anything that is no readable address of a file on this computer. */
export function fileUrlPath(address: string): FileUrlParts | null {
  if (!address.startsWith('file:///') || !URL.canParse(address)) return null;
  const { pathname, search, hash } = new URL(address);
  try {
    const encoded = pathname.replace(/^\/[a-z]:(?=\/|$)/i, '') || '/';
    return { ...splitDrive(decodeURIComponent(pathname)), encoded, search, hash };
  } catch {
    return null;
  }
}

/** The first redirect: what the app asks of the API goes to the service. */
export function apiRedirectFor(address: string, api: string): string | null {
  const file = fileUrlPath(address);
  return file?.path.startsWith('/api/') ? api + file.encoded + file.search : null;
}

/**
 * Where a file that the app asks for really is, or null when the address is right as it stands. Only a file that
 * exists in the renderer folder is ever answered.
 */
export function assetRedirectFor(
  address: string,
  rendererDir: string,
  exists: (path: string) => boolean,
  api: string,
): string | null {
  const file = fileUrlPath(address);
  if (!file) return null;
  if (file.path.startsWith('/static/')) return api + file.encoded + file.search;
  const folder = folderOf(rendererDir);
  if (isInside(file, folder)) return null;
  if (/\0|(?:^|[/\\])\.\.(?:[/\\]|$)/.test(file.path)) return null;
  const drive = folder.drive && `${folder.drive}:`;
  const candidate = folder.path + file.path;
  if (!exists(drive + candidate)) return null;
  const encoded = encodeURI(candidate).replaceAll('#', '%23').replaceAll('?', '%3F');
  return `file://${drive && `/${drive}`}${encoded}${file.search}`;
}

function isInside({ drive, path }: FileUrlParts, folder: { drive: string; path: string }): boolean {
  return drive === folder.drive && (path === folder.path || path.startsWith(`${folder.path}/`));
}

function folderOf(path: string): { drive: string; path: string } {
  const { drive, path: inner } = splitDrive(`/${path.replaceAll('\\', '/').replace(/^\//, '')}`);
  return { drive, path: inner.replace(/\/$/, '') };
}

function splitDrive(path: string): { drive: string; path: string } {
  const match = /^\/([a-z]):(\/.*)?$/is.exec(path);
  return match ? { drive: match[1]!.toUpperCase(), path: match[2] ?? '/' } : { drive: '', path };
}
