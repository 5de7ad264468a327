// Whose name a card or certificate has in its fields: numbered ones ("1. SMITH" and "2. ANNA" on a licence), or ones
// with labels, behind them or on the line below.

import { fold } from '#shared/text/fold.ts';
import { personTokens } from './person-tokens.ts';

export type IdRole = 'fam' | 'giv' | 'name' | 'full';

const ROLES: readonly [IdRole, string][] = [
  [
    'fam',
    'surname|surnames|last name|family name|family names|surname nom|ho|apellidos|apellido|nom|nom de famille|name nom surname|nachname|familienname|cognome|sobrenome|achternaam|nazwisko|surname apellidos',
  ],
  [
    'giv',
    'given names|given name|first name|first names|forename|forenames|ten|ten dem va ten|prenom|prenoms|nombre|nombres|vorname|vornamen|nome|voornamen|imie|imiona|given names prenoms|given names nombres',
  ],
  ['name', 'name|naam|name name'],
  [
    'full',
    'full name|name of deceased|deceased|holder|holder name|name of holder|holder s name|ho va ten|ho ten|ho chu dem va ten|ho va ten full name|ho ten full name|nombre completo|nombre y apellidos|nom et prenom|vollstandiger name|student name|patient name|member name|employee name|insured|name of insured|account holder|cardholder|chu tai khoan|chu the|employee|patient|student|taxpayer|policyholder|salarie|titulaire|titulaire du compte|titular|titular de la cuenta|empleado|trabajador|mitarbeiter|arbeitnehmer|kontoinhaber|versicherter|ho ten benh nhan|benh nhan|nhan vien|ten nguoi nop thue|nguoi nop thue|hoc sinh|sinh vien',
  ],
];
const ROLE_OF = new Map(
  ROLES.flatMap(([role, labels]) => labels.split('|').map((label) => [label, role] as const)),
);

/** A field with its number: "4d. D1234567". */
export const NUMBERED = /^\s{0,8}\d{1,2}[a-d]?(?:,\s?\d)?[.)]?\s+\S/;
/** The third field is the birthday, the fourth the card's own days. */
const DATED = /^\s{0,8}(?:3|4[ab])[.)]?\s.*\d{2}/;
const NUMBERED_NAME = /^\s{0,8}(\d{1,2}(?:,\s?\d)?)[.)]?\s+(\S.*)$/;
export const CARD_VALUE = /^\p{L}[\p{L}\p{M}\s.,'’-]{0,59}$/u;
const LATIN = /^[\p{Script=Latin}\s'’.-]+$/u;
const AMBIGUOUS_LABEL = /^(?:h[oồ]|ten)$/i;
const MOST_LINES = 400;
const MOST_LABEL_WORDS = 4;

/** What a label says of the name behind it. */
export function idRole(label: string): IdRole | undefined {
  const text = fold(label.slice(0, 80));
  // "Surname / Nom (1)" says it in two languages, with the number of the field.
  const roles = [text, ...text.split(/[/|]/)].map((part) =>
    ROLE_OF.get(
      part
        .replace(/\(\d{1,2}\)/g, '')
        .replace(/[^\p{L}\p{N}]+/gu, ' ')
        .trim(),
    ),
  );
  return roles.find((role) => role && role !== 'name') ?? roles.find(Boolean);
}

/** The name on a card; "SMITH/ANNA" has the family's first. */
export function cardName0(raw: string): string[] | null {
  const value = raw
    .slice(0, 200)
    .normalize('NFC')
    .replace(/\s+/g, ' ')
    .replace(/^[\s,;:]+|[\s,;:]+$/g, '');
  if (!value) return null;
  const parts = slashed(value);
  if (!parts) return personTokens(value);
  const [family, given] = parts;
  if (!LATIN.test(family) && LATIN.test(given)) return personTokens(given);
  const names = [personTokens(given), personTokens(family)];
  return names[0] && names[1] ? [...names[0], ...names[1]] : null;
}

/** The same, for values that have the fillers of a machine-readable zone or a title behind a comma. */
export function cardName(raw: string): string[] | null {
  return cardName0(raw.replace(/<+/g, ' ').replace(/,\s*(?:jr|sr|md|phd|esq)\.?$/i, ''));
}

/** The holders that the fields of a document name, given names first. */
export function cardHolder(lines: readonly string[]): string[][] {
  const read = lines
    .slice(0, MOST_LINES)
    .filter((line) => line.length <= 400)
    .map((line) => line.normalize('NFC'));
  return [...numberedHolders(read), ...labelledHolders(read)];
}

function numberedHolders(lines: readonly string[]): string[][] {
  // A contract numbers its headings, and has no birthday behind them.
  if (lines.filter((line) => NUMBERED.test(line)).length < 3 || !lines.some((line) => DATED.test(line)))
    return [];
  const holders: string[][] = [];
  let family: string[] | undefined;
  let given: string[] | undefined;
  for (const line of lines) {
    const [, number, value] = NUMBERED_NAME.exec(line) ?? [];
    if (!number || !value || !isCardValue(value)) continue;
    const name = cardName(value);
    if (!name) continue;
    const field = number.replace(/\s/g, '');
    if (field === '1,2' && name.length >= 2) holders.push(name);
    else if (field === '1') family ??= name;
    else if (field === '2') given ??= name;
  }
  if (family && given) holders.push([...given, ...family]);
  return holders;
}

function labelledHolders(lines: readonly string[]): string[][] {
  const roles = new Map<IdRole, string[]>();
  lines.forEach((line, at) => {
    for (const [label, value] of fieldsOf(line, lines[at + 1] ?? '')) {
      const role = idRole(label);
      if (!role || roles.has(role)) continue;
      if (!(CARD_VALUE.test(value) || slashed(value)) || startsWithLabel(value)) continue;
      const name = cardName(value);
      if (!name) continue;
      roles.set(role, name);
      break;
    }
  });
  const given = roles.get('giv');
  const family = roles.get('fam') ?? (given && roles.get('name'));
  const full = roles.get('full');
  return [...(family && given ? [[...given, ...family]] : []), ...(full && full.length >= 2 ? [full] : [])];
}

/** The ways in which a line can be a label with its value. */
function fieldsOf(line: string, next: string): [label: string, value: string][] {
  const colon = line.search(/[:：]/);
  if (colon > 0) return [[line.slice(0, colon), line.slice(colon + 1).trim() || next.trim()]];
  const words = line.trim().split(/\s+/);
  const fields: [string, string][] = [[line, next.trim()]];
  for (let count = Math.min(MOST_LABEL_WORDS, words.length - 1); count >= 1; count--) {
    const label = words.slice(0, count).join(' ');
    // "HO CHI MINH" is no family's name behind its label.
    if (AMBIGUOUS_LABEL.test(label)) continue;
    if (label.length > 3 || label === label.toUpperCase()) fields.push([label, words.slice(count).join(' ')]);
  }
  return fields;
}

function isCardValue(value: string): boolean {
  return CARD_VALUE.test(value) && !isLabel(value.split(/\s+/)[0]!);
}

function startsWithLabel(value: string): boolean {
  return isLabel(value) || isLabel(value.split(/\s+/)[0]!);
}

/** Hồ is a family's name, "họ" the word for one: without their accents only the place tells. */
function isLabel(text: string): boolean {
  return idRole(text) !== undefined && !AMBIGUOUS_LABEL.test(text);
}

/** The two parts around a single slash without spaces. */
function slashed(value: string): [string, string] | undefined {
  const parts = /^([^/]*[^/\s])\/([^/\s][^/]*)$/.exec(value);
  return parts ? [parts[1]!, parts[2]!] : undefined;
}
