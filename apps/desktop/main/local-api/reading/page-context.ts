// What Vyr may read around a page: the page itself, the other pages of the workspace and what they say.
import { isHtmlName } from '#shared/files/drive-path.ts';
import { parentRel } from '#shared/files/local-key.ts';
import type { TreeNode } from '#shared/files/tree-node.ts';
import type { DatasetBrief } from '../../page-writing/writer/dataset-facts.ts';
import { isWrittenByOthers } from '../../private-share/written-by-others.ts';
import type { LocalStore } from '../../workspace/local-store.ts';
import { pageText, pageTitle, passages, withLetters, withWholeWords } from './page-text.ts';
import { folded, tellsMuch, wordsOf, worthOfWord } from './word-search.ts';

export interface PageContext {
  /** A page's text, or null when it can't be had. */
  readFile(path: string): Promise<string | null>;
  /** The passages that say most of the query, best first. */
  search(
    query: string,
    options?: { scope?: 'workspace'; limit?: number },
  ): Promise<{ path: string; text: string }[]>;
  listFiles(prefix: string, most: number): Promise<{ path: string }[]>;
  nearby(path: string, options?: NearbyOptions): Promise<NearbyPages>;
  /** Its scripts are strangers', and hear what is suggested: what lies around the page is nothing for them. */
  isWrittenByOthers?(path: string): Promise<boolean>;
  /** The workspace's tables and forms, with what is known of their columns. */
  datasets?: (() => Promise<DatasetBrief[]>) | undefined;
}

export interface NearbyOptions {
  limit?: number;
  openingChars?: number;
  /** How many of the pages come with their first words. */
  openings?: number;
}

export interface NearbyPages {
  /** "folder": the pages of the page's own folder. "workspace": it is alone there. */
  where: 'folder' | 'workspace';
  pages: { path: string; title: string; opening?: string; updatedAt: Date }[];
}

/** Makes a reader for each page. What they have read is kept as long as it doesn't change. */
export function pageContexts(
  store: LocalStore,
  { datasets }: Pick<PageContext, 'datasets'> = {},
): (pagePath: string) => PageContext {
  const known = new Map<string, ReadPage>();

  async function read(node: TreeNode): Promise<ReadPage | null> {
    const kept = known.get(node.path!);
    if (kept && kept.updatedAt === node.updatedAt) return kept;
    const written = await store.read(store.relOf(node.path)).catch(() => null);
    if (written === null) return null;
    const html = withLetters(written);
    const text = pageText(withWholeWords(html), KEPT_CHARS);
    const page = {
      updatedAt: node.updatedAt,
      title: pageTitle(html),
      text,
      passages: passages(text).map((passage) => ({ text: passage, folded: folded(passage) })),
    };
    if (known.size >= MOST_PAGES) known.clear();
    known.set(node.path!, page);
    return page;
  }

  return (pagePath) => ({
    datasets,
    isWrittenByOthers: async (path) => isWrittenByOthers(store, store.relOf(path)),

    async readFile(path) {
      return store.read(store.relOf(path)).then(
        (html) => pageText(withWholeWords(withLetters(html))),
        () => null,
      );
    },

    async search(query, { limit = 10 } = {}) {
      const words = [...new Set(wordsOf(query).map(folded).filter(tellsMuch))];
      const found: Passage[] = [];
      for (const node of newestPages(await store.list('', Infinity), pagePath).slice(0, MOST_PAGES)) {
        const page = await read(node);
        for (const passage of page?.passages ?? []) {
          const held = words.slice(0, MOST_WORDS).filter((word) => passage.folded.includes(word));
          if (held.length) found.push({ path: node.path!, text: passage.text, held });
        }
      }
      return bestFirst(found).slice(0, limit);
    },

    async listFiles(prefix, most) {
      const files = [...filesIn(await store.list(store.relOf(prefix), Infinity))];
      return files.slice(0, most).map(({ path }) => ({ path: path! }));
    },

    async nearby(path, { limit = 10, openingChars = 240, openings = 3 } = {}) {
      const beside = newestPages(await store.list(parentRel(store.relOf(path))), path);
      const all = beside.length ? beside : newestPages(await store.list('', Infinity), path);
      const pages = [];
      for (const node of all.slice(0, limit)) {
        const page = await read(node);
        pages.push({
          path: node.path!,
          title: page?.title || node.name.replace(/\.html?$/i, ''),
          ...(pages.length < openings && page ? { opening: page.text.slice(0, openingChars) } : {}),
          updatedAt: new Date(node.updatedAt ?? 0),
        });
      }
      return { where: beside.length ? 'folder' : 'workspace', pages };
    },
  });
}

interface ReadPage {
  updatedAt: TreeNode['updatedAt'];
  title: string;
  text: string;
  passages: { text: string; folded: string }[];
}

interface Passage {
  path: string;
  text: string;
  /** The words of the query that stand in it. */
  held: string[];
}

const KEPT_CHARS = 20_000;
const MOST_PAGES = 500;
const MOST_WORDS = 12;

function bestFirst(found: Passage[]): { path: string; text: string }[] {
  const holders = new Map<string, number>();
  for (const word of found.flatMap((passage) => passage.held)) holders.set(word, (holders.get(word) ?? 0) + 1);
  const worth = ({ held }: Passage): number =>
    held.reduce((sum, word) => sum + worthOfWord(found.length, holders.get(word)!), 0);
  return found
    .map((passage) => ({ ...passage, worth: worth(passage) }))
    .sort((a, b) => b.worth - a.worth)
    .map(({ path, text }) => ({ path, text }));
}

function newestPages(nodes: TreeNode[], except: string): TreeNode[] {
  return [...filesIn(nodes)]
    .filter((node) => isHtmlName(node.name) && node.path !== except)
    .sort((a, b) => (String(a.updatedAt) < String(b.updatedAt) ? 1 : -1));
}

function* filesIn(nodes: TreeNode[]): Generator<TreeNode> {
  for (const node of nodes) {
    if (node.type === 'folder') yield* filesIn(node.children ?? []);
    else yield node;
  }
}
