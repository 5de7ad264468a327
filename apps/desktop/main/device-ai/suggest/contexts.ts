// What is known of the pages that somebody writes in, kept from one suggestion to the next.
import { randomUUID } from 'node:crypto';
import type { WriterContextInput } from '#shared/page/making/writer-ask.ts';
import type { PageContext } from '../../local-api/reading/page-context.ts';
import { aroundBlock } from '../../page-writing/writer/around.ts';
import { buildContextPack } from '../../page-writing/writer/context-pack.ts';
import type { WriterContext } from '../../page-writing/writer/writer-input.ts';

export const CTX_TTL_MS = 30 * 60_000;
export const MAX_CONTEXTS = 24;
/** Somewhat less than a suggestion's session holds of it. */
const MOST_TOKENS = 3700;
const NEARLY_EMPTY = 200;
const ID_LENGTH = 40;

export interface SuggestContext extends WriterContext {
  pagePath: string;
  /** The window that asks. */
  owner: number;
  datasets: string[];
}

export class SuggestContexts {
  readonly #kept = new Map<string, { context: SuggestContext; at: number }>();
  readonly #now: () => number;

  constructor(now: () => number = Date.now) {
    this.#now = now;
  }

  keep(context: SuggestContext, id: string = randomUUID()): string {
    for (const [known, { at }] of this.#kept) if (this.#isOld(at)) this.#kept.delete(known);
    this.#kept.delete(id);
    while (this.#kept.size >= MAX_CONTEXTS) this.#kept.delete(this.#kept.keys().next().value!);
    this.#kept.set(id, { context, at: this.#now() });
    return id;
  }

  get(id: unknown, owner: number): SuggestContext | undefined {
    const found = this.#kept.get(String(id).slice(0, ID_LENGTH));
    return found && !this.#isOld(found.at) && found.context.owner === owner ? found.context : undefined;
  }

  clear(): void {
    this.#kept.clear();
  }

  #isOld(at: number): boolean {
    return this.#now() - at > CTX_TTL_MS;
  }
}

export interface ContextReading {
  owner: number;
  reader: PageContext | null;
  /** The length of the system text that the asks will have. */
  systemChars: number;
  countTokens: (text: string) => Promise<number>;
}

export async function readContext(
  body: Record<string, unknown>,
  { owner, reader, systemChars, countTokens }: ContextReading,
): Promise<SuggestContext> {
  const text = (value: unknown) => (typeof value === 'string' ? value : '');
  const input: WriterContextInput = {
    pagePath: text(body.pagePath),
    kind: text(body.kind),
    title: text(body.title),
    block: text(body.block),
    heading: text(body.heading),
    prev: text(body.prev),
    ...(typeof body.doc === 'string' && { doc: body.doc }),
  };
  // A page's script may ask as well, with words of its own, and reads what the model answers.
  const isStrangers = await reader?.isWrittenByOthers?.(input.pagePath).catch(() => true);
  const around = isStrangers ? null : reader;
  const nearby = await around
    ?.nearby(input.pagePath, { limit: 6, openingChars: 400, openings: 2 })
    .catch(() => null);
  const doc = input.doc ?? (await reader?.readFile(input.pagePath)) ?? '';
  const isNearlyEmpty = doc.trim().length < NEARLY_EMPTY;
  const pack = await buildContextPack(
    { ...input, doc },
    {
      readFile: async () => doc,
      search: async (query, options) => around?.search(query, options).catch(() => []) ?? [],
    },
    {
      systemChars,
      around: aroundBlock(nearby, isNearlyEmpty, doc, input.title.trim() !== ''),
      datasets: (await around?.datasets?.().catch(() => [])) ?? [],
    },
  );
  const tokens = await countTokens(pack.stable);
  // Some writings need more tokens for a letter. The page stands last, so the beginning goes.
  const share = Math.min(1, MOST_TOKENS / Math.max(1, tokens));
  const shorten = (whole: string) => (share < 1 ? whole.slice(-Math.floor(whole.length * share)) : whole);
  return {
    pagePath: input.pagePath,
    owner,
    kind: pack.kind,
    marked: pack.block,
    stable: shorten(pack.stable),
    stableText: shorten(pack.stableText),
    ...(pack.stableBare && { stableBare: shorten(pack.stableBare) }),
    dataAbout: pack.dataAbout,
    datasets: pack.datasets,
  };
}
