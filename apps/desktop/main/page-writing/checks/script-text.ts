// What a page executes, as one text, and what its boot declares.

const SCRIPT = /<script\b([^>]*)>([\s\S]*?)<\/script>/gi;
const RUN_TYPES = new Set(['text/javascript', 'application/javascript', 'module', 'text/ecmascript']);
const HANDLERS = [/\son\w+\s*=\s*"([^"]*)"/gi, /\son\w+\s*=\s*'([^']*)'/gi];
/** How far an end is looked for. */
export const MOST_SCANNED = 20_000;

/** Scripts and handlers, with strings and comments blanked out. */
export function executableJs(content: string): string {
  const scripts = [...content.matchAll(SCRIPT)].flatMap(([, attributes = '', body = '']) => {
    const type = /\stype\s*=\s*(["'])(.*?)\1/i.exec(attributes)?.[2];
    return type === undefined || RUN_TYPES.has(type.toLowerCase()) ? body : [];
  });
  const handlers = HANDLERS.flatMap((pattern) => [...content.matchAll(pattern)].map(([, code = '']) => code));
  return stripJsStringsAndComments([...scripts, ...handlers].map((code) => `\n${code}`).join(''));
}

/** Every character keeps its place. */
export function stripJsStringsAndComments(js: string): string {
  const blank = (text: string) => text.replace(/[^\n\r]/g, ' ');
  return js.replace(
    /\/\/[^\n\r]*|\/\*[\s\S]*?(?:\*\/|$)|(["'`])(?:\\[\s\S]|(?!\1)[^\\])*(?:\1|$)/g,
    (found, quote?: string) => {
      if (!quote) return blank(found);
      const isClosed = found.length > 1 && found.endsWith(quote);
      return quote + blank(found.slice(1, isClosed ? -1 : undefined)) + (isClosed ? quote : '');
    },
  );
}

export interface BootSource {
  read: boolean;
  write: boolean;
  writeKey: string | null;
}

/** By its name, in the order written. Null when the page declares no sources that can be read. */
export function parseBootSources(content: string): Map<string, BootSource> | null {
  const key = /lxDataSources\s*:/.exec(content);
  const block = key && blockAfter(content, key.index + key[0].length);
  if (!block) return null;
  const sources = new Map<string, BootSource>();
  const entry = /(["'`]?)([A-Za-z_$][\w$]*)\1\s*:\s*\{/g;
  for (let found = entry.exec(block); found; found = entry.exec(block)) {
    const open = entry.lastIndex - 1;
    const body = blockAfter(block, open);
    if (body === null) break;
    sources.set(found[2]!, {
      read: /readKey["'`]?\s*:/.test(body),
      write: /writeKey["'`]?\s*:/.test(body),
      writeKey: /writeKey["'`]?\s*:\s*(["'])(.*?)\1/.exec(body)?.[2] ?? null,
    });
    entry.lastIndex = open + body.length + 2;
  }
  return sources;
}

/** What stands between the next opening brace and its own end; null when that is too far away. */
export function blockAfter(text: string, from: number): string | null {
  const open = text.indexOf('{', from);
  if (open === -1) return null;
  let depth = 0;
  for (let at = open; at < Math.min(text.length, open + MOST_SCANNED); at++) {
    if (text[at] === '{') depth++;
    if (text[at] === '}' && --depth === 0) return text.slice(open + 1, at);
  }
  return null;
}
