// Names change in a sentence: "выписка" is asked for as "выписку", and several of them are "выписки". Where a language does
// so by rules, its file has the names once, and the rules.

export interface Inflection {
  /**
   * Endings, each with what stands in their place: "ка>ку,ки,ок". The first that a word has holds, and the last rule may
   * be for any word: ">s".
   */
  endings: string;
  /** How many of the forms still mean one thing; the others mean several. */
  ofOne: number;
  /** The part of a name that changes: "выписка" of "выписка по счёту". */
  head: RegExp;
}

/** The names of document families with all their forms; names after a ";" stay as they are. */
export function inEveryForm(
  families: Readonly<Record<string, string>>,
  inflection: Inflection,
): Record<string, string> {
  return Object.fromEntries(
    Object.entries(families).map(([family, spec]) => {
      const [one = '', several = ''] = spec.split(';');
      const names = one.split('|').map((name) => formsOf(name, inflection));
      const plurals = [
        ...several.split('|'),
        ...names.flatMap(([name, ...forms]) => forms.slice(inflection.ofOne).filter((form) => form !== name)),
      ];
      // "Faktury" are several where it may be both.
      const ones = names.flatMap((forms) =>
        forms.slice(0, inflection.ofOne + 1).filter((form, at) => at === 0 || !plurals.includes(form)),
      );
      return [family, `${joined(ones)};${joined(plurals)}`];
    }),
  );
}

/** A list of phrases with all their forms. */
export function everyForm(phrases: string, inflection: Inflection): string {
  return joined(phrases.split('|').flatMap((phrase) => formsOf(phrase, inflection)));
}

/** The name as it is written, and then in each of its forms. */
function formsOf(written: string, inflection: Inflection): string[] {
  // "Vertrag" ends as "Mietvertrag" does.
  const name = written.toLowerCase();
  const changing = inflection.head.exec(name)?.[0] ?? '';
  const words = changing.split(' ').map((word) => {
    const rule = rulesOf(inflection).find(({ ending }) => word.endsWith(ending));
    return rule ? rule.forms.map((form) => word.slice(0, word.length - rule.ending.length) + form) : [word];
  });
  const count = Math.max(...words.map((forms) => forms.length));
  const forms = Array.from({ length: count }, (_, at) =>
    words.map((word) => word[at] ?? word.at(-1)).join(' '),
  );
  return [name, ...forms.map((form) => form + name.slice(changing.length))];
}

interface Rule {
  ending: string;
  forms: string[];
}

const RULES = new WeakMap<Inflection, Rule[]>();

function rulesOf(inflection: Inflection): Rule[] {
  let rules = RULES.get(inflection);
  if (!rules) {
    rules = inflection.endings.split('|').map((rule) => {
      const [ending = '', forms = ''] = rule.split('>');
      return { ending, forms: forms.split(',') };
    });
    RULES.set(inflection, rules);
  }
  return rules;
}

function joined(names: readonly string[]): string {
  return [...new Set(names.filter(Boolean))].join('|');
}

/** Phrases of a language that writes its article and some other words at the beginning of the next one. */
export function withStarts(phrases: string, article: string, others: readonly string[]): string {
  return joined(
    phrases.split('|').flatMap((phrase) => {
      const definite = phrase.startsWith(article)
        ? phrase
        : phrase
            .split(' ')
            .map((word) => article + word)
            .join(' ');
      return [phrase, definite, ...others.flatMap((start) => [start + phrase, start + definite])];
    }),
  );
}
