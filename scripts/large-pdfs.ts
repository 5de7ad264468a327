// Before it shows the first page of a PDF, its reader looks at every other one: where the pages of a file lie between their pictures, as
// in all that was scanned, it would read the whole file for that. Here it goes straight to the page that is asked for.
import { readFileSync } from 'node:fs';
import type { Plugin } from 'vite';

/** The reader's thread, which the app loads by its address. */
const READER = /\/pdfjs-dist\/build\/pdf\.worker\.min\.mjs\?url$/;

export function largePdfs(): Plugin {
  return {
    name: 'large-pdfs',
    enforce: 'pre',
    load: {
      filter: { id: READER },
      handler(id) {
        const source = withPagesFound(readFileSync(id.replace('?url', ''), 'utf8'));
        const file = this.emitFile({ type: 'asset', name: 'pdf.worker.min.mjs', source });
        return `export default import.meta.ROLLUP_FILE_URL_${file}`;
      },
    },
  };
}

const ASKS_FOR_PAGE = 'async getPageDict(';

/** Throws when the reader finds its pages in another way. */
export function withPagesFound(reader: string): string {
  const parts = reader.split(ASKS_FOR_PAGE);
  if (parts.length !== 2) throw new Error('The PDF reader finds the pages of a file in another way');
  const asks = `async getPageDict(at) { return (await (${listedPage})(this, at)) ?? this.walkToPage(at); } async walkToPage(`;
  return `/* Changed for Lumivex: the pages of large files are found without reading all of them. */\n${parts.join(asks)}`;
}

interface Catalog {
  /** Only a file that is read in parts has a length here. */
  pdfManager: { streamManager?: { length: number } };
  toplevelPagesDict: Dictionary;
  xref: { fetchAsync(ref: Reference): Promise<unknown> };
  pageKidsCountCache: Known;
  pageIndexCache: Known;
}
interface Dictionary {
  getRaw(name: string): unknown;
  has(name: string): boolean;
}
interface Reference {
  num: number;
}
interface Known {
  has(ref: Reference): boolean;
  put(ref: Reference, value: number): void;
}

/**
 * Runs in the reader. Null where the file's list of pages has lists below it, or may be wrong: then the reader looks for itself. So it
 * does in small files, which it reads whole anyway, and mends if need be.
 */
async function listedPage(catalog: Catalog, at: number): Promise<[unknown, Reference] | null> {
  const { pdfManager, toplevelPagesDict: list, xref } = catalog;
  if (!((pdfManager.streamManager?.length ?? 0) > 4_000_000)) return null;
  const kids = list.getRaw('Kids') as Reference[];
  if (!Array.isArray(kids) || list.getRaw('Count') !== kids.length) return null;
  const ref = kids[at];
  if (typeof ref?.num !== 'number') return null;
  const page = (await xref.fetchAsync(ref)) as Dictionary | null;
  const type = page?.getRaw?.('Type') as { name?: string } | undefined;
  if (type?.name !== 'Page' || page!.has('Kids')) return null;
  if (!catalog.pageKidsCountCache.has(ref)) catalog.pageKidsCountCache.put(ref, 1);
  if (!catalog.pageIndexCache.has(ref)) catalog.pageIndexCache.put(ref, at);
  return [page, ref];
}
