// A site of several pages is planned first. The build waits until somebody has put the plan right, or let it be.
import { setTimeout as wait } from 'node:timers/promises';
import { decodeHTML } from 'entities/decode';
import type { AnsweredSection, Draft, DraftAnswer } from '#shared/service/draft.ts';
import { escapeHtml } from '#shared/text/escape-html.ts';
import { keepUnderBothNames } from './both-names.ts';
import type { SamplePage } from './sample-site.ts';

/** After the plan was last on somebody's screen. One that they have begun to change waits until they have answered. */
export const WAITS_MS = 10 * 60_000;
const LOOKS_EVERY_MS = 200;
/** A part of a page: a card, or a heading with what follows it. */
const PART = /<article><h2>([^<]*)<\/h2>[\s\S]*?<\/article>|<h2>([^<]*)<\/h2>[\s\S]*?(?=<h2>|<\/main>)/g;

interface Waiting {
  draft: Draft;
  answer?: DraftAnswer;
  seenAt: number;
  /** Somebody has begun to put it right: what they have done so far is in their window alone. */
  isChanged: boolean;
}

export class Drafts {
  readonly #waiting = new Map<string, Waiting>();

  /** Answers the pages as they are to be written. `isWanted`: the build still goes on. */
  async ask(folderPath: string, pages: SamplePage[], isWanted: () => boolean): Promise<SamplePage[]> {
    const entry: Waiting = {
      draft: { pages: pages.map((page) => plannedPage(folderPath, page)), upcoming: [], complete: true },
      seenAt: Date.now(),
      isChanged: false,
    };
    this.#waiting.set(folderPath, entry);
    // Another build in the folder has its own plan there: nobody can answer this one any more.
    const isThere = () => [...this.#waiting.values()].includes(entry);
    const isAwaited = () => (entry.isChanged && isThere()) || Date.now() < entry.seenAt + WAITS_MS;
    while (!entry.answer && isWanted() && isAwaited()) await wait(LOOKS_EVERY_MS);
    for (const [path, waiting] of this.#waiting) if (waiting === entry) this.#waiting.delete(path);
    const { answer } = entry;
    if (!answer || 'approve' in answer) return pages;
    return pages.map((page) => {
      const { sections } = answer.pages.find(({ path }) => path === `${folderPath}/${page.name}`) ?? {};
      return sections ? { ...page, html: withParts(page.html, sections) } : page;
    });
  }

  /** The plan goes on calling its pages as it has begun. */
  moved(from: string, to: string): void {
    keepUnderBothNames(this.#waiting, from, to);
  }

  /** `isChanged`: it stands otherwise on the screen that asks. */
  get(folderPath: string, isChanged = false): Draft {
    const entry = this.#waiting.get(folderPath);
    if (!entry) return { pages: [], upcoming: [], complete: false };
    entry.seenAt = Date.now();
    entry.isChanged ||= isChanged;
    return entry.draft;
  }

  answer(folderPath: string, answer: DraftAnswer): boolean {
    const entry = this.#waiting.get(folderPath);
    if (entry) entry.answer = answer;
    return entry !== undefined;
  }
}

function plannedPage(folderPath: string, { name, html }: SamplePage): Draft['pages'][number] {
  const title = /<title>([^<]*)/.exec(html)?.[1] ?? name;
  const sections = partsOf(html).map(({ heading, text }) => ({ heading, content: contentOf(text) }));
  return { path: `${folderPath}/${name}`, title: decodeHTML(title), sections };
}

function partsOf(html: string): { heading: string; text: string; start: number; end: number }[] {
  return [...html.matchAll(PART)].map((match) => ({
    heading: decodeHTML(match[1] ?? match[2]!),
    text: match[0],
    start: match.index,
    end: match.index + match[0].length,
  }));
}

function contentOf(part: string): string {
  return decodeHTML(/<p>([^<]*)/.exec(part)?.[1] ?? '');
}

/** Parts that are known stay as they were written, in their new order. */
function withParts(html: string, sections: readonly AnsweredSection[]): string {
  const parts = partsOf(html);
  const [first, last] = [
    parts[0]?.start ?? html.indexOf('</main>'),
    parts.at(-1)?.end ?? html.indexOf('</main>'),
  ];
  const written = sections.map(({ heading, content, items }) => {
    const known = parts.find((part) => part.heading === heading && contentOf(part.text) === content);
    if (known) return known.text;
    const lines = items.map((item) => `<li>${escapeHtml(item)}</li>`).join('');
    const inner = `<h2>${escapeHtml(heading)}</h2><p>${escapeHtml(content)}</p>${lines && `<ul>${lines}</ul>`}`;
    return parts[0]?.text.startsWith('<article') ? `<article>${inner}</article>` : inner;
  });
  return `${html.slice(0, first)}${written.join('\n')}\n${html.slice(last)}`;
}
