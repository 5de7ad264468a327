// Asks for nothing but people: "photos of mom and the kids", "mom and me at the beach".

import type { AskToken } from '../../records/ask-token.ts';
import { genericKinds } from '../../request/generic-words.ts';
import { askTokens } from '../../time/tokens.ts';
import { askLocales } from '../../words/ask-locales.ts';
import { genericStop, stopFold } from '../../words/stop-words.ts';
import { DOC_NOUNS, FILLER, HEDGE, PAGED, VI_ONLY, type WordSet, wordSet } from '../ask-words.ts';
import { askStops } from '../attributes/ask-stops.ts';
import { closed } from '../attributes/closed.ts';
import { familiesOf, kindsNamed } from '../named-things.ts';
import { readKin } from './kin.ts';

export const PERSON_JOIN = wordSet('and with my our the plus n also all both his her their va voi cung');

/** Says nothing of what is on a picture. */
export const FILLER_AND_HEDGE: WordSet = new Set([
  ...FILLER,
  ...HEDGE,
  ...wordSet(
    'photo photos photograph photographs picture pictures pic pics image images selfie selfies snapshot snapshots video videos vid vids clip clips footage portrait portraits album anh hinh phim clip chup',
  ),
]);

const DOING = /^\p{L}{3,}ing$/u;
const CAPITAL = /^\p{Lu}/u;

/** Whether an ask speaks of people who are somewhere or do something, and so asks for pictures of it. */
export function peopleInPlace(tokens: readonly AskToken[], ask: string): boolean {
  const kin = new Set(readKin(ask.normalize('NFC')).flatMap(({ text }) => askTokens(text).map(({ f }) => f)));
  const { at: places, self } = closed();
  const isStop = askStops(ask);
  const isPerson = ({ f, raw }: AskToken): boolean =>
    (self.has(f) && raw !== 'US') || kin.has(f) || readKin(raw).length > 0;

  let seen = false;
  let at = 0;
  for (; at < tokens.length; at++) {
    const token = tokens[at]!;
    if (seen && places.has(token.f)) break;
    if (isPerson(token)) seen = true;
    else if (PERSON_JOIN.has(token.f) || isStop(token.raw)) continue;
    else if (!CAPITAL.test(token.raw) || !(seen || PERSON_JOIN.has(tokens[at + 1]?.f ?? ''))) break;
  }
  const stop = tokens[at];
  if (!seen || !stop || at === 0) return false;
  // "Kids playing" is whole; "kids at" isn't.
  const isPlace = places.has(stop.f) && at < tokens.length - 1;
  if (!isPlace && !DOING.test(stop.f)) return false;
  if (tokens.slice(at + 1).some(({ f }) => PAGED.has(f) || DOC_NOUNS.has(f))) return false;
  return familiesOf(ask).length === 0 && kindsNamed(ask).size === 0;
}

/** The roles of the kin that an ask is about, where it is about nothing else. */
export function peopleAsk(ask: string): string[] | null {
  try {
    const text = ask.normalize('NFC');
    const languages = VI_ONLY.test(text)
      ? []
      : askLocales(text).filter((locale) => locale !== 'en' && locale !== 'vi');
    const stops = genericStop(languages);
    const own =
      languages.length === 0
        ? []
        : askTokens(text).filter(
            ({ raw }) => stops.has(stopFold(raw)) || genericKinds(raw, languages).length > 0,
          );
    const glue = new Set([...FILLER_AND_HEDGE, ...own.map(({ f }) => f)]);
    if (!peopleOnly(text, glue)) return null;
    const roles = [...new Set(readKin(text).map(({ role }) => role))];
    return roles.length > 0 ? roles : null;
  } catch {
    return null;
  }
}

/** Whether a text holds nothing besides kin and glue. */
export function peopleOnly(text: string, glue: ReadonlySet<string>): boolean {
  let rest = text;
  for (const { start, end } of readKin(text)) {
    rest = rest.slice(0, start) + ' '.repeat(end - start) + rest.slice(end);
  }
  return askTokens(rest).every(({ f, raw }) => glue.has(f) || /^(?:['’]?s|\W)$/i.test(raw));
}
