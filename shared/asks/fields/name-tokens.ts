// The words that tell one company or person from another: "Acme Widgets, LLC" is "acme widgets".

import { fold } from '#shared/text/fold.ts';

/** Folded words of which every second company's name is made. */
const COMMON = new Set(
  (
    'the of and & a llc llp pllc lp inc incorporated corp corporation co company ltd limited plc gmbh ag kg ug sa sas ' +
    'sarl sl srl bv nv ab oy as aps pty jsc pte mr mrs ms miss dr cong ty tnhh cp mtv dntn va'
  ).split(' '),
);

const LONGER_FORMS = /cong ty|co phan|trach nhiem huu han|mot thanh vien|doanh nghiep tu nhan/g;

const SPELLINGS: readonly (readonly string[])[] = [
  ['intl', 'international'],
  ['natl', 'national'],
  ['tech', 'technology', 'technologies'],
  ['svc', 'svcs', 'service', 'services'],
  ['mfg', 'manufacturing'],
  ['mgmt', 'management'],
  ['assoc', 'associates', 'association'],
  ['bros', 'brothers'],
  ['univ', 'university'],
  ['dept', 'department'],
  ['st', 'saint'],
];
const SPELLED = new Map(SPELLINGS.flatMap((forms) => forms.map((form) => [form, forms] as const)));

/** The folded words of a name, without titles, legal forms and joining words; none when nothing else is in it. */
export function nameTokens(name: string): string[] {
  const folded = fold(name.normalize('NFC'))
    .replace(/['’]s(?![\p{L}\p{N}])/gu, '')
    .replace(/(?<![\p{L}\p{N}])(?:\p{L}\.){2,6}/gu, (letters) => `${letters.replaceAll('.', '')} `)
    .replace(LONGER_FORMS, ' ');
  return (folded.match(/[\p{L}\p{N}\p{M}]+/gu) ?? []).filter((word) => !COMMON.has(word));
}

/** The ways in which a word of a name is also written, the word itself first. */
export function tokenVariants(token: string): string[] {
  const other = token.endsWith('s') ? token.slice(0, -1) : `${token}s`;
  return [...new Set([token, ...(token.length > 3 ? [other] : []), ...(SPELLED.get(token) ?? [])])];
}
