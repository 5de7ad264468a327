// A document family is a kind of paper with all its names: "invoice", "hóa đơn", "Rechnung".

import type { DocFamily } from '../records/family-hit.ts';
import { FAMILY_NAMES } from '../words/lexicons.ts';

export type FamilyGroup =
  'money' | 'tax' | 'identity' | 'health' | 'home' | 'vehicles' | 'work' | 'school' | 'law' | 'travel';

/**
 * A family from its names in each language: the singular ones with "|" between them, then ";", then the plural ones. The
 * languages' own files have names, too; what is written here for a language holds.
 */
export function fam(
  id: string,
  group: FamilyGroup,
  specs: Readonly<Record<string, string>>,
  isPeriodic = false,
): DocFamily {
  const aliases: Record<string, string[]> = {};
  const plurals: Record<string, string[]> = {};
  for (const [lang, spec] of Object.entries({ ...specs, ...FAMILY_NAMES[id], ...specs })) {
    const [singular = [], plural = []] = spec.split(';').map(formsOf);
    if (singular.length > 0) aliases[lang] = singular;
    if (plural.length > 0) plurals[lang] = plural;
  }
  return { id, group, aliases, plurals, ...(isPeriodic && { periodic: true }) };
}

/** English names with their plurals, which follow from the last word. */
export function english(singulars: string): string {
  return `${singulars};${singulars.split('|').map(pluralOf).join('|')}`;
}

function pluralOf(name: string): string {
  if (/(?:[^aeiou])y$/.test(name)) return `${name.slice(0, -1)}ies`;
  return /(?:s|x|ch|sh)$/.test(name) ? `${name}es` : `${name}s`;
}

/** The text with straight apostrophes, as long as it was. */
export function plainQuotes(text: string): string {
  return text.replace(/[’ʼ]/g, "'");
}

function formsOf(list: string): string[] {
  return list
    .split('|')
    .map((form) => plainQuotes(form.trim().normalize('NFC').toLowerCase()))
    .filter(Boolean);
}
