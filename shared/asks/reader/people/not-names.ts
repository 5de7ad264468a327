// Words that stand where names stand, and are none.

import { foldText } from '#shared/text/fold.ts';
import { HOLIDAY_WORDS } from '../../time/holiday-names.ts';
import { LEXICONS, TIME_WORDS } from '../../words/lexicons.ts';
import { wordSet } from '../ask-words.ts';

/** What people say of files and places after "of", "from" and "for". */
export const NOT_PERSON = wordSet(
  'me us you him her them it this that these those someone everyone everybody anyone mine yours work home school house office court bank doctor insurance car dog cat baby kids kid family friends team everything something all both mom mum dad best new old last first next one two three',
);
export const NOT_WRITER = wordSet('me you him her them us it all note letter email photo will may mark page');
export const NOT_RECIPIENT = wordSet(
  'me us you toi minh em anh chi no ho them him her it all everyone team mom dad',
);

let times: ReadonlySet<string> | undefined;

/** Every word for a time, in English and Vietnamese: "may" and "summer" are names only where a time makes no sense. */
export function notNames(): ReadonlySet<string> {
  times ??= new Set(
    ['en', 'vi']
      .flatMap((locale) => {
        const { days, units, spring, summer, autumn, winter, morning, afternoon, evening, night } =
          TIME_WORDS[locale]!;
        const { months, rel } = LEXICONS[locale]!;
        return [
          ...[days, months, Object.values(units), Object.values(rel)].flat(2),
          ...[spring, summer, autumn, winter, morning, afternoon, evening, night].flat(),
        ];
      })
      .filter((phrase) => !/\s/.test(phrase))
      .map(foldText)
      .concat([...HOLIDAY_WORDS.keys()]),
  );
  return times;
}
