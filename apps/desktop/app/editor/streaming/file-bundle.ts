// A reply that writes several files, each opened by a marker such as "=== FILE: index.html ===".

export interface FileBundle {
  /** The names of the finished files, in the reply's order. */
  completed: string[];
  /** The file being written. */
  current: { name: string; content: string };
}

/** Null while the reply has no file marker. */
export function parseFileBundle(reply: string): FileBundle | null {
  const markers = [...reply.matchAll(/===\s*FILE:\s*([^\s=]+)\s*===\s*?(?:\r?\n)?/g)];
  const last = markers.at(-1);
  if (!last) return null;
  return {
    completed: markers.slice(0, -1).map(([, name = '']) => name),
    current: { name: last[1] ?? '', content: reply.slice(last.index + last[0].length).trim() },
  };
}

/** The first file of a raw reply that looks like a page, else its first file; the whole reply when it has no files. */
export function firstPageFile(reply: string): string {
  if (!reply.includes('=== FILE:')) return reply;
  const [, ...files] = reply.split(/===\s*FILE:[^\r\n=]+===/i);
  return files.find((text) => LOOKS_LIKE_PAGE.test(text)) ?? files[0] ?? '';
}

const LOOKS_LIKE_PAGE = /<(?:!doctype|html|body|div|section|h1|main|header|article)/i;
