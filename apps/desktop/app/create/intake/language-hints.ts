// The languages of a request, as the intake has noticed them: what is written a moment later may need to know in which one
// it was asked for, and which one the material is in.

export interface IntakeLanguages {
  promptLanguage?: string | null;
  ideaLanguage?: string | null;
  supportLanguage?: string | null;
}

export interface LanguageHints {
  askedLocale?: string;
  supportLocale?: string;
}

export const HINTS_LAST_MS = 30 * 60_000;

interface LanguageNote {
  main: string;
  /** Both only where they differ from `main`. */
  asked?: string;
  support?: string;
  at: number;
}

let note: LanguageNote | null = null;

/** Takes the place of what was noted before. */
export function noteIntakeLanguages(intake: IntakeLanguages, now = Date.now()): void {
  const main = baseOf(intake.promptLanguage);
  const other = (tag: string | null | undefined) => {
    const base = baseOf(tag);
    return base && base !== main ? base : undefined;
  };
  note = main
    ? { main, asked: other(intake.ideaLanguage), support: other(intake.supportLanguage), at: now }
    : null;
}

/** For a request about content in that language. */
export function languageHintsFor(locale: string, now = Date.now()): LanguageHints {
  if (!note || note.main !== baseOf(locale) || now - note.at >= HINTS_LAST_MS) return {};
  const { asked, support } = note;
  return { ...(asked && { askedLocale: asked }), ...(support && { supportLocale: support }) };
}

/** "pt-BR" is Portuguese. */
function baseOf(tag: string | null | undefined): string {
  return (tag ?? '').trim().toLowerCase().split(/[-_]/, 1)[0]!;
}
