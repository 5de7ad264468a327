// Many keyboards lack some letters of a language, and people type others for them: "Ueberweisung", "oplacone", "ارسل".
// Accents that folding takes away by itself need none of this.

/** What is typed for some letters; nothing for those that are left out. */
export type TypingHabit = Readonly<Record<string, string>>;

const NO_PHRASES: ReadonlySet<string> = new Set(['id', 'boundary', 'scripts']);

/** A language, or a part of it, with every phrase as it is written, and as people type it who have some of the habits. */
export function typedPlainly<T>(written: T, ...habits: TypingHabit[]): T {
  return widened(written, habits);
}

function widened<T>(value: T, habits: readonly TypingHabit[]): T {
  if (typeof value === 'string')
    return value
      .split(';')
      .map((list) => withHabits(list, habits))
      .join(';') as T;
  if (typeof value !== 'object' || value === null) return value;
  return Object.fromEntries(
    Object.entries(value).map(([name, part]) => [name, NO_PHRASES.has(name) ? part : widened(part, habits)]),
  ) as T;
}

/** A list with "|", followed by the forms of its phrases that differ from them. */
function withHabits(list: string, habits: readonly TypingHabit[]): string {
  const phrases = list.normalize('NFC').split(/\|(?![^[\]]*\])/);
  const forms = new Set(phrases);
  for (const habit of habits) {
    for (const form of [...forms]) forms.add([...form].map((letter) => habit[letter] ?? letter).join(''));
  }
  return [...forms].join('|');
}
