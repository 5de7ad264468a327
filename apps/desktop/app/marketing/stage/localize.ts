// A demo in the visitor's language. Demos are written in English; a table gives each of their texts. Where a demo shows two
// languages, English and Spanish, it shows the visitor's own and English instead.
import { toBcp47 } from '../../core/words/locales.ts';
import { type AtLabel, atRows } from './at-rows.ts';

/** From the English text to the text to show. What it lacks stays English. */
export type StageTable = Readonly<Record<string, string>>;

export interface StageLang {
  locale: string;
  dict: StageTable;
  label?: AtLabel;
}

/** Names of things, not words that anybody reads. */
const NOT_CONTENT = new Set(
  [
    'id kind key scene cam focus menu hi upload caret at flash media cell filled range formulas theme themeOpt',
    'shown show make pictures time sent',
  ].flatMap((names) => names.split(' ')),
);

const ENGLISH = 'English';

export function localizeDemo<Demo>(demo: Demo, lang: StageLang): Demo {
  return lang.locale === 'en' ? demo : (walk(demo, lang) as Demo);
}

export function stageText(text: string, { dict }: StageLang): string {
  return Object.hasOwn(dict, text) ? dict[text]! : text;
}

export function stageDate(date: Date, locale: string): string {
  return new Intl.DateTimeFormat(toBcp47(locale), { dateStyle: 'long' }).format(date);
}

function walk(value: unknown, lang: StageLang): unknown {
  if (typeof value === 'string') return stageText(value, lang);
  if (Array.isArray(value)) return value.map((one) => walk(one, lang));
  if (!value || typeof value !== 'object') return value;
  return Object.fromEntries(Object.entries(value).map(([name, one]) => [name, field(name, one, lang)]));
}

function field(name: string, value: unknown, lang: StageLang): unknown {
  if (name === 'lang') return value === 'EN' ? badgeOf(lang.locale) : value === 'ES' ? 'EN' : value;
  if (name === 'noticeLang') return value === 'Spanish' ? englishIn(lang.locale) : value;
  if (name === 'cursor') return typeof value === 'string' ? cursorIn(value, lang) : value;
  // Its names are those of blocks.
  if (name === 'set') return withTexts(value as Record<string, string>, lang);
  if (name === 'type') return typedIn(value as { at: string; text: string }, lang);
  return NOT_CONTENT.has(name) ? value : walk(value, lang);
}

function withTexts(texts: Record<string, string>, lang: StageLang): Record<string, string> {
  return Object.fromEntries(Object.entries(texts).map(([id, text]) => [id, stageText(text, lang)]));
}

/** "link:" and "filter:" name what they point at by its text. */
function cursorIn(cursor: string, lang: StageLang): string {
  const [, prefix, text] = /^(link:|filter:)(.*)$/s.exec(cursor) ?? [];
  return prefix ? prefix + stageText(text!, lang) : cursor;
}

function typedIn(typed: { at: string; text: string }, lang: StageLang): { at: string; text: string } {
  const { at, text } = typed;
  if (at === 'fx' || (at === 'at' && text === '@')) return typed;
  if (at !== 'at') return { at, text: stageText(text, lang) };
  // A word of the visitor's own, where it finds the same row.
  const own = stageText(atKey(text), lang);
  const finds = (query: string, label?: AtLabel): string | undefined => atRows(query, label)[0];
  const isKnown = own !== atKey(text) && finds(own, lang.label) === finds(text);
  return isKnown ? { at, text: text.startsWith('@') ? own : own.replace(/^@/, '') } : typed;
}

/** Under which a table has the word that is typed behind the "@". */
function atKey(query: string): string {
  return `@${query.replace(/^@/, '')}`;
}

/** "PT" for pt, "ZH" for zh-tw. */
function badgeOf(locale: string): string {
  return locale.split('-')[0]!.toUpperCase();
}

/** What English is called in that language. */
function englishIn(locale: string): string {
  try {
    return new Intl.DisplayNames([toBcp47(locale)], { type: 'language', fallback: 'none' }).of('en') ?? ENGLISH;
  } catch {
    return ENGLISH;
  }
}
