// The names of the months in the language of a page: "5. März 2026", "5 de marzo de 2026" and "5. März" are days, too.

/** With the month's English name, where the text is such a day; any other text as it is. */
export function withEnglishMonth(text: string, lang: string): string {
  const [, day, between, year = '', behind = ''] = NAMED_DAY.exec(text) ?? [];
  if (!between || !lang || /^en\b/i.test(lang)) return text;
  const words = between.toLowerCase().match(/[\p{L}\p{M}]+/gu) ?? [];
  const months = namesIn(lang);
  const month = words.map((word) => months.get(word)).find((name) => name !== undefined);
  // "5 mars bars" are sweets.
  if (!month || (!year && words.length > 1 && !/^\p{L}{1,2} /u.test(words.join(' ')))) return text;
  return `${day} ${month} ${year}${behind}`.trimEnd();
}

/** The numbers of the months by their names in English and in that language, in small letters. "3月" is no name. */
export function monthsByName(lang: string): Map<string, number> {
  const english = ['en', ...(lang ? [lang] : [])]
    .flatMap((each) => [...namesIn(each)])
    .filter(([name]) => /^[\p{L}\p{M}]+$/u.test(name));
  return new Map(english.map(([name, month]) => [name, ENGLISH.indexOf(month) + 1]));
}

/** A day and words; a year and a time may follow. */
const NAMED_DAY = /^(\d{1,2})(\D{3,40})(?:(\d{4})(?: ?г\.)?((?:,? \d{1,2}:\d\d(?::\d\d)?)?))?$/;
const ENGLISH = 'Jan Feb Mar Apr May Jun Jul Aug Sep Oct Nov Dec'.split(' ');

const known = new Map<string, ReadonlyMap<string, string>>();

/** In full and shortened, by themselves and beside a day: in Polish, "marzec" is "5 marca" then. */
function namesIn(lang: string): ReadonlyMap<string, string> {
  let names = known.get(lang);
  if (!names) {
    names = new Map(ENGLISH.flatMap((english, at) => monthNames(lang, at + 1).map((name) => [name, english])));
    known.set(lang, names);
  }
  return names;
}

/** Those of a month from 1 to 12, in small letters: each month has its names in the same order. */
export function monthNames(lang: string, month: number): string[] {
  try {
    const day = new Date(Date.UTC(2026, month - 1, 5));
    return (['long', 'short'] as const).flatMap((form) =>
      [{}, { day: 'numeric', year: 'numeric' } as const].map((more) => {
        const format = new Intl.DateTimeFormat(lang, {
          month: form,
          calendar: 'gregory',
          timeZone: 'UTC',
          ...more,
        });
        const name = format.formatToParts(day).find(({ type }) => type === 'month')!.value;
        return name.toLowerCase().replace(/\.$/, '');
      }),
    );
  } catch {
    // No language tag.
    return [];
  }
}
