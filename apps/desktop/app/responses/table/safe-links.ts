// Which of the things that an answer names may be linked or shown. Answers come from anybody: only addresses that lead somewhere are
// links, and only a picture that the answer itself holds is drawn, so that looking at answers tells nobody anything.

export interface FileRef {
  url?: string;
  mime?: string;
  name?: string;
}

const LINKED = /^(?:https?:\/\/|mailto:|tel:)/i;
const DRAWN = /^data:image\/(?:png|jpeg|gif|webp)[;,]/i;

/** Null for a value that is no file. */
export function fileRef(value: unknown): FileRef | null {
  if (typeof value !== 'object' || value === null || Array.isArray(value)) return null;
  const { url, key, mime, type, name, filename } = value as Record<string, unknown>;
  if (typeof url !== 'string' && typeof key !== 'string') return null;
  return { url: text(url), mime: text(mime) ?? text(type), name: text(name) ?? text(filename) };
}

/** Null for an address that isn't opened, such as one that is a script. */
export function linkOf(address: string): string | null {
  const own = address.trim();
  return LINKED.test(own) && URL.canParse(own) ? own : null;
}

export function pictureOf(address: string): string | null {
  return DRAWN.test(address.trim()) ? address.trim() : null;
}

function text(value: unknown): string | undefined {
  return typeof value === 'string' ? value : undefined;
}
