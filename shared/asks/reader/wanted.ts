// Whether an ask wants several files, or no file at all but a value out of one.

import { foldText } from '#shared/text/fold.ts';
import { parseFieldAsk } from '../fields/parse-field-ask.ts';
import { ALL_RE, NOT_ALL_RE } from '../request/parse-request-v2.ts';
import { askTokens } from '../time/tokens.ts';
import { valueQuestion } from '../values/question.ts';
import { askLocales } from '../words/ask-locales.ts';
import { lexFind } from '../words/lex-readers.ts';
import { lexes } from '../words/lexicons.ts';
import { wordSet } from './ask-words.ts';
import { weakGenre } from './kinds/genre-words.ts';
import { pluralKinds } from './kinds/plural-kinds.ts';
import { familiesOf, kindsNamed } from './named-things.ts';
import { orderRead } from './order/read-order.ts';

const SEVERAL = wordSet('all every several some few many both various cac nhung may');

/**
 * A count settles it before any plural is looked at: 3 means several, 1 does not. Without one, a
 * single sign of plurality is enough.
 */
export function saysMany(ask: string): boolean {
  const { count } = orderRead(ask).order;
  if (count !== null) return count > 1;
  if (ALL_RE.test(ask) && !NOT_ALL_RE.test(ask)) return true;
  if (familiesOf(ask).some(({ plural }) => plural)) return true;
  const tokens = askTokens(ask);
  if (weakGenre(tokens)?.plural) return true;
  // A word such as "all" counts only with another word after it, and "may" only when typed as
  // "mấy".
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
  // Closing marks go, because a value's name must reach the very end of the ask to count below.
  const folded = foldText(ask).replace(/[\s?.!]+$/, '');
  // Where no language is recognised, the English names are tried.
  const locales = askLocales(ask);
  // "Our wifi password"
  const isNamed = lexes(locales.length > 0 ? locales : ['en']).some((lexicon) =>
    (['number', 'other'] as const).some((slot) =>
      lexFind(lexicon, `value.${slot}`, lexicon.value[slot], folded).some(
        ({ end, key }) => end === folded.length && /\s/.test(key),
      ),
    ),
  );
  // The name must have several words and end the ask. If a kind of file is named as well, the file
  // is wanted and not the value.
  return isNamed && kindsNamed(ask).size === 0;
}
