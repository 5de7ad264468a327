// Many keyboards lack some letters of a language, and people type others for them: "Ueberweisung", "oplacone", "ارسل".
// Accents that folding takes away by itself need none of this.

/** What is typed for some letters; nothing for those that are left out. */
export type TypingHabit = Readonly<Record<string, string>>;

const NO_PHRASES: ReadonlySet<string> = new Set(['id', 'boundary', 'scripts']);

/** A language, or a part of it, with every phrase as it is written, and as people type it who have some of the habits. */
export function typedPlainly<T>(written: T, ...habits: TypingHabit[]): T {
  const replacements = habits.map((habit): Replacement => {
    const letters = new RegExp(`[${Object.keys(habit).join('')}]`, 'gu');
    return (phrase) => phrase.replace(letters, (letter) => habit[letter]!);
  });
  return widened(written, replacements);
}

type Replacement = (phrase: string) => string;

function widened<T>(value: T, replacements: readonly Replacement[]): T {
  if (typeof value === 'string') {
    const lists = value.normalize('NFC').split(';');
    return lists.map((list) => withTyped(list, replacements)).join(';') as T;
  }
  if (typeof value !== 'object' || value === null) return value;
  return Object.fromEntries(
    Object.entries(value).map(([name, part]) => [
      name,
      NO_PHRASES.has(name) ? part : widened(part, replacements),
    ]),
  ) as T;
}

/** A list with "|", followed by the forms of its phrases that differ from them. */
function withTyped(list: string, replacements: readonly Replacement[]): string {
  if (replacements.every((replaced) => replaced(list) === list)) return list;
  const forms = new Set(list.split(/\|(?![^[\]]*\])/));
  for (const replaced of replacements) for (const form of [...forms]) forms.add(replaced(form));
  return [...forms].join('|');
}
