// A sample of how one language of a page follows the other: the figures, weekdays and months of the changed block are
// written into its twin, each in the twin's own notation. Its other words stay, and its linked values keep their tokens.
import type { LinkSyncRequest, LinkSyncRoutes } from '#shared/documents/intelligence/routes.ts';
import { figuresIn, readFigure, writeFigure } from '#shared/documents/linked/figures.ts';
import { findPlaces } from '#shared/documents/linked/places.ts';
import type { Person } from '../../accounts/people.ts';
import { type RoutesFor, signedIn } from '../../serving/area.ts';
import { refusal } from '../../serving/refusal.ts';

/** Only who may write the page gets an answer. */
export function linkSyncRoute(mayWrite: (path: string, person: Person) => boolean): RoutesFor<LinkSyncRoutes> {
  return {
    'POST /ai/page-intelligence/link-sync': signedIn(async ({ person, json }) => {
      const { pagePath, from, to } = ((await json()) ?? {}) as Partial<LinkSyncRequest>;
      if (typeof pagePath !== 'string' || typeof from?.text !== 'string' || typeof to?.text !== 'string')
        return refusal(400, 'The request has no texts');
      if (!mayWrite(pagePath, person)) return refusal(403, 'You can only read here');
      return { text: followed({ ...from, text: from.text }, to) };
    }),
  };
}

type Block = LinkSyncRequest['from'];

/** The twin with what stands in the changed block. Where the two hold different numbers of a kind, it is left alone. */
export function followed(from: Block, to: Block): string {
  const kinds = [figures(from, to), names(from, to, WEEKDAYS), names(from, to, MONTHS)];
  let text = to.text;
  for (const { at, was, now } of kinds.flat().sort((a, b) => b.at - a.at)) {
    text = text.slice(0, at) + now + text.slice(at + was.length);
  }
  return text;
}

interface Change {
  at: number;
  was: string;
  now: string;
}

/** The number of a token is no figure of the text. */
function figures(from: Block, to: Block): Change[] {
  const wanted = figuresIn(from.text);
  const own = figuresIn(to.text).filter(({ at }) => to.text[at - 1] !== '⟦');
  if (wanted.length !== own.length) return [];
  return own.map(({ at, text: was }, index) => {
    const [now, like] = [readFigure(wanted[index]!.text), readFigure(was)];
    const isSame = now.int === like.int && now.frac === like.frac;
    return { at, was, now: isSame ? was : writeFigure(now, like) };
  });
}

const WEEKDAYS = dates(7, (index) => [2024, 0, index + 1], { weekday: 'long' });
const MONTHS = dates(12, (index) => [2024, index, 1], { month: 'long' });

type NamesIn = (language: string) => string[];

function dates(
  count: number,
  day: (index: number) => [number, number, number],
  format: Intl.DateTimeFormatOptions,
): NamesIn {
  return (language) => {
    const names = new Intl.DateTimeFormat(language, { ...format, timeZone: 'UTC' });
    return Array.from({ length: count }, (_, index) => names.format(Date.UTC(...day(index))));
  };
}

function names(from: Block, to: Block, namesIn: NamesIn): Change[] {
  try {
    const wanted = namesIn(from.lang || 'en');
    const own = namesIn(to.lang || 'en');
    const said = placesOf(wanted, from.text);
    const standing = placesOf(own, to.text);
    if (said.length !== standing.length) return [];
    return standing.map(({ at, name }, index) => ({ at, was: own[name]!, now: own[said[index]!.name]! }));
  } catch {
    // No language that has names for them.
    return [];
  }
}

function placesOf(names: readonly string[], text: string): { at: number; name: number }[] {
  return names
    .flatMap((each, name) => findPlaces(text, each).map(({ at }) => ({ at, name })))
    .sort((a, b) => a.at - b.at);
}
