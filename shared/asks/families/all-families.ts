import { foldText } from '#shared/text/fold.ts';
import type { DocFamily } from '../records/family-hit.ts';
import { englishWord } from '../words/vocabulary.ts';
import { HEALTH } from './doc-families/health.ts';
import { HOME } from './doc-families/home.ts';
import { IDENTITY } from './doc-families/identity.ts';
import { LAW } from './doc-families/law.ts';
import { MONEY } from './doc-families/money.ts';
import { SCHOOL } from './doc-families/school.ts';
import { TAX } from './doc-families/tax.ts';
import { TRAVEL } from './doc-families/travel.ts';
import { VEHICLES } from './doc-families/vehicles.ts';
import { WORK } from './doc-families/work.ts';

export const DOC_FAMILIES: readonly DocFamily[] = [
  ...MONEY,
  ...TAX,
  ...IDENTITY,
  ...HEALTH,
  ...HOME,
  ...VEHICLES,
  ...WORK,
  ...SCHOOL,
  ...LAW,
  ...TRAVEL,
];

const BY_ID = new Map(DOC_FAMILIES.map((family) => [family.id, family]));

export function familyById(id: string): DocFamily | undefined {
  return BY_ID.get(id);
}

/** How names of a language sit among other letters. */
export type AliasStyle = 'strict' | 'suffix' | 'compound' | 'arabic' | 'cjk';

const STYLE: Readonly<Record<string, AliasStyle>> = {
  ...styled('cjk', 'zh zh-tw yue ja'),
  ...styled('suffix', 'tr fi hu et ko ta te bn mr lt lv'),
  ...styled('compound', 'de nl sv da nb is'),
  ...styled('arabic', 'ar ur'),
};

export interface AliasEntry {
  alias: string;
  family: string;
  plural: boolean;
  lang: string;
}

/** All names of one style. */
export interface AliasGroup {
  style: AliasStyle;
  aliases: AliasEntry[];
}

let groups: AliasGroup[] | undefined;

/** The names of all families by their style, in the order in which the styles appear. */
export function defs(): AliasGroup[] {
  groups ??= groupsOf(DOC_FAMILIES);
  return groups;
}

function groupsOf(families: readonly DocFamily[]): AliasGroup[] {
  const byStyle = new Map<AliasStyle, AliasGroup>();
  for (const family of families) {
    for (const [names, plural] of [[family.aliases, false] as const, [family.plurals, true] as const]) {
      for (const [lang, aliases] of Object.entries(names)) {
        const style = STYLE[lang] ?? 'strict';
        const group = byStyle.get(style) ?? { style, aliases: [] };
        byStyle.set(style, group);
        for (const alias of aliases.flatMap(lang === 'vi' ? eitherTone : asTyped)) {
          group.aliases.push({ alias, family: family.id, plural, lang });
        }
      }
    }
  }
  return [...byStyle.values()];
}

/** A name with its accents, and without them where that can't be taken for another word. */
function asTyped(alias: string): string[] {
  // Russian keyboards have all letters of Russian, and only "ё" is often left out.
  const plain = /\p{Script=Cyrillic}/u.test(alias) ? alias.replaceAll('ё', 'е') : foldText(alias);
  const words = plain.split(' ');
  const isSafe = !words.every(englishWord) && words[0] !== 'the' && (words.length > 1 || plain.length >= 5);
  return plain !== alias && isSafe ? [alias, plain] : [alias];
}

/** The same name as others write it: "hóa" and "hoá", "thủy" and "thuỷ" are one word. */
function eitherTone(alias: string): string[] {
  const marks = alias.normalize('NFD');
  const forms = [
    alias,
    marks.replace(/([ou])([\u0300\u0301\u0303\u0309\u0323])([aey])(?!\p{L})/gu, '$1$3$2'),
    marks.replace(/(?<!q)([ou])([aey])([\u0300\u0301\u0303\u0309\u0323])(?!\p{L})/gu, '$1$3$2'),
  ];
  return [...new Set(forms.flatMap((form) => asTyped(form.normalize('NFC'))))];
}

function styled(style: AliasStyle, languages: string): Record<string, AliasStyle> {
  return Object.fromEntries(languages.split(' ').map((language) => [language, style]));
}
