// Where the things that people report are in the app.

const DRIVE = '~/veskarune/';

/** A page's path below its workspace, as it follows "/app/SLUG/" in an address. */
export function stripLeadingSlug(filePath: string, slug: string): string {
  const below = filePath.startsWith(DRIVE) ? filePath.slice(DRIVE.length) : filePath;
  const path = below.startsWith(`${slug}/`) ? below.slice(slug.length + 1) : below;
  return path.split('/').map(encodeURIComponent).join('/');
}

/** With the id of a comment, the page opens at it. Null where something is missing. */
export function pageLink(slug?: string, filePath?: string, comment?: string): string | null {
  if (!slug || !filePath) return null;
  const at = comment === undefined ? '' : `?comment=${encodeURIComponent(comment)}`;
  return `/app/${encodeURIComponent(slug)}/${stripLeadingSlug(filePath, slug)}${at}`;
}

export function workspaceLink(slug?: string): string | null {
  return slug ? `/app/${encodeURIComponent(slug)}` : null;
}
