/*
 * Checks the finding of paper names at two levels. Most tests go through matchFamilies with the
 * real families and look at ids, plurals, offsets and languages. The styles are tried apart from
 * that data: found plans a tiny group and runs its patterns through the scanner that suits the
 * plan. The remaining tests hold the tables and the warm-up to their rules.
 */
import { expect, test } from 'vitest';
import type { AliasGroup, AliasStyle } from './all-families.ts';
import { DOC_FAMILIES, familyById } from './all-families.ts';
import { _familyWarmSteps, matchFamilies } from './match-families.ts';
import { planGroup, prepareAlias } from './plan.ts';
import { scanAt, scanGroup, wrapPart } from './scan.ts';

const families = (text: string): string =>
  matchFamilies(text)
    .map(({ family, plural }) => family + (plural ? '+' : ''))
    .join(' ');

// "released" must not yield "lease", nor "2invoice" an invoice, since a letter or digit right
// before the name rules it out. "form 1099-NEC" gives one hit, because "form 1099" uses up the
// digits that "1099-nec" would need.
test.each([
  ['send the signed lease and 3 invoices', 'lease invoice+'],
  ['pay-slip, PayStubs and a pay stub', 'payslip payslip+ payslip'],
  ['credit card statement', 'card-statement'],
  ['hóa đơn điện tháng 3', 'electric-bill'],
  ['gui hoa don va hop dong thue nha', 'invoice lease'],
  ['my W-2s, the w9 and form 1099-NEC', 'w2+ w9 1099'],
  ['birth certificate for Ann', 'birth-certificate'],
  ['hóa đơn.pdf'.normalize('NFD'), 'invoice'],
  ['released 2invoice', ''],
  ['', ''],
])('%s', (text, found) => {
  expect(families(text)).toBe(found);
});

test('a hit is cut out of the text as typed, unless small letters have another length', () => {
  const text = 'The HỢP ĐỒNG for Ann';
  const [hit] = matchFamilies(text);
  expect([hit!.text, text.slice(hit!.start, hit!.end), hit!.lang]).toEqual(['HỢP ĐỒNG', 'HỢP ĐỒNG', 'vi']);
  // "İ" lowercases to two code units, so the lowercase text is longer than the typed one. The hit
  // then starts at 5, not 3, and carries the lowercase name.
  expect(matchFamilies('İİ Lease')[0]).toMatchObject({ text: 'lease', start: 'İİ '.toLowerCase().length });
});

const NAMES: Record<AliasStyle, string[]> = {
  strict: ['bill', 'gas bill', 'pay-slip'],
  suffix: ['fatura', 'kira sözleşmesi'],
  compound: ['rechnung', 'vertrag'],
  arabic: ['فاتورة', 'عقد'],
  cjk: ['請求書', '契約書'],
};

function found(style: AliasStyle, text: string, plainly = false): string[] {
  const group: AliasGroup = {
    style,
    aliases: NAMES[style].map((alias) => ({ alias, family: alias, plural: false, lang: 'xx' })),
  };
  // planGroup pairs names with their prepared forms by index, so both must come from the same list
  // in the same order.
  const { parts, starts } = planGroup(group, NAMES[style].map(prepareAlias));
  const names: string[] = [];
  const report = (match: RegExpExecArray): void => {
    names.push(match[1]!);
  };
  // scanAt needs sticky patterns, which match only at the place it tries; scanGroup needs patterns
  // that search ahead.
  if (starts && !plainly)
    scanAt(
      text,
      starts,
      parts.map((part) => wrapPart(style, part, true)),
      report,
    );
  else
    scanGroup(
      text,
      parts.map((part) => wrapPart(style, part, false)),
      report,
    );
  return names;
}

// The suffix style allows up to six letters after a name: "lar" fits, the ten of "larımızdan" do
// not. The compound style takes letters before a name but no digit, so "3rechnung" fails.
test.each<[AliasStyle, string, string[]]>([
  ['strict', 'gas_bill payslip billing pay slip', ['gas_bill', 'payslip', 'pay slip']],
  ['suffix', 'faturalar faturalarımızdan', ['fatura']],
  ['compound', 'stromrechnungen mietvertrag 3rechnung', ['rechnung', 'vertrag']],
  ['arabic', 'والفاتورة عقدنا', ['فاتورة', 'عقد']],
  ['cjk', '先月の請求書を', ['請求書']],
])('names of style %s in "%s"', (style, text, names) => {
  expect(found(style, text)).toEqual(names);
});

test('the table of starts skips no place at which a name stands', () => {
  const names = DOC_FAMILIES.flatMap(({ id, aliases, plurals }) =>
    [aliases, plurals].flatMap((lists) =>
      Object.values(lists)
        .flat()
        .map((name) => [id, name] as const),
    ),
  );
  // A name counts as missed when there is no hit, or when the first hit does not cover it exactly
  // from 4 on, after "the ". The family is not compared, so two families may share a name.
  const missed = names.filter(([, name]) => {
    const [hit] = matchFamilies(`the ${name}`);
    return hit?.start !== 4 || hit.end !== 4 + name.length;
  });
  expect(missed).toEqual([]);
});

test('every family has one id, and names in English or in every language', () => {
  expect(new Set(DOC_FAMILIES.map(({ id }) => id)).size).toBe(DOC_FAMILIES.length);
  expect(DOC_FAMILIES.filter(({ aliases }) => !aliases.en && !aliases.xx)).toEqual([]);
  expect(familyById('invoice')?.periodic).toBe(true);
});

test('what is ready needs no steps', () => {
  matchFamilies('lease');
  expect([..._familyWarmSteps()]).toEqual([]);
});
