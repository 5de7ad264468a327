// The companies and people that a document names, and which of them a value belongs to.

import { allMatches } from '../../text/all-matches.ts';
import { squash } from '../value-forms.ts';
import type { Block, FieldLine } from './blocks.ts';
import { COMPANY_TAIL_RE, COMPANY_WORD_RE, isCompanyLine, LEAD_COMPANY_RE } from './company-lines.ts';

/**
 * A name and where it stands. `companyNames` gives them in the order of the lines, which the
 * searches below rely on when they take the first that fits.
 */
export interface PartyName {
  line: number;
  name: string;
  block?: Block;
  /** Its place among the names of its line. */
  order: number;
  /** It stood behind a label for names. */
  labelled: boolean;
  /**
   * Set only behind a label for persons and when the name has no company's words; a name without a
   * label is taken for a company.
   */
  person: boolean;
}

const PERSON_LABELS =
  "họ tên người mua hàng|họ tên người mua|họ và tên|họ tên|người đại diện|đại diện|người mua hàng|full name|employee name|employee's name|employee|tenant|patient name|patient|student name|representative|recipient's name|recipient";
/**
 * Some labels are patterns, as forms print "employer's name, address, and ZIP code" before the
 * colon. None may hold a capturing group, because label and name are read as groups 1 and 2.
 */
const COMPANY_LABELS =
  "company name|business name|legal name|trade name|name of entity|entity name|vendor|seller|buyer|bill to|sold to|customer name|customer|client|employer's name, address[^:：]{0,60}|employer's name|employer name|employer|payer's name, street address[^:：]{0,80}|payer's name|payer|payee|account name|account holder|beneficiary name|beneficiary|landlord|tên đơn vị|tên công ty|tên người bán|tên người mua|tên người nộp thuế|tên khách hàng|tên tài khoản|chủ tài khoản|đơn vị thụ hưởng|đơn vị bán hàng|đơn vị mua hàng|đơn vị|người bán hàng|người bán|khách hàng|bên bán|bên mua|bên a|bên b|name";

/** A label for a name, and the text behind it up to the next column. */
export const NAME_LABEL_RE = new RegExp(
  `(?<![\\p{L}\\p{N}])(${PERSON_LABELS}|${COMPANY_LABELS})\\s{0,3}(?:\\([^()]{1,40}\\)\\s{0,3})?[:：]\\s{0,8}((?:[^\\s:：]|\\s(?!\\s)){2,240})`,
  'giu',
);
export const PERSON_LABEL_RE = new RegExp(`^(?:${PERSON_LABELS})$`, 'iu');

const NEXT_FIELD = /,\s*(?:mst|mã số|đại diện|địa chỉ|cccd|sđt|điện thoại|tax id|ein)(?![\p{L}\p{N}])/iu;
const ENDING = /(?<![\p{L}\p{N}])(?:llc|l\.l\.c\.|inc\.?|corp\.?|corporation|ltd\.?|jsc|llp|pllc)(?=[\s,]|$)/iu;
/**
 * These reaches count lines. A labelled name reaches equally far up and down; others reach further
 * up, since a letterhead stands above what it covers.
 */
const LABELLED_REACH = 12;
const REACH_UP = 30;
const REACH_DOWN = 8;

/** The names on the lines, which have their blocks marked. */
export function companyNames(lines: readonly FieldLine[]): PartyName[] {
  return lines.flatMap((line, at): PartyName[] => {
    // Labelled names settle the line. Only without them is the whole line, or else its beginning,
    // tested for being a company.
    const labelled = labelledNames(line.text);
    if (labelled.length > 0) {
      return labelled.map((found, order) => ({
        line: at,
        ...found,
        ...blockOf(line, order),
        order,
        labelled: true,
      }));
    }
    const text = squash(line.text);
    const lead = text.length > 400 ? undefined : LEAD_COMPANY_RE.exec(text)?.[0].trim();
    const name = isCompanyLine(text) ? text : lead && isCompanyLine(lead) ? lead : undefined;
    return name ? [{ line: at, name, ...blockOf(line, 0), order: 0, labelled: false, person: false }] : [];
  });
}

/** The name that a value on a line belongs to. */
export function partyFor(
  names: readonly PartyName[],
  line: number,
  block: Block | undefined,
  wantsPerson: boolean,
): PartyName | undefined {
  // A person's value takes persons alone; other values take companies and persons alike.
  const wanted = names.filter(({ person }) => person || !wantsPerson);
  // Blocks don't mix: a value in the buyer's block never gets the seller's name, nor one from
  // outside the blocks.
  return block
    ? partyOfBlock(
        wanted.filter((name) => name.block === block),
        line,
      )
    : partyOutside(
        wanted.filter((name) => !name.block),
        line,
        wantsPerson,
      );
}

function partyOfBlock(names: readonly PartyName[], line: number): PartyName | undefined {
  const distance = (name: PartyName): number => Math.abs(name.line - line);
  const [nearest] = names
    .filter((name) => name.labelled && distance(name) <= LABELLED_REACH)
    .sort(
      (a, b) => distance(a) - distance(b) || Number(a.line > line) - Number(b.line > line) || a.order - b.order,
    );
  if (nearest) return nearest;
  const above = lastAbove(names, line);
  if (above && line - above.line <= REACH_UP) return above;
  // Last resort in a block: the first name below, at most 8 lines away.
  return names.find((name) => name.line > line && name.line - line <= REACH_DOWN);
}

function partyOutside(names: readonly PartyName[], line: number, wantsPerson: boolean): PartyName | undefined {
  // Outside the blocks a name above wins even where one below is nearer. Names below pass this
  // filter with a negative distance, and `lastAbove` leaves them out.
  const above = lastAbove(
    names.filter((name) => line - name.line <= (name.labelled ? LABELLED_REACH : REACH_UP)),
    line,
  );
  if (above) return above;
  const [below] = names
    .filter((name) => name.line > line && name.line - line <= (name.labelled ? LABELLED_REACH : REACH_DOWN))
    .sort((a, b) => a.line - b.line || Number(b.labelled) - Number(a.labelled));
  // A value of no person falls back on the first name outside the blocks, however far; a person's
  // stays without a name rather than get a wrong one.
  return below ?? (wantsPerson ? undefined : names[0]);
}

function lastAbove(names: readonly PartyName[], line: number): PartyName | undefined {
  // A name on the value's own line counts as above, and of several there the last is taken.
  return names
    .filter((name) => name.line <= line)
    .reduce<PartyName | undefined>(
      (last, name) =>
        !last || name.line > last.line || (name.line === last.line && name.order > last.order) ? name : last,
      undefined,
    );
}

function labelledNames(text: string): { name: string; person: boolean }[] {
  if (!/[:：]/.test(text)) return [];
  return allMatches(NAME_LABEL_RE, text).flatMap(({ 0: all, 1: label = '', 2: after = '', index }) => {
    // The next colon belongs to a label, whose last word was taken with the name.
    const isBeforeLabel = /^[:：]/.test(text.slice(index + all.length));
    // In "Seller: Acme Buyer: Bolt" the match runs on to "Acme Buyer" and stops at the colon;
    // without its last word it is "Acme".
    const name = cutName(isBeforeLabel ? after.replace(/\s*\S+$/, '') : after, label);
    if (name.length < 2 || name.length > 160 || !/\p{L}/u.test(name)) return [];
    // A company may stand behind a person's label, as in "Representative: Acme LLC"; its words
    // outweigh the label.
    const isCompany = COMPANY_WORD_RE.test(name) || COMPANY_TAIL_RE.test(name);
    return [{ name, person: PERSON_LABEL_RE.test(label) && !isCompany }];
  });
}

/** A name without what stands behind it on its line. */
function cutName(after: string, label: string): string {
  const collapsed = squash(after);
  // "Công ty ABC, mã số thuế 0312345678" is cut at the comma before "mã số".
  const next = collapsed.search(NEXT_FIELD);
  const text = (next < 0 ? collapsed : collapsed.slice(0, next)).replace(/[.;,]{1,9}$/, '');
  const ending = ENDING.exec(text);
  // The legal form ends the name: "Acme Inc., 12 Main St" gives "Acme Inc."
  if (ending) return text.slice(0, ending.index + ending[0].length);
  // A label that covers the address as well has the name before the first comma.
  return /address/i.test(label) ? text.split(',')[0]! : text;
}

function blockOf(line: FieldLine, order: number): { block?: Block } {
  // A line with two columns has the seller's name first; those after it are the buyer's.
  if (line.split) return { block: order === 0 ? 'seller' : 'buyer' };
  return line.block ? { block: line.block } : {};
}
