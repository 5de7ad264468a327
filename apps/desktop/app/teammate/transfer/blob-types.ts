// As what the page may hold a stranger's file. An address of its bytes belongs to the app's own origin: whatever could run
// there is nothing but bytes.

const PICTURES = ['png', 'jpeg', 'gif', 'webp', 'avif', 'bmp', 'x-icon'].map((kind) => `image/${kind}`);
const SHOWN = new Set([...PICTURES, 'application/pdf', 'text/plain']);
const WITH_SOUND = /^(?:audio|video)\/[\w.+-]+$/;
/** Browsers hand these to other programs. Whatever ends in "+xml" would run. */
const FOR_PROGRAMS = /^application\/(?:zip|msword|vnd\.[\w.-]+)$/;

/** In lower case, without parameters. */
export function baseType(type: unknown): string {
  return typeof type === 'string' ? (type.split(';', 1)[0] ?? '').trim().toLowerCase() : '';
}

export function blobTypeFor(type: unknown): string {
  const base = baseType(type);
  if (base.startsWith('text/')) return 'text/plain';
  return isShown(base) || FOR_PROGRAMS.test(base) ? base : 'application/octet-stream';
}

/** A browser shows such a file by itself. */
export function opensInBrowser(type: unknown): boolean {
  return isShown(blobTypeFor(type));
}

export function isShownPicture(type: unknown): boolean {
  return PICTURES.includes(baseType(type));
}

function isShown(base: string): boolean {
  return SHOWN.has(base) || WITH_SOUND.test(base);
}
