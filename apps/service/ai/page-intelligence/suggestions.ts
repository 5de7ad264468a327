// The stand-in for an AI that reads pages. What it says of a page is drawn from the page's own words: a thing that costs
// two prices, a value that stands in several places, a text without a summary.
import { createHash } from 'node:crypto';
import type { PageIntelJobId } from '#shared/documents/intelligence/items.ts';
import type { NameAnswer, PageReading } from '#shared/documents/intelligence/routes.ts';
import { finishedTitle } from '#shared/documents/naming.ts';
import { fileNameFrom } from '#shared/files/file-name-from.ts';

/**
 * What the functions for the jobs return. `suggestionsFor` adds the job and the id.
 */
interface RawItem {
  type: 'issue' | 'change';
  title: string;
  detail?: string;
  severity?: 'high' | 'medium' | 'low';
  spots?: string[];
  change?: unknown;
  category?: string;
}

/**
 * The job picks its function from the table. The id is made from job, page and title, so the same
 * proposal has the same id when it is asked for again.
 */
export function suggestionsFor(job: PageIntelJobId, reading: PageReading): unknown[] {
  const found = { start: starts, 'next-step': nextSteps, 'semantic-check': checks, look: looks }[job](reading);
  return found.map((item) => ({ ...item, job, id: idOf(job, reading.pagePath, item.title) }));
}

/**
 * Takes the title if it is a finished one, else the first heading, else the first five words of a
 * plain line. “The fair begins in May, they say” gives “The fair begins in May”, as the comma at
 * the end is cut off.
 */
export function nameFor({ title, text }: PageReading, ending: string): NameAnswer {
  const heading = /^#+ +(\S.*)$/m.exec(text)?.[1];
  const sentence = text.split('\n').find((line) => /^[^#[-]/.test(line)) ?? '';
  const words = [title, heading ?? ''].find(finishedTitle) ?? sentence.split(/\s+/).slice(0, 5).join(' ');
  const name = fileNameFrom(words.replace(/[.,;:!?]+$/, ''));
  return name ? { name: name + ending, title: name } : { reason: 'empty' };
}

/** "The stall fee is 20 EUR": the thing, and what it comes to. */
const STATED =
  /\b(?:the |a )?((?:[a-z]+ )?[a-z]{3,}) (?:is|are|of|costs?|was|comes to|stays at) (\d[\d.,]*(?: ?(?:EUR|USD|GBP|€|%|hours|people|stalls))?)/gi;
/**
 * A currency is required, so “12 people” isn't counted among the values to link.
 */
const AMOUNT = /\b\d[\d.,]*\d? ?(?:EUR|USD|GBP|€)/g;

function checks({ text }: PageReading): RawItem[] {
  const stated = new Map<string, { amount: string; quote: string }>();
  const items: RawItem[] = [];
  for (const [quote, thing = '', figure = ''] of text.matchAll(STATED)) {
    // The pattern takes the full stop of a sentence along: “20.” becomes “20”, or it would seem to
    // differ from a “20” elsewhere.
    const amount = figure.replace(/[.,]$/, '');
    const first = stated.get(thing.toLowerCase());
    // The first statement stays the measure for later ones. After “The stall fee is 20 EUR”, a
    // “The stall fee is 25 EUR” becomes an issue whose edit puts 20 EUR in the second place.
    if (!first) stated.set(thing.toLowerCase(), { amount, quote });
    else if (first.amount !== amount) {
      items.push({
        type: 'issue',
        title: `The ${thing.toLowerCase()} is ${first.amount} in one place and ${amount} in another`,
        severity: 'high',
        spots: [first.quote, quote],
        category: 'conflict',
        change: { kind: 'replace', edits: [{ find: quote, replace: quote.replace(amount, first.amount) }] },
      });
    }
  }
  const places = new Map<string, number>();
  for (const [amount] of text.matchAll(AMOUNT)) places.set(amount, (places.get(amount) ?? 0) + 1);
  // From three places on, linking is proposed, and only for the most frequent amount. In a tie the
  // one that appears first in the text wins, because the sort is stable.
  const [repeated] = [...places].filter(([, count]) => count > 2).sort((a, b) => b[1] - a[1]);
  if (repeated) {
    const [amount, count] = repeated;
    items.push({
      type: 'change',
      title: `Link ${amount} in its ${count} places`,
      detail: 'When it changes in one, the others follow.',
      spots: [amount],
      change: { kind: 'link', link: { values: [{ label: amount, spots: [amount] }], pairs: [] } },
    });
  }
  return items;
}

function nextSteps({ text, kind, fixed = [] }: PageReading): RawItem[] {
  const headings = [...text.matchAll(/^#+ +(\S.*)$/gm)].map(([, words]) => words!);
  const last = headings.at(-1);
  // Each entry is a wish or undefined where it doesn't apply. With fewer than two headings `last`
  // isn't used, so it may be undefined.
  const asks = [
    /summary|in short/i.test(headings.join(' ')) ? undefined : 'Begin with a summary in three sentences',
    headings.length > 1 ? `Say who does what next under “${last}”` : undefined,
    kind === 'deck' ? 'End with a slide of questions' : undefined,
  ];
  // `fixed` holds wishes that are not to be proposed again, compared by their exact words.
  return asks.filter((ask) => ask !== undefined && !fixed.includes(ask)).map((ask) => asked(ask!));
}

function starts({ title, kind }: PageReading): RawItem[] {
  const about = finishedTitle(title) ? ` about “${title}”` : '';
  const wishes = kind === 'deck' ? ['Five slides', 'A pitch'] : ['An outline', 'A letter', 'A checklist'];
  return wishes.map((wish) => asked(`${wish}${about}`));
}

function looks({ text }: PageReading): RawItem[] {
  // Looks for the first line with five or more numbers, such as “3 5 8 13 21”. Lines with ` | `
  // are passed over.
  const crowded = text
    .split('\n')
    .find((line) => (line.match(/\d[\d.,]*/g) ?? []).length > 4 && !line.includes(' | '));
  if (!crowded) return [];
  return [{ ...asked('Put these figures into a table'), spots: [crowded.slice(0, 160)] }];
}

/**
 * The title is also the prompt, so what somebody reads is what the AI is asked to do.
 */
function asked(title: string): RawItem {
  return { type: 'change', title, change: { kind: 'ai-edit', prompt: title } };
}

/**
 * The line break between the parts keeps `a`, `bc` and `ab`, `c` from giving the same hash. The
 * job stays readable in front of 12 hex digits.
 */
function idOf(...parts: string[]): string {
  return `${parts[0]}-${createHash('sha256').update(parts.join('\n')).digest('hex').slice(0, 12)}`;
}
