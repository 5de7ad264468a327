// Gathers once what a model is to know of a page while somebody writes in it: its text, what other files say about the
// place, and the workspace's data.
import type { WriterContextInput } from '#shared/page/making/writer-ask.ts';
import { type DatasetBrief, datasetsAbout, datasetsBlock } from './dataset-facts.ts';
import { snapshotOf } from './snapshot.ts';
import { buildStable, fitPack } from './stable-text.ts';
import { BUDGET } from './writer-calls.ts';

export interface ContextProvider {
  /** A text, or what there is instead. */
  readFile(path: string): Promise<unknown>;
  search(query: string, options: { scope: 'workspace'; limit: number }): Promise<unknown>;
}

export interface PackOptions {
  /** The length of the system text that the asks will have. */
  systemChars: number;
  datasets?: DatasetBrief[];
  about?: ReadonlySet<string>;
  facts?: string;
  around?: string;
  plan?: string;
}

export interface PreparedContext {
  kind: 'doc' | 'deck' | 'page';
  title: string;
  block: string;
  snapshot: string;
  query: string;
}

export interface StableTexts {
  /** With every dataset. */
  stable: string;
  /** With those that the page is about. */
  stableText: string;
  /** Without the plan, when there is one. */
  stableBare?: string;
}

export interface ContextPack extends PreparedContext, StableTexts {
  pack: string;
  stableOf: (plan: string) => StableTexts;
  /** How many passages were found. */
  sources: number;
  cacheable: boolean;
  datasets: string[];
  dataAbout: boolean;
  /** What was answered in place of the page's text. */
  unavailable?: unknown;
}

const MOST_HITS = 11;
const UNTITLED =
  /^(?:untitled(?: (?:document|page|deck|presentation|sheet))?|new page|document|index)(?: \(?\d+\)?)?$/i;

export function prepareContextInput(input: WriterContextInput & { doc: string }): PreparedContext {
  const kind = input.kind === 'deck' || input.kind === 'page' ? input.kind : 'doc';
  const title = UNTITLED.test(input.title.trim()) ? '' : input.title.slice(0, 200);
  const block = input.block.slice(0, 4000);
  const prev = input.prev.slice(0, 2000);
  const heading = input.heading.slice(0, 300);
  const snapshot = snapshotOf(input.doc.slice(0, 200_000), block, prev);
  const query = [title, heading, block.slice(-400), prev.slice(-300)].filter((text) => text.trim()).join('\n');
  return { kind, title, block, snapshot, query };
}

export async function buildContextPack(
  input: WriterContextInput,
  provider: ContextProvider,
  options: PackOptions,
): Promise<ContextPack> {
  const { systemChars, datasets = [], facts, around, plan = '' } = options;
  const read = input.doc ?? (await provider.readFile(input.pagePath));
  const doc = typeof read === 'string' ? read : '';
  const prepared = prepareContextInput({ ...input, doc });
  const { title, snapshot, kind } = prepared;

  const hits = await provider.search(prepared.query, { scope: 'workspace', limit: MOST_HITS });
  const passages = (Array.isArray(hits) ? hits : []).map(({ path, text }) => ({ source: path, text }));
  const left = BUDGET.cacheable - (systemChars + snapshot.length + 200);
  const pack = fitPack(passages, Math.min(BUDGET.packMax, Math.max(BUDGET.pack, left)));

  const pageText = `${title}\n${snapshot}`;
  const about = options.about ?? datasetsAbout(datasets, pageText);
  const all = datasetsBlock(datasets, pageText, about);
  const own = datasetsBlock(
    datasets.filter(({ name }) => about.has(name)),
    pageText,
    about,
  );
  const stableOf = (withPlan: string): StableTexts => {
    const build = (block: string, thePlan: string) =>
      buildStable({ around, pack, facts, datasets: block, kind, title, snapshot, plan: thePlan });
    return {
      stable: build(all, withPlan),
      stableText: build(own, withPlan),
      ...(withPlan.trim() && { stableBare: build(own, '') }),
    };
  };
  const texts = stableOf(plan);
  return {
    ...prepared,
    ...texts,
    pack,
    stableOf,
    sources: passages.length,
    cacheable: systemChars + texts.stable.length >= BUDGET.cacheable - 1000,
    datasets: datasets.map(({ name }) => name),
    dataAbout: about.size > 0,
    ...(typeof read !== 'string' && { unavailable: read }),
  };
}
