// Whether an ask wants several files, or no file at all but a value out of one.

import { foldText } from '#shared/text/fold.ts';
import { ID_GENRES } from '../documents/genres.ts';
import { parseValueAsk, valueNamedIn } from '../documents/value-asks.ts';
import { parseFieldAsk } from '../fields/parse-field-ask.ts';
import { ID_ASK } from '../fields/party.ts';
import { englishHead, fileSearchWords } from '../fields/search-words.ts';
import { ALL_RE, NOT_ALL_RE } from '../request/parse-request-v2.ts';
import { askTokens } from '../time/tokens.ts';
import { valueQuestion } from '../values/question.ts';
import { askLocales } from '../words/ask-locales.ts';
import { lexFind } from '../words/lex-readers.ts';
import type { Lexicon } from '../words/lexicon.ts';
import { lexes } from '../words/lexicons.ts';
import { wordSet } from './ask-words.ts';
import { impliedKinds } from './implied-kinds.ts';
import { weakGenre } from './kinds/genre-words.ts';
import { pluralKinds } from './kinds/plural-kinds.ts';
import { familiesOf, kindsNamed } from './named-things.ts';
import { orderRead } from './order/read-order.ts';

const SEVERAL = wordSet('all every several some few many both various cac nhung may');

export function saysMany(ask: string): boolean {
  const { count } = orderRead(ask).order;
  if (count !== null) return count > 1;
  if (ALL_RE.test(ask) && !NOT_ALL_RE.test(ask)) return true;
  if (familiesOf(ask).some(({ plural }) => plural)) return true;
  const tokens = askTokens(ask);
  if (weakGenre(tokens)?.plural) return true;
  return tokens.some(
    ({ f, raw }, at) =>
      pluralKinds().has(f) ||
      // "Các hóa đơn"; "may" without its accent is a month or a verb.
      (SEVERAL.has(f) &&
        (f !== 'may' || raw.toLowerCase() === 'mấy') &&
        at < tokens.length - 1 &&
        !NOT_ALL_RE.test(ask)),
  );
}

export function asksForValue(typed: string): boolean {
  const ask = typed.normalize('NFC');
  if (parseFieldAsk(ask).length > 0 || valueQuestion(ask)?.isSure) return true;
  const folded = foldText(ask).replace(/[\s?.!]+$/, '');
  const locales = askLocales(ask);
  const lexicons = lexes(locales.length > 0 ? locales : ['en']);
  // "Our wifi password"
  const isNamed = lexicons.some((lexicon) =>
    (['number', 'other'] as const).some((slot) =>
      lexFind(lexicon, `value.${slot}`, lexicon.value[slot], folded).some(
        ({ end, key }) => end === folded.length && /\s/.test(key),
      ),
    ),
  );
  if (isNamed && kindsNamed(ask).size === 0) return true;
  if (namesValue(ask, folded) || asksInOtherWords(ask, folded, lexicons)) return true;
  return (
    (familiesOf(ask).length > 0 || (parseValueAsk(ask, 0)?.genres.length ?? 0) > 0) &&
    lexicons.some((lexicon) =>
      (['askAmount', 'askDate'] as const).some((slot) => {
        const hits = lexFind(lexicon, `value.${slot}`, lexicon.value[slot], folded);
        // "How much was the rent", and not "the photo from when we met".
        return hits.some(
          ({ start, end }) => folded.slice(0, start).trim() === '' || folded.slice(end).trim() === '',
        );
      }),
    )
  );
}

/** "The balance of my savings account", "the lease end date": and not what has a file of its own, as a birthday its photos. */
function namesValue(ask: string, folded: string): boolean {
  const head = englishHead(fileSearchWords(folded));
  return (
    head !== undefined &&
    head !== 'other' &&
    kindsNamed(ask).size === 0 &&
    impliedKinds(ask) === null &&
    parseValueAsk(ask, 0) !== undefined
  );
}

/** "License plate of the Subaru", "¿cuál es el número de cuenta?": values that the table of fields doesn't have, or not so. */
function asksInOtherWords(ask: string, folded: string, lexicons: readonly Lexicon[]): boolean {
  const isFirst = (place: number): boolean =>
    place >= 0 && familiesOf(ask.slice(0, place)).length === 0 && kindsNamed(ask.slice(0, place)).size === 0;
  const named = valueNamedIn(ask);
  if (named && isFirst(named.start) && kindsNamed(ask.slice(named.end)).size === 0) return true;
  if (lexicons[0]?.id === 'en' || lexicons[0]?.id === 'vi') return false;
  const begins = (slot: 'ask' | 'askAmount' | 'askDate'): boolean =>
    lexicons.some((lexicon) =>
      lexFind(lexicon, `value.${slot}`, lexicon.value[slot], folded).some(
        ({ start }) => !/[\p{L}\p{N}]/u.test(folded.slice(0, start)),
      ),
    );
  const isQuestion = begins('ask') || begins('askAmount') || begins('askDate');
  const value = parseValueAsk(ask, 0);
  // "Numero di passaporto", "護照號碼"
  const isOfPerson = value?.concept === 'number' && value.genres.some((genre) => ID_GENRES.includes(genre));
  if (isOfPerson && kindsNamed(ask).size === 0) return true;
  return (isQuestion && value !== undefined) || isFirst(folded.search(ID_ASK));
}
